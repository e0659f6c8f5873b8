#pragma once

#include "action/ActionState.h"
#include "framework/Module.h"

namespace game {

class Character;
class Skill;
class StateSyncManager;
struct BGGSFSMBaseData;
struct SyncMoveInfo;

// Keeps the fighters of an online battle in step with the game server. The fighters tell here what they do;
// what the server answers goes to them by itself (StateSyncManager).
//     GameEntry::GameRealTimeComp->OnStateChange(*this, CHARACTER_STATE::CS_MOVE, mode);
class GameRealTimeComponent final : public Module {
public:
    static const ClassOf<GameRealTimeComponent, Module> s_Class;

    void OnStateChange(Ptr<Character> character, CHARACTER_STATE state, const Value& param);
    void OnValueChange(Ptr<Character> character, CHARACTER_STATE state, const SyncMoveInfo& move);
    void OnUseSkill(Ptr<Character> character, Ptr<Skill> skill, int32_t stage, int32_t comboLastSkill);
    void OnSkillHitCharacters(const BGGSFSMBaseData& hit);
    void SetCanSyncBattle(bool canSync);  // scripts open and close the battle
    void ClearAll() {}

    bool IsOnlineScene = false;  // the scripts' own

private:
    void OnCreated() override;

    Ref<StateSyncManager> m_StateSync;
};

}  // namespace game
