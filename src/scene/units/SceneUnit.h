#pragma once

#include "character/Entity.h"
#include "engine/Routine.h"
#include "engine/motion/Animation.h"
#include "schema/ConfigModel/SceneUnitInfo.h"

namespace game {

class Character;
enum class LanguageType : int32_t;

// The kinds, as the column UNIT_TYPE names them.
enum class SceneUnitType : int32_t {
    SceneUnit_OnlyShow = 1,
    SceneUnit_Crush,
    SceneUnit_Interactive,
    SceneUnit_AutoPickup,
    SceneUnit_Pickup,
    SceneUnit_Trap,
    SceneUnit_Vehicle,
    SceneUnit_Trigger,  // nothing spawns it
    SceneUnit_Occupy,
};
std::span<const EnumName> NamesOf(SceneUnitType);

using SceneUnitRow = ConfigModel::SceneUnitInfo;

// What is known of a unit, from its spawning on. SceneUnits, the unit and scripts share it.
class SceneUnitData : public Counted {
public:
    static const ClassOf<SceneUnitData> s_Class;

    game::SceneUnitType SceneUnitType;
    SceneUnitRow SceneUnitInfo;  // its own copy: scripts may change it for this unit alone
    int32_t SceneUnitId = 0;     // that of the place where it was spawned
    int32_t EntityId = 0;
    Vec3 Position, Rotation, Scale{1, 1, 1};
    bool IsActive = false;        // it can be hit, taken or used
    int32_t CanActiveTarget = 0;  // by whom: 0 anybody, 1 the heroes, 2 monsters
    bool AutoDestory = false;     // it goes after its row's time
    int32_t Label = 0;
    int32_t SoundId = 0, SoundLabel = 0;
    int32_t ServerId = 0;     // online: the server decides what comes of it
    float ConstantSpeed = 0;  // it drifts along x

protected:
    SceneUnitData(const ClassInfo& itsClass, game::SceneUnitType type, const SceneUnitRow& row, int32_t label)
        : Counted(&itsClass), SceneUnitType(type), SceneUnitInfo(row), Label(label) {}
};

// A thing of the running level that is neither a fighter nor an effect. Its model has a child "Model", which
// may play clips. Each kind derives from it.
class SceneUnit : public Entity {
public:
    static const ClassOf<SceneUnit, Entity> s_Class;

    const Shared<SceneUnitData>& GetData() const { return m_SceneUnitData; }  // none when shown without
    const SceneUnitRow& GetRow() const { return m_SceneUnitData->SceneUnitInfo; }
    bool IsTargetCanActive(Ptr<Character> character) const;
    void OnActivation(Ptr<Character> character);  // what comes of using it; nobody may have done so
    void OnActivationGetBuff(Character& character, int32_t buff);  // 0: none

protected:
    void OnInit(const Value& userData) override;
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    bool PlayClip(std::string_view clip) const { return m_Animation && m_Animation->Play(clip); }
    void Vanish(float delay);                    // it blinks for a second first
    void HideOverhead();                         // its name and sign, for good
    void SpawnBroken() const;                    // what stands in its place afterwards
    Ptr<Character> FindUser(float reach) const;  // the first one who may use it, not the nearest
    Vec3 GetPosition() const { return GetObject().GetPosition(); }
    // A widget that stays over a place; none when there is no such template.
    Ptr<Object> AddOverhead(const std::string& name, Object& head) const;

    Shared<SceneUnitData> m_SceneUnitData;
    Ref<Animation> m_Animation;  // that of the child "Model"

private:
    void OnRealtimeShadow(double quality);
    void OnSceneUnitStop(int32_t entity);
    bool ShowOverhead();
    void WriteName();
    void PlaceShadow();
    void ShowActionEffects() const;
    void GiveKeys(Character& character) const;
    void Drop() const;
    Routine Twinkle(float delay);

    float m_ShowTime = 0;
    std::string m_BornEffect;  // still to be shown, after
    float m_BornDelay = 0;
    int32_t m_BornEffectId = 0;  // 0: it does not show
    bool m_IsStopped = false;    // it no longer drifts
    Ref<Object> m_StaticShadow, m_NameHud, m_TagHud;
    LanguageType m_Language{};  // of the name
};

// For the tables of the kinds' data: scripts make them from a row and a label.
template <class T>
Member MadeFromRow(const char* name) {
    return Function(
        name, +[](const SceneUnitRow& row, int32_t label) -> Shared<T> { return new T(row, label); });
}

// The character that a collider belongs to, if any.
Ptr<Character> CharacterOf(const Collider& collider);

}  // namespace game
