#pragma once

#include "base/Maths.h"
#include "character/Character.h"
#include "scene/LevelScriptBase.h"

// What scripts do with the battle camera. Poses are written "x;y;z|pitch;yaw;roll|turn of the rig".
namespace game {

struct CameraPose {
    Vec3 m_Position, m_Rotation;
    float m_Turn = 0;

    static std::optional<CameraPose> Read(
        std::string_view text);  // none, and a line in the log, when parts are missing
    static CameraPose OfCamera();
    void Store() const;  // for the camera, which shows it from now on
};

// A flight to somebody (1 is 1) or to a point (2), named by (4), there (5), a stop (2) in a pose (3), and
// back (6).
class ScriptCameraAnimation final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnLevel() override;
    void OnReplaced() override { m_IsLatest = false; }  // two would pull the camera to and fro
    Vec3 FindGoal() const;

    CameraPose m_Start;
    Vec3 m_From, m_Goal;
    float m_Time = 0;
    bool m_IsLatest = true;  // it has the camera
};

// Something that glides to its end while the next stages run; at once with a duration of 0.
class GlidingScript : public LevelScriptBase {
protected:
    void Start(const char* what, float duration);  // which ends the one before it of the same
    virtual void Show(float part) = 0;             // 0 to 1

private:
    void OnUpdate(float seconds) override;
    float m_Duration = 0, m_Time = 0;
};

class ScriptCameraParam final : public GlidingScript {  // within (1) to a pose (2)
    void OnEnter() override;
    void Show(float part) override;
    CameraPose m_From, m_To;
};

class ScriptCameraRange final
    : public GlidingScript {  // within (1) to "left|right" (2) and "forward|back" (3)
    void OnEnter() override;
    void Show(float part) override;
    struct Box {
        float m_Left, m_Right, m_Forward, m_Back;
    };
    Box m_From{}, m_To{};
};

class ScriptChangeCameraFOV final : public GlidingScript {  // to so many degrees (1) within (2)
    void OnEnter() override;
    void Show(float part) override;
    float m_From = 0;
};

void LockCamera(const LevelScriptBase& script);   // along x (1) and z (2)
void ShakeCamera(const LevelScriptBase& script);  // 1 (1) shakes by a kind (2) until it is stopped
void PlaceCamera(const LevelScriptBase& script);  // the rig, at "x|y|z" (1)

}  // namespace game
