#pragma once

#include "base/Maths.h"
#include "core/Class.h"

namespace game {

class Character;
class CharacterController;

// Moves one character: gathers all that a frame asks for, adds gravity and drift, and moves once.
class CharacterControllerManager final : public Live {
public:
    static const ClassOf<CharacterControllerManager> s_Class;
    CharacterControllerManager(Character& owner, Ptr<CharacterController> controller);

    void Update(float seconds);
    void Move(Vec3 way) { m_MoveDir += way; }  // in metres, for this frame
    void ForgetWay() { m_MoveDir.x = m_MoveDir.z = 0; }
    bool IsGround() const;
    bool IsHanging() const;  // on a thing that carries him, or on his summoner
    Ptr<CharacterController> GetController() const { return m_Controller.Get(); }
    float GetRadius() const;  // of the controller

    float Gravity;
    float CharacterGravitySpeed = 0;  // upward
    bool IsStopUseGravitySpeed = false;
    bool m_IsCanMove = true;  // along the ground
    float m_ConstantSpeed;    // along x

private:
    void UpdateGravity(float seconds);
    bool GetCharacterIsInGround() const;
    void GetIsFallDown();  // who has fallen out of the world comes back

    Character& m_Owner;
    Ref<CharacterController> m_Controller;
    Vec3 m_MoveDir;
};

}  // namespace game
