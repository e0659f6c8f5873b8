#include "action/State.h"

#include "action/states/Acts.h"
#include "action/states/Air.h"
#include "action/states/Control.h"
#include "action/states/Ground.h"
#include "action/states/Hits.h"
#include "action/states/SkillState.h"
#include "action/states/Vehicles.h"
#include "base/Temporarily.h"
#include "character/Character.h"
#include "character/CharacterData.h"
#include "character/CharacterManager.h"
#include "character/MadeByScripts.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "core/PlainMembers.h"
#include "effect/EffectManager.h"
#include "schema/ConfigModel.h"
#include "script/Lua.h"

namespace game {

using CS = CHARACTER_STATE;

const Value& StateParams::At(size_t index) const {
    static const Value kNothing;
    return index < m_Count ? m_First[index] : kNothing;
}

double StateParams::Number(size_t index, double otherwise) const {
    const Value& item = At(index);
    return item.IsNumber() ? item.ToDouble() : otherwise;
}

std::optional<Vec3> StateParams::Vector(size_t index) const {
    const Value& item = At(index);
    if (item.GetType() != &kTypeOf<Vec3>) return {};
    return item.As<Vec3>();
}

bool StateParams::IsTrue(size_t index) const {
    const Value& item = At(index);
    return item && item.GetType()->m_Kind == Kind::Bool && item.ToBool();
}

std::string StateParams::Text(size_t index) const {
    const Value& item = At(index);
    return item && item.GetType()->m_Kind == Kind::Text ? std::string(item.ToText()) : "";
}

StateCallback StateParams::Call(size_t index) const {
    const Value& item = At(index);
    if (const StateCallback* call = item.Find<const StateCallback>()) return *call;
    if (item.GetType() != &kTypeOf<ScriptValue*>) return {};
    return StateCallback(On(item.As<ScriptRef>()), true);
}

void StateCallback::Tell(Character& character) {
    const StateCallback call = std::exchange(*this, {});
    if (!call) return;
    call.m_Call(call.m_IsScript ? character.GetMyCurrentTarget() : Ptr(&character), Value());
}

CharacterAI::CharacterAI(Character& owner) : Live(&s_Class), m_Owner(owner) {
    const auto add = [&]<class... S>(std::type_identity<S>...) {
        ((m_States[static_cast<size_t>(S::kState)] = std::make_unique<S>()), ...);
    };
    add(std::type_identity<IdleState>(), std::type_identity<MoveState>(), std::type_identity<StopMoveState>(),
        std::type_identity<SkillState>(), std::type_identity<DashState>(), std::type_identity<DodgeState>(),
        std::type_identity<JumpUpState>(), std::type_identity<FallDownState>(),
        std::type_identity<LandState>(), std::type_identity<BeHitState>(),
        std::type_identity<BeHitToWallState>(), std::type_identity<BeHitToWallDownState>(),
        std::type_identity<KnockFlyState>(), std::type_identity<KnockDownState>(),
        std::type_identity<StandUpState>(), std::type_identity<DizzyState>(),
        std::type_identity<FrozenState>(), std::type_identity<SleepState>(), std::type_identity<CharmState>(),
        std::type_identity<GraspState>(), std::type_identity<DieState>(), std::type_identity<BornState>(),
        std::type_identity<WinState>(), std::type_identity<PickUpState>(),
        std::type_identity<PlayAnimationState>(), std::type_identity<InteractionState>(),
        std::type_identity<GoIntoVehicleState>(), std::type_identity<StayVehicleState>(),
        std::type_identity<GoOutVehicleState>(), std::type_identity<DriveVehicleState>());
}
CharacterAI::~CharacterAI() = default;

bool CharacterAI::IsInAnyState(std::initializer_list<CS> states) const {
    return std::ranges::find(states, m_State) != states.end();
}

Ptr<State> CharacterAI::GetState(CS state) const {
    const auto index = static_cast<size_t>(state);
    return index < kStates ? m_States[index].get() : nullptr;
}

void CharacterAI::SendStateMessage(CS state, const StateParams& params) {
    if (m_State == CS::CS_DIE) {
        if (state != CS::CS_BORN) return;
        constexpr float kRevival = 5;  // seconds
        GameEntry::Effect->ShowCommonFollowEffect(
            AssetUtility::Weapon::GetWeaponEffectAsset("CommonEffect/Effect_Buff_Revive"), m_Owner, kRevival);
        ChangeTo<BornState>();
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_BORN, m_Owner.GetCharacterData());
        return;
    }
    Accept(state, params);
}

