#include "common/Classes.h"

#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"

namespace game {

std::span<const ClassInfo* const> CharacterClasses() {
    static const ClassInfo* const classes[] = {
        &CharacterManager::s_Class,
        &CreateCharacterData::s_Class,
    };
    return classes;
}

}  // namespace game
