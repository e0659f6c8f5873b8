/*
 * Drives the close-up of a finisher, and slow motion, by changing the camera rig, the HUD, the
 * game speed and the player's protection. Begin sets the stage; Update counts the time and calls
 * End, then Return after a short delay. Aim has to run after the rig has moved, since it corrects
 * what the rig missed. With a room effect, the pose and the hiding of the others wait in Aim until
 * the effect has loaded. BreakOff goes through the same End and Return without the delay.
 */
#include "scene/camera/CloseUp.h"

#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/BodyLook.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "engine/Layers.h"
#include "framework/BaseModule.h"
#include "framework/EntityModule.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

namespace game {
namespace {

constexpr int32_t kInCamera = -3;  // a StopType
// Between End and Return the second camera is already off, while the room and the pose still
// stand.
constexpr float kReturnDelay = 0.1f;

// It would stand in the dark room with the light of the street.
constexpr uint32_t kScenery = layers::MaskOf(layers::Ground, layers::Wall, layers::Obstacle, layers::Scene,
                                             layers::SceneUnit, layers::Bullet);

void StopOthers(bool stop) { BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPAI, {stop, kInCamera}); }

// Nobody hurts a player who cannot see what comes.
void ProtectPlayer(bool isProtected) {
    if (const Ptr<Character> player = GameEntry::Character->GetMainPlayer())
        player->GetProperty().IsInvincible_CameraEffect = isProtected;
}

}  // namespace

// Without a finisher under way, or in a level that forbids it, this returns before anything is
// changed. Called during a close-up it takes over: time and flags start anew, but m_LastTurn
// stays, so the rig still returns to the turn it had before the first pose.
void CloseUp::Begin(float seconds, const std::string& pose, const std::string& roomEffect,
                    const std::string& clip) {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    const Ptr<Skill> skill = player && player->GetSkills() ? player->GetSkills()->GetCurrentSkill() : nullptr;
    if (!skill || !skill->IsFinisher()) return;
    const auto* level = GameEntry::SceneData->GetCurrentLevelData();
    if (level && level->HideSkillCamera == 1) return;

    if (m_Camera.m_EffectCamera) m_Camera.m_EffectCamera->GetObject().SetActive(true);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton(); hud && m_Camera.m_EffectCamera)
        hud->SetHUDCameraDepth(m_Camera.m_EffectCamera->GetDepth() + 1);
    StopOthers(true);
    ShowRoom(roomEffect);
    if (!clip.empty() && !(m_Camera.m_Anim && m_Camera.m_Anim->Play(clip)))
        LogWarning("the camera has no clip \"" + clip + "\"");
    // What an earlier clip did to the camera must not be added to this pose.
    m_ClipPlace = {};
    m_Pose = pose;
    m_IsInCloseUp = true;
    m_IsReturning = m_IsHidden = false;
    // Without a room there is nothing to wait for. Otherwise Aim does both once the effect is
    // there, so that all of it changes in the same frame.
    if (m_RoomEffect == 0) {
        TakePose();
        HideOthers();
    }
    m_Duration = seconds;
    m_Time = 0;
    const bool looksLeft = player->GetCharacterDirection() == CharacterDirection::Left;
    if (m_Camera.m_Node)
        m_Camera.m_Node->SetScale({looksLeft ? -1.0f : 1.0f, 1, 1});  // poses are made for who looks right
    ProtectPlayer(true);
    player->GetLook().StopRim();
}

// All but the fighter.
void CloseUp::HideOthers() {
    // Aim calls this in each frame of the close-up; the flag lets only the first call through
    // until Begin clears it.
    if (std::exchange(m_IsHidden, true)) return;
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetInCloseUp(true);
    BGEvent.SendEvent(EVENT_CHANGE_BATTLE_MASK_STATE, true);
}

