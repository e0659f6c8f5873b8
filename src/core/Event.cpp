/*
 * Carries out registering and sending on a bus whose handlers may themselves register, remove,
 * send or reset it. A change copies the event's chain of living handlers, edits the copy and swaps
 * it in, while a send counts itself open and walks the chain it found. Replaced chains wait in
 * lists that both paths share, and are freed by the last open send or, when none is open, by the
 * change itself.
 */
#include "core/Event.h"

#include <algorithm>
#include <array>
#include <deque>
#include <memory>
#include <stdexcept>

#include "base/Log.h"

namespace game {
namespace {

using Chain = EventManager::Chain;

struct Entry {
    uint32_t m_Id;
    Entry* m_Next;  // in the same bucket
    std::unique_ptr<const Chain> m_Stages[2];
};

inline void Run(const AnyHandler& handler, const Value& argument, Value& result) {
    Live* target = handler.m_Target.Get();
    if (!target) return;
    // A later handler that gives nothing wipes an earlier one's result, while a dead handler
    // returns above and leaves it.
    if (result) result = {};
    handler.m_Callee.Call(target, &argument, result);
}

void Run(const Chain& chain, const Value& argument, Value& result) {
    for (const AnyHandler& handler : chain) Run(handler, argument, result);
}

[[gnu::noinline]] void RunEach(uint32_t id, const Chain& chain, const Value& argument, Value& result) {
    const std::string name = "event " + std::to_string(id);
    for (const AnyHandler& handler : chain) LogErrors(name, [&] { Run(handler, argument, result); });
}

}  // namespace

// The chains, hashed by id. Neither entries nor chains ever change in place, since a send may be using them:
// what is replaced is kept until the outermost send ends.
struct EventManager::Chains {
    std::array<Entry*, 4096> m_Buckets{};
    std::deque<Entry> m_Entries;
    std::vector<std::deque<Entry>> m_OldEntries;
    std::vector<std::unique_ptr<const Chain>> m_OldChains;
    bool m_HasOld = false;
    int m_Sends = 0;

    // The product wraps at 32 bits and its top 12 pick one of the 4096 buckets: id 1 falls in
    // 2531, id 2 in 966.
    Entry*& BucketOf(uint32_t id) { return m_Buckets[id * 2654435769u >> 20]; }
    Entry* Find(uint32_t id) {
        Entry* entry = BucketOf(id);
        while (entry && entry->m_Id != id) entry = entry->m_Next;
        return entry;
    }
    Entry& FindOrAdd(uint32_t id) {
        if (Entry* entry = Find(id)) return *entry;
        // A deque keeps its elements in place as it grows at the end, so pointers held by buckets
        // and running sends stay good.
        return *(BucketOf(id) = &m_Entries.emplace_back(Entry{id, BucketOf(id), {}}));
    }
    void DropOld() {
        m_HasOld = m_Sends > 0;
        if (m_HasOld) return;
        const auto chains = std::exchange(m_OldChains, {});  // their ends may come back here
        const auto entries = std::exchange(m_OldEntries, {});
    }

    struct Sending {
        Chains& m_Chains;
        explicit Sending(Chains& chains) : m_Chains(chains) { ++chains.m_Sends; }
        ~Sending() {
            if (--m_Chains.m_Sends == 0 && m_Chains.m_HasOld) m_Chains.DropOld();
        }
    };
};

Value ScriptValue::CallOwn(std::string_view function, std::initializer_list<Value> args) {
    const ScriptRef called = Get(function).As<ScriptRef>();
    if (!called) return {};
    std::vector<Value> values{ScriptRef(this)};
    values.insert(values.end(), args);
    return called->Call(values);
}

EventManager BGEvent;

EventManager::EventManager(Errors errors) : m_Chains(new Chains), m_Errors(errors) {}
EventManager::~EventManager() { delete m_Chains; }

void EventManager::Init() {
    m_Chains->m_Buckets = {};
    // Moving the deque leaves its entries where they are, so a send under way can still read its
    // entry's listeners.
    m_Chains->m_OldEntries.push_back(std::exchange(m_Chains->m_Entries, {}));
    m_Chains->DropOld();
}

// Builds a new chain of the living handlers, without the last one that equals `without`.
void EventManager::Change(uint32_t id, Stage stage, const AnyHandler* without, const AnyHandler* with) {
    std::unique_ptr<const Chain>& chain = m_Chains->FindOrAdd(id).m_Stages[static_cast<int>(stage)];
    Chain fresh;
    if (chain)
        for (const AnyHandler& handler : *chain)
            if (handler.m_Target) fresh.push_back(handler);
    if (without) {
        const auto last = std::find(fresh.rbegin(), fresh.rend(), *without);
        // A reverse iterator's base lies one past its element, hence the step. From A, B, A
        // without A, the result is A, B.
        if (last != fresh.rend()) fresh.erase(std::next(last).base());
    }
    if (with) fresh.push_back(*with);
    m_Chains->m_OldChains.push_back(std::exchange(chain, std::make_unique<const Chain>(std::move(fresh))));
    m_Chains->DropOld();
}

Value EventManager::SendValue(uint32_t id, const Value& argument) {
    Value result;
    const Entry* entry = m_Chains->Find(id);
    if (!entry) return result;
    // Counts the sends open inside each other on this bus: 101 may be open, and the next one
    // throws before it is counted.
    if (m_Chains->m_Sends > 100) throw std::runtime_error("events send each other without end");
    const Chains::Sending sending(*m_Chains);
    if (const Chain* chain = entry->m_Stages[0].get()) {
        if (m_Errors == Errors::EndTheSend) Run(*chain, argument, result);
        else RunEach(id, *chain, argument, result);
    }
    // Read only after dispatch, so a listener added by a dispatch handler of this send can already
    // be heard.
    if (entry->m_Stages[1]) Listen(id, *entry->m_Stages[1], argument);
    return result;
}

// Apart from the rest, which is quicker without it: most events have no listeners.
[[gnu::noinline]] void EventManager::Listen(uint32_t id, const Chain& chain, const Value& argument) const {
    Value unread;
    if (m_Errors == Errors::EndTheSend) Run(chain, argument, unread);
    else RunEach(id, chain, argument, unread);
}

}  // namespace game
