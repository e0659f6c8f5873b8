#include "buff/PassiveSkillManager.h"

#include "base/Log.h"
#include "base/Temporarily.h"
#include "buff/passive/PassiveSkill.h"
#include "character/Character.h"
#include "config/tables/SkillTables.h"

namespace game {

const ClassOf<PassiveSkillManager> PassiveSkillManager::s_Class{"PassiveSkillManager"};

PassiveSkillManager::PassiveSkillManager(Character& owner) : Counted(&s_Class), m_Owner(&owner) {}
PassiveSkillManager::~PassiveSkillManager() = default;

static Shared<PassiveSkill> MakePassiveSkill(Ptr<Character> owner, int32_t skill, int32_t level,
                                             PassiveSkillType type) {
    constexpr int32_t kPassive = 2;  // Skill_Form
    const auto* row = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(skill);
    if (!owner || skill == 0 || !row || row->Skill_Form != kPassive) return nullptr;
    return new PassiveSkill(*owner, *row, level, type);
}

// They act while others come and go, so this counts.
void PassiveSkillManager::TriggerPassiveSkill(PassiveSkillTriggerType trigger, Ptr<SkillDamageInfo> cast,
                                              Ptr<Character> target, const Value& param) {
    if (m_Skills.empty()) return;
    constexpr int kDeepest = 30, kMost = 1000;  // those that set each other off would never end
    static int depth = 0, count = 0;            // all that comes of one occasion
    if (depth == 0) count = 0;
    const Temporarily deeper(depth, depth + 1);
    if (++count > kMost || depth > kDeepest)
        return LogError("passive skills set each other off again and again");
    const Shared<PassiveSkillManager> keep = this;
    const Occasion occasion{m_Owner, static_cast<SkillDamageInfo*>(cast), target, param};
    for (size_t i = 0; i < m_Skills.size() && m_Owner; ++i) {
        const Shared<PassiveSkill> skill = m_Skills[i];
        skill->TriggerPassiveSkill(trigger, occasion);
    }
}

// All of them are there before the first one acts: it may raise another's level.
void PassiveSkillManager::InitPassiveSkill(const std::vector<SkillData>& skills) {
    const std::vector<Shared<PassiveSkill>> old = std::exchange(m_Skills, {});
    for (const Shared<PassiveSkill>& skill : old) skill->Shutdown();
    for (const SkillData& data : skills) {
        const bool isPets = data.nSkillDataType == SkillDataType::PetSkill;
        if (const Shared<PassiveSkill> skill =
                MakePassiveSkill(m_Owner.Get(), data.nSkillID, data.nSkillLevel,
                                 isPets ? PassiveSkillType::Pet : PassiveSkillType::Common))
            m_Skills.push_back(skill);
    }
    const std::vector<Shared<PassiveSkill>> fresh = m_Skills;
    for (const Shared<PassiveSkill>& skill : fresh)
        if (!skill->IsInit() && std::ranges::count(m_Skills, skill)) skill->Init();
}

Ptr<PassiveSkill> PassiveSkillManager::AddPassiveSkill(int32_t id, int32_t level, PassiveSkillType type) {
    const Shared<PassiveSkill> skill = MakePassiveSkill(m_Owner.Get(), id, level, type);
    if (!skill) return nullptr;
    m_Skills.push_back(skill);
    skill->Init();
    return std::ranges::count(m_Skills, skill) ? skill.Get() : nullptr;
}

void PassiveSkillManager::AddPassiveSkill(const std::vector<SkillData>& skills, PassiveSkillType type) {
    if (type != PassiveSkillType::Weapon) RemoveAllSkillBySkillType(type);
    for (const SkillData& skill : skills) AddPassiveSkill(skill.nSkillID, skill.nSkillLevel, type);
}

void PassiveSkillManager::RemoveSkill(const std::vector<SkillData>& skills) {
    for (const SkillData& data : skills) {
        const auto lent = std::ranges::find_if(m_Skills, [&](const Shared<PassiveSkill>& skill) {
            return skill->GetSkillID() == data.nSkillID &&
                   skill->GetPassiveSkillType() == PassiveSkillType::Weapon;
        });
        if (lent != m_Skills.end()) RemoveSkill(**lent);
    }
}

void PassiveSkillManager::RemoveSkill(int32_t id) {
    if (const Ptr<PassiveSkill> skill = GetSkill(id)) RemoveSkill(*skill);
}

void PassiveSkillManager::RemoveSkill(PassiveSkill& skill) {
    const Shared<PassiveSkill> removed = &skill;
    if (std::erase(m_Skills, removed)) skill.Shutdown();
}

void PassiveSkillManager::RemoveAllSkillBySkillType(PassiveSkillType type) {
    const std::vector<Shared<PassiveSkill>> all = m_Skills;
    for (auto skill = all.rbegin(); skill != all.rend(); ++skill)
        if ((*skill)->GetPassiveSkillType() == type) RemoveSkill(**skill);
}

Ptr<PassiveSkill> PassiveSkillManager::GetSkill(int32_t id) const {
    const auto found = std::ranges::find(m_Skills, id, [](const auto& skill) { return skill->GetSkillID(); });
    return found == m_Skills.end() ? nullptr : found->Get();
}

void PassiveSkillManager::RemovePassiveSkill(PassiveSkillResultType type) {
    const std::vector<Shared<PassiveSkill>> all = m_Skills;
    for (const Shared<PassiveSkill>& skill : all) skill->RemovePassiveSkillResult(type);
}

void PassiveSkillManager::RemovePassiveSkill(PassiveSkillTriggerType trigger) {
    const std::vector<Shared<PassiveSkill>> all = m_Skills;
    for (const Shared<PassiveSkill>& skill : all) skill->RemovePassiveSkillResult(trigger);
}

std::vector<Shared<PassiveSkillResult>> PassiveSkillManager::TriggerPassiveSkillGetResult(
    PassiveSkillTriggerType trigger, Ptr<SkillDamageInfo> cast, Ptr<Character> target) {
    const Occasion occasion{m_Owner, static_cast<SkillDamageInfo*>(cast), target, {}};
    std::vector<Shared<PassiveSkillResult>> results;
    for (const Shared<PassiveSkill>& skill : m_Skills)
        for (const auto& result : skill->TriggerPassiveSkillGetResult(trigger, occasion))
            results.push_back(result);
    return results;
}

}  // namespace game
