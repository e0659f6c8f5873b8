#pragma once

#include "ai/AIFSMState.h"

namespace game {

class Skill;

// Walks up to the target on its own side of him, as near as the chosen skill asks for.
class ApproachStage : public AIFSMState {
protected:
    explicit ApproachStage(float tolerance = 0.5f) : AIFSMState(tolerance) {}

    void OnEnter() override;
    void TryMoveToTarget(bool otherSide) override;
    void OnWay(bool isFound, Vec3 end) override;
    void OnLeave() override;
    virtual float GetFollowGap() const;

    bool IsInReach(const Character& target, float least, float most, float depth) const;
    Ptr<Skill> FindSkill(int32_t entry) const;  // a slot, or the code of a blow out of a run or in the air
    bool CheckCast(Ptr<Skill> skill) const;
    // For its time, its energy or its uses, or for a run or a jump: another one is drawn.
    bool MustWait(const Skill& skill) const;

    Ref<Skill> m_Skill;

private:
    bool HasMoved(const Character& target) const;

    std::array<bool, 2> m_IsBarred{};  // the target's right and left side, as long as he stays there
    Vec3 m_BarredAt;
    bool m_IsEnclosed = false;  // it comes to neither side of him there
    Vec3 m_Here;                // from where it has not got away ...
    float m_Held = 0;           // ... for so many seconds of walking
    bool m_IsNearest = false;   // nor does it come any nearer
};

// Casts when it is there, and waits beside the target in between. The kinds choose the skill.
class FightStage : public ApproachStage {
protected:
    struct Manner {
        float m_Tolerance = 0.5f;
        float m_LooksEvery = 0.2f;  // seconds, whether it still stands in its place
        bool m_SkipsFailedWays = false;
        bool m_RemembersNearest = false;  // how near it has been to its place, not how far it is now
    };
    // The place to wait: so far beside the target, give or take. It sets out when farther from there than
    // m_Leave, and stops when nearer than m_Arrive.
    struct Waiting {
        float m_Aside = 0, m_Scatter = 0, m_Leave = 0, m_Arrive = 0;
    };
    explicit FightStage(const Manner& manner) : ApproachStage(manner.m_Tolerance), m_Manner(manner) {}

    void Prepare(std::string_view cooling, std::string_view firstWait, const Waiting& waiting);
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnWay(bool isFound, Vec3 end) override;

    virtual bool ChooseSkill() = 0;  // sets m_Skill; whether it can start now
    virtual void OnChosen() {}       // it only has to come near
    virtual void OnCast() {}
    virtual bool GoBack() { return false; }  // it has something else to do

    void ForgetPlace() { m_Offset = {}; }

    Waiting m_Waiting;
    float m_SinceLook = 0;  // seconds

private:
    void TryAutoAttackBySkill();
    void TryMoveToPoint(const Character& target, bool otherSide);
    void ChoosePlace(const Character& target, bool otherSide);

    const Manner m_Manner;
    bool m_IsReady = false;  // it has its row
    std::string m_FirstWait;
    std::array<float, 2> m_Cooling{};
    float m_Cool = 0;  // seconds left
    Vec3 m_Offset;     // of the place to wait from the target; zero: none is chosen
    float m_PlaceDistance = 0;
};

}  // namespace game
