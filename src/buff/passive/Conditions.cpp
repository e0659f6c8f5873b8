/*
 * Turns a row of the condition table into a check that can be asked again and again. GetCondition
 * finds the maker for the row's type, and the maker reads the parameters once and returns a
 * function that holds them. When asked, the check lets Occasion::Find pick the character in
 * question and hands him to that function, which looks at his state of the moment. If nobody is
 * found, the condition is not met.
 */
#include "buff/BuffBase.h"
#include "buff/passive/Kinds.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UnknownKind.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/PassiveSkillConditionNewInfo.h"

// What must be so before a passive skill acts. They only look.

namespace game {

Ptr<Character> Occasion::Find(int32_t who) const {
    if (!m_Owner) return nullptr;
    const auto* pet = dynamic_cast<CharacterPet*>(m_Owner.Get());
    // Each of these may come out null, and GetCondition then takes the condition as not met.
    switch (who) {
        case 0:
        case 4: return m_Target.Get();
        case 1: return m_Owner->GetMyCurrentTarget();
        case kOwner: return m_Owner.Get();
        case 3: {
            // Only a pet has a master, so for other owners a row that asks for him does not hold.
            if (!pet) return nullptr;
            // He is there before the pet knows him.
            const Ptr<Character> master = pet->m_Master.Get();
            return master ? master
                          : GameEntry::Character->GetCharacterByCharacterID(pet->GetPetData().MasterID);
        }
        default: return nullptr;
    }
}

Params::Params(const List<LastingText>& texts) {
    for (const LastingText& text : texts) m_Texts.emplace_back(text);
}
Params::Params(std::string_view text, std::string_view separator)
    : m_Texts(OtherTool::SplitToString(text, separator)) {}
int32_t Params::Int(size_t index) const { return StringUtil::ToInt(Text(index)); }
float Params::Float(size_t index) const { return StringUtil::ToFloat(Text(index)); }
std::vector<int32_t> Params::Ints(size_t index, std::string_view separator) const {
    std::vector<int32_t> numbers;
    // Empty pieces are dropped, not read as 0: with a comma between them, "1,,3" gives 1 and 3.
    for (const std::string& text : StringUtil::SplitRemoveEmpty(Text(index), separator))
        numbers.push_back(StringUtil::ToInt(text));
    return numbers;
}

namespace {

using Holds = std::function<bool(Character& subject, const Occasion&)>;

bool IsIn(const std::vector<int32_t>& list, int32_t value) { return std::ranges::count(list, value) > 0; }

Holds Nothing(const Params&) {
    // Still needs the owner to be there, since GetCondition looks for him first.
    return [](Character&, const Occasion&) { return true; };
}

// Parameter 0 turns most of these round: 1 at least so much, 0 less.
template <float (CharacterProperty::*GetRatio)() const>
Holds Has(const Params& params) {
    return [isMore = params.Int(0) == 1, share = params.Float(1)](Character& subject, const Occasion&) {
        // Comparing with isMore does the turning: a ratio of 0.3 against 0.5 is not reached, so it
        // fails with parameter 0 at 1 and holds with 0. A ratio of just 0.5 counts as reached.
        return ((subject.GetProperty().*GetRatio)() >= share) == isMore;
    };
}

Holds IsInTrouble(const Params& params) {
    using State = CHARACTER_STATE;
    // Here parameter 0 picks the state and turns nothing round.
    const int32_t which = params.Int(0);
    const State state = which == 1 ? State::CS_KNOCKFLY : which == 0 ? State::CS_DIZZY : State::CS_Null;
    return [state](Character& subject, const Occasion&) { return subject.IsInState(state); };
}

Holds IsAmongEnemies(const Params& params) {
    // The second parameter is itself a pair: the direction, then the count.
    const Params number = params.Parts(1);
    return [radius = params.Float(0), isMore = number.Int(0) == 1, count = number.Int(1)](Character& subject,
                                                                                          const Occasion&) {
        const auto near =
            GameEntry::Character->GetCharacterInSphere({}, subject, subject.GetPosition(), radius);
        // Unlike the ratios, the count itself does not suffice: with 3, "more" needs at least four
        // nearby, and the other way holds for up to three.
        return (static_cast<int32_t>(near.size()) > count) == isMore;
    };
}

// 1 a player, 2 a common monster, 3 an elite one, 4 a boss. What was summoned is none of them.
int32_t GetKind(const Character& subject) {
    // Compares the exact class, so a class derived from these does not pass for a player or
    // monster.
    const ClassInfo* const kind = subject.GetClass();
    if (kind == &CharacterPlayer::s_Class || kind == &CharacterPlayerNet::s_Class) return 1;
    if (kind != &CharacterMonster::s_Class) return -1;
    const auto data = subject.GetCharacterData().As<CharacterMonsterData>();
    const int32_t type = data && data->MonsterInfo ? data->MonsterInfo->Monster_Type : 0;
    // Moves the monster types 1 to 3 up by one, since 1 is taken by players: type 3, a boss,
    // becomes 4. Whatever fits nowhere is -1.
    return type >= 1 && type <= 3 ? type + 1 : -1;
}

Holds IsOfKind(const Params& params) {
    return [kinds = params.Ints(0), races = params.Ints(1)](Character& subject, const Occasion&) {
        // A 0 in a list lets anyone through, and both lists must agree. Kinds 2 and 4 with race 0
        // mean common monsters and bosses of whatever race; an empty list lets nobody through.
        return (IsIn(kinds, 0) || IsIn(kinds, GetKind(subject))) &&
               (IsIn(races, 0) || IsIn(races, subject.GetRow().CHARACTER_TYPE));
    };
}

Holds HasBuff(const Params& params) {
    return [has = params.Int(0) == 1, buff = params.Int(1)](Character& subject, const Occasion&) {
        return subject.GetBuffs().IsHaveBuff(buff) == has;
    };
}

Holds HasBuffOfSort(const Params& params) {
    return [has = params.Int(0) == 1, sorts = params.Ints(1)](Character& subject, const Occasion&) {
        // With has at 0 it holds when no buff is of these sorts, and so also when he has no buffs
        // at all.
        return std::ranges::any_of(subject.GetBuffs().GetAllBuffs(), [&](const Shared<BuffBase>& buff) {
                   return IsIn(sorts, buff->GetBuffResultType());
               }) == has;
    };
}

Holds StrikesWith(const Params& params) {
    return [types = params.Ints(0)](Character& subject, const Occasion& occasion) {
        // The skill comes from the cast of the occasion, not from what the subject is doing now;
        // without a cast this fails.
        const Ptr<Skill> skill = occasion.m_Cast ? occasion.m_Cast->m_Skill.Get() : nullptr;
        const SkillStageRow* const stage = skill ? skill->GetCurrSkillStageData() : nullptr;
        return stage && subject.GetSkills() && IsIn(types, subject.GetModifiers().GetDamageType(stage));
    };
}

Holds IsCasting(const Params& params) {
    // The first parameter is a pair: the skill type, and whether the list of skill numbers counts
    // too. With "certain" off, each skill of that type will do.
    const Params kind = params.Parts(0);
    return [type = kind.Int(0), isCertain = kind.Int(1) == 1, skills = params.Ints(1)](Character& owner,
                                                                                       const Occasion&) {
        const Ptr<Skill> skill = owner.GetSkills() ? owner.GetSkills()->GetCurrentSkill() : nullptr;
        return owner.IsInState(CHARACTER_STATE::CS_SKILL) && skill && skill->m_SkillConfigInfo &&
               skill->m_SkillConfigInfo->Skill_Type == type &&
               (!isCertain || IsIn(skills, skill->GetSkillID()));
    };
}

// A new condition needs a maker and a row here. The search stops at the first match, so each
// m_Type may stand here just once.
constexpr struct {
    int32_t m_Type;
    Holds (*m_Make)(const Params&);
    bool m_IsOfOwner = false;  // whomever the row means
} kConditions[] = {
    {0, Nothing, true}, {1, Has<&CharacterProperty::GetHPRatio>},
    {2, IsInTrouble},   {3, IsAmongEnemies},
    {4, IsOfKind},      {5, HasBuff},
    {6, HasBuffOfSort}, {7, Has<&CharacterProperty::GetAmmuRatio>},
    {8, StrikesWith},   {9, IsCasting, true},
};

}  // namespace

Check PassiveSkillHelper::GetCondition(const ConfigModel::PassiveSkillConditionNewInfo& row) {
    for (const auto& kind : kConditions) {
        if (kind.m_Type != row.Trigger_Type) continue;
        const int32_t who = kind.m_IsOfOwner ? Occasion::kOwner : row.Target_Type;
        // The check keeps its own copies of who and of the parsed parameters, so it does not need
        // the row afterwards.
        return [who, holds = kind.m_Make(row.Trigger_Param)](const Occasion& occasion) {
            const Ptr<Character> subject = occasion.Find(who);
            return subject && holds(*subject, occasion);
        };
    }
    LogUnknownKind("PassiveSkillConditionNEW", row.Condition_ID, "Trigger_Type", row.Trigger_Type);
    // An empty check, not one that fails: the caller must tell it apart before asking it.
    return {};
}

}  // namespace game
