#include "base/Log.h"
#include "base/Random.h"
#include "character/Character.h"
#include "character/kinds/Kinds.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleHelper.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

// What a stage shows, and how its fighter moves meanwhile.

namespace game {

static constexpr float kFade = 0.1f;
static constexpr float kNearlyAhead = 10;  // degrees

const ClassOf<MagicSkillAppear, SkillAppear> MagicSkillAppear::s_Class{
    "MagicSkillAppear",
    Method("SetWeaponAnimationMoveDir", &MagicSkillAppear::SetWeaponAnimationMoveDir),
};
const ClassOf<TurnAroundAppear, SkillAppear> TurnAroundAppear::s_Class{"TurnAroundAppear"};

void MagicSkillAppear::Active() {
    SkillAppear::Active();
    m_WarnTime = m_WarnDuration = 0;
    m_Effects.clear();
    m_Sounds.clear();
    if (m_Row) PlanShow();
    StartClip();
    TurnWithStick();
}

// A clip's own events show the effects of a stage that plays once.
void MagicSkillAppear::PlanShow() {
    if (m_Row->IS_REPEAT == 1) {
        const std::vector<int32_t> points = OtherTool::SplitToInt(m_Row->EFFECT_POINT, "|");
        const auto effects = OtherTool::SplitToStringArrayList(m_Row->EFFECT_ID, "|", "&");
        for (size_t i = 0; i < effects.size() && !points.empty(); ++i)
            if (const std::vector<std::string>& effect = effects[i]; effect.size() >= 3)
                m_Effects.push_back({StringUtil::ToFloat(effect[1]), StringUtil::ToFloat(effect[2]),
                                     effect[0], points[i < points.size() ? i : 0]});
        for (const std::vector<std::string>& sound :
             OtherTool::SplitToStringArrayList(m_Row->SOUND_ID, "|", "&"))
            if (sound.size() == 2)
                m_Sounds.push_back({StringUtil::ToFloat(sound[1]), StringUtil::ToInt(sound[0])});
    }
    const std::vector<float> warning = OtherTool::SplitToFloat(m_Row->AREA_WARNING_TIME, "&");
    if (m_Row->AREA_WARNING == 0 || warning.size() < 2) return;
    m_WarnTime = warning[0];
    m_WarnDuration = warning[1];
    if (m_WarnTime == 0) ShowWarnEffect();
}

void MagicSkillAppear::StartClip() {
    if (m_Row && !GetClip() && !animationName.empty() && animationName != "null")  // it is over at once
        LogErrorOnce("character " + std::to_string(GetOwner().GetRow().CHARACTER_ID) + " has no clip '" +
                     animationName + "' for the stage " + std::to_string(m_Row->ID));
    const bool loops = IsLoopAnimation();
    if (m_Row) m_TimeLength = m_Row->SKILL_TIME;  // without a clip this counts
    float seconds = 0;                            // the clip's own
    if (loops && m_Row) {
        seconds = m_Row->SKILL_TIME;
        // Who plays by himself holds a charge for some time.
        auto* player = dynamic_cast<CharacterPlayer*>(m_Owner.Get());
        const bool playsItself =
            GetOwner().BelongsToPlayer() ? player && player->IsInAutoFight() : !IsOnline();
        if (!m_Row->SKILL_PROGRESS.empty() && playsItself) seconds *= static_cast<float>(GameRandom.Real());
    }
    const bool isCut = !loops && m_Row && m_Row->IS_JOYSTICK_MOVE == 1 && m_Row->IS_MOVE_ACTION == 1;
    OnActive(true, seconds, isCut ? 0 : kFade, false);
}

void MagicSkillAppear::TurnWithStick() {
    Character& owner = GetOwner();
    if (!owner.m_IsRockerControl) return;
    m_MoveDir = owner.m_JoyStickDirection;
    if (m_MoveDir == Vec3{}) return;
    using Side = CharacterDirection;
    const Side side = owner.GetCharacterDirection();
    if (m_Skill.IsCurSkillCommon()) {
        GetController().JudgeIsAutoturnRange(GetSkillID());
    } else if ((isJoystickMove == 2 || isJoystickMove == 3) &&
               BattleHelper::GetCharacterDirectionByRockerControl(m_MoveDir, side)) {
        owner.SetCharacterDirection(side == Side::Right ? Side::Left : Side::Right);
        owner.ForceSetToDir(owner.GetCharacterDirection());
    }
}

void MagicSkillAppear::Update(float seconds) {
    const Shared<Skill> keep = &m_Skill;
    SkillAppear::Update(seconds);
    if (!m_Owner || !m_Owner->IsAvailable() || m_Owner->GetCurAppear() != this) return;
    if (m_WarnTime != 0 && m_TimeSinceBegin >= m_WarnTime) ShowWarnEffect();
    if (IsActive()) AutoMove(seconds);
    MoveMeanwhile(seconds);
    ShowDue();
}

void MagicSkillAppear::SetWeaponAnimationMoveDir(Vec3 direction) {
    m_MoveDir = direction;
    m_IsMoving = direction != Vec3{};
}

void MagicSkillAppear::MoveMeanwhile(float seconds) {
    Character& owner = GetOwner();
    if (owner.BelongsToPlayer()) {
        m_IsMoving = owner.m_IsRockerControl;
        auto* player = dynamic_cast<CharacterPlayer*>(&owner);
        const Ptr<Character> target = owner.GetMyCurrentTarget();
        if (player && player->IsInAutoFight() && target) {
            m_IsMoving = true;
            m_MoveDir = Normalized(target->GetPosition() - owner.GetPosition());
        }
    }
    const Vec3 before = m_MoveDir;  // while he plays by himself, the steps tell the server enough
    if (m_IsMoving) {
        if (owner.m_IsRockerControl) {
            m_MoveDir = owner.m_JoyStickDirection;
            if (m_Skill.IsCurSkillCommon() && m_MoveDir != Vec3{})
                GetController().JudgeIsAutoturnRange(GetSkillID());
        }
        if (!SetWeaponAnimationMove(m_MoveDir)) return;
        MoveToDir(seconds);
        if (m_MoveDir != before) owner.SyncCharacterInfo();
    } else if (owner.IsNetCharacter()) {
        if (owner.MoveToPos(seconds)) SetWeaponAnimationMove(owner.m_Velocity);
        else WeaponAnimationIdle();
    } else if (IsSteered() && (IsWeaponSkill() || (m_Row && m_Row->IS_MOVE_ACTION == 1))) {
        m_MoveDir = {};
        if (owner.BelongsToPlayer() && before != Vec3{}) owner.SyncCharacterInfo();
        WeaponAnimationIdle();
    }
}

// Steps forward or back while shooting; false for stages that stand.
bool MagicSkillAppear::SetWeaponAnimationMove(Vec3 direction) {
    if (!IsSteered()) return false;
    if (!m_Row || m_Row->IS_MOVE_ACTION != 1) return true;
    Character& owner = GetOwner();
    const bool isBack = direction.x * static_cast<float>(owner.GetCharacterDirection()) < 0;
    const std::string clip = GetName(isBack ? m_Row->MoveBack : m_Row->MoveAttackWeapon);
    const float clipSpeed = isBack ? owner.GetRow().SPEED_BACK : owner.GetRow().SPEED;
    if (clipSpeed != 0) owner.SetAnimationSpeed(clip, m_JoyStickMoveSpeed / clipSpeed);  // or his feet slide
    owner.PlayAnimation(clip, true, kFade);
    return true;
}

// The legs rest as the weapon says; without one, as his own do.
void MagicSkillAppear::WeaponAnimationIdle() {
    if (!IsSteered()) return;
    const Ptr<ServerWeaponData> weapon =
        IsWeaponSkill() ? GetOwner().GetCharacterData()->GetUsedWeapon() : nullptr;
    if (weapon) GetOwner().PlayAnimation(GetName(weapon->Idle), true, kFade);
    else if (!IsWeaponSkill() && m_Row && m_Row->IS_MOVE_ACTION == 1)
        GetOwner().PlayAnimation(GetName(static_cast<int32_t>(AppearState::Idle)), true, kFade);
}

void MagicSkillAppear::ShowWarnEffect() {
    m_WarnTime = 0;
    Character& owner = GetOwner();
    if (m_Row->AREA_WARNING_SELF == 1 && !owner.BelongsToPlayer()) return;
    owner.GetEffects().AddSkillWarnEffect(
        GameEntry::Effect->ShowSkillWarningEffect(*m_Row, owner, m_WarnDuration));
}

void MagicSkillAppear::ShowDue() {
    if (!m_Row) return;
    const float time = m_TimeSinceBegin * m_Row->SKILL_SPEED;  // in the clip
    Character& owner = GetOwner();
    std::erase_if(m_Effects, [&](const TimedEffect& effect) {
        if (effect.m_Time > time) return false;
        owner.ShowStageEffect(*m_Row, effect.m_Name, effect.m_Duration, effect.m_Point);
        return true;
    });
    std::erase_if(m_Sounds, [&](const TimedSound& sound) {
        if (sound.m_Time > time) return false;
        SoundExtension::PlaySound(*GameEntry::Sound, sound.m_Sound, &owner);
        return true;
    });
}

void MagicSkillAppear::OnDeActive() {
    SkillAppear::OnDeActive();
    m_MoveDir = {};
    m_WarnTime = m_WarnDuration = 0;
    m_Effects.clear();
    m_Sounds.clear();
}

// ---- turning around ----

void TurnAroundAppear::Active() {
    OnActive(true, 0, kFade, false);
    m_TimeLength = -1;
}

void TurnAroundAppear::Update(float /*seconds*/) {
    Character& owner = GetOwner();
    owner.SetFaceDir(owner.GetCharacterDirection());
    if (Angle(owner.GetObject().GetForward(), VectorOf(owner.GetCharacterDirection())) <= kNearlyAhead)
        OnDeActive();
}

}  // namespace game
