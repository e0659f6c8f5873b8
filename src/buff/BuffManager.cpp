/*
 * Keeps one character's buffs in a list, oldest first, and carries each from arrival to end. A
 * local buff passes the immunity filter, may be folded into an active one of the same number, and
 * otherwise is made, listed, initialised and announced; the server's path matches by index
 * instead. Removal marks a buff as ending, brings its follow-up, shuts it down and only then
 * unlists it. Since these steps can call back into the same list, loops that end or update buffs
 * walk a copy, and shared pointers keep the current one alive.
 */
#include "buff/BuffManager.h"

#include "base/Log.h"
#include "base/Temporarily.h"
#include "buff/kinds/BuffKinds.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "config/UnknownKind.h"
#include "config/tables/BuffTables.h"
#include "core/PlainMembers.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"

namespace game {

// The script name "Shutdown" leads to EndAll, which leaves m_IsShutdown unset, so after a script's
// call new buffs can still come.
const ClassOf<BuffManager> BuffManager::s_Class{
    "BuffManager",
    Method("GetBuffConfigInfo", &BuffManager::GetBuffConfigInfo),
    Method("AddBuff", &BuffManager::AddBuff),
    Method("AddBuffNet", Overload<const BuffAOIInfo&>(&BuffManager::AddBuffNet)),
    Method("AddBuffNet",
           Overload<int32_t, int32_t, float, int32_t, int32_t, float, int64_t>(&BuffManager::AddBuffNet)),
    Method("RemoveBuff", Overload<int32_t>(&BuffManager::RemoveBuff)),
    Method(
        "RemoveBuff", +[](BuffManager&, BuffBase& buff) { buff.StopBuff(); }),  // also somebody else's
    Method("RemoveBuffByIndex", &BuffManager::RemoveBuffByIndex),
    Method("RemoveBeHitBuff", &BuffManager::RemoveBeHitBuff),
    Method("IsHaveBuff", Overload<int32_t>(&BuffManager::IsHaveBuff)),
    Method("IsHaveBuff", Overload<int32_t, int32_t>(&BuffManager::IsHaveBuff)),
    Method("IsHaveBuffType", &BuffManager::IsHaveBuffType),
    Method("Update", &BuffManager::Update),
    Method("Shutdown", &BuffManager::EndAll),
    Field("AllBuffs", &BuffManager::m_Active),
    Field("ImmuneBuffTypes", &BuffManager::ImmuneBuffTypes),
    Field("ImmuneBuffIDs", &BuffManager::ImmuneBuffIDs),
};

// What a second buff of the same number does: the column RefreshType.
enum Again {
    kNothing = 0,
    kReplaces = 1,
    kNothingToo = 2,
    kProlongs = 3,
    kStandsBeside = 4,
    kAddsLayer = 5,
    kTurnsAtLast = 6
};

BuffManager::BuffManager(CharacterData& owner) : Counted(&s_Class), m_Owner(&owner) {}
BuffManager::~BuffManager() = default;

// Null means an unknown number or one refused by either immunity list. Only adding asks here;
// removal reads the table directly, so a buff that its bearer has since become immune to can still
// be ended.
const BuffManager::Row* BuffManager::GetBuffConfigInfo(int32_t buff) const {
    const Row* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(buff);
    const auto holds = [](const std::vector<int32_t>& list, int32_t value) {
        return std::ranges::find(list, value) != list.end();
    };
    return row && !holds(ImmuneBuffTypes, row->Is_DeBuff) && !holds(ImmuneBuffIDs, buff) ? row : nullptr;
}

bool BuffManager::AddBuff(int32_t buff, Ptr<CharacterData> releaser, Ptr<CharacterData> target,
                          const Value& userData) {
    constexpr int kDeepest = 12;  // buffs that bring each other would never end
    // Static, so it counts nesting across the managers of different characters too: twelve calls
    // may stand inside each other, the thirteenth is refused.
    static int depth = 0;
    const Temporarily deeper(depth, depth + 1);
    const Shared<BuffManager> keep = this;  // who hears of it may give its owner another one
    const Row* row = GetBuffConfigInfo(buff);
    // Number 0 is refused without a log, so an empty Max_BuffId or End_BuffId can be passed in
    // unchecked.
    if (buff == 0 || !row || m_IsShutdown || IsOnline()) return false;
    if (depth > kDeepest) {
        LogError("buff " + std::to_string(buff) + " brings itself again and again");
        return false;
    }
    if (!target) target = m_Owner.Get();
    const auto active = std::ranges::find(
        m_Active, buff, [](const Shared<BuffBase>& one) { return one->GetBuffInfo().Buff_ID; });
    if (active != m_Active.end()) {
        bool isNewWanted = false;
        // Refresh may erase this entry from m_Active, which makes the iterator unusable; the copy
        // keeps the buff itself.
        const Shared<BuffBase> one = *active;
        const bool isRefreshed = Refresh(*one, *row, userData, isNewWanted);
        if (!isNewWanted) return isRefreshed;
    }
    const Shared<BuffBase> added = Make(*row);
    if (!added) return false;
    // Listed before Init, so that whatever Init sets off already finds it and can remove it again.
    m_Active.push_back(added);
    added->Init({*this, ++m_LocalBuffIndex, releaser, target, *row, userData, row->Time});
    SoundExtension::PlaySound(*GameEntry::Sound, row->Buff_Sound);
    TellAdded(*added);
    return true;
}

// Local indices only grow, so a buff of this number above the remembered index is new. With the
// counter at 1004 a new one gets 1005; a refreshed 1002 is not above it and gives 0, as does one
// that has already ended.
int32_t BuffManager::AddOwnBuff(int32_t buff) {
    const Shared<BuffManager> keep = this;
    const int32_t last = m_LocalBuffIndex;
    AddBuff(buff, m_Owner.Get(), m_Owner.Get());
    const auto added = std::ranges::find_if(m_Active, [&](const Shared<BuffBase>& one) {
        return one->GetBuffInfo().Buff_ID == buff && one->GetBuffIndex() > last;
    });
    return added == m_Active.end() ? 0 : (*added)->GetBuffIndex();
}

void BuffManager::RemoveOwnBuff(int32_t buff, int32_t index) {
    auto own = std::ranges::find(m_Active, index, [](const auto& one) { return one->GetBuffIndex(); });
    // The index is gone when the buff was replaced in the meantime; the oldest one of the same
    // number is then taken.
    if (own == m_Active.end())
        own = std::ranges::find(m_Active, buff, [](const auto& one) { return one->GetBuffInfo().Buff_ID; });
    if (own != m_Active.end()) RemoveBuff(**own);
}

Shared<BuffBase> BuffManager::Make(const Row& row) {
    const Shared<BuffBase> made = BuffHelper::GetBuff(row.BUFF_Type);
    if (!made) LogUnknownKind("BuffConfig", row.Buff_ID, "BUFF_Type", row.BUFF_Type);
    return made;
}

// True: the active buff has taken the new one in. False with isNewWanted set: the caller has to
// make another one. False without it: refused.
bool BuffManager::Refresh(BuffBase& active, const Row& row, const Value& userData, bool& isNewWanted) {
    // A RefreshType outside the list, such as -1 or 9, counts as standing beside, in step with the
    // default case below.
    const bool standsBeside =
        row.RefreshType == kStandsBeside || row.RefreshType < kNothing || row.RefreshType > kTurnsAtLast;
    if (active.IsEnding() && !standsBeside) return false;  // one that brings itself would never end
    switch (row.RefreshType) {
        case kNothing:
        case kNothingToo: return false;
        // Runs the full ending, including the old buff's End_BuffId, before the new one is made.
        case kReplaces: RemoveBuff(active); break;
        case kProlongs:
            // With a Time of 10 and 6 seconds passed, 4 remain, so 14 are handed over.
            active.RefreshBuffTime(active.GetRemoveBuffTime() + row.Time);
            active.RefreshBuffEffectShowTime();
            return true;
        case kAddsLayer:
        case kTurnsAtLast: {
            // Fetched before anything can end the buff. The bearer also becomes the releaser of
            // what follows.
            const Ptr<CharacterData> target = active.GetTarget();
            const bool isFull = active.AddBuffLayer(userData);
            if (isFull && row.RefreshType == kTurnsAtLast) {  // first, or it would undo what follows it
                RemoveBuff(active);
                AddBuff(row.Max_BuffId, target, target);
                return true;
            }
            // The full buff stays here, so each further arrival while it is full brings Max_BuffId
            // again.
            if (isFull) AddBuff(row.Max_BuffId, target, target);
            if (const Ptr<Character> owner = active.GetOwner())
                GameEntry::Effect->ResetBuffEffectElapseSeconds(*owner, row.Buff_ID);
            return true;
        }
        default: break;
    }
    isNewWanted = true;
    return false;
}

void BuffManager::TellAdded(BuffBase& buff) {
    // Init or a refresh may already have ended it, and then nobody is told.
    if (!buff.IsEnabled()) return;
    BGEvent.SendEvent(EVENT_FIGHT_BUFF_ADD, buff.GetOwner());
    BGEvent.SendEvent(EVENT_FIGHT_BUFF_ADD_SHOW, &buff);
}

// The server's index decides, not the number: a known index is updated in place, without asking
// for immunity, and announced again.
void BuffManager::AddBuffNet(int32_t buff, int32_t index, float seconds, int32_t level, int32_t layer,
                             float /*exValue*/, int64_t releaser) {
    for (const Shared<BuffBase>& active : m_Active) {
        if (active->GetBuffIndex() != index) continue;
        // The calls below may change m_Active, hence the copy and the return straight out of the
        // loop.
        const Shared<BuffBase> one = active;
        one->RefreshBuffLayer(layer);
        one->RefreshBuffTime(seconds);
        one->RefreshBuffLv(level);
        return TellAdded(*one);
    }
    const Row* row = GetBuffConfigInfo(buff);
    const Shared<BuffBase> added = row && !m_IsShutdown ? Make(*row) : nullptr;
    if (!added) return;
    const Ptr<CharacterData> from = GameEntry::Character->GetCharacterDataByCharacterID(releaser);
    m_Active.push_back(added);
    added->Init({*this, index, from, m_Owner.Get(), *row, {}, seconds, level, layer, true});
    SoundExtension::PlaySound(*GameEntry::Sound, row->Buff_Sound);
    TellAdded(*added);
}

void BuffManager::AddBuffNet(const BuffAOIInfo& buff) {
    // This form names no releaser, so the bearer stands in as his own.
    AddBuffNet(buff.nBuffID, buff.nBuffIndex, static_cast<float>(buff.nBuffTime), buff.nBuffLevel,
               buff.nFloor, buff.fExValue, m_Owner ? m_Owner->CharacterID : 0);
}

// ---- removal ----

// What an equal one shows stays.
void BuffManager::HideEffects(BuffBase& buff) const {
    const Row& row = buff.GetBuffInfo();
    // The buff itself must already be marked as ending, or it would count as its own equal and its
    // effect would never be hidden.
    const bool isShared = std::ranges::any_of(
        m_Active, [&](const Shared<BuffBase>& one) { return one->GetRow() == &row && !one->IsEnding(); });
    if (const Ptr<Character> owner = isShared ? nullptr : buff.GetOwner())
        GameEntry::Effect->HideBuffEffect(*owner, row.Buff_ID);
}

// It ends whatever fails in those who hear of it; their error comes last.
void BuffManager::RemoveBuff(BuffBase& buff) {
    const Shared<BuffBase> kept = &buff;
    const Shared<BuffManager> keep = this;
    // Only the first call gets past this, so a removal set off by the steps below returns at once.
    if (!buff.BeginEnding()) return;
    std::exception_ptr error;
    const auto attempt = [&error](const auto& step) {
        try {
            step();
        } catch (...) {
            if (!error) error = std::current_exception();
        }
    };
    const Row& row = buff.GetBuffInfo();
    const Row* next = DataConfigBuffConfigInfoList::Singleton().GetInfoById(row.End_BuffId);
    // If both share a BUFF_Type, the old one shuts down first and the next follows; otherwise the
    // next is there before the old one is undone.
    const bool isSameKind = next && next->BUFF_Type == row.BUFF_Type;  // whose end would undo it
    const Ref<CharacterData> releaser = buff.GetReleaser(), target = buff.GetTarget();  // until it has ended
    const auto addNext = [&] { AddBuff(row.End_BuffId, releaser.Get(), target.Get()); };
    attempt([&] {
        if (const Ptr<Character> owner = buff.GetOwner()) BGEvent.SendEvent(EVENT_FIGHT_BUFF_REMOVE, owner);
    });
    attempt([&] { HideEffects(buff); });
    if (!isSameKind) attempt(addNext);
    attempt([&] { buff.Shutdown(); });
    if (isSameKind) attempt(addNext);
    // Unlisted last: while the follow-up is added, Refresh can still meet this buff and see that
    // it is ending.
    std::erase(m_Active, kept);
    if (error) std::rethrow_exception(error);
}

// The number only supplies the BUFF_Type, so the oldest buff of that type goes, even if its own
// number differs.
void BuffManager::RemoveBuff(int32_t buff) {
    const Row* row = DataConfigBuffConfigInfoList::Singleton().GetInfoById(buff);
    const auto found = std::ranges::find_if(m_Active, [&](const Shared<BuffBase>& one) {
        return row && !one->IsEnding() && one->GetBuffType() == row->BUFF_Type;
    });
    if (found != m_Active.end()) RemoveBuff(**found);
}

void BuffManager::RemoveBuffByIndex(int32_t index) {
    const auto found = std::ranges::find_if(m_Active, [&](const Shared<BuffBase>& one) {
        return one->GetBuffIndex() == index && !one->IsEnding();
    });
    if (found != m_Active.end()) RemoveBuff(**found);
}

void BuffManager::RemoveBeHitBuff() {
    const Buffs all = m_Active;
    // A duration of 0 marks what this blow has brought, as it has not been updated yet. Newest go
    // first.
    for (auto buff = all.rbegin(); buff != all.rend(); ++buff)
        if ((*buff)->isRemoveBeHit && (*buff)->GetDurationTime() > 0) RemoveBuff(**buff);
}

bool BuffManager::IsHaveBuff(int32_t buff, int32_t layers) const {
    // Layers are not summed: two buffs of 2 layers each do not satisfy 3.
    return std::ranges::any_of(m_Active, [&](const Shared<BuffBase>& one) {
        return one->GetBuffInfo().Buff_ID == buff && one->GetLayer() >= layers;
    });
}

bool BuffManager::IsHaveBuffType(int32_t type) const {
    return std::ranges::any_of(m_Active,
                               [&](const Shared<BuffBase>& one) { return one->GetBuffType() == type; });
}

void BuffManager::Update(float seconds, float unscaledSeconds) {
    if (m_Active.empty()) return;
    const Buffs all = m_Active;  // those that come meanwhile begin in the next frame
    // One that an earlier buff ended in this pass is still in the copy and gets its Update too.
    for (const Shared<BuffBase>& buff : all) buff->Update(seconds, unscaledSeconds);
}

void BuffManager::Shutdown() {
    // Set first, so that whatever the ending buffs try to bring is refused.
    m_IsShutdown = true;
    EndAll();
}

void BuffManager::EndAll() {
    // The list is emptied beforehand and RemoveBuff is bypassed: no removal event and no
    // End_BuffId from here. A buff added during the loop lands in the fresh list and stays.
    const Buffs all = std::exchange(m_Active, {});
    for (auto buff = all.rbegin(); buff != all.rend(); ++buff) (*buff)->Shutdown();
}

}  // namespace game