// What surrounds the fighter instead of the scene. It stays until the camera has returned: one with an end
// would fade in and out for longer than a close-up lasts.
void CloseUp::ShowRoom(const std::string& effect) {
    GameEntry::Effect->HideEffect(std::exchange(m_RoomEffect, 0));  // of a close-up that this one takes over
    const Ptr<Object> target = m_Camera.GetLookTarget();
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    // With no room to show, the scenery has to come back, as a close-up that was taken over may
    // have hidden it.
    if (!target || !player || effect.empty()) return ShowScenery(true);
    m_RoomEffect = GameEntry::Effect->ShowCommonEffect(
        AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/" + effect), -1, target->GetPosition(),
        target->GetEuler(), {1, 1, 1}, true, false, &*player);
}

void CloseUp::ShowScenery(bool isShown) {
    if (!m_Camera.m_Camera) return;
    // Only the scenery's bits change, and all other layers stay as they are. Showing switches on
    // the whole of kScenery, whichever of its layers were on before.
    const uint32_t others = m_Camera.m_Camera->GetLayers() & ~kScenery;
    m_Camera.m_Camera->SetLayers(isShown ? others | kScenery : others);
}

// The text holds numbers joined by "&": three for the place, three for the angles, and the seventh
// for the rig's turn. Missing ones among the first three count as 0, so "1&2" gives the place (1,
// 2, 0). With fewer than seven, angles and turn stay untouched. Emptying m_Pose makes sure that it
// is taken only once.
void CloseUp::TakePose() {
    const std::vector<std::string> texts = OtherTool::SplitToString(std::exchange(m_Pose, {}), "&");
    if (texts.empty() || !m_Camera.m_Node) return;
    m_HasPose = true;
    m_Camera.m_IsInRotate = false;
    const auto number = [&](size_t i) { return i < texts.size() ? StringUtil::ToFloat(texts[i]) : 0; };
    m_Camera.m_Node->SetLocalPosition({number(0), number(1), number(2)});
    if (texts.size() < 7) return;
    m_Camera.m_Node->SetLocalEuler({number(3), number(4), number(5)});
    // Only the first turn is kept. If the rig stands at 10 and two poses turn it to 30 and then
    // 50, it goes back to 10, not to 30.
    if (!m_LastTurn) m_LastTurn = m_Camera.YRotation;
    m_Camera.YRotation = m_PoseTurn = number(6);
}

void CloseUp::BeginSlow(float seconds, float speed) {
    // Speed 0 is a pause, and setting another speed would end it.
    if (IsOnline() || speed <= 0 || GameEntry::Base->GetGameSpeed() == 0) return;
    m_IsInSlow = true;
    m_SlowDuration = seconds;
    m_SlowTime = 0;
    ProtectPlayer(true);
    GameEntry::Base->SetGameSpeed(speed);
}

void CloseUp::Update(float seconds) {
    if (GameEntry::Base->GetGameSpeed() == 0) return;  // a pause has just begun, and keeps the speed
    m_Time += seconds;
    // m_Time serves twice: up to m_Duration it counts from Begin, then from End, which sets it to
    // 0. A close-up of 2 seconds ends at 2 and returns in the first update more than 0.1 later.
    if (m_IsReturning) {
        if (m_Time > kReturnDelay) Return();
    } else if (m_IsInCloseUp && m_Time >= m_Duration) {
        End();
    }
    if (!m_IsInSlow) return;
    // This is game time, which runs slower meanwhile: 0.5 seconds at speed 0.25 last 2 real ones.
    m_SlowTime += seconds;
    if (m_SlowTime < m_SlowDuration) return;
    m_IsInSlow = false;
    GameEntry::Base->ResetGameSpeed();
    // A close-up still being shown needs the protection for longer, and its End lifts it.
    if (!m_IsInCloseUp) ProtectPlayer(false);
}

