#include "scene/LevelScriptBase.h"

#include "base/Log.h"
#include "base/Temporarily.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "levelscript/Kinds.h"
#include "scene/LevelScripts.h"

namespace game {
namespace {

using Parameter = LastingText ScriptRow::*;
constexpr Parameter kParameters[] = {&ScriptRow::Num1, &ScriptRow::Num2, &ScriptRow::Num3,
                                     &ScriptRow::Num4, &ScriptRow::Num5, &ScriptRow::Num6};

std::string Describe(const ScriptKind& kind, const ScriptRow& row) {
    std::string parameters;
    for (const Parameter parameter : kParameters) parameters += std::string(row.*parameter) + ", ";
    parameters.erase(parameters.find_last_not_of(", ") + 1);
    return "Script " + std::to_string(row.ScriptStage) + ": " + kind.m_Name + "(" + parameters + ")";
}

}  // namespace

const ClassOf<LevelScriptTable> LevelScriptTable::s_Class{"LevelScriptTable",
                                                          Property("listInfo", &LevelScriptTable::GetRows)};

const ClassOf<LevelScriptBase> LevelScriptBase::s_Class{
    "LevelScriptBase",
    Property("enable", &LevelScriptBase::IsEnabled),
    Property("CurrLevelScriptInfo", &LevelScriptBase::GetRow),
    Property("LevelScriptInfos", &LevelScriptBase::GetTable),
    Method("ChangeToNext", &LevelScriptBase::ChangeToNext),
    Method("GoToNext", &LevelScriptBase::GoToNext),
    Method("StopSelf", &LevelScriptBase::StopSelf),
};

LevelScriptTable::LevelScriptTable(const List<ScriptRow>& rows, int32_t group, std::string_view name)
    : Counted(&s_Class), m_Group(group), m_Name(name) {
    for (const ScriptRow& row : rows) m_Rows.push_back(&row);
}

const ScriptRow* LevelScriptTable::Find(int32_t stage) const {
    for (const ScriptRow* row : m_Rows)
        if (row->ScriptStage == stage) return row;
    return nullptr;
}

bool LevelScriptTable::Brings(int32_t label, std::initializer_list<int32_t> kinds) const {
    return std::ranges::any_of(m_Rows, [&](const ScriptRow* row) {
        return std::ranges::find(kinds, row->Type) != kinds.end() && StringUtil::ToInt(row->Num1) == label;
    });
}

void LevelScriptTable::Remove(int32_t stage) { std::erase(m_Rows, Find(stage)); }

// Hands one event on. It dies with the script's end, and the bus calls no dead listener.
struct LevelScriptBase::Ear final : Live {
    Ear(LevelScriptBase& script, uint32_t event, const AnyHandler& handler)
        : m_Script(script), m_Event(event), m_Handler(handler) {
        BGEvent.Add(event, EventManager::Stage::Dispatch, On(&Ear::OnEvent, this));
    }
    ~Ear() override { BGEvent.Remove(m_Event, EventManager::Stage::Dispatch, On(&Ear::OnEvent, this)); }

    void OnEvent(const Value& argument) {
        const AnyHandler handler = m_Handler;  // the script may end in the call, and this ear with it
        m_Script.Guard([&] {
            Value result;
            handler.m_Callee.Call(handler.m_Target, &argument, result);
        });
    }

    LevelScriptBase& m_Script;
    uint32_t m_Event;
    AnyHandler m_Handler;
};

LevelScriptBase::LevelScriptBase() : Live(&s_Class) {}
LevelScriptBase::~LevelScriptBase() = default;

void LevelScriptBase::Hear(uint32_t event, const AnyHandler& handler) {
    if (m_IsEnabled) m_Ears.push_back(std::make_unique<Ear>(*this, event, handler));
}

std::string_view LevelScriptBase::GetText(int number) const { return m_Row.*kParameters[number - 1]; }
int32_t LevelScriptBase::GetInt(int number) const { return StringUtil::ToInt(GetText(number)); }
float LevelScriptBase::GetFloat(int number) const { return StringUtil::ToFloat(GetText(number)); }
std::vector<int32_t> LevelScriptBase::GetInts(int number) const {
    return OtherTool::SplitToInt(GetText(number), "|");
}

Ref<LevelScriptBase> LevelScriptBase::s_Running;

void LevelScriptBase::Report(const std::string& problem) {
    if (!s_Running) return LogWarning("A level: " + problem);
    LevelScriptBase& script = *s_Running;
    if (std::exchange(script.m_Problem, problem) == problem) return;  // it may ask in each frame
    const std::string table = script.m_Table ? script.m_Table->GetName() : "";
    LogWarning((table.empty() ? "" : table + ", ") + Describe(*script.m_Kind, script.m_Row) + ": " + problem);
}

bool LevelScriptBase::IsBrought(int32_t label, std::initializer_list<int32_t> kinds) {
    return !s_Running || !s_Running->m_Table || s_Running->m_Table->Brings(label, kinds) ||
           s_Running->m_Scripts->Brings(label, kinds);
}

Ptr<LevelScriptBase> LevelScriptBase::FindOther(std::string_view task) const {
    const Ptr<LevelScriptBase> other = m_Scripts->FindByTask(task);
    return other == this ? nullptr : other;
}

bool LevelScriptBase::IsTaskTaken(std::string_view task) const { return FindOther(task) != nullptr; }

// What gives way may lead to a stage that wants the same task.
void LevelScriptBase::TakeTask(std::string task) {
    const Ptr<LevelScriptBase> other = FindOther(task);
    m_Task = std::move(task);
    if (other) other->GiveWay();
}

void LevelScriptBase::EndTask(std::string_view task) const {
    if (const Ptr<LevelScriptBase> other = FindOther(task)) other->GiveWay();
}

void LevelScriptBase::GiveWay() {
    m_Task.clear();
    OnReplaced();
}

void LevelScriptBase::ChangeToNext() {
    m_Scripts->Stop(*this);
    m_Scripts->StartNext(*this);
}
void LevelScriptBase::GoToNext() {
    m_HasGoneOn = true;
    m_Scripts->StartNext(*this);
}
void LevelScriptBase::StopSelf() { m_Scripts->Stop(*this); }

template <class F>
void LevelScriptBase::Guard(const F& run) {
    try {
        const Temporarily running(s_Running, this);
        run();
    } catch (const std::exception& error) {
        LogError(Describe(*m_Kind, m_Row) + ": " + error.what());
        if (!m_IsEnabled) return;
        if (m_HasGoneOn) StopSelf();
        else ChangeToNext();
    }
}

void LevelScriptBase::Enter() {
    m_IsEnabled = true;
    if (m_Row.DelayTime <= 0) Begin();
}

void LevelScriptBase::Begin() {
    LogDebug(Describe(*m_Kind, m_Row));
    m_HasStarted = true;
    Guard([&] { OnEnter(); });
}

void LevelScriptBase::Update(float seconds) {
    m_Time += seconds;
    if (!m_HasStarted && m_Time > m_Row.DelayTime) Begin();
    if (m_HasStarted && m_IsEnabled) Guard([&] { OnUpdate(seconds); });
}

void LevelScriptBase::Leave() {
    m_IsEnabled = false;
    m_Ears.clear();
    if (std::exchange(m_HasStarted, false)) Guard([&] { OnLevel(); });
}

}  // namespace game
