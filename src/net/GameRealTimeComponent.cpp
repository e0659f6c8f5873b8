#include "net/GameRealTimeComponent.h"

#include "character/Character.h"
#include "combat/Skill.h"
#include "core/PlainMembers.h"
#include "net/sync/StateSyncManager.h"

namespace game {

const ClassOf<GameRealTimeComponent, Module> GameRealTimeComponent::s_Class{
    "GameRealTimeComponent",
    Method("OnStateChange", &GameRealTimeComponent::OnStateChange),
    Method(
        "OnValueChange",
        +[](GameRealTimeComponent& self, Ptr<Character> character, CHARACTER_STATE state,
            std::optional<SyncMoveInfo> move) {
            if (move) self.OnValueChange(character, state, *move);
        }),
    Method("OnUseSkill", &GameRealTimeComponent::OnUseSkill),
    Method(
        "OnSkillHitCharacters",
        +[](GameRealTimeComponent& self, std::optional<BGGSFSMBaseData> hit) {
            if (hit) self.OnSkillHitCharacters(*hit);
        }),
    Method("SetCanSyncBattle", &GameRealTimeComponent::SetCanSyncBattle),
    Method("ClearAll", &GameRealTimeComponent::ClearAll),
    Field("IsOnlineScene", &GameRealTimeComponent::IsOnlineScene),
};

const ClassOf<StateSyncManager, Component> StateSyncManager::s_Class{
    "StateSyncManager",
    Method("SendClientSyncStateFallDown", &StateSyncManager::SendClientSyncStateFallDown),
    Method("SendClientSyncStateSkill", &StateSyncManager::SendClientSyncStateSkill),
};

void StateSyncManager::OnCreated() {
    HearStates();
    HearCombat();
}

void GameRealTimeComponent::OnCreated() { m_StateSync = &GetObject().Add<StateSyncManager>(); }

void GameRealTimeComponent::OnStateChange(Ptr<Character> character, CHARACTER_STATE state,
                                          const Value& param) {
    m_StateSync->FSMStateChange(character, state, param);
}

void GameRealTimeComponent::OnValueChange(Ptr<Character> character, CHARACTER_STATE state,
                                          const SyncMoveInfo& move) {
    m_StateSync->FSMValueChange(character, state, move);
}

void GameRealTimeComponent::OnUseSkill(Ptr<Character> character, Ptr<Skill> skill, int32_t stage,
                                       int32_t comboLastSkill) {
    m_StateSync->FSMUseSkill(character, skill, stage, comboLastSkill);
}

void GameRealTimeComponent::OnSkillHitCharacters(const BGGSFSMBaseData& hit) {
    m_StateSync->FSMSkillHitCharacters(hit);
}

void GameRealTimeComponent::SetCanSyncBattle(bool canSync) { m_StateSync->IsCanSyncBattle = canSync; }

}  // namespace game
