#pragma once

#include "character/Entity.h"
#include "combat/Skill.h"
#include "engine/physics/Collider.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {

class SceneUnit_Crush;
class SkillDamageInfo;

using ProjectileRow = ConfigModel::ProjectileInfoInfo;

// What is known of one shot. BulletComponent fills it, its bullet reads it, and attacks count their hits in
// it.
class BulletData final : public Counted {
public:
    static const ClassOf<BulletData> s_Class;
    BulletData() : Counted(&s_Class) {}

    bool IsArea() const;       // it hits all in its area
    float GetRowLife() const;  // seconds; a charge makes it longer

    // By which its shooter's game and the server know it; only unique for one shooter.
    int32_t m_BulletIndex = 0;
    int32_t EntityId = 0;
    Ref<Character> Owner;
    Shared<game::Skill> Skill;
    const SkillStageRow* SkillStageInfo = nullptr;
    const ProjectileRow* ProjectileInfo = nullptr;
    Shared<game::SkillDamageInfo> SkillDamageInfo;
    Vec3 Position, MoveDir;
    float Speed = 0;          // that brings it to the place aimed at; 0: as its row says
    int32_t MaxHitCount = 0;  // 0: no limit
    int32_t HitCount = 0;
    float DelayTime = 0;     // it has flown so long already
    float DestoryTime = -1;  // its life, as the server says; -1: that of its row
    Ref<Character> Target;
    int32_t IsMultiple = -1;      // it hits again and again: 0 or 1; -1: as its row says
    bool HitsAgain() const;
};

// Whatever flies and hits. The kinds in Bullets.h add how they fly and what a contact means. It ends when its
// life is over or it has hit often enough; then its last effect shows, and perhaps it throws another one.
class BulletBase : public Entity {
public:
    static const ClassOf<BulletBase, Entity> s_Class;

    Ptr<game::BulletData> GetBulletData() const { return m_BulletData.Get(); }

protected:
    using Targets = std::vector<Ref<Character>>;

    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    // After the base's step, ask IsAvailable(): it may have ended.
    void OnUpdate(float seconds, float unscaledSeconds) override;
    virtual void OnContact(Collider& /*other*/) {}  // something has entered one of its boxes

    // The moments at which it strikes by itself: "first|interval", in seconds. None passes in a pause.
    class Beat {
    public:
        void Start(std::string_view interval);
        bool IsDue(float seconds);

    private:
        float m_Left = 0, m_Interval = 0;
    };

    void HideSelf();
    bool IsOver() const;      // it has hit often enough
    bool HasOwner() const;    // he is there, so that it can hit
    bool IsNetOwner() const;  // another player's: the server says whom it hits
    const SkillStageRow& GetStage() const { return *m_BulletData->SkillStageInfo; }
    const ProjectileRow& GetRow() const { return *m_BulletData->ProjectileInfo; }
    RelationType GetRelation() const { return static_cast<RelationType>(GetStage().Target); }

    // Who is touched; none for the owner and for whom the stage cannot hit.
    enum class Dead : bool { AreSpared, AndInvalidAreSpared };
    Ptr<Character> FindVictim(const Collider& other, Dead spared) const;
    bool IsRival(const Character& other, RelationType relation) const;
    Ptr<SceneUnit_Crush> FindUnit(const Collider& other) const;  // one that may break

    void Hit(const Targets& targets, float hitRadio = 1, int32_t state = 0);
    struct Found {
        Targets m_Characters;  // that the stage can hit
        std::vector<Ref<SceneUnit_Crush>> m_Units;
    };
    Found FindAround() const;  // in the stage's area
    int32_t GetDamageNumberLimit() const;
    // Hits all of them; those in the list not again.
    void AreaDetetion(Targets* hurt = nullptr);

    Shared<game::BulletData> m_BulletData;
    Ref<Character> Owner;
    float m_Life = 0;  // seconds
    float m_BulletElapseSeconds = 0;
    bool m_IsTriggerHurt = false;  // an area's present pass has thrown its shot

private:
    friend class BulletTriggerAgent;

    void OnTriggerEnter(Collider& other) final { OnContact(other); }
    void OnPhysicsStep() final;
    void FindBoxes();
    void CreateNewProjectile(int32_t projectile);
    void OnNewProjectile(std::string_view request);
    void PlayBornSound();
    void ShowInCloseUp();
    void ShowEnd() const;
    void ThrowDue();

    // So that a fast one does not jump over anybody, its boxes reach back to where they were.
    struct Box {
        Ref<BoxCollider> m_Collider;
        Vec3 m_Size, m_Centre, m_LastStep;
    };
    struct Child {
        float m_Time;
        int32_t m_Projectile;
    };
    std::vector<Box> m_Boxes;
    std::vector<Child> m_Children;
    int32_t m_Sound = 0;
    float m_SoundTime = 0;  // 0: none is to come
};

// Brings the contacts of a bullet's further boxes to it.
class BulletTriggerAgent final : public Component {
public:
    static const ClassOf<BulletTriggerAgent, Component> s_Class;
    Ref<BulletBase> m_Bullet;

private:
    void OnTriggerEnter(Collider& other) override;
};

// On the box of an air wall: bullets end there.
class DestroyBullet final : public Component {
public:
    static const ClassOf<DestroyBullet, Component> s_Class;

private:
    void OnTriggerEnter(Collider& other) override;
};

}  // namespace game
