#pragma once

#include <memory>

#include "core/Event.h"
#include "schema/ConfigModel/LevelScriptInfo.h"

namespace game {

class LevelScripts;
struct ScriptKind;

using ScriptRow = ConfigModel::LevelScriptInfo;

// The rows of a script table as a level uses them: a script may take some out.
class LevelScriptTable final : public Counted {
public:
    static const ClassOf<LevelScriptTable> s_Class;
    explicit LevelScriptTable(const List<ScriptRow>& rows, int32_t group = 0, std::string_view name = {});

    const ScriptRow* Find(int32_t stage) const;  // the first one of that stage
    // Whether one of these kinds names this label first, and so brings somebody or something of it.
    bool Brings(int32_t label, std::initializer_list<int32_t> kinds) const;
    void Remove(int32_t stage);  // the first one
    int32_t GetGroup() const { return m_Group; }
    const std::string& GetName() const { return m_Name; }  // none of rows that a script brought along
    const std::vector<const ScriptRow*>& GetRows() const { return m_Rows; }

private:
    std::vector<const ScriptRow*> m_Rows;  // in the config table, where they live until the program ends
    int32_t m_Group;
    std::string m_Name;
};

// The base of what the rows of a script table do. A kind that lasts is a class; one that acts once is a
// function. levelscript/Kinds.cpp lists them all.
//     class WaitForDeath final : public LevelScriptBase {
//         void OnEnter() override { Hear(EVENT_FIGHT_CHARACTER_DIE, &WaitForDeath::OnDie); }
//         void OnDie(CharacterData* dead) {
//             if (dead->Label == GetInt(1)) ChangeToNext();
//         }
//     };
// An error in it is logged and ends it; the level goes on with the next stages, unless they run already.
class LevelScriptBase : public Live {
public:
    static const ClassOf<LevelScriptBase> s_Class;
    ~LevelScriptBase() override;

    // From its start, also while it waits for its delay, until it ends.
    bool IsEnabled() const { return m_IsEnabled; }
    const ScriptRow& GetRow() const { return m_Row; }
    const Shared<LevelScriptTable>& GetTable() const { return m_Table; }  // none when it was started alone

    // How a script goes on. It may be called from anywhere; the object lives until the next frame.
    void ChangeToNext();  // ends and starts the next stages
    void GoToNext();      // starts the next stages and stays
    void StopSelf();      // ends

    // The row's parameters, from 1 to 6. A text that is no number reads as 0.
    std::string_view GetText(int number) const;
    int32_t GetInt(int number) const;
    float GetFloat(int number) const;
    std::vector<int32_t> GetInts(int number) const;  // joined by vertical bars

    // Tells whoever writes the level of a slip in the stage that runs now, once.
    static void Report(const std::string& problem);
    // Whether the tables that run bring somebody or something of that label, by one of these kinds. Yes for a
    // script that was started alone.
    static bool IsBrought(int32_t label, std::initializer_list<int32_t> kinds);

protected:
    LevelScriptBase();

    virtual void OnEnter() = 0;
    virtual void OnUpdate(float /*seconds*/) {}  // each frame, in game time
    virtual void OnLevel() {}                    // it ends; what it hears ends by itself

    // Two scripts with one task, such as "fog", would undo each other's work: the latest has it, and the one
    // before gives way.
    void TakeTask(std::string task);
    void EndTask(std::string_view task) const;
    bool IsTaskTaken(std::string_view task) const;  // by another script
    virtual void OnReplaced() { StopSelf(); }
    Ptr<LevelScriptBase> FindOther(std::string_view task) const;  // who has it

    // Hears an event until the script ends, and never after, not even in the same send.
    template <class T, class C, class R, class... A>
    void Hear(Event<T> event, R (C::*method)(A...)) {
        detail::CheckHandler<T, A...>();
        Hear(event.m_Id, On(method, static_cast<C*>(this)));
    }

private:
    friend class LevelScripts;
    struct Ear;

    void Hear(uint32_t event, const AnyHandler& handler);
    void Enter();
    void Begin();
    void Update(float seconds);
    void Leave();
    void GiveWay();
    template <class F>
    void Guard(const F& run);  // what fails does not stop the level

    LevelScripts* m_Scripts = nullptr;
    const ScriptKind* m_Kind = nullptr;
    Shared<LevelScriptTable> m_Table;
    ScriptRow m_Row;
    bool m_IsEnabled = false;
    bool m_HasStarted = false;
    bool m_HasGoneOn = false;  // the next stages have started, and it stays
    bool m_IsLate = false;     // it has started while all others end
    float m_Time = 0;
    std::string m_Task, m_Problem;
    std::vector<std::unique_ptr<Ear>> m_Ears;

    static Ref<LevelScriptBase> s_Running;
};

}  // namespace game
