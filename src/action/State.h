#pragma once

#include <array>
#include <memory>
#include <optional>

#include "action/ActionState.h"
#include "core/Callback.h"
#include "core/Class.h"

namespace game {

class Character;
class CharacterAI;

// Called once when what a state does is over, with the fighter. A script's function gets its target instead.
//     ai.SendStateMessage(CHARACTER_STATE::CS_PLAYANIMATION, {clip, StateCallback(On(&Gate::Open, this))});
class StateCallback {
public:
    static const ClassOf<StateCallback> s_Class;
    StateCallback() = default;
    StateCallback(const Callback<Character*, Value>& call, bool isScript = false)
        : m_Call(call), m_IsScript(isScript) {}
    template <class... A>
    StateCallback(const Handler<A...>& handler) : m_Call(handler) {}

    explicit operator bool() const { return static_cast<bool>(m_Call); }
    void Tell(Character& character);  // forgets it first: the call may start the next thing

private:
    Callback<Character*, Value> m_Call;
    bool m_IsScript = false;
};

// What a state is told when it is asked for. An item that is missing or of another kind reads as nothing.
//     ai.SendStateMessage(CHARACTER_STATE::CS_SKILL, {skill, damageInfo});
class StateParams {
public:
    StateParams() = default;
    StateParams(std::initializer_list<Value> items) : m_First(std::data(items)), m_Count(items.size()) {}
    StateParams(const std::vector<Value>& items) : m_First(items.data()), m_Count(items.size()) {}

    bool IsEmpty() const { return m_Count == 0; }
    bool Has(size_t index) const { return index < m_Count && m_First[index]; }
    const Value& At(size_t index) const;  // an empty one beyond the end

    // A character, a skill: Get<Character>(3). A row or record: Get<const SkillStageRow>(2).
    template <class T>
    T* Get(size_t index) const {
        return At(index).template Find<T>();
    }
    double Number(size_t index, double otherwise = 0) const;
    std::optional<Vec3> Vector(size_t index) const;
    bool IsTrue(size_t index) const;
    std::string Text(size_t index) const;
    StateCallback Call(size_t index) const;
    template <class E>
    E Constant(size_t index, E otherwise = {}) const {
        return static_cast<E>(Truncate(Number(index, static_cast<double>(otherwise))));
    }

private:
    const Value* m_First = nullptr;
    size_t m_Count = 0;
};

// The same as scripts make it:
//     local message = StateEvent.Create(CHARACTER_STATE.CS_PLAYANIMATION)
//     message.paramList = {12201}
//     ai:ProcessMessage(message)
struct StateEvent {
    static const ClassOf<StateEvent> s_Class;
    CHARACTER_STATE state = CHARACTER_STATE::CS_Null;
    std::vector<Value> paramList;
};

// One thing that a fighter can do. It enters, runs every frame, and decides itself when it is over.
class State : public Live {
public:
    static const ClassOf<State> s_Class;

    virtual void SetParam(const StateParams& /*params*/) {}  // before it enters; what is to last is copied
    virtual void Enter(CharacterAI& /*ai*/) {}
    virtual void Execute(CharacterAI& /*ai*/) {}
    virtual void Exit(CharacterAI& /*ai*/) {}

protected:
    State() : Live(&s_Class) {}
};

// Holds a fighter's states and changes between them. Whoever wants it to do something sends a message; a rule
// decides whether it is heard. The change is complete when the call returns.
class CharacterAI final : public Live {
public:
    static const ClassOf<CharacterAI> s_Class;
    explicit CharacterAI(Character& owner);
    ~CharacterAI() override;

    Character& GetOwner() const { return m_Owner; }
    void SendStateMessage(CHARACTER_STATE state, const StateParams& params = {});
    void ProcessMessage(const StateEvent& message) { SendStateMessage(message.state, message.paramList); }
    void Init();  // forgets its states; the first message begins anew
    void Update();

    CHARACTER_STATE GetCharacterState() const { return m_State; }
    bool IsInState(CHARACTER_STATE state) const { return m_State == state; }
    bool IsInAnyState(std::initializer_list<CHARACTER_STATE> states) const;

    // For states and for what servers decide: nobody asks the rules.
    template <class S>
    S& Get() const {
        return static_cast<S&>(*m_States[static_cast<size_t>(S::kState)]);
    }
    template <class S>
    void ChangeTo() {
        ChangeState(Get<S>());
    }
    void ChangeState(State& state);
    Ptr<State> GetState(CHARACTER_STATE state) const;  // none for numbers without one
    Ptr<State> GetCurrentState() const { return m_Current; }
    Ptr<State> GetPreviousState() const { return m_Previous; }
    // These only note them: nobody enters or exits. The global one runs before the current one.
    void SetCurrentState(Ptr<State> state) { m_Current = static_cast<State*>(state); }
    void SetPreviousState(Ptr<State> state) { m_Previous = static_cast<State*>(state); }
    void SetGlobalState(Ptr<State> state) { m_Global = static_cast<State*>(state); }
    // Each state says so when it enters; the character and the server hear of it.
    void SetCharacterState(CHARACTER_STATE state, const Value& param = {});

    // Reasons for the AI to wait.
    bool IsStopAI = false, IsStopAI_InJump = false, IsStopAI_InBuff = false;
    // Skills by AI stage, and by distance: filled by scripts.
    std::map<int32_t, std::vector<int32_t>> m_AIStageSkills, m_DisStageSkills;

private:
    static constexpr size_t kStates = 40;
    void Accept(CHARACTER_STATE state, const StateParams& params);
    bool LeaveCurrent();  // whether somebody has begun something else meanwhile

    Character& m_Owner;
    std::array<std::unique_ptr<State>, kStates> m_States;
    State* m_Current = nullptr;
    State* m_Previous = nullptr;
    State* m_Global = nullptr;
    State* m_Leaving = nullptr;  // a message from its Exit must not end it again
    int32_t m_Changes = 0;       // so far
    bool m_IsEntering = false, m_IsUntold = false;
    bool m_IsUpdating = false;  // a state runs, and may decide that it is over
    CHARACTER_STATE m_State = CHARACTER_STATE::CS_IDLE;
};

// Hears four messages only: for whoever just stands, shows clips and dies. Scripts make one of a fighter's
// CharacterAI.
class CommonStateMachine final : public Live {
public:
    static const ClassOf<CommonStateMachine> s_Class;
    explicit CommonStateMachine(CharacterAI& host) : Live(&s_Class), m_Host(&host) {}
    void ProcessMessage(const StateEvent& message);

private:
    Ref<CharacterAI> m_Host;
};

}  // namespace game