// The rig lags behind, and its box keeps it from following into the depth and the air: from so near it would
// miss the fighter.
void CloseUp::Aim() {
    if (m_RoomEffect && GameEntry::Entity->IsLoading(m_RoomEffect))
        return;  // it comes a frame later, and all else with it
    if (m_IsInCloseUp && !m_IsReturning) HideOthers();
    // The scenery goes only when the room is really there; if the effect is not found after
    // loading, the scene stays in view.
    if (m_RoomEffect) ShowScenery(!GameEntry::Entity->Find(m_RoomEffect));
    if (!m_Pose.empty()) TakePose();
    const Ptr<Object> target = m_Camera.GetLookTarget();
    if (!m_IsInCloseUp || !target || !m_Camera.m_Node) return;
    // How far the rig is behind its target. The arm is moved by the same amount, so the rig itself
    // is left alone.
    const Vec3 missing = target->GetPosition() - m_Camera.GetObject().GetPosition();
    Object& arm = *m_Camera.m_Camera->GetObject().GetParent();
    // An arm that is no longer where it was put last has been moved by the clip, and its place is
    // the clip's. If it has not moved, the old m_ClipPlace holds; reading the arm then would add
    // the last correction a second time.
    if (arm.GetLocalPosition() != m_ArmPlace) m_ClipPlace = arm.GetLocalPosition();
    arm.SetPosition(m_Camera.m_Node->ToWorld(m_ClipPlace) + missing);
    // Read back in local terms, because the next call compares it with the local place.
    m_ArmPlace = arm.GetLocalPosition();
}

void CloseUp::BreakOff() {
    if (m_IsInCloseUp && !m_IsReturning) End();
    if (m_IsInCloseUp) Return();
    // Return has just started the glide back; at the end of a level it is cut short here.
    if (m_Camera.m_IsInRotate) m_Camera.ResetCameraSetting();
    if (std::exchange(m_IsInSlow, false)) GameEntry::Base->ResetGameSpeed();
}

// m_IsInCloseUp stays true, so IsRunning still holds and Update goes on to Return.
void CloseUp::End() {
    m_IsReturning = true;
    m_Time = 0;
    if (m_Camera.m_EffectCamera) m_Camera.m_EffectCamera->GetObject().SetActive(false);
    BGEvent.SendEvent(EVENT_CHANGE_BATTLE_MASK_STATE, false);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) {
        hud->ResetHUDCameraDepth();
        hud->SetInCloseUp(false);
    }
    GameEntry::Base->ResetGameSpeed();
    ProtectPlayer(false);
}

void CloseUp::Return() {
    m_IsReturning = m_IsInCloseUp = m_HasPose = false;
    m_Pose.clear();
    // Unless a script has turned the rig meanwhile.
    if (m_LastTurn && m_Camera.YRotation == m_PoseTurn) m_Camera.YRotation = *m_LastTurn;
    // Left set, it would keep the next pose from storing the turn of its own time.
    m_LastTurn.reset();
    m_Camera.GetObject().SetLocalEuler({0, m_Camera.YRotation, 0});
    if (m_Camera.m_Node) {
        m_Camera.m_Node->SetLocalPosition(m_Camera.Position);
        m_Camera.m_Node->SetScale({1, 1, 1});
    }
    // Place and scale were set at once above, but the node's angles were not: the rotation is left
    // to the camera, from time 0.
    m_Camera.m_IsInRotate = true;
    m_Camera.m_LerpRotateTime = 0;
    GameEntry::Effect->HideEffect(std::exchange(m_RoomEffect, 0));
    // With m_RoomEffect at 0 Aim no longer touches the scenery, so it must be switched on here.
    ShowScenery(true);
    if (m_Camera.m_Anim) m_Camera.m_Anim->StopAll();
    if (m_Camera.m_Camera) m_Camera.m_Camera->GetObject().GetParent()->SetLocalPose({}, {}, {1, 1, 1});
    // This matches the arm's place after the reset. Otherwise the next Aim would take the reset
    // for a movement of the clip.
    m_ArmPlace = {};
    GameEntry::Base->ResetGameSpeed();
    // The others wait until here, not just until End.
    StopOthers(false);
}

}  // namespace game
