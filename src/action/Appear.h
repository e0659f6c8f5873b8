#pragma once

#include "action/ActionState.h"
#include "character/Enumerations.h"
#include "core/Class.h"

namespace ConfigModel {
struct WeaponInfoInfo;
}

namespace game {

class Character;
class ClipState;

// What a fighter shows while a state lasts: a clip, how long it runs, and a motion of its own. A character
// keeps one of each kind; Character::ChangeAppear switches between them. States ask IsActive() whether it is
// over.
class Appear : public Live {
public:
    static const ClassOf<Appear> s_Class;
    explicit Appear(int32_t animationId = 0) : Appear(&s_Class, animationId) {}
    explicit Appear(AppearState clip) : Appear(static_cast<int32_t>(clip)) {}

    void SetOwner(Character& owner);
    Character& GetOwner() const;

    virtual void Init();  // once, when it has its owner
    virtual void Active();
    virtual void DeActive();  // the character shows something else
    virtual void Update(float /*seconds*/) {}
    virtual void PhysicsUpdate(float seconds) { UpdateTime(seconds); }
    virtual bool IsActive() const { return m_IsActive; }

    // A motion of its own, in metres a second: x has the facing's sign, and time 0 lasts until the end.
    // Types: 0 and 4 go ahead or with the stick, 1 the same at a target, 2 to a point beside the target, 3 is
    // a pet's to its master.
    struct AutoMotion {
        float m_XSpeed = 0, m_XRealSpeed = 0;  // the second one without a sign
        float m_YSpeed = 0, m_ZSpeed = 0;
        float m_Time = 0;
        bool m_UseGravity = true;
        int32_t m_Type = 0;
        float m_SpeedLimit = 0;  // of types 0 and 1 the distance at which a target stops it
    };
    virtual void SetAutoMove(const AutoMotion& motion);

    static std::string GetName(int32_t animationId);  // the clip of that row
    static std::string GetAddAnimationName(AppearState state);
    int32_t GetCurrentAnimationId() const { return m_AnimationId; }
    void SetAnimationId(int32_t id) { m_AnimationId = id; }  // from the next start on
    void SetAnimationId(AppearState clip) { m_AnimationId = static_cast<int32_t>(clip); }
    void SetAnimationSpeed(float speed);
    void SetHitStage(CharacterHitState state, float duration) {
        m_HitStage = state;
        m_HitDuration = duration;
    }
    CharacterHitState GetHitState() const { return m_HitStage; }

    std::string animationName;   // the clip that it plays
    bool m_IsHit = false;        // the character has hit somebody meanwhile
    bool m_IsBeHit = false;      // somebody has hit it
    bool IsUseGravity = true;    // during its motion
    bool IsSyncAutoMove = true;  // the server is told of each step
    bool crossAnimation = true;  // fade to the clip; set before each start

protected:
    Appear(const ClassInfo* itsClass, int32_t animationId) : Live(itsClass), m_AnimationId(animationId) {}

    virtual void OnActive(bool useTime, float seconds, float fade, bool playLastLength);
    virtual void OnDeActive();  // its time is over; the character still shows it
    virtual bool IsLoopAnimation() const;
    void AutoMove(float seconds);  // one step of its motion, from Update
    virtual void AutoMoveStep(float seconds);

    void UpdateTime(float seconds);
    bool AdvanceDeActive(int frames) const;  // so many frames of 0.03 s before its end
    bool CanDeActive() const;                // its clip has ended
    void LastAutoMove();                     // what is left of a timed motion, at once
    void EndAutoMove();
    Ptr<ClipState> GetClip() const;
    void PlayToItsEnd() { OnActive(true, 0, 0.1f, false); }
    void PlayUntilChanged() { OnActive(false, 0, 0.1f, false); }
    // The row of the weapon in the hand, which has clips of its own; none without.
    const ConfigModel::WeaponInfoInfo* GetWeaponRow() const;

    Ref<Character> m_Owner;
    int32_t m_AnimationId;
    bool m_IsActive = false;
    double m_StartTime = 0;        // game time
    float m_TimeLength = 0;        // it ends by itself after this; 0: it does not
    float m_ActiveTimeLength = 0;  // the same at the clip's own speed
    float m_TimeSinceBegin = 0;
    CharacterHitState m_HitStage = CharacterHitState::None;
    float m_HitDuration = 0;
    float m_RoleGravity = 0;  // the character's own, to be given back

    bool m_CanAutoMove = false;  // a motion runs
    int32_t m_AutoMoveType = 0;
    Vec3 m_AutoMoveDir;
    float m_AutoMoveTime = 0, m_CurAutoMoveStarTime = 0;

private:
    void SetTimeLength(Ptr<ClipState> clip);
    Vec3 ChooseVelocity(const AutoMotion& motion) const;
    void LimitSpeed(float limit);
    bool PlanFall();
    Vec3 GetAutoMoveByTarget(Ptr<Character> target, float xRealSpeed) const;
};

// Plays one clip: to its end, or until something else is shown.
class ClipAppear : public Appear {
public:
    enum class Lasts { ToItsEnd, UntilChanged };
    ClipAppear(AppearState clip, Lasts lasts, bool followsServer = false)
        : Appear(clip), m_Lasts(lasts), m_FollowsServer(followsServer) {}

    void Active() override;
    void Update(float seconds) override;

private:
    Lasts m_Lasts;
    bool m_FollowsServer;  // remote fighters go on to where the server sees them
};

}  // namespace game
