#include "action/states/Control.h"

#include "action/Appear.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"

namespace game {

// DIE_DESTORY of a character's row.
enum Remains { kBlinks = 1, kGoes = 2, kIsHidden = 3 };

void DieState::Enter(CharacterAI& ai) {
    ai.SetCharacterState(kState);
    m_IsOver = false;
    ai.GetOwner().ChangeAppear(*ai.GetOwner().m_DieAppear, true);
}

void DieState::Execute(CharacterAI& ai) {
    Character& owner = ai.GetOwner();
    if (m_IsOver || owner.m_DieAppear->IsActive()) return;
    m_IsOver = true;
    if (owner.GetRow().DIE_DESTORY == kBlinks || owner.GetRow().DIE_DESTORY == kGoes)
        GameEntry::Character->HideCharacter(owner.GetCharacterData()->CharacterID);
}

}  // namespace game
