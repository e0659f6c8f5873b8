#include "buff/BuffBase.h"

#include "ai/Camps.h"
#include "buff/BuffManager.h"
#include "buff/kinds/BuffKinds.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/Skill.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/BuffTables.h"
#include "core/PlainMembers.h"
#include "effect/CombatEffects.h"
#include "effect/EffectManager.h"
#include "hud/ShowHUDInfo.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

const ClassOf<BuffBase> BuffBase::s_Class{
    "BuffBase",
    Field("BuffIndex", &BuffBase::m_Index),
    Field("Layer", &BuffBase::m_Layer),
    Field("RemoveTime", &BuffBase::m_Seconds),
    Field("SkillLv", &BuffBase::m_SkillLv),
    Field("isRemoveBeHit", &BuffBase::isRemoveBeHit),
    Property(
        "BuffInfo", +[](const BuffBase& self) { return self.m_IsEnabled ? self.GetRow() : nullptr; }),
    Property("DurationTime", &BuffBase::GetDurationTime),
    Property("BuffTimeType", &BuffBase::GetBuffTimeType),
    Property("IsNetBuff", &BuffBase::IsNetBuff),
    Property("Owner", &BuffBase::GetKnownOwner),
    Field("BuffType", &BuffBase::m_Type),
    Property("enable", &BuffBase::IsEnabled),
    Property("BuffResultType", &BuffBase::GetBuffResultType),
    Property("TargetInfo", &BuffBase::GetTarget),
    Property("ReleaseInfo", &BuffBase::GetReleaser),
    Method("ExecuteBuff", &BuffBase::ExecuteBuff),
    Method("StopBuff", &BuffBase::StopBuff),
    Method("InfectionBuff", &BuffBase::InfectionBuff),
    Method("AddBuffLayer", &BuffBase::AddBuffLayer),
    Method("RefreshBuffLayer", &BuffBase::RefreshBuffLayer),
    Method("RefreshBuffLv", &BuffBase::RefreshBuffLv),
    Method("RefreshBuffEffectShowTime", &BuffBase::RefreshBuffEffectShowTime),
    Method("RefreshBuffTime", &BuffBase::RefreshBuffTime),
    Method(
        "Init",
        +[](BuffBase& self, BuffManager& manager, int32_t index, Ptr<CharacterData> releaser,
            Ptr<CharacterData> target, const Row& row, const Value& userData, float seconds, int32_t level,
            int32_t layer, bool isNet) {
            // Scripts may hand in a copy, which is gone before it ends.
            const Row* kept = DataConfigBuffConfigInfoList::Singleton().GetInfoById(row.Buff_ID);
            if (kept)
                self.Init({manager, index, releaser, target, *kept, userData, seconds, level, layer, isNet});
        }),
    Method("Update", &BuffBase::Update),
    Method("Shutdown", &BuffBase::StopBuff),
    Method("InitEffect", &BuffBase::InitEffect),
    Method("AddLayerToShowEffect", &BuffBase::RefreshBuffEffectShowTime),
    Method("CheckHitState", &BuffBase::CheckHitState),
    Method("ExitHitState", &BuffBase::ExitHitState),
    Property(
        "CheckOwnerLive", +[](BuffBase& self) -> bool { return self.GetOwner(); }),
    Method("GetRemoveBuffTime", &BuffBase::GetRemoveBuffTime),
    Method("GetRemoveBuffRadio", &BuffBase::GetRemoveBuffRadio),
};

BuffBase::BuffBase() : Counted(&s_Class) {}
BuffBase::~BuffBase() = default;