void CharacterAI::Accept(CS state, const StateParams& params) {
    const bool isInVehicle = m_Owner.IsInVehicle;
    switch (state) {
        case CS::CS_Null:
        case CS::CS_STOPMOVE:  // a run ends there by itself
        case CS::CS_KNOCKFLYDOWN: return;
        case CS::CS_IDLE: return ReturnToIdle(*this);
        case CS::CS_MOVE:
            if (!m_Owner.GetCCManager().m_IsCanMove) return ReturnToIdle(*this);
            if (isInVehicle) state = CS::CS_DriveVehicle;
            break;
        case CS::CS_SKILL:
            if (!params.Get<Skill>(0)) return ReturnToIdle(*this);
            Get<SkillState>().ComeFrom(*this);
            break;
        case CS::CS_BE_HIT:
            if (isInVehicle) return;
            break;
        case CS::CS_DIE: return ChangeTo<DieState>();
        default: break;
    }
    const Ptr<State> next = GetState(state);
    if (!next) return;
    next->SetParam(params);
    ChangeState(*next);
}

bool CharacterAI::LeaveCurrent() {
    const int32_t changes = m_Changes;
    const Temporarily leaving(m_Leaving, m_Current);
    m_Current->Exit(*this);
    return m_Changes != changes;
}

void CharacterAI::ChangeState(State& state) {
    if (std::exchange(m_IsUntold, false)) m_Owner.OnStateEntered();  // of the one that leads on to this
    State* const before = m_Current;
    if (m_Current && m_Current != &state && m_Current != m_Leaving) {
        const bool wasDead = m_State == CS::CS_DIE;
        if (LeaveCurrent()) {
            if (!wasDead && m_State == CS::CS_DIE) return;         // of what followed
            if (m_IsUpdating && &state != &Get<DieState>()) return;  // what has begun comes before rest
            if (m_Current && m_Current != &state) LeaveCurrent();
        }
        if (!m_Owner.IsAvailable()) return;
    }
    m_Previous = before;
    ++m_Changes;
    m_Current = &state;
    {
        const Temporarily entering(m_IsEntering, true);
        state.Enter(*this);
    }
    if (std::exchange(m_IsUntold, false)) m_Owner.OnStateEntered();
}

void CharacterAI::Update() {
    const Temporarily updating(m_IsUpdating, true);
    if (m_Global) m_Global->Execute(*this);
    if (m_Current) m_Current->Execute(*this);
}

void CharacterAI::Init() {
    m_Current = m_Previous = m_Global = nullptr;
    m_State = CS::CS_IDLE;
}

// Others hear of it when the state has begun: their answer would be overwritten.
void CharacterAI::SetCharacterState(CS state, const Value& param) {
    m_State = state;
    m_Owner.ChangeState(state, param);
    if (m_IsEntering) m_IsUntold = true;
    else m_Owner.OnStateEntered();
}

void CommonStateMachine::ProcessMessage(const StateEvent& message) {
    if (!m_Host) return;
    CharacterAI& host = *m_Host;
    const bool isDead = host.IsInState(CS::CS_DIE);
    switch (message.state) {
        case CS::CS_IDLE:
            if (isDead || host.IsInAnyState({CS::CS_BE_HIT, CS::CS_BORN})) return;
            return host.ChangeTo<IdleState>();
        case CS::CS_DIE:
            if (isDead) return;
            break;
        case CS::CS_PLAYANIMATION:
        case CS::CS_BORN: break;
        default: return;
    }
    State& next = *host.GetState(message.state);
    next.SetParam(message.paramList);
    host.ChangeState(next);
}

// Of scripts: a list, which is empty afterwards, or one thing that is no list.
static void SendList(CharacterAI& ai, CS state, const ScriptRef& list) {
    if (!list) return ai.SendStateMessage(state);
    constexpr int kMost = 8;
    std::vector<Value> items;  // some may be missing in between
    for (int i = 1; i <= kMost; ++i) items.push_back(list->Get(std::to_string(i)));
    while (!items.empty() && !items.back()) items.pop_back();
    ai.SendStateMessage(state, items);
    FillList(list, std::span<const Value>());
}
static void SendOne(CharacterAI& ai, CS state, const Value& param) { ai.SendStateMessage(state, {param}); }

// Scripts may hand over another fighter's state, which goes with him: his own of that kind counts.
static Ptr<State> FindOwn(const CharacterAI& ai, Ptr<State> state) {
    for (const EnumName& name : NamesOf(CS()))
        if (const Ptr<State> own = ai.GetState(static_cast<CS>(name.m_Value));
            own && state && typeid(*own) == typeid(*state))
            return own;
    return nullptr;
}
template <auto Set>
static void SetOwn(CharacterAI& ai, Ptr<State> state) {
    (ai.*Set)(FindOwn(ai, state));
}
static void ChangeToOwn(CharacterAI& ai, State& state) {
    if (const Ptr<State> own = FindOwn(ai, &state)) ai.ChangeState(*own);
}

