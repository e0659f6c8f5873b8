#pragma once

#include <functional>

#include "buff/PassiveSkillManager.h"

// What passive skills are made of. Each kind has a number, by which rows name it, and a maker, which reads
// the row's parameters once: see the tables at the end of Triggers.cpp, Conditions.cpp and Results.cpp.
// State, such as a clock, lies in what the maker gives back, so every passive skill has its own.

namespace game {

// What has happened, to whom, and who else took part. What follows may remove any of them.
struct Occasion {
    Ref<Character> m_Owner;
    Shared<SkillDamageInfo> m_Cast;
    Ref<Character> m_Target;
    Value m_Param;

    // Whom a row means: 0 and 4 the target, 1 the owner's own target, 2 the owner, 3 his master if he is a
    // pet.
    static constexpr int32_t kOwner = 2;
    Ptr<Character> Find(int32_t who) const;
};

// A row's parameters. Those that are missing or no numbers read as 0.
class Params {
public:
    Params(const List<LastingText>& texts);
    Params(std::string_view text, std::string_view separator);

    size_t GetCount() const { return m_Texts.size(); }
    std::string Text(size_t index) const { return index < m_Texts.size() ? m_Texts[index] : ""; }
    int32_t Int(size_t index) const;
    float Float(size_t index) const;
    std::vector<int32_t> Ints(size_t index, std::string_view separator = "|") const;
    Params Parts(size_t index) const { return Params(Text(index), "|"); }  // of "1|0.5"

private:
    std::vector<std::string> m_Texts;
};

using Check = std::function<bool(const Occasion&)>;

// One thing that a passive skill does, and how it is taken back.
class PassiveSkillResult final : public Counted {
public:
    using Act = std::function<void(PassiveSkillResult&, const Occasion&, Character& target)>;
    using Undo = std::function<void()>;

    PassiveSkillResult(PassiveSkillResultType type, int32_t who, Act act);
    void Execute(const Occasion& occasion);
    void RemoveResult();
    PassiveSkillResultType GetType() const { return m_Type; }
    bool CanExecuteInServer() const { return m_Type == PassiveSkillResultType::PSResult_ChangeSkill; }

    Undo m_Undo;  // of what stands now

private:
    PassiveSkillResultType m_Type;
    int32_t m_Who;
    Act m_Act;
};

// None when there is no such kind.
namespace PassiveSkillHelper {
Check GetTrigger(const ConfigModel::PassiveSkillTriggerNewInfo& row, Character& owner);
Check GetCondition(const ConfigModel::PassiveSkillConditionNewInfo& row);
Shared<PassiveSkillResult> GetResult(const ConfigModel::PassiveSkillEffectNEWInfo& row);
}  // namespace PassiveSkillHelper

PassiveSkillResult::Act ChangeSkill(const Params& params);  // SkillChanges.cpp

}  // namespace game
