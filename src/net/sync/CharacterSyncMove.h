#pragma once

#include "action/ActionState.h"
#include "base/Maths.h"
#include "core/Callback.h"

namespace game {

class Character;

// Leads one fighter where the server says that it is: it walks there, as fast as the server has told, faster
// when it lags and slower when it is ahead.
class CharacterSyncMove final : public Live {
public:
    explicit CharacterSyncMove(Character& owner);

    void SetMoveToPos(Vec3 point, bool useHeight, bool isSkill);
    void ResetNetMove();            // with each new state
    void OnFixedUpdate();           // each physics step; the fighter may change its state
    bool MoveToPos(float seconds);  // each frame; whether it moved along the ground
    float GetReportedSpeed() const { return m_ReportedSpeed; }

    // A straight slide. On the ground, if asked for.
    void DoLinerMove(Vec3 end, float seconds, bool toGround, const Callback<>& done);
    // A flight over the top to where it is knocked down, no further than a wall's x and z.
    void DoMove(Vec3 top, Vec3 end, float seconds, Vec2 wall);

private:
    float GetFlatDistance() const;
    CHARACTER_STATE GetToldState() const;
    void Aim();
    void PlanHeight();
    void Fly();
    Vec3 GetFlightPoint(float part) const;

    Character& m_Owner;
    Vec3 m_Target, m_Direction;
    bool m_IsMoving = false, m_UsesHeight = false;
    float m_ReportedSpeed = 0;  // along the ground, as the server told it
    float m_Speed = 0, m_MostSpeed = 0, m_VerticalSpeed = 0;
    float m_Up = -1;   // or 1
    float m_Time = 0;  // left until it should be there

    struct Flight {
        Vec3 m_Start, m_Top;
        Vec2 m_Wall;
        float m_Seconds, m_Passed = 0;
    };
    std::optional<Flight> m_Flight;
};

}  // namespace game
