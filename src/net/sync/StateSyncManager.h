#pragma once

#include <deque>

#include "action/ActionState.h"
#include "engine/Component.h"

namespace game {

class Character;
class Skill;
struct BGGSFSMBaseData;
struct StateMessage;
struct SyncMoveInfo;

// Turns what the player's own fighters do into messages, and the server's messages into what all others do.
// The sources go by theme: Reports, States, Combat.
class StateSyncManager final : public Component {
public:
    static const ClassOf<StateSyncManager, Component> s_Class;

    // Reports. Movement samples go out whether the battle is open or not.
    void FSMStateChange(Ptr<Character> character, CHARACTER_STATE state, const Value& param);
    void FSMValueChange(Ptr<Character> character, CHARACTER_STATE state, const SyncMoveInfo& move);
    void FSMUseSkill(Ptr<Character> character, Ptr<Skill> skill, int32_t stage, int32_t comboLastSkill);
    // With a mode of the caller's, for scripts.
    void SendClientSyncStateFallDown(Ptr<Character> character, int32_t eMoveMode);
    void SendClientSyncStateSkill(Ptr<Character> character, int32_t eMoveMode, float time);
    void FSMSkillHitCharacters(const BGGSFSMBaseData& hit);

    bool IsCanSyncBattle = false;

private:
    // One row of the table of state messages, as it hears the bus.
    struct StateHandler : Live {
        StateHandler(StateSyncManager& manager, const StateMessage& message)
            : m_Manager(manager), m_Message(message) {}
        void OnMessage(const Value& message) { m_Manager.ApplyState(m_Message, message); }
        StateSyncManager& m_Manager;
        const StateMessage& m_Message;
    };

    void OnCreated() override;
    void HearStates();
    void HearCombat();

    // After a break of the line others are where nobody could walk from in time.
    static void FetchLost(Character& fighter, const BGGSFSMBaseData& told);

    void ApplyState(const StateMessage& kind, const Value& message);
    void OnMoves(const Value& message);
    void OnState(const Value& message);

    void OnUseSkill(const Value& message);
    void OnSelfUseSkill(const Value& message);
    void OnDamageStates(const Value& message);
    void OnDamageValues(const Value& message);
    void OnNumber(const Value& message);
    void OnAddBuff(const Value& message);
    void OnRemoveBuff(const Value& message);
    void OnShieldBreak(const Value& message);
    void OnShieldReset(const Value& message);
    void OnShieldRecover(const Value& message);
    void OnAirMass(const Value& message);
    void OnObjectChange(const Value& message);

    std::deque<StateHandler> m_StateHandlers;
};

}  // namespace game
