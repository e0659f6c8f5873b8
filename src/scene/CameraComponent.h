#pragma once

#include "engine/Tweens.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "engine/picture/ScreenFilter.h"
#include "framework/Module.h"
#include "scene/SceneEvents.h"
#include "scene/camera/CloseUp.h"
#include "scene/camera/Follow.h"

namespace game {

// The battle camera: its object is the rig, which follows a fighter inside the level's box. Below it stand
// CameraNode (offset and tilt), CameraAnim (moved by clips in close-ups) and the camera itself, which shakes.
// Until a level sets the box, it is a point, and the rig stands there.
class CameraComponent final : public Module {
public:
    static const ClassOf<CameraComponent, Module> s_Class;

    // The parts of the rig; without one, the camera is whichever shows the world.
    Ptr<Camera> GetMainCamera() const;
    void SetMainCamera(Ptr<Camera> camera) { m_Camera = camera; }
    Ptr<Object> GetCameraNode() const { return m_Node.Get(); }
    Ptr<Object> GetProjectShadow() const { return m_ProjectShadow.Get(); }

    Ptr<Object> GetLookTarget() const { return m_LookTarget.Get(); }
    void SetLookTarget(Ptr<Object> target) { m_LookTarget = target; }

    // The level's box. With left and right at one place they give the view's own edges.
    float GetMaxLeft() const { return m_Box.m_Left == m_Box.m_Right ? GetMaxPosLeft() : m_Box.m_Left; }
    float GetMaxRight() const { return m_Box.m_Left == m_Box.m_Right ? GetMaxPosRight() : m_Box.m_Right; }
    float GetMaxBack() const { return m_Box.m_Back; }
    float GetMaxForward() const { return m_Box.m_Forward; }
    void SetMaxLeft(float x) { m_Box.m_Left = x; }
    void SetMaxRight(float x) { m_Box.m_Right = x; }
    void SetMaxBack(float z) { m_Box.m_Back = z; }
    void SetMaxForward(float z) { m_Box.m_Forward = z; }
    float GetMaxPosLeft() const { return m_Corners.empty() ? 0 : m_Corners[0].x; }
    float GetMaxPosRight() const { return m_Corners.empty() ? 0 : m_Corners[1].x; }
    LockCameraLeftRight GetLockCameraLeftRight() const { return m_Box.m_LockLeftRight; }
    void SetLockCameraLeftRight(LockCameraLeftRight lock) { m_Box.m_LockLeftRight = lock; }
    LockCameraUpDown GetLockCameraUpDown() const { return m_Box.m_LockUpDown; }
    void SetLockCameraUpDown(LockCameraUpDown lock) { m_Box.m_LockUpDown = lock; }
    bool IsLockY() const { return m_LockY; }  // the rig keeps its height
    void SetLockY(bool lock) { m_LockY = lock || ScriptLockY; }

    // Questions about the view.
    std::vector<Vec3> GetCorners(float distance) const;  // upper left, upper right, lower left, lower right
    Vec3 GetPosLookTarget(Object& target);               // where the rig would stand for it
    bool IsInView(Vec3 point) const;

    // The pose that the level has set, apart from clips and close-ups.
    void ResetCameraSetting() { ResetCameraSetting(Position, Rotation, YRotation); }
    void ResetCameraSetting(Vec3 position, Vec3 rotation, float yRotation);
    void ResetData();  // a level ends: nothing is locked any more
    void SetCameraEnable(bool enabled);
    void SetMainCityCamera();  // the city has a camera of its own

    // In a fight. A text pose is "x&y&z" or "x&y&z&pitch&yaw&roll&turn of the rig".
    void CameraClose_Up(float seconds, const std::string& pose, const std::string& roomEffect,
                        const std::string& clip, const std::string& uiItem);
    void CameraClose_Up(float seconds, float speed);  // slow motion
    void CameraClose_Up(float speed);
    bool IsInCloseUP() const { return m_CloseUp.IsRunning(); }
    float GetCameraFOV() const { return GetMainCamera()->GetFieldOfView(); }
    void SetCameraFOV(float degrees);
    void CameraFOVChange(float change, float seconds, float delay);  // jumps, and glides back after the delay
    void SetCameraFilter(int32_t cameraConfigID);

    // Offsets change nothing: they are there for whoever names them.
    void CameraOffsetStart(Vec3 /*offset*/, float /*seconds*/, int32_t /*index*/) {}
    void CameraoffsetEnd() {}
    void CameraStopAndReturn() {}
    bool CameraIsOffsetIng() const { return false; }

    Vec3 Position, Rotation;  // of CameraNode
    float YRotation = 0;      // of the rig
    bool LookAtTarget = true;
    float MaxDistance = 2;     // the scripts' own
    bool ScriptLockY = false;  // nobody may let the height go
    bool m_bShowOtherPlayerShadow = false;
    int32_t CameraOffsetIndex = 0;
    float CameraOffsetReturnTime = 0;

private:
    friend class CloseUp;

    void OnCreated() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnLateUpdate() override;

    void FindRig();
    void FindDistanceCorners();
    float GetHalfWidth() const { return (GetMaxPosRight() - GetMaxPosLeft()) * 0.5f; }
    void FadeScenery();
    void FadeBefore(Vec3 point);
    void Follow();
    void GlideBack(float seconds);

    void OnHandleCameraShake(const Value& argument);
    void StartShake(int64_t kind, float seconds);
    void TrembleOn(float seconds);
    void OnRealtimeShadow();
    void OnCameraEffectChange();
    void OnColourTableLoaded(std::string_view key, const Value& asset);

    float m_Speed = 16;
    Ref<Object> m_Node, m_ProjectShadow, m_LookTarget;
    Ref<Animation> m_Anim;
    Ref<Camera> m_Camera, m_EffectCamera, m_ShadowProjectorCamera;
    Ref<Camera> m_MainCityCamera, m_MainCityShadowProjectorCamera;
    Ref<ScreenFilter> m_CameraFilter;

    CameraBox m_Box;
    std::vector<Vec3> m_Corners;     // of the view, at the target's distance; empty before the first look
    std::vector<RayHit> m_InTheWay;  // kept for its memory
    bool m_LockY = false;
    bool m_IsInRotate = false;  // the pose glides back after a close-up
    float m_LerpRotateTime = 0;
    float m_FirstFieldOfView = 0;  // what every level begins with
    NumberRun m_FovKick;
    CameraShakeInfo m_Tremble;  // with the seconds that are left of it
    float m_BlowTime = 0;       // of a blow's shake, which covers it
    std::string m_ColourTable;  // the wanted one
    CloseUp m_CloseUp{*this};
};

// Beside an Animation: events of its clips that are numbers set the game's speed.
class CameraAnimEventCallback final : public Component {
public:
    static const ClassOf<CameraAnimEventCallback, Component> s_Class;
    void AniEventCallback(float speed);
};

namespace OtherTool {

Vec3 GetPointOnCameraArea(Vec3 point);          // pulls it to where the camera may follow
Vec3 GetFrezzeModeDirection(float x, float z);  // where a stick points, as the battle camera looks

}  // namespace OtherTool
}  // namespace game
