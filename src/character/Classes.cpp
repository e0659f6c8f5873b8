#include "common/Classes.h"

#include "character/AnimationExtension.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "character/MadeByScripts.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "character/look/Companions.h"

namespace game {

std::span<const ClassInfo* const> CharacterClasses() {
    static const ClassInfo* const classes[] = {
        &AttrDetail::s_Class,
        &BGGSFSMBaseData::s_Class,
        &BodyLook::s_Class,
        &ChangeHandSkinData::s_Class,
        &ChangeSkinData::s_Class,
        &Character::s_Class,
        &CharacterAsset::s_Class,
        &CharacterControllerManager::s_Class,
        &CharacterData::s_Class,
        &CharacterManager::s_Class,
        &CharacterMonster::s_Class,
        &CharacterMonsterData::s_Class,
        &CharacterMount::s_Class,
        &CharacterNpc::s_Class,
        &CharacterNpcData::s_Class,
        &CharacterPet::s_Class,
        &CharacterPetData::s_Class,
        &CharacterPlayer::s_Class,
        &CharacterPlayerData::s_Class,
        &CharacterPlayerNet::s_Class,
        &CharacterProperty::s_Class,
        &CharacterRenderMaterials::s_Class,
        &CharacterSummoner::s_Class,
        &CharacterSummonerData::s_Class,
        &CreateCharacterData::s_Class,
        &Entity::s_Class,
        &MadeByScripts::s_Class,
        &PetSkillData::s_Class,
        &ShadowItem::s_Class,
        &SyncMoveInfo::s_Class,
        &kAnimationExtension,
        &kCharacterExtension,
        &kEntityExtension,
    };
    return classes;
}

}  // namespace game