void BuffBase::Init(const Start& start) {
    if (m_IsEnabled) return;
    m_Manager = &start.m_Manager;
    m_Index = start.m_Index;
    m_Releaser = static_cast<CharacterData*>(start.m_Releaser);
    m_Target = static_cast<CharacterData*>(start.m_Target);
    m_Owner = nullptr;
    m_Row = &start.m_Row;
    m_Type = m_Row->BUFF_Type;
    m_UserData = start.m_UserData;
    m_SkillLv = start.m_Level;
    m_Attack.reset();
    if (const AttackInfo* attack = start.m_UserData.Find<const AttackInfo>()) {
        m_Attack = *attack;
        const Ptr<Skill> own = attack->Skill.Get();
        const Skill* skill = own                       ? static_cast<Skill*>(own)
                             : attack->SkillDamageInfo ? attack->SkillDamageInfo->m_Skill.Get()
                                                       : nullptr;
        m_SkillLv = m_Level = skill ? skill->GetSkillLevel() : 0;
    }
    m_Layer = start.m_Layer;
    m_Seconds = start.m_Seconds;
    m_IsNet = start.m_IsNet;
    m_TimeType = m_Row->Time == 0    ? BuffDurationType::Forever
                 : m_Row->Time == -1 ? BuffDurationType::Once
                 : m_Row->Time > 0   ? BuffDurationType::Duration
                                     : BuffDurationType::Unknown;
    m_Reached = nullptr;
    m_IsEnabled = true;
    m_IsExecuted = m_IsEnding = false;
    OnInit();
    if (!m_IsEnabled || !GetOwner()) return;  // it waits for its bearer
    InitEffect();
    ExecuteBuff();
}

Ptr<Character> BuffBase::GetOwner() {
    if (!m_Owner && m_Target)
        m_Owner = GameEntry::Character->GetCharacterByCharacterID(m_Target->CharacterID);
    return m_Owner.Get();
}

double BuffBase::Now() const { return GameEntry::Character->GetWorld().GetClock().m_GameTime; }

void BuffBase::ExecuteBuff() {
    if (!m_IsEnabled) return;
    m_LastTriggerTime = Now();
    OnExecuteBuff();
    m_IsExecuted = true;
    if (!m_IsEnabled) return;
    if (m_Row->Start_BuffId != 0) m_Manager->AddBuff(m_Row->Start_BuffId, m_Releaser.Get(), m_Target.Get());
    const Ptr<Character> owner = m_IsEnabled ? GetOwner() : nullptr;
    if (owner && owner->IsInState(CHARACTER_STATE::CS_DIE) && m_Row->Dead_Remove == 1) StopBuff();
}

bool BuffBase::IsOver() const {
    return m_TimeType == BuffDurationType::Duration && !m_IsNet && m_Duration > m_Seconds;
}

void BuffBase::Update(float seconds, float unscaledSeconds) {
    if (!m_IsEnabled) return;
    const bool isPaused = LevelState::Get().PauseGame;
    if (isPaused) {
        if (m_Row->TimeIgnore != 1) {
            m_LastTriggerTime += seconds;  // its next beat waits as well
            return;
        }
        m_Duration += unscaledSeconds;
        if (IsOver()) StopBuff();
        return;
    }
    if (!m_IsExecuted) {
        if (!GetOwner()) return;
        InitEffect();
        return ExecuteBuff();
    }
    if (m_TimeType == BuffDurationType::Once) return StopBuff();
    OnUpdate(seconds);
    if (!m_IsEnabled) return;
    m_Duration += seconds;
    if (IsOver()) StopBuff();
}

void BuffBase::StopBuff() {
    if (m_IsEnabled) m_Manager->RemoveBuff(*this);
}

void BuffBase::Shutdown() {
    if (!std::exchange(m_IsEnabled, false)) return;
    OnExitBuff();
    ExitHitState();
    m_Index = m_SkillLv = m_Level = 0;
    m_Duration = 0;
    m_LastTriggerTime = 0;
    m_TimeType = BuffDurationType::Unknown;
    m_Releaser = m_Target = nullptr;
    m_UserData = {};
}

