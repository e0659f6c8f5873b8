#pragma once

#include "character/CharacterManager.h"
#include "common/GameEntry.h"

// The player of this game, for what shows and steers him; none before he is there.
namespace game {

inline Ptr<Character> FindPlayer() {
    return GameEntry::Character ? GameEntry::Character->GetMainPlayer() : nullptr;
}
inline Ptr<CharacterData> FindPlayerData() {
    return GameEntry::Character ? GameEntry::Character->GetMainPlayerData() : nullptr;
}

}  // namespace game
