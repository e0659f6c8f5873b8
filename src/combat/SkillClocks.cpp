/*
 * Tells when skills may be cast again. Cool-downs are kept as the game time at which they end, so
 * nothing has to count them down; the wait before the first cast and the uses in store do advance
 * by frame times. Manual pet skills also share a clock in the controller, and the longer of the
 * two holds them back. UpdateSkillInfo refills stores and closes chains whose time is over.
 */
#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "combat/SkillController.h"

// When skills may be cast again: cool-downs, the time before the first cast, and uses in store.

namespace game {

static float Share(float part, float whole) { return whole > 0 ? part / whole : 0; }

float Skill::GetSkillCD() const { return m_SkillConfigInfo->CD + GetModifiers().GetCDChange(m_SkillID); }

// Starts the cool-down rather than clearing it. If the modifiers bring the sum below 0, the end
// lies in the past and the skill is free at once.
void Skill::ResetCastSkillMarkTime() {
    m_CastMarkTime = Now();
    m_FinishMarkTime = m_CastMarkTime + GetSkillCD();
    if (IsPetManualSkill() && GetController()) GetController()->ResetPetSkillCDTime();
}

float Skill::GetCurSkillCD() const { return static_cast<float>(std::max(m_FinishMarkTime - Now(), 0.0)); }

float Skill::GetSkillCDTime() const {
    const Ptr<SkillController> skills = IsPetManualSkill() ? GetController() : nullptr;
    m_CurCD = skills ? std::max(GetCurSkillCD(), skills->GetPetSkillCDTime()) : GetCurSkillCD();
    return m_CurCD;
}

float Skill::GetSkillCDRatio() const {
    const float left = GetSkillCDTime();
    // More than its own time left means that the shared clock rules, and only then is the
    // controller certain to exist. Own 2 of 8 s and shared 3 of 4 s give 0.75.
    return left > GetCurSkillCD() ? GetController()->GetPetSkillCDRatio() : Share(left, GetSkillCD());
}

// A mark of 0 means no cool-down, but the shared pet clock can run even then.
bool Skill::IsInCD() const { return (IsPetManualSkill() || m_FinishMarkTime != 0) && GetSkillCDTime() > 0; }

// Each call takes off one frame's time, so it must be asked once a frame; asked twice, a wait of 3
// s would last 1.5.
bool Skill::IsInPreCD() {
    if (m_FinishPreCDMarkTime <= 0) return false;
    m_FinishPreCDMarkTime -= m_SkillOwner->GetWorld().GetClock().m_FrameTime;
    return m_FinishPreCDMarkTime > 0;
}

float Skill::GetSkillPreCDRatio() const { return Share(GetSkillPreCDTime(), m_SkillConfigInfo->Pre_CD); }

void Skill::UpdatePoint(float seconds) {
    if (MaxPoint <= 0 || CurPoint >= MaxPoint) return;
    m_PointRecTimer += seconds;
    if (m_PointRecTimer < m_PointCDTime) return;
    m_PointRecTimer = 0;
    CurPoint = std::min(CurPoint + m_RecoverPoint, MaxPoint);
}

float Skill::GetPointCDRadio() const {
    return CurPoint < MaxPoint ? Share(m_PointRecTimer, m_PointCDTime) : 0;
}

// Copies clocks and uses, but neither MaxPoint nor the cost. The times are absolute, so both
// skills must read the same clock.
void Skill::CopySkillCD(const Skill& other) {
    m_CurCD = other.m_CurCD;
    m_CastMarkTime = other.m_CastMarkTime;
    m_FinishMarkTime = other.m_FinishMarkTime;
    m_FinishPreCDMarkTime = other.m_FinishPreCDMarkTime;
    m_FinishComboTime = other.m_FinishComboTime;
    CurPoint = other.CurPoint;
    m_PointRecTimer = other.m_PointRecTimer;
    m_PointCDTime = other.m_PointCDTime;
}

// ---- of all of a character's skills ----

double SkillController::Now() const { return m_Owner->GetWorld().GetClock().m_GameTime; }

void SkillController::ResetPetSkillCDTime() { m_PetSkillFinishMarkTime = Now() + m_PetSkillCD; }

float SkillController::GetPetSkillCDTime() const {
    return static_cast<float>(std::max(m_PetSkillFinishMarkTime - Now(), 0.0));
}

float SkillController::GetPetSkillCDRatio() const { return Share(GetPetSkillCDTime(), m_PetSkillCD); }

void SkillController::ResetAllSkillCD() {
    for (const auto& [id, skill] : m_Skills) skill->EndCD();
    m_PetSkillFinishMarkTime = 0;
}

void SkillController::ResetPreCD() {
    for (const auto& [id, skill] : m_Skills) skill->ResetPreCD();
}

static void AddOnce(std::vector<Ref<Skill>>& list, Skill& skill) {
    // A skill listed twice would refill its store at double speed.
    if (std::ranges::none_of(list, [&](const Ref<Skill>& one) { return one.Is(&skill); }))
        list.push_back(&skill);
}

void SkillController::AddToUpdatePointSkill(Skill& skill) { AddOnce(m_UpdatePointSkillList, skill); }
void SkillController::AddToWaitComboSkill(Skill& skill) { AddOnce(m_WaitComboSkillList, skill); }

void SkillController::UpdateSkillInfo(float seconds) {
    const Shared<SkillController> keep = this;  // a script that hears of a chain's end may exchange it
    // Whose time is over leaves the list first: what follows may put him there again.
    std::vector<Ref<Skill>> over;
    std::erase_if(m_WaitComboSkillList, [&](const Ref<Skill>& skill) {
        if (skill && skill->IsInCombo()) return false;
        over.push_back(skill);
        return true;
    });
    for (const Ref<Skill>& skill : over)
        if (skill) skill->SetComboOverCD();
    // UpdatePoint only reckons and sends no events, so the list cannot change during this loop.
    for (const Ref<Skill>& skill : m_UpdatePointSkillList)
        if (skill) skill->UpdatePoint(seconds);
}

}  // namespace game