void BuffBase::ExitHitState() {
    const Ptr<Character> owner = GetOwner();
    if (owner && m_ControlState != CHARACTER_STATE::CS_Null && owner->IsInState(m_ControlState))
        owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
}

// ---- layers and refreshes ----

bool BuffBase::AddBuffLayer(const Value& userData) {
    if (!m_IsEnabled) return false;
    const AttackInfo* attack = userData.Find<const AttackInfo>();
    m_Reached = nullptr;
    if (m_Layer < m_Row->Max_Lv) {
        ++m_Layer;
        if (attack && m_Attack) OnAddBlow(*attack);  // one that did not come with a blow stays harmless
        OnAddBuffLayer();
    }
    m_Duration = 0;
    return m_Layer >= m_Row->Max_Lv;
}

void BuffBase::RefreshBuffLayer(int32_t layer) {
    if (!m_IsEnabled || m_Row->Max_Lv < m_Layer) return;
    m_Layer = layer;
    OnAddBuffLayer();
}

void BuffBase::RefreshBuffTime(float seconds) {
    m_Duration = 0;
    m_Seconds = seconds;
}

// ---- what is seen of it ----

void BuffBase::InitEffect() {
    const std::vector<std::string> shown = OtherTool::SplitToStringList(m_Row->EffectShow_ID);
    ShowEffect(m_Row->Effect_ID, m_Row->Effect_Follow_Type, m_Row->Effect_Point, m_Row->Effect_Scale != 0,
               m_Seconds);
    if (shown.size() > 1)  // "template|seconds", when it begins
        ShowEffect(shown[0], m_Row->EffectShow_Follow_Type, m_Row->EffectShow_Point,
                   m_Row->EffectShow_Scale != 0, StringUtil::ToFloat(shown[1]));
}

void BuffBase::ShowEffect(std::string_view effect, int32_t followType, int32_t point, bool isScaled,
                          float seconds) {
    const Ptr<Character> owner = GetOwner();
    if (effect.empty() || !owner) return;
    const Shared<BuffEffectData> data = new BuffEffectData;
    data->BuffConfigInfo = m_Row;
    data->FollowType = followType;
    data->EffectPoint = point;
    data->Duration = seconds;
    data->Owner = static_cast<Character*>(owner);
    const float scale = owner->GetRow().EFEECT_SCALE;
    data->Scale = Vec3{1, 1, 1} * (isScaled && scale != 0 ? scale : 1);
    GameEntry::Effect->ShowBuffEffect(AssetUtility::Effect::GetEffectPrefabPath(effect), data);
}

void BuffBase::RefreshBuffEffectShowTime() {
    const Ptr<Character> owner = GetOwner();
    if (!owner) return;
    GameEntry::Effect->HideBuffEffect(*owner, m_Row->Buff_ID);
    InitEffect();
}

// ---- spreading ----

