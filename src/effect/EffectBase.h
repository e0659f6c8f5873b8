#pragma once

#include "effect/EffectData.h"
#include "engine/picture/Material.h"

namespace game {

class Character;

// The base of all effects: entities of the group "Effect" that EffectManager shows. In OnShow a kind tells
// where it is, or hides itself when it cannot be anywhere:
//     void Spark::OnShow(const Value& data) {
//         DurationEffect::OnShow(data);
//         m_Data = data.Find<SparkData>();
//         if (!m_Data || !IsOwnerShown()) return HideSelf();
//         Put(m_Data->Placing, GetOwnerPoint(m_Data->Point));
//     }
class EffectBase : public Entity {
public:
    static const ClassOf<EffectBase, Entity> s_Class;

    EffectData* GetData() const { return m_EffectData; }

protected:
    void OnShow(const Value& data) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnAttachTo(EntityLogic& parent, Object& place, const Value& userData) override;

    virtual void Place();  // each frame, when everybody has moved

    void HideSelf();
    bool IsOwnerShown() const;
    bool IsOwnerDead() const;
    bool IsOfPlayer() const;
    Ptr<Character> GetCharacter() const;            // the owner, if he is a fighter
    Object& GetOwnerPoint(int32_t hitPoint) const;  // the owner itself when it has no such point

    // The numbers that tables have for it; others leave an effect where it is.
    enum Placing : int32_t {
        Once,      // at the point's place, turned like its template
        Attached,  // hangs on the point, and goes when the owner goes
        Following  // goes where the point goes, but never turns with it
    };
    void Put(int32_t placing, Object& point);
    void PutOnceBelow(Object& point);  // at m_Offset in its space, and turned as it is
    void AttachTo(Ptr<Object> point);  // none: the owner itself

    Vec3 m_Offset;  // of an attached one, in the space of what it hangs on

    // Its own copies, to colour them. The first renderer's stays as it is.
    std::vector<Shared<Material>> GetAllMaterials() const;

private:
    void OnLateUpdate() override {
        if (IsAvailable()) Place();
    }

    Shared<EffectData> m_EffectData;
    Ref<Object> m_Followed;
};

// Ends when its time is over, unless its kind says in OnShow that it has no end. After the base's OnUpdate
// ask IsAvailable().
class DurationEffect : public EffectBase {
public:
    static const ClassOf<DurationEffect, EffectBase> s_Class;

    void ResetEffectElapseSeconds() { m_EffectElapseSeconds = 0; }

protected:
    void OnShow(const Value& data) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    float m_EffectElapseSeconds = 0;  // of game time, since the show
    float m_Duration = 0;
    bool m_HasEnd = true;
};

}  // namespace game
