#include "levelscript/Camera.h"

#include <numbers>

#include "base/Log.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "levelscript/Labels.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

CameraComponent& GetBattleCamera() { return *GameEntry::Camera; }

CameraPose Blend(const CameraPose& from, const CameraPose& to, float part) {
    return {Lerp(from.m_Position, to.m_Position, part), Lerp(from.m_Rotation, to.m_Rotation, part),
            std::lerp(from.m_Turn, to.m_Turn, part)};
}

void Show(const CameraPose& pose) {
    GetBattleCamera().ResetCameraSetting(pose.m_Position, pose.m_Rotation, pose.m_Turn);
}

// A phase without length is over.
float PartOf(float time, float length) { return length <= 0 ? 1 : std::clamp(time / length, 0.0f, 1.0f); }

float Ease(float part) { return 0.5f - 0.5f * std::cos(part * std::numbers::pi_v<float>); }  // at both ends

std::optional<std::pair<float, float>> ReadPair(std::string_view text) {
    const std::vector<std::string> parts = OtherTool::SplitToString(text, "|");
    if (parts.size() < 2) {
        LogError("\"" + std::string(text) + "\" shall be two numbers");
        return std::nullopt;
    }
    return std::pair(StringUtil::ToFloat(parts[0]), StringUtil::ToFloat(parts[1]));
}

}  // namespace

std::optional<CameraPose> CameraPose::Read(std::string_view text) {
    const std::vector<std::string> parts = OtherTool::SplitToString(text, "|");
    if (parts.size() < 3) {
        LogError("\"" + std::string(text) + "\" is no pose of the camera");
        return std::nullopt;
    }
    return CameraPose{OtherTool::SplitToVector3(parts[0], ";"), OtherTool::SplitToVector3(parts[1], ";"),
                      StringUtil::ToFloat(parts[2])};
}

CameraPose CameraPose::OfCamera() {
    return {GetBattleCamera().Position, GetBattleCamera().Rotation, GetBattleCamera().YRotation};
}

void CameraPose::Store() const {
    GetBattleCamera().Position = m_Position;
    GetBattleCamera().Rotation = m_Rotation;
    GetBattleCamera().YRotation = m_Turn;
    GetBattleCamera().ResetCameraSetting();
}

// ---- a flight ----

void ScriptCameraAnimation::OnEnter() {
    const std::optional<CameraPose> pose = CameraPose::Read(GetText(3));
    if (!GameEntry::SceneData->GetCurrentSceneData() || !pose) return ChangeToNext();
    TakeTask("flight");
    GetBattleCamera().LookAtTarget = false;
    m_From = GetBattleCamera().GetObject().GetPosition();
    m_Start = CameraPose::OfCamera();
    GetBattleCamera().Position = pose->m_Position;  // it stays so afterwards
    GetBattleCamera().Rotation = pose->m_Rotation;
    GetBattleCamera().YRotation = pose->m_Turn;
    m_Goal = FindGoal();
}

Vec3 ScriptCameraAnimation::FindGoal() const {
    if (GetInt(1) == 1) {
        const Ptr<Character> goal = Labels::GetReference(GetInt(4));
        return goal ? goal->GetPosition() : Vec3{};
    }
    const Labels::Point* point = GetInt(1) == 2 ? Labels::FindPathPoint(GetInt(4)) : nullptr;
    return point ? Labels::PositionOf(*point) : Vec3{};
}

void ScriptCameraAnimation::OnUpdate(float seconds) {
    m_Time += seconds;
    const float there = GetFloat(5), stay = GetFloat(2), back = GetFloat(6);
    Object& rig = GetBattleCamera().GetObject();
    if (m_Time > there + stay + back) {
        if (m_IsLatest) GetBattleCamera().ResetCameraSetting();
        ChangeToNext();
    } else if (!m_IsLatest) {
        return;
    } else if (m_Time > there + stay) {
        if (const Ptr<Character> player = GameEntry::Character->GetMainPlayer())
            m_From = GetBattleCamera().GetPosLookTarget(player->GetObject());
        const float part = PartOf(m_Time - there - stay, back);
        Show(Blend(CameraPose::OfCamera(), m_Start, part));
        rig.SetPosition(Lerp(m_Goal, m_From, part));
    } else {
        const float part = PartOf(m_Time, there);
        Show(Blend(m_Start, CameraPose::OfCamera(), part));  // a glide may have changed it
        rig.SetPosition(Lerp(m_From, m_Goal, part));
    }
}