const ClassOf<StateEvent> StateEvent::s_Class{
    "StateEvent",
    Field("state", &StateEvent::state),
    Field("paramList", &StateEvent::paramList),
    Function(
        "Create",
        +[](CS state) {
            return StateEvent{state, {}};
        }),
};
const ClassOf<CommonStateMachine> CommonStateMachine::s_Class{
    "CommonStateMachine",
    Method("ProcessMessage", &CommonStateMachine::ProcessMessage),
    Function(
        "CommonStateMachine",
        +[](CharacterAI& host) -> CommonStateMachine& {
            return GameEntry::Character->GetObject().GetOrAdd<MadeByScripts>().Keep(
                new CommonStateMachine(host));
        }),
};
const ClassOf<State> State::s_Class{"State"};
const ClassOf<StateCallback> StateCallback::s_Class{"StateCallback"};
#define STATE(name, state) \
    Property(              \
        #name, +[](const CharacterAI& self) { return self.GetState(CHARACTER_STATE::state); })
const ClassOf<CharacterAI> CharacterAI::s_Class{
    "CharacterAI",
    Field("IsStopAI", &CharacterAI::IsStopAI),
    Field("IsStopAI_InJump", &CharacterAI::IsStopAI_InJump),
    Field("IsStopAI_InBuff", &CharacterAI::IsStopAI_InBuff),
    Field("m_AIStageSkills", &CharacterAI::m_AIStageSkills),
    Field("m_DisStageSkills", &CharacterAI::m_DisStageSkills),
    Note<std::vector<const ConfigModel::CharacterStageAIInfo*>>("m_CharacterStageAIData"),
    Note<const ConfigModel::CharacterStageAIInfo*>("m_CurCharacterAIStageData"),
    Note<float>("m_CurAIStageTime"),
    Note<bool>("m_CanChangeToNext"),
    Note<bool>("m_IsBeforeSkillWarCry"),
    Note<int32_t>("m_LastDefenseHP"),
    Property(
        "m_Machine", +[](CharacterAI& self) { return &self; }),  // it is its own machine
    STATE(m_BeHitState, CS_BE_HIT),
    STATE(m_BeHitToWallDownState, CS_BeHitToWallDown),
    STATE(m_BeHitToWallState, CS_BeHitToWall),
    STATE(m_BornState, CS_BORN),
    STATE(m_CharmState, CS_CHARM),
    STATE(m_DashState, CS_DASH),
    STATE(m_DieState, CS_DIE),
    STATE(m_DizzyState, CS_DIZZY),
    STATE(m_DodgeState, CS_Dodge),
    STATE(m_DriveVehicleState, CS_DriveVehicle),
    STATE(m_FallDownState, CS_FALLDOWN),
    STATE(m_FrozenState, CS_FROZEN),
    STATE(m_GoIntoVehicleState, CS_GoIntoVehicle),
    STATE(m_GoOutVehicleState, CS_GoOutVehicle),
    STATE(m_GraspState, CS_GRASP),
    STATE(m_IdleState, CS_IDLE),
    STATE(m_InteractionState, CS_INTERACTION),
    STATE(m_JumpState, CS_JUMPUP),
    STATE(m_KnockDownState, CS_KNOCKDOWN),
    STATE(m_KnockFlyState, CS_KNOCKFLY),
    STATE(m_LandState, CS_LAND),
    STATE(m_MoveState, CS_MOVE),
    STATE(m_PickUpState, CS_PICKUP),
    STATE(m_PlayAnimationState, CS_PLAYANIMATION),
    STATE(m_SkillState, CS_SKILL),
    STATE(m_SleepState, CS_SLEEP),
    STATE(m_StandUpState, CS_STANDUP),
    STATE(m_StayVehicleState, CS_StayVehicle),
    STATE(m_StopMoveState, CS_STOPMOVE),
    STATE(m_WinState, CS_WIN),
    Method("GetOwner", &CharacterAI::GetOwner),
    Method("Update", &CharacterAI::Update),
    Method("GetCharacterState", &CharacterAI::GetCharacterState),
    Method("IsInState", &CharacterAI::IsInState),
    Method(
        "SendStateMessage", +[](CharacterAI& self, CS state) { self.SendStateMessage(state); }),
    Method("SendStateMessage", &SendList),
    Method("SendStateMessage", &SendOne),
    Method("ProcessMessage", &CharacterAI::ProcessMessage),
    Method("Init", &CharacterAI::Init),
    Method("SetCharacterState", &CharacterAI::SetCharacterState),
    Method("GetState", &CharacterAI::GetState),
    Method("ChangeState", &ChangeToOwn),
    Method("GetPreviousState", &CharacterAI::GetPreviousState),
    Method("SetCurrentState", &SetOwn<&CharacterAI::SetCurrentState>),
    Method("SetPreviousState", &SetOwn<&CharacterAI::SetPreviousState>),
    Method("SetGlobalState", &SetOwn<&CharacterAI::SetGlobalState>),
};
#undef STATE

}  // namespace game
