/*
 * Runs the life of what a character shows: a clip, how long it lasts and how it ends. Active looks
 * up the clip's name, and OnActive starts the clip and works out its length. UpdateTime then
 * counts up to that length and calls OnDeActive, which ends the activity while the clip may still
 * be seen. DeActive clears the flags and gives gravity back. SetOwner and then Init must come
 * before all of this, since the owner is used unchecked and DeActive restores the gravity that
 * Init stored.
 */
#include "action/Appear.h"

#include "character/Character.h"
#include "combat/weapons/Weapon.h"
#include "common/GlobalConst.h"
#include "config/tables/CharacterTables.h"
#include "core/PlainMembers.h"
#include "engine/motion/Animation.h"

namespace game {

// The text names are what lookups use, so they need not change with the members. Next commands are
// kept as notes on the object rather than in fields.
const ClassOf<Appear> Appear::s_Class{
    "Appear",
    Field("animationName", &Appear::animationName),
    Field("m_IsHit", &Appear::m_IsHit),
    Field("m_IsBeHit", &Appear::m_IsBeHit),
    Field("IsUseGravity", &Appear::IsUseGravity),
    Field("IsSyncAutoMove", &Appear::IsSyncAutoMove),
    Field("crossAnimation", &Appear::crossAnimation),
    Method("Init", &Appear::Init),
    Method("Update", &Appear::Update),
    Method("PhysicsUpdate", &Appear::PhysicsUpdate),
    Method("SetOwner", &Appear::SetOwner),
    Method("GetOwner", &Appear::GetOwner),
    Method("IsActive", &Appear::IsActive),
    Method("Active", &Appear::Active),
    Method("DeActive", &Appear::DeActive),
    Method("SetAnimationSpeed", &Appear::SetAnimationSpeed),
    Method("GetCurrentAnimationId", &Appear::GetCurrentAnimationId),
    Method("SetAnimationId", Overload<int32_t>(&Appear::SetAnimationId)),
    Method(
        "SetAutoMove",
        +[](Appear& self, float xSpeed, float xRealSpeed, float ySpeed, float time, bool useGravity,
            int32_t type, float zSpeed, float speedLimit) {
            // The order differs from the parameters: zSpeed comes next to last there but fourth in
            // AutoMotion, which is filled by position.
            self.SetAutoMove({xSpeed, xRealSpeed, ySpeed, zSpeed, time, useGravity, type, speedLimit});
        }),
    Method(
        "SetNextCmd", +[](Appear& self, Ptr<Appear> next) { NoteOf(self, "next") = next; }),
    Method(
        "GetNextCmd", +[](Appear& self) { return NoteOf(self, "next"); }),
    Method(
        "SetNextCmdInner", +[](Appear& self, Ptr<Appear> next) { NoteOf(self, "nextInner") = next; }),
    Method(
        "GetNextCmdInner", +[](Appear& self) { return NoteOf(self, "nextInner"); }),
    Method("SetHitStage", &Appear::SetHitStage),
    Method("GetHitState", &Appear::GetHitState),
    Method(
        "GetName", +[](Appear&, int32_t animationId) { return Appear::GetName(animationId); }),
    Function("GetAddAnimationName", &Appear::GetAddAnimationName),
};

void Appear::SetOwner(Character& owner) { m_Owner = &owner; }
Character& Appear::GetOwner() const { return *m_Owner; }
void Appear::Init() { m_RoleGravity = static_cast<float>(GlobalConst::Gravity); }

// An id without a row gives an empty name, which the rest of the class takes as "no clip".
std::string Appear::GetName(int32_t animationId) {
    const auto* row = DataConfigCharacterAnimationInfoList::Singleton().GetAnimationInfoById(animationId);
    return row ? std::string(row->ANIMATION_NAME) : "";
}

std::string Appear::GetAddAnimationName(AppearState state) {
    // A value without a name falls through to its number, so an unnamed 9999 would give
    // "Add_9999".
    for (const EnumName& name : NamesOf(state))
        if (name.m_Value == static_cast<int64_t>(state)) return std::string("Add_") + name.m_Name;
    return "Add_" + std::to_string(static_cast<int32_t>(state));
}

Ptr<ClipState> Appear::GetClip() const {
    const Ptr<Animation> player = GetOwner().GetAnimation();
    return player && !animationName.empty() ? player->GetClip(animationName) : nullptr;
}

// Only prepares the start and plays nothing. The name is looked up here, so an id set while the
// clip runs counts from the next start.
void Appear::Active() {
    m_StartTime = GetOwner().GetWorld().GetClock().m_GameTime;
    animationName = GetName(m_AnimationId);
}

void Appear::DeActive() {
    m_IsActive = m_CanAutoMove = m_IsHit = m_IsBeHit = false;
    m_AutoMoveTime = m_CurAutoMoveStarTime = 0;
    GetOwner().GetCCManager().Gravity = m_RoleGravity;
    GetOwner().GetCCManager().IsStopUseGravitySpeed = false;  // whoever was held in the air falls
}

void Appear::OnActive(bool useTime, float seconds, float fade, bool playLastLength) {
    m_TimeSinceBegin = 0;
    m_IsActive = true;
    const Ptr<ClipState> clip = GetClip();
    if (!clip) {
        // With no name at all it stays active, showing nothing new, until something ends it.
        m_IsActive = animationName.empty();  // a clip that the figure lacks is over at once
        return;
    }
    // Without useTime the length is 0 and it never ends by itself; with it, 0 seconds stands for
    // the clip's own length.
    m_TimeLength = m_ActiveTimeLength = !useTime ? 0 : seconds == 0 ? clip->GetLength() : seconds;
    if (useTime) {
        SetTimeLength(clip);
        clip->SetTime(0);  // it may play already
    }
    if (playLastLength) clip->SetTime(m_TimeLength);
    GetOwner().PlayAnimation(animationName, crossAnimation, fade);
}

// The rest of the motion is made up first, because EndAutoMove clears the times from which that
// rest is reckoned.
void Appear::OnDeActive() {
    LastAutoMove();
    if (m_AutoMoveTime > 0) EndAutoMove();
    m_IsActive = false;
}

void Appear::UpdateTime(float seconds) {
    if (m_TimeLength <= 0) return;
    m_TimeSinceBegin += seconds;
    if (m_TimeLength <= m_TimeSinceBegin) OnDeActive();
}

void Appear::SetTimeLength(Ptr<ClipState> clip) {
    // Divides the length at normal speed, not the current one, so repeated calls do not add up:
    // 1.2 s at speed 2 gives 0.6 s each time. Loops keep their length, and speed 0 is left out
    // because of the division.
    if (clip && m_TimeLength > 0 && !IsLoopAnimation() && clip->GetSpeed() != 0)
        m_TimeLength = m_ActiveTimeLength / clip->GetSpeed();
}

void Appear::SetAnimationSpeed(float speed) {
    if (animationName.empty()) return;
    SetTimeLength(GetClip());
    GetOwner().SetAnimationSpeed(animationName, speed);
}

bool Appear::IsLoopAnimation() const {
    const Ptr<ClipState> clip = GetClip();
    return clip && clip->Loops();
}

// With a length of 1.2 s and 5 frames this turns true at 1.2 - 0.15 = 1.05 s. It stays false for
// whatever has no length.
bool Appear::AdvanceDeActive(int frames) const {
    return m_IsActive && m_TimeLength > 0 &&
           m_TimeSinceBegin >= m_TimeLength - static_cast<float>(frames) * 0.03f;
}

// Asks the player instead of the clock, so it also works for clips started without a length. A
// character without a player counts as finished.
bool Appear::CanDeActive() const {
    const Ptr<Animation> player = GetOwner().GetAnimation();
    return m_IsActive && (!player || !player->IsPlaying(animationName));
}

const ConfigModel::WeaponInfoInfo* Appear::GetWeaponRow() const {
    const Ptr<Weapon> weapon = GetOwner().GetWeapon();
    const Ptr<WeaponData> data = weapon && weapon->IsAvailable() ? weapon->GetWeaponData() : nullptr;
    return data ? data->WeaponInfoInfo : nullptr;
}

void ClipAppear::Active() {
    // Must come first, as both ways of playing find the clip by the name set here.
    Appear::Active();
    if (m_Lasts == Lasts::ToItsEnd) PlayToItsEnd();
    else PlayUntilChanged();
}

void ClipAppear::Update(float seconds) {
    if (m_FollowsServer) GetOwner().MoveToPos(seconds);
}

}  // namespace game