void ScriptCameraAnimation::OnLevel() {
    if (m_IsLatest) GetBattleCamera().LookAtTarget = true;
}

// ---- glides ----

void GlidingScript::Start(const char* what, float duration) {
    TakeTask(what);
    m_Duration = duration;
    if (duration > 0) return GoToNext();
    Show(1);
    ChangeToNext();
}

void GlidingScript::OnUpdate(float seconds) {
    m_Time += seconds;
    Show(PartOf(m_Time, m_Duration));
    if (m_Time > m_Duration) StopSelf();
}

void ScriptCameraParam::OnEnter() {
    const std::optional<CameraPose> pose = CameraPose::Read(GetText(2));
    if (!pose) return ChangeToNext();
    m_From = CameraPose::OfCamera();
    m_To = *pose;
    Start("camera's pose", GetFloat(1));
}

void ScriptCameraParam::Show(float part) { Blend(m_From, m_To, Ease(part)).Store(); }

void ScriptCameraRange::OnEnter() {
    const auto sides = ReadPair(GetText(2)), depth = ReadPair(GetText(3));
    if (!sides || !depth) return ChangeToNext();
    m_To = {sides->first, sides->second, depth->first, depth->second};
    const CameraComponent& camera = GetBattleCamera();
    m_From = {camera.GetMaxLeft(), camera.GetMaxRight(), camera.GetMaxForward(), camera.GetMaxBack()};
    // What shrinks begins at the edge of the picture.
    if (m_From.m_Left < m_To.m_Left) m_From.m_Left = std::max(m_From.m_Left, camera.GetMaxPosLeft());
    if (m_From.m_Right > m_To.m_Right) m_From.m_Right = std::min(m_From.m_Right, camera.GetMaxPosRight());
    Start("camera's box", GetFloat(1));
}

void ScriptCameraRange::Show(float part) {
    GetBattleCamera().SetMaxLeft(std::lerp(m_From.m_Left, m_To.m_Left, part));
    GetBattleCamera().SetMaxRight(std::lerp(m_From.m_Right, m_To.m_Right, part));
    GetBattleCamera().SetMaxForward(std::lerp(m_From.m_Forward, m_To.m_Forward, part));
    GetBattleCamera().SetMaxBack(std::lerp(m_From.m_Back, m_To.m_Back, part));
}

void ScriptChangeCameraFOV::OnEnter() {
    m_From = GetBattleCamera().GetCameraFOV();
    Start("field of view", GetFloat(2));
}

void ScriptChangeCameraFOV::Show(float part) {
    GetBattleCamera().SetCameraFOV(std::lerp(m_From, GetFloat(1), part));
}

// ---- at once ----

void LockCamera(const LevelScriptBase& script) {
    GetBattleCamera().SetLockCameraLeftRight(static_cast<LockCameraLeftRight>(script.GetInt(1)));
    GetBattleCamera().SetLockCameraUpDown(static_cast<LockCameraUpDown>(script.GetInt(2)));
}

void ShakeCamera(const LevelScriptBase& script) {
    constexpr float kUntilStopped = 43200;
    if (script.GetInt(1) == 1)
        BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, CameraShakeInfo{script.GetInt(2), kUntilStopped});
    else BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, 0);
}

void PlaceCamera(const LevelScriptBase& script) {
    if (OtherTool::SplitToString(script.GetText(1), "|").size() < 3)
        LogError("\"" + std::string(script.GetText(1)) + "\" is no place for the camera");
    else GetBattleCamera().GetObject().SetPosition(OtherTool::SplitToVector3(script.GetText(1), "|"));
}

}  // namespace game
