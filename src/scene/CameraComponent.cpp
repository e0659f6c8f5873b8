#include "scene/CameraComponent.h"

#include "base/Text.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/ResourcesExtension.h"
#include "config/tables/SceneTables.h"
#include "effect/MobileBloom.h"
#include "engine/path/Paths.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"
#include "scene/SceneDataManager.h"
#include "scene/look/SceneAlphaSetting.h"

namespace game {
namespace {

constexpr float kWidened = 10;   // how much further to the sides a close-up may go
constexpr float kGlideTime = 1;  // seconds in which the pose comes back
constexpr float kCameraMargin = 0.7f;
constexpr float kChest = 0.8f;  // above the feet of who shall be seen

struct Shake {
    Vec3 m_Strength;
    float m_Seconds;
};
constexpr Shake kShakes[] = {
    {{}, 0},                // none
    {{0, 0.04f, 0}, 0.2f},  // forced: slight, medium, violent, very violent
    {{0, 0.12f, 0}, 0.5f},
    {{0, 0.7f, 0}, 0.7f},
    {{0, 1, 0}, 0.8f},
    {{0.045f, 0.045f, -0.045f}, 0.5f},  // of a hit: the same
    {{0.12f, 0.12f, -0.12f}, 0.5f},
    {{0, 2, 0}, 0.7f},
    {{0, 1.5f, 0}, 0.8f},
    {{0.0825f, 0.0825f, -0.0825f}, 0.5f},  // between slight and medium
    {{0.21f, 0.16f, -0.01f}, 0.6f},        // between medium and violent
};
const Shake& ShakeOf(int64_t kind) { return kShakes[kind > 0 && kind < std::ssize(kShakes) ? kind : 0]; }

}  // namespace

const ClassOf<CameraComponent, Module> CameraComponent::s_Class{
    "CameraComponent",
    Field("Speed", &CameraComponent::m_Speed),
    Property("MainCamera", &CameraComponent::GetMainCamera, &CameraComponent::SetMainCamera),
    Property("CameraNode", &CameraComponent::GetCameraNode),
    Property("ProjectShadow", &CameraComponent::GetProjectShadow),
    Property("LookTarget", &CameraComponent::GetLookTarget, &CameraComponent::SetLookTarget),
    Field("LookAtTarget", &CameraComponent::LookAtTarget),
    Field("MaxDistance", &CameraComponent::MaxDistance),
    Property("MaxLeft", &CameraComponent::GetMaxLeft, &CameraComponent::SetMaxLeft),
    Property("MaxRight", &CameraComponent::GetMaxRight, &CameraComponent::SetMaxRight),
    Property("MaxBack", &CameraComponent::GetMaxBack, &CameraComponent::SetMaxBack),
    Property("MaxForward", &CameraComponent::GetMaxForward, &CameraComponent::SetMaxForward),
    Property("MaxPosLeft", &CameraComponent::GetMaxPosLeft),
    Property("MaxPosRight", &CameraComponent::GetMaxPosRight),
    Field("Position", &CameraComponent::Position),
    Field("Rotation", &CameraComponent::Rotation),
    Field("YRotation", &CameraComponent::YRotation),
    Property("LockY", &CameraComponent::IsLockY, &CameraComponent::SetLockY),
    Field("m_LockY", &CameraComponent::m_LockY),
    Field("ScriptLockY", &CameraComponent::ScriptLockY),
    Property("LockCameraLeftRight", &CameraComponent::GetLockCameraLeftRight,
             &CameraComponent::SetLockCameraLeftRight),
    Property("LockCameraUpDown", &CameraComponent::GetLockCameraUpDown,
             &CameraComponent::SetLockCameraUpDown),
    Property("IsInCloseUP", &CameraComponent::IsInCloseUP),
    Field("m_bShowOtherPlayerShadow", &CameraComponent::m_bShowOtherPlayerShadow),
    Field("ShowOtherPlayerShadow", &CameraComponent::m_bShowOtherPlayerShadow),
    Method("SetCameraEnable", &CameraComponent::SetCameraEnable),
    Method("CameraClose_Up",
           Overload<float, const std::string&, const std::string&, const std::string&, const std::string&>(
               &CameraComponent::CameraClose_Up)),
    Method("GetPosLookTarget", &CameraComponent::GetPosLookTarget),
    Method("ResetCameraSetting", Overload<>(&CameraComponent::ResetCameraSetting)),
    Method("ResetCameraSetting", Overload<Vec3, Vec3, float>(&CameraComponent::ResetCameraSetting)),
    Method("GetCameraFOV", &CameraComponent::GetCameraFOV),
    Method("SetCameraFOV", &CameraComponent::SetCameraFOV),
    Method("SetCameraFilter", &CameraComponent::SetCameraFilter),
    Method("SetMainCityCamera", &CameraComponent::SetMainCityCamera),
    Method("ResetData", &CameraComponent::ResetData),
    Method("IsInView", &CameraComponent::IsInView),
};

const ClassOf<CameraAnimEventCallback, Component> CameraAnimEventCallback::s_Class{
    "CameraAnimEventCallback",
    Method("AniEventCallback", &CameraAnimEventCallback::AniEventCallback),
};

void CameraComponent::OnCreated() {
    FindRig();
    Hear(EVENT_FIGHT_CAMERA_SHAKE, &CameraComponent::OnHandleCameraShake);
    Hear(EVENT_SYS_REALTIMESHADOW_TRIGGER, &CameraComponent::OnRealtimeShadow);
    Hear(EVENT_SYS_CameraEffect_Trigger, &CameraComponent::OnCameraEffectChange);
}

void CameraComponent::FindRig() {
    const Object& rig = GetObject();
    const auto find = [&]<class T>(const char* path, Ref<T>& part) {
        if (const Ptr<Object> found = rig.FindChild(path)) part = found->Get<T>();
    };
    m_Node = rig.FindChild("CameraNode");
    m_ProjectShadow = rig.FindChild("ProjectorShadow");
    find("CameraNode/CameraAnim", m_Anim);
    find("CameraNode/CameraAnim/Main Camera", m_Camera);
    find("CameraNode/CameraAnim/Main Camera", m_CameraFilter);
    find("CameraNode/CameraAnim/Main Camera/EffectCamera", m_EffectCamera);
    find("ProjectorShadow", m_ShadowProjectorCamera);
    if (m_EffectCamera) m_EffectCamera->GetObject().SetActive(false);
    if (m_Camera) m_FirstFieldOfView = m_Camera->GetFieldOfView();
}

void CameraComponent::OnStart() {
    OnRealtimeShadow();
    OnCameraEffectChange();
}

Ptr<Camera> CameraComponent::GetMainCamera() const {
    if (m_Camera) return m_Camera.Get();
    return GetWorld().Get<Picture>().GetMainCamera();
}

void CameraComponent::OnUpdate() {
    const float seconds = GetWorld().GetClock().m_FrameTime;
    if (m_FovKick.IsRunning() && m_Camera) m_Camera->SetFieldOfView(m_FovKick.Advance(seconds));
    TrembleOn(seconds);
    m_CloseUp.Update(seconds);
    GlideBack(seconds);
}

// Each frame goes on from where the node is, so that it comes to rest softly.
void CameraComponent::GlideBack(float seconds) {
    if (!m_IsInRotate) return;
    m_LerpRotateTime += seconds;
    if (m_LerpRotateTime > kGlideTime || !m_Node) {
        m_IsInRotate = false;
        return;
    }
    const float part = m_LerpRotateTime / kGlideTime;
    m_Node->SetLocalEuler(Lerp(m_Node->GetLocalEuler(), Rotation, part));
    m_Node->SetLocalPosition(Lerp(m_Node->GetLocalPosition(), Position, part));
}

void CameraComponent::OnLateUpdate() {
    if (!m_Camera || !m_LookTarget) return;
    FadeScenery();
    if (LookAtTarget) Follow();
    m_CloseUp.Aim();
}

void CameraComponent::Follow() {
    Object& rig = GetObject();
    const Vec3 target = m_LookTarget->GetPosition();
    if (m_Box.IsPoint()) {
        rig.SetPosition({m_Box.m_Left, target.y, m_Box.m_Back});
        return FindDistanceCorners();  // fighters stay between the edges of the view
    }
    FindDistanceCorners();
    const Vec3 now = rig.GetPosition();
    Vec3 next = m_Box.Follow(now, target, GetHalfWidth(), IsInCloseUP() ? kWidened : 0, m_Speed,
                             GetWorld().GetClock().m_FrameTime);
    if (m_LockY) next.y = now.y;
    rig.SetPosition(next);
}

// What stands between the camera and the fighters lets them shine through.
void CameraComponent::FadeScenery() {
    FadeBefore(m_LookTarget->GetPosition() + Vec3{0, kChest, 0});
    for (const Ref<Character>& foe : GameEntry::Character->GetAllMonsters()) {
        const Vec3 chest = foe->GetPosition() + Vec3{0, kChest, 0};
        if (foe->IsVisible() && IsInView(chest)) FadeBefore(chest);
    }
}

void CameraComponent::FadeBefore(Vec3 point) {
    const Object& eye = m_Camera->GetObject();
    const Vec3 way = point - eye.GetPosition();
    GetWorld().Get<Physics>().CastAll(m_InTheWay, eye.GetPosition(), Normalized(way), Length(way),
                                      layers::MaskOf(layers::Default, layers::SceneUnit));
    for (const RayHit& hit : m_InTheWay)
        for (SceneAlphaSetting* scenery : hit.GetObject().GetAllBelow<SceneAlphaSetting>())
            scenery->SetAlpha();
}

std::vector<Vec3> CameraComponent::GetCorners(float distance) const {
    const Ptr<Camera> camera = GetMainCamera();
    const Object& eye = camera->GetObject();
    const Vec2 half = camera->GetHalf();
    const Vec3 up = eye.GetUp() * (half.y * distance), right = eye.GetRight() * (half.x * distance);
    const Vec3 middle = eye.GetPosition() + eye.GetForward() * distance;
    return {middle - right + up, middle + right + up, middle - right - up, middle + right - up};
}

void CameraComponent::FindDistanceCorners() {
    if (m_Node) m_Corners = GetCorners(-(m_Node->GetLocalPosition().z + 2));  // 2 m before the target
}

Vec3 CameraComponent::GetPosLookTarget(Object& target) {
    FindDistanceCorners();
    return m_Box.GetGoal(target.GetPosition(), GetHalfWidth());
}

bool CameraComponent::IsInView(Vec3 point) const {
    const Ptr<Camera> camera = GetMainCamera();
    if (!camera || !camera->IsRunning()) return false;
    const Vec3 place = camera->WorldToViewport(point);
    return place.z > 0 && place.x >= 0 && place.x <= 1 && place.y >= 0 && place.y <= 1;
}

void CameraComponent::ResetCameraSetting(Vec3 position, Vec3 rotation, float yRotation) {
    if (m_CloseUp.HasPose()) return;  // it comes afterwards
    m_IsInRotate = false;
    if (m_Node) {
        m_Node->SetLocalPosition(position);
        m_Node->SetLocalEuler(rotation);
    }
    GetObject().SetLocalEuler({0, yRotation, 0});
}

void CameraComponent::ResetData() {
    m_CloseUp.BreakOff();
    m_Box.m_LockLeftRight = LockCameraLeftRight::None;
    m_Box.m_LockUpDown = LockCameraUpDown::None;
    LookAtTarget = true;
    m_Tremble = {};
    m_BlowTime = 0;
    if (!m_Camera) return;
    SetCameraFOV(m_FirstFieldOfView);
    GetWorld().Get<Tweens>().RewindAll(m_Camera->GetObject());  // the ground may still tremble
}

void CameraComponent::SetCameraEnable(bool enabled) {
    for (const Ref<Camera>& camera :
         {m_Camera, m_ShadowProjectorCamera, m_MainCityCamera, m_MainCityShadowProjectorCamera})
        if (camera) camera->SetEnabled(enabled);
}

void CameraComponent::SetMainCityCamera() {
    const bool isCity = GameEntry::SceneData->IsMainCity();
    if (m_Node) m_Node->SetActive(!isCity);
    const Ptr<Object> place = isCity ? GetWorld().Find("RolePostion") : nullptr;
    const auto find = [&](const char* path) -> Ptr<Camera> {
        const Ptr<Object> holder = place ? place->FindChild(path) : nullptr;
        return holder ? holder->Get<Camera>() : nullptr;
    };
    m_MainCityCamera = find("Animation/Camera");
    m_MainCityShadowProjectorCamera = find("Animation/ProjectorShadow");
}

// One that says how long it lasts goes on when a blow's is over.
void CameraComponent::OnHandleCameraShake(const Value& argument) {
    const auto* info = argument.Find<const CameraShakeInfo>();
    const int64_t kind = info ? info->nType : argument.ToInt();
    if (info || kind == 0) m_Tremble = info ? *info : CameraShakeInfo();
    m_BlowTime = info || kind == 0 ? 0 : std::max(ShakeOf(kind).m_Seconds, 0.01f);
    StartShake(kind, info ? info->Duration : m_BlowTime);
}

void CameraComponent::StartShake(int64_t kind, float seconds) {
    if (!m_Camera) return;
    Tweens& tweens = GetWorld().Get<Tweens>();
    tweens.RewindAll(m_Camera->GetObject());
    if (ShakeOf(kind).m_Seconds > 0) tweens.Shake(m_Camera->GetObject(), ShakeOf(kind).m_Strength, seconds);
}

void CameraComponent::TrembleOn(float seconds) {
    m_Tremble.Duration = std::max(m_Tremble.Duration - seconds, 0.0f);
    if (m_BlowTime <= 0) return;
    m_BlowTime -= seconds;
    if (m_BlowTime <= 0 && m_Tremble.Duration > 0) StartShake(m_Tremble.nType, m_Tremble.Duration);
}

void CameraComponent::CameraClose_Up(float seconds, const std::string& pose, const std::string& roomEffect,
                                     const std::string& clip, const std::string&) {
    m_CloseUp.Begin(seconds, pose, roomEffect, clip);
}
void CameraComponent::CameraClose_Up(float seconds, float speed) { m_CloseUp.BeginSlow(seconds, speed); }

void CameraComponent::CameraClose_Up(float speed) {
    if (!IsOnline()) GameEntry::Base->SetGameSpeed(speed);
}

void CameraAnimEventCallback::AniEventCallback(float speed) { GameEntry::Camera->CameraClose_Up(speed); }

void CameraComponent::SetCameraFOV(float degrees) {
    m_FovKick = {};
    for (const Ref<Camera>& camera : {m_Camera, m_EffectCamera})
        if (camera) camera->SetFieldOfView(degrees);
}

void CameraComponent::CameraFOVChange(float change, float seconds, float delay) {
    if (!m_Camera || change == 0 || seconds == 0 || m_FovKick.IsRunning()) return;
    const float before = m_Camera->GetFieldOfView();
    m_Camera->SetFieldOfView(before + change);
    if (delay > 0) m_FovKick.Add(before + change, before + change, delay);
    m_FovKick.Add(before + change, before, seconds);
}

// One at a time: that of the map's filter, or else the camera's own.
static void ChooseGlow(const ScreenFilter& filter) {
    if (const Ptr<MobileBloom> glow = filter.GetObject().Get<MobileBloom>())
        glow->SetEnabled(GameEntry::Setting->GetBool(Constant::Setting::CameraEffect) && !filter.m_Bloom);
}

void CameraComponent::SetCameraFilter(int32_t cameraConfigID) {
    const auto* row = DataConfigCameraConfigInfoList::Singleton().GetInfoById(cameraConfigID);
    if (!m_CameraFilter || !row) return;
    ScreenFilter& filter = *m_CameraFilter;
    filter.m_Blur = row->Blur == 1;
    filter.m_BlurAmount = row->BlurAmount;
    filter.m_NumberOfPasses = Truncate(row->NumberOfPasses);
    filter.m_Bloom = row->Bloom == 1;
    filter.m_BloomColor = TextToColor("#" + std::string(row->BloomColor)).value_or(filter.m_BloomColor);
    filter.m_BloomAmount = row->BloomAmount;
    filter.m_BloomThreshold = row->BlomThreshold;
    filter.m_Lut = row->LUT == 1;
    filter.m_LutDimension = Truncate(row->LutDimension);
    filter.m_LutAmount = row->LutAmount;
    filter.m_LutTexture = nullptr;
    m_ColourTable = filter.m_Lut ? AssetUtility::Scene::GetColourTable(row->Camera_ID) : "";
    if (filter.m_Lut)
        ResourcesExtension::LoadAsset(m_ColourTable, On(&CameraComponent::OnColourTableLoaded, this), 0,
                                      &Texture::s_Class);
    filter.m_ImageFiltering = row->ImageFiltering == 1;
    filter.m_Contrast = row->Contrast;
    filter.m_Brightness = row->Brightness;
    filter.m_Saturation = row->Saturation;
    filter.m_Exposure = row->Exposure;
    filter.m_Gamma = row->Gamma;
    filter.m_Vignette = row->Vignette == 1;
    filter.m_VignetteValue = row->VignetteValue;
    ChooseGlow(filter);
}

void CameraComponent::OnColourTableLoaded(std::string_view key, const Value& asset) {
    auto* table = asset.Find<Texture>();
    if (m_CameraFilter && key == m_ColourTable) m_CameraFilter->m_LutTexture = Shared<Texture>(table);
    GameEntry::Resource->Unload(table);  // the filter holds it now
}

void CameraComponent::OnCameraEffectChange() {
    if (!m_CameraFilter) return;
    m_CameraFilter->SetEnabled(GameEntry::Setting->GetBool(Constant::Setting::CameraEffect));
    ChooseGlow(*m_CameraFilter);
}

// Who throws a real shadow: 3 everybody, 2 the player, 1 nobody.
void CameraComponent::OnRealtimeShadow() {
    if (!m_ShadowProjectorCamera) return;
    const int quality = GameEntry::Setting->GetInt(Constant::Setting::Shadow);
    m_ShadowProjectorCamera->ShowLayer(layers::SceneUnit, false);
    if (quality < 1 || quality > 3) return;
    m_ShadowProjectorCamera->ShowLayer(layers::Player, quality > 1);
    m_ShadowProjectorCamera->ShowLayer(layers::Monster, quality == 3 && m_bShowOtherPlayerShadow);
}

Vec3 OtherTool::GetPointOnCameraArea(Vec3 point) {
    const CameraComponent& camera = *GameEntry::Camera;
    point.x = Clamp(point.x, camera.GetMaxLeft() + kCameraMargin, camera.GetMaxRight() - kCameraMargin);
    const float back = camera.GetMaxBack(), forward = camera.GetMaxForward();
    if (forward - back > 2 * kCameraMargin)  // the rig stays in a shallow one, fighters do not
        point.z = Clamp(point.z, back + kCameraMargin, forward - kCameraMargin);
    if (std::get<bool>(GetPointOnGround(point.x, point.z))) return point;
    const auto nearest = camera.GetWorld().Get<Paths>().FindNearest(point);  // the floor may end before it
    return nearest ? Vec3{point.x, point.y, nearest->z} : point;
}

Vec3 OtherTool::GetFrezzeModeDirection(float x, float z) {
    const Vec3 look = GameEntry::Camera->GetMainCamera()->GetObject().GetForward();
    const Vec3 forward = Normalized(ConvertVector3To2(look)), right{forward.z, 0, -forward.x};
    return Normalized(right * x + forward * z);
}

}  // namespace game
