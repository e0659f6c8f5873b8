/*
 * Sets up, shows and ticks a player whose states come over the network. When the entity appears,
 * it starts idle, takes up its weapons and then replays the last server message kept in the
 * character data. A death, a cast and any other state each take their own path in that replay.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "action/states/Control.h"
#include "character/kinds/Kinds.h"
#include "combat/WeaponComponent.h"
#include "common/GameEntry.h"
#include "hud/UIHUDManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;

const ClassOf<CharacterPlayerNet, Character> CharacterPlayerNet::s_Class{
    "CharacterPlayerNet",
    Property("CharacterPlayerData", &CharacterPlayerNet::GetCharacterData),
};

void CharacterPlayerNet::InitData() {
    Character::InitData();
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    m_IdleAppear = MakeAppear<PlayerIdleAppear>();
    m_MoveAppear = MakeAppear<PlayerMoveAppear>(row.MOVE_ANIMATION, row.RUN_ANIMATION, row.IS_BACKMOVE == 1);
    m_IdleSpecialAppear = MakeAppear<IdleSpecialAppear>();
}

void CharacterPlayerNet::OnShow(const Value& userData) {
    Character::OnShow(userData);
    // Idle comes before the replay and the check of InitAIState, because either of them may
    // replace it.
    GetAI().SendStateMessage(CS::CS_IDLE);
    if (m_CharacterData->GetWeaponInfos()) GameEntry::Weapon->AddWeapon(m_CharacterData.Get());
    if (m_CharacterData->ObjectWeaponId > 0)
        GameEntry::Weapon->AddPickUpServerWeapon(m_CharacterData->ObjectWeaponId, *m_CharacterData);
    // What the server told while the model was loading.
    if (const std::optional<BGGSFSMBaseData> told = m_CharacterData->m_NetPackage) {
        // told is a copy, because ChangeStateNet and PushSkillNet write the package into
        // m_NetPackage again.
        const auto state = static_cast<CS>(told->nStateId);
        ResetToNetCharacterDirection(*told);
        if (state == CS::CS_DIE) {  // long ago: it is no news
            // ChangeStateNet would go on to TellDeath for a fresh death, so this path takes the
            // state directly and hides the mesh.
            GetAI().SendStateMessage(state);
            SetMeshState(false);
        } else if (state == CS::CS_SKILL) {
            PushSkillNet(*told);
        } else {
            ChangeStateNet(*told);
        }
    }
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->AddPlayerHud(*this);
    // Tested last, so a record that starts out dead wins over whatever the replay chose.
    if (static_cast<CS>(m_CharacterData->InitAIState) == CS::CS_DIE) GetAI().ChangeTo<DieState>();
}

void CharacterPlayerNet::OnUpdate(float seconds, float unscaledSeconds) {
    Character::OnUpdate(seconds, unscaledSeconds);
    // The base update runs regardless; the AI waits until he is both available and enabled.
    if (IsAvailable() && IsEnabled()) GetAI().Update();
}

void CharacterPlayerNet::PushDamageValueNet(bool isAttacker, Ptr<Character> attacker,
                                            const BGGSFSMBaseData& damage) {
    // A call with isAttacker false ends here without any effect.
    if (isAttacker) Character::PushDamageValueNet(true, attacker, damage);
}

}  // namespace game
