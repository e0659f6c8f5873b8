#pragma once

#include <map>

#include "combat/bullets/BulletBase.h"

// How shots fly; the column LAUNCH_MOVE_TYPE names the kind.

namespace game {

struct BGGSFSMBaseData;
class Animation;

// Straight on.
class HorizontalBullet : public BulletBase {
public:
    static const ClassOf<HorizontalBullet, BulletBase> s_Class;

protected:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    float DrawSpeed() const;
    void Rise(float gravity, float seconds);  // for those that are thrown up

    Vec3 m_MoveDir;
    float m_HorMoveSpeed = 0;
    float m_YSpeed = 0;
};

// Hits the first one that it touches.
class HoriOnceBullet final : public HorizontalBullet {
public:
    static const ClassOf<HoriOnceBullet, HorizontalBullet> s_Class;

private:
    void OnContact(Collider& other) override;
    bool m_HasHit = false;
};

// Hits everybody on its way; with IS_MULITPLE again whenever he comes back into it.
class HoriThroughBullet final : public HorizontalBullet {
public:
    static const ClassOf<HoriThroughBullet, HorizontalBullet> s_Class;

private:
    void OnContact(Collider& other) override;
    bool Takes(EntityLogic& victim);
    std::vector<Ref<EntityLogic>> m_Hit;
};

// Hits all around it, again and again.
class AreaDurationBullet final : public HorizontalBullet {
public:
    static const ClassOf<AreaDurationBullet, HorizontalBullet> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    Beat m_Beat;
    Targets m_Hurt;
};

// Follows somebody, always at the same height, and hits all around it. Without anybody it stays where it is.
class FollowBullet final : public BulletBase {
public:
    static const ClassOf<FollowBullet, BulletBase> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnRefreshTarget(const BGGSFSMBaseData& hit);
    void ChooseTarget(float seconds);
    void Fly(float seconds);

    Beat m_Beat;
    Ref<Character> m_TrackTarget;
    float m_Speed = 0, m_Acceleration = 0, m_MaxSpeed = 0;
    float m_Timer = 0;
};

// Explodes where it touches somebody or something, or where it ends.
class MoveBombBullet final : public HorizontalBullet {
public:
    static const ClassOf<MoveBombBullet, HorizontalBullet> s_Class;

private:
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnContact(Collider& other) override;
    bool Meets(const Collider& other) const;
    void Explode();

    bool m_HasExploded = false;
};

// An arm that reaches out and comes back with the first one that it touches. Then the next blow may follow.
class GraspBullet final : public HorizontalBullet {
public:
    static const ClassOf<GraspBullet, HorizontalBullet> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnContact(Collider& other) override;
    void Back(bool fromFirstFrame);

    enum class Phase { Out, Back, Over };
    Ref<Animation> m_Animation;
    Phase m_Phase = Phase::Out;
    bool m_IsActive = true;  // it can still grab
};

// Jumps from one to the next, weaker each time. Online the shooter's game leads it, and the server tells the
// others.
class BounceBullet final : public HorizontalBullet {
public:
    static const ClassOf<BounceBullet, HorizontalBullet> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnContact(Collider& other) override;
    void OnChangeTarget(const BGGSFSMBaseData& change);

    Ptr<Object> GetGoal() const;  // the target's middle
    bool FlyTo(const Object& goal, float seconds);
    void Bounce(Ptr<SceneUnit_Crush> touched);
    void HitAround(Ptr<SceneUnit_Crush> touched);
    void SearchTarget();
    Targets FindNear(Vec3 center) const;

    bool m_IsBouncing = false;  // it has hit for the first time
    float m_MoveSpeed = 0;
    float m_SearchRadius = 0, m_HitRatio = 0;
    int32_t m_MaxHits = 0;  // of one target
    float m_HitRadio = 1;
    float m_Pause = 0;
    std::map<int32_t, int32_t> m_HitCounts;  // by entity, as the one it flew to
};

}  // namespace game