// It leaps on from each, but to everybody only once: neighbours who set each other alight would burn for
// ever.
void BuffBase::InfectionBuff() {
    const Ptr<Character> owner = m_IsEnabled ? GetOwner() : nullptr;
    if (!owner || m_IsNet || m_Row->Affect_Gap == 0 || m_Row->Infect_Range <= 0) return;
    CharacterManager::Area near;
    switch (m_Row->Target) {
        case 2:
        case 3: return;
        case 4: near.m_Relation = RelationType::Hostile; break;
        case 5: near.m_Relation = RelationType::Other; break;
        case 6: near.m_Relation = RelationType::OtherFriend; break;
        default: near.m_Relation = RelationType::Friendly; break;
    }
    const std::vector<int32_t> types = OtherTool::SplitToInt(m_Row->Target_Type, "&");
    if (!types.empty()) near.m_Types = &types;
    const CharacterManager::Characters all = GameEntry::Character->GetCharacterInCircleArea(
        near, *owner, owner->GetPosition(), m_Row->Infect_Range);
    struct Leap {  // also when somebody who hears of it fails
        const Shared<BuffManager> m_Buffs;
        const Row& m_Row;
        const std::shared_ptr<std::set<int64_t>>& m_Reached;
        ~Leap() {
            for (const Shared<BuffBase>& buff : m_Buffs->GetAllBuffs())
                if (buff->m_Row == &m_Row) buff->m_Reached = m_Reached;
        }
    };
    const Row& row = *m_Row;
    if (!m_Reached) m_Reached = std::make_shared<std::set<int64_t>>();
    const auto reached = m_Reached;
    const Shared<game::CharacterData> bearer = m_Target, releaser = m_Releaser;  // it may end meanwhile
    const Value userData = m_UserData;
    reached->insert(bearer->CharacterID);
    int32_t left = row.Infect_Num;
    for (const Ref<Character>& one : all) {
        if (left <= 0) return;
        const Ptr<CharacterData> data = one ? one->GetCharacterData() : nullptr;
        if (!data || !data->BuffManager || (releaser && data->CharacterID == releaser->CharacterID) ||
            !reached->insert(data->CharacterID).second)
            continue;
        const Leap leap{data->BuffManager, row, reached};
        data->BuffManager->AddBuff(row.Buff_ID, bearer.Get(), data, userData);
        --left;
    }
}

// ---- for the kinds ----

float BuffBase::Argument(size_t index) const { return StringUtil::ToFloat(Text(index)); }
int32_t BuffBase::Whole(size_t index) const { return Truncate(StringUtil::ToDouble(Text(index))); }
std::string BuffBase::Text(size_t index) const {
    return index < m_Row->Argument.size() ? std::string(m_Row->Argument[index]) : "";
}
std::vector<int32_t> BuffBase::List(size_t index) const { return OtherTool::SplitToInt(Text(index), "|"); }
CharacterProperty& BuffBase::GetProperty() const { return *m_Target->m_CharacterProperty; }

// An amount (0) and a share of the whole (1). Each grows with the level, by a part of itself (3, 5) and by a
// step (2, 4).
double BuffBase::GetGrowingAmount(double whole) const {
    const float level = static_cast<float>(m_Level);
    const float share = Argument(4) * level + Argument(1) * (Argument(5) * level + 1);
    const float amount = Argument(2) * level + Argument(0) * (Argument(3) * level + 1);
    return whole * share + amount;
}

void BuffBase::ShowNumber(Character& on, DamageResultType type, const std::string& text) {
    ShowHUDInfo shown;
    shown.Owner = &on;
    shown.HudType = HUDType::HT_DAMAGEVALUE;
    shown.DamageType = type;
    shown.Content = text;
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_DAMAGE_VALUE, shown);
}

std::string BuffBase::GetPrefixed(double amount) const {
    return TextOfDamage(DamageResultType::DT_BUFF_DAMAGE, Truncate(amount), m_Row);
}

// From beat to beat, whatever the frames are: only who has missed more than one begins anew. The frame in
// which it ends has none.
bool PeriodicBuff::ExecuteIfDue(float seconds) {
    constexpr double kSlack = 1e-4;
    const double due = m_LastTriggerTime + GetBuffInfo().Affect_Gap, now = Now();
    const bool isLast =
        GetBuffTimeType() == BuffDurationType::Duration && GetRemoveBuffTime() <= seconds + kSlack;
    if (now <= due + kSlack || isLast) return false;
    ExecuteBuff();
    m_LastTriggerTime = std::max(due, now - GameEntry::Character->GetWorld().GetClock().m_FrameTime);
    return true;
}

Shared<BuffBase> BuffHelper::GetBuff(int32_t type) {
    for (const std::span<const BuffKind> kinds :
         {AttributeBuffs(), DamageBuffs(), ControlBuffs(), GuardBuffs()})
        for (const BuffKind& kind : kinds)
            if (kind.m_Type == type) return kind.m_Make();
    return nullptr;
}

}  // namespace game
