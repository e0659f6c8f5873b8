#pragma once

#include <optional>
#include <string>

#include "base/Maths.h"

namespace game {

class CameraComponent;

// A great skill of the player's: a second camera shows it alone, the others wait, and the pose glides back
// afterwards. Slow motion is the small form of it.
class CloseUp {
public:
    explicit CloseUp(CameraComponent& camera) : m_Camera(camera) {}

    void Begin(float seconds, const std::string& pose, const std::string& roomEffect,
               const std::string& clip);
    void BeginSlow(float seconds, float speed);
    void Update(float seconds);  // of game time
    void Aim();                  // after the rig has moved
    void BreakOff();             // its level ends
    bool IsRunning() const { return m_IsInCloseUp || m_IsInSlow; }
    bool HasPose() const { return m_HasPose; }  // of its own, which nobody else may change

private:
    void HideOthers();
    void ShowRoom(const std::string& effect);
    void ShowScenery(bool isShown);
    void TakePose();
    void End();
    void Return();

    CameraComponent& m_Camera;
    bool m_IsInCloseUp = false;  // until it has returned
    bool m_HasPose = false;
    bool m_IsReturning = false, m_IsInSlow = false;
    bool m_IsHidden = false;  // what is not the fighter's
    float m_Duration = 0, m_Time = 0;
    float m_SlowDuration = 0, m_SlowTime = 0;
    int32_t m_RoomEffect = 0;         // an entity; 0: none
    std::string m_Pose;               // until the camera has taken it
    Vec3 m_ClipPlace;                 // where its clip has moved the camera, from the pose on
    Vec3 m_ArmPlace;                  // where it was put last: elsewhere, the clip has moved it
    std::optional<float> m_LastTurn;  // the rig's, when a pose has changed it
    float m_PoseTurn = 0;             // to this
};

}  // namespace game
