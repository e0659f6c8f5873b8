#pragma once

#include <memory>

#include "framework/Module.h"

namespace game {

class ProcedureModule;

// One stage of the program: start-up, the title, a level. There is one object of each class for the whole
// run.
//     class ProcedureLaunch : public Procedure {
//     public:
//         static const ClassOf<ProcedureLaunch, Procedure> s_Class;
//     private:
//         void OnUpdate(ProcedureModule& machine, float, float) override {
//         machine.ChangeTo<ProcedureSplash>(); }
//     };
class Procedure : public Live {
public:
    static const ClassOf<Procedure> s_Class;

protected:
    Procedure() = default;

    // Hears an event of the game's bus as long as it is current. Call it from OnEnter on.
    template <class T, class C, class R, class... A>
    void Hear(Event<T> event, R (C::*method)(A...)) {
        detail::CheckHandler<T, A...>();
        m_Ears.push_back({&BGEvent, event.m_Id, On(method, static_cast<C*>(this))});
        m_Ears.back().Open();
    }

private:
    friend class ProcedureModule;

    virtual void OnInit(ProcedureModule&) {}  // once, before any procedure is entered
    virtual void OnEnter(ProcedureModule&) {}
    virtual void OnUpdate(ProcedureModule&, float /*seconds*/, float /*unscaledSeconds*/) {}
    virtual void OnLeave(ProcedureModule&, bool /*isShutdown*/) {}

    void Leave(ProcedureModule& machine, bool isShutdown);

    std::vector<Ear> m_Ears;
};

// Of all procedures exactly one is current. A change may come from anywhere, also from inside a procedure's
// callbacks: it leaves the old one and enters the new one inside the call.
class ProcedureModule final : public Module {
public:
    static const ClassOf<ProcedureModule, Module> s_Class;

    template <class T>
    void ChangeTo() {
        ChangeTo(T::s_Class);
    }
    void ChangeTo(const ClassInfo& procedure);
    void ChangeToNamed(const std::string& procedure);

    Ptr<Procedure> GetCurrent() const { return m_Current; }
    template <class T>
    bool IsCurrent() const {
        return m_Current && m_Current->GetClass() == &T::s_Class;
    }

    // What one procedure leaves for the next. Nothing when it was never set.
    Value GetData(const std::string& name) const;
    void SetData(const std::string& name, const Value& value) { m_Data[name] = value; }

private:
    friend class Framework;
    void OnStart() override;
    void Begin();  // at the end of its first frame, when everything has started
    void Update();
    void Shutdown();
    Procedure& Find(const ClassInfo& procedure) const;

    std::vector<std::string> m_Classes;  // from the scene
    std::string m_Entrance;

    std::vector<std::unique_ptr<Procedure>> m_Procedures;
    std::map<std::string, Value> m_Data;
    Procedure* m_Current = nullptr;
    Procedure* m_Next = nullptr;
    bool m_Leaving = false;
    bool m_MayBegin = false;
};

}  // namespace game
