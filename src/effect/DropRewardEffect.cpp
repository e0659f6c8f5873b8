/*
 * Shows loot that hops out, lands, lies below a label and flies to its owner. The data draws a
 * random hop when it is made, and the effect then replays it frame by frame with the same speeds.
 * OnUpdate steps through the phases in order, leaving out Lands when there is no fitting landing
 * clip. The tail is loaded meanwhile and may arrive in any phase, so both its arrival and the
 * start of the flight decide whether it is seen.
 */
#include "effect/DropRewardEffect.h"

#include <cmath>

#include "base/Text.h"
#include "character/Character.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "engine/Layers.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Physics.h"
#include "framework/ResourceModule.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "widget/Label.h"

namespace game {
namespace {

// Units per second on the way to the owner.
constexpr float kFlySpeed = 20;

// Looks straight down for at most 1000 units and sees the ground layer alone, so fighters and
// other things do not stop the ray.
RayHit FindGround(World& world, Vec3 from) {
    return world.Get<Physics>().Cast(from, {0, -1, 0}, 1000, layers::Mask(layers::Ground));
}

Color ReadColor(const std::string& text) {
    // For "[ffcc00]" start is 1 and the bracket that closes is at 7, so 6 characters are taken.
    // For "ffcc00" no bracket is found and substr runs to the end of the text.
    const size_t start = text.find_first_not_of('[');
    const std::string digits = start == text.npos ? "" : text.substr(start, text.find(']') - start);
    return TextToColor("#" + digits).value_or(Color{1, 1, 1, 1});
}

}  // namespace

const ClassOf<DropRewardEffectData, EffectData> DropRewardEffectData::s_Class{
    "DropRewardEffectData",
    Function(
        "DropRewardEffectData",
        +[](Vec3 position, Character& owner, const std::string& hudAssetName, const std::string& hudInfo,
            const std::string& color, const std::string& animName, const std::string& flyEffectName,
            float flyEffectShowTime) -> Shared<DropRewardEffectData> {
            return new DropRewardEffectData(position, owner, hudAssetName, hudInfo, color, animName,
                                            flyEffectName, flyEffectShowTime);
        }),
    Field("FlyEffectShowTime", &DropRewardEffectData::FlyEffectShowTime),
    Field("FlyEffectName", &DropRewardEffectData::FlyEffectName),
    Field("Color", &DropRewardEffectData::Color),
    Field("HudInfo", &DropRewardEffectData::HudInfo),
    Field("HUDAssetName", &DropRewardEffectData::HUDAssetName),
    Field("Position", &DropRewardEffectData::Position),
    Field("Rotation", &DropRewardEffectData::Rotation),
    Field("YAddSpeed", &DropRewardEffectData::YAddSpeed),
    Field("StartYSpeed", &DropRewardEffectData::StartYSpeed),
    Field("HoriSpeed", &DropRewardEffectData::HoriSpeed),
    Field("HoriDir", &DropRewardEffectData::HoriDir),
    Field("AnimName", &DropRewardEffectData::AnimName),
};
const ClassOf<DropRewardEffect, EffectBase> DropRewardEffect::s_Class{"DropRewardEffect"};

DropRewardEffectData::DropRewardEffectData(Vec3 position, Character& owner, const std::string& hudAssetName,
                                           const std::string& hudInfo, const std::string& color,
                                           const std::string& animName, const std::string& flyEffectName,
                                           float flyEffectShowTime)
    : EffectData(&s_Class),
      FlyEffectShowTime(flyEffectShowTime),
      FlyEffectName(flyEffectName),
      Color(ReadColor(color)),
      HudInfo(hudInfo),
      HUDAssetName(hudAssetName),
      Position(position),
      AnimName(animName) {
    // Must come before DrawHop, which reaches the world through the owner.
    Owner = &owner;
    DrawHop();
}

// Draws hops until one ends inside the camera's bounds. After 101 failures the last one drawn
// stands, even though it ends outside.
void DropRewardEffectData::DrawHop() {
    static Random s_Random;  // of its own, so that no fight depends on what is shown
    // The ray starts 1 above the position, so that loot lying exactly on the ground still finds
    // it.
    const RayHit ground = FindGround(Owner->GetWorld(), Position + Vec3{0, 1, 0});
    // How far the ground lies below the start. Without ground the hop is reckoned as ending at its
    // starting height.
    const float fall = ground ? Position.y - ground.m_Point.y : 0;
    const CameraComponent& camera = *GameEntry::Camera;
    for (int i = 0; i < 101; ++i) {
        StartYSpeed = s_Random.Float(8, 10);
        HoriSpeed = s_Random.Float(1, 3.5f);
        HoriDir = Normalized(Vec3{s_Random.Float(-1, 1), 0, s_Random.Float(-1, 1)});
        // The square of the speed at landing. It would be negative if the ground were higher than
        // the hop can rise, so it is held at 0 for the root.
        const float height = std::max(StartYSpeed * StartYSpeed + 2 * YAddSpeed * fall, 0.0f);
        // Time up plus time down. With a start speed of 9, YAddSpeed 18 and no fall, it is (9 + 9)
        // / 18 = 1 second, so a HoriSpeed of 2 carries the loot 2 units.
        const float seconds = (StartYSpeed + std::sqrt(height)) / YAddSpeed;
        const Vec3 end = Position + HoriDir * (HoriSpeed * seconds);
        if (end.x >= camera.GetMaxLeft() && end.x <= camera.GetMaxRight() && end.z >= camera.GetMaxBack() &&
            end.z <= camera.GetMaxForward())
            return;
    }
}

void DropRewardEffect::OnShow(const Value& data) {
    EffectBase::OnShow(data);
    m_Data = data.Find<DropRewardEffectData>();
    if (!m_Data) return HideSelf();
    // The loot and its animation are both optional: later steps test them, and without them the
    // effect still moves and shows its label.
    m_Loot = GetObject().FindChild("A");
    if (m_Loot) {
        m_Animation = m_Loot->Get<Animation>();
        m_Loot->SetActive(true);
    }
    Play("Fly");
    m_RiseSpeed = m_Data->StartYSpeed;
    GetObject().SetPosition(m_Data->Position);
    GetObject().SetEuler(m_Data->Rotation);
    if (!m_Data->FlyEffectName.empty())
        GameEntry::Resource->Load<Object>(
            "Assets/Asset/Prefabs/EffectPrefab/CommonEffect/" + m_Data->FlyEffectName + ".template", 60,
            {On(&DropRewardEffect::OnTailLoaded, this)});
}

void DropRewardEffect::OnTailLoaded(const std::string&, Object& tail) {
    // The effect may have been hidden while the tail was loading. A tail that comes during the
    // flight is seen at once, an earlier one waits for the flight.
    if (IsAvailable()) {
        m_Tail = &tail.Copy(GetObject());
        m_Tail->SetActive(m_Phase == Phase::Flies);
    }
    // Given back in either case, since the effect keeps only its copy.
    GameEntry::Resource->Unload(&tail);
}

void DropRewardEffect::OnHide(bool isShutdown, const Value& userData) {
    EffectBase::OnHide(isShutdown, userData);
    // The label is made through the HUD manager, so it is taken away here by hand when the effect
    // is hidden before its flight.
    if (m_Label) m_Label->Destroy();
}

void DropRewardEffect::OnUpdate(float seconds, float) {
    // Runs in all phases, but only Hop reads the speed. It must change before Hop uses it in the
    // same frame.
    m_RiseSpeed -= m_Data->YAddSpeed * seconds;
    switch (m_Phase) {
        case Phase::Hops: return Hop(seconds);
        case Phase::Lands:
            // The landing clip has ended, so the loot comes to rest.
            if (!m_Animation || !m_Animation->IsPlaying(m_Data->AnimName)) Settle();
            return;
        case Phase::Lies:
            m_ShowTime += seconds;
            // Time counts from the moment the loot settles, not from the show.
            if (m_ShowTime <= m_Data->FlyEffectShowTime) return;
            if (m_Label) m_Label->Destroy();
            if (m_Loot) m_Loot->SetActive(false);
            if (m_Tail) m_Tail->SetActive(true);
            m_Phase = Phase::Flies;
            return;
        case Phase::Flies: return FlyToOwner(seconds);
    }
}

void DropRewardEffect::Hop(float seconds) {
    GetObject().Translate(m_Data->HoriDir * (m_Data->HoriSpeed * seconds));
    Vec3 place = GetObject().GetPosition();
    // Starts 2 above the loot, so that ground which rises along the way is still found below the
    // start of the ray.
    const RayHit ground = FindGround(GetWorld(), place + Vec3{0, 2, 0});
    if (!ground) return HideSelf();
    // Never below the ground: from 0.2 above it, a speed of -9 over 1/30 second would give -0.1,
    // so the loot is put on the ground and counts as landed.
    place.y = std::max(place.y + m_RiseSpeed * seconds, ground.m_Point.y);
    GetObject().SetPosition(place);
    if (place.y > ground.m_Point.y) return;
    const Ptr<ClipState> landing = m_Animation ? m_Animation->GetClip(m_Data->AnimName) : nullptr;
    // Without a clip to wait for, or with one that is already playing, the loot settles at once.
    if (!landing || landing->IsPlaying() || landing->Loops()) return Settle();  // one that loops never ends
    m_Phase = Phase::Lands;
    Play(m_Data->AnimName);
}

void DropRewardEffect::Settle() {
    m_Phase = Phase::Lies;
    ShowLabel();
    Play("Idle");
}

void DropRewardEffect::Play(const std::string& clip) {
    if (m_Animation) m_Animation->Play(clip);
}

// Without a HUD or its asset there is no label, and the loot goes on without one. A child named
// "Label" must carry a Label component, as it is used untested.
void DropRewardEffect::ShowLabel() {
    const Ptr<UIHUDManager> hud = UIHUDManager::Singleton();
    m_Label = hud ? hud->AddTopUnit(m_Data->HUDAssetName) : nullptr;
    if (!m_Label) return;
    if (const Ptr<Object> text = m_Label->FindChild("Label")) {
        text->Get<Label>()->SetText(m_Data->HudInfo);
        text->Get<Label>()->SetColor(m_Data->Color);
    }
    m_Label->Add<DropItemHelper>().HeadPoint = &GetObject();
}

void DropRewardEffect::FlyToOwner(float seconds) {
    const Ptr<Character> owner = GetCharacter();
    // An owner who has died or gone gets nothing: the loot vanishes without sending the arrival
    // event.
    if (!owner || !owner->IsAvailable() || owner->IsInState(CHARACTER_STATE::CS_DIE)) return HideSelf();
    const Vec3 goal = GetOwnerPoint(static_cast<int32_t>(HitPoint::Point_Center)).GetPosition();
    // Measured before the move, as both the step and the test for arrival depend on it.
    const float distance = Distance(GetObject().GetPosition(), goal);
    GetObject().LookAt(goal);
    // The step is cut to the distance left, so the loot cannot shoot past the owner.
    GetObject().Translate(Normalized(goal - GetObject().GetPosition()) *
                          std::min(kFlySpeed * seconds, distance));
    // Arrived when at most 0.1 would be left: from 1.05 away, a step of 20 * 0.05 = 1 leaves 0.05,
    // which is enough.
    if (distance - kFlySpeed * seconds > 0.1f) return;
    BGEvent.SendEvent(EVENT_GOLD_EFFECT_FLY_OVER, GetId());
    HideSelf();
}

}  // namespace game
