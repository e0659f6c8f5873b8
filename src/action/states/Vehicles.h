#pragma once

#include "action/State.h"
#include "action/appears/Move.h"
#include "character/Character.h"

namespace game {

// Riding: in, sitting, driving and out. The vehicle itself is a unit of the scene.

// At once, as for the dead, who hear of no state. They drive off when they have risen.
void LeaveVehicle(Character& owner);
void PrepareRide(Character& owner, const StateParams& params);

// Texts: 1 to be driven, else to drive; clips of getting in and of sitting; speed; skills of the vehicle.
class GoIntoVehicleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_GoIntoVehicle;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;
    void HandOn(CharacterAI& ai) const;  // to the state that follows

    std::string m_SkillType;

private:
    int32_t m_GoinAnimId = 0, m_StayAnimId = 0, m_TurnType = 0;
    float m_Speed = 0;
};

class StayVehicleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_StayVehicle;
    void Enter(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

    int32_t m_StayAnimId = 0;
    Ref<EntityLogic> m_Seat;  // none when only its clips are known
};

// {clip}, as a text
class GoOutVehicleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_GoOutVehicle;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void Execute(CharacterAI& ai) override;
    void Exit(CharacterAI& ai) override;

private:
    int32_t m_GoOutAnimId = 0;
};

// As MoveState, but it lasts until something else is asked for.
class DriveVehicleState final : public State {
public:
    static constexpr CHARACTER_STATE kState = CHARACTER_STATE::CS_DriveVehicle;
    void SetParam(const StateParams& params) override;
    void Enter(CharacterAI& ai) override;
    void ForgetGoal();

    int32_t m_StayAnimId = 0;

private:
    bool m_IsNewGoal = false;
    MoveType m_MoveType = MoveType::MT_Null;
    Vec3 m_MovePos, m_MoveDir;
    Ref<Character> m_Target;
    float m_StopDis = 0;
    StateCallback m_Reached;
};

class DriveVehicleAppear final : public MoveAppear {
public:
    DriveVehicleAppear() : MoveAppear(0, 0, false) {}
    void SetDriverAnim(int32_t animation) { m_DriverAnimName = GetName(animation); }
    void BeginPath() { m_MovePathIndex = 1; }  // the first point is the start

    void Active() override;
    void Update(float seconds) override;

    float m_VehicleSpeed = 0;

private:
    void OnDeActive() override;
    bool IsOver() override;
    void MoveToDir() override;
    void FollowServer(float /*seconds*/) override {}  // the vehicle does
    float GetPathSpeed() override { return m_VehicleSpeed; }
    void ShowPathStep(float speed) override;
    void ShowDirection();
    void PlayClip(const std::string& clip);

    std::string m_DriverAnimName;
};

}  // namespace game
