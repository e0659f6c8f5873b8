#pragma once

#include "framework/Module.h"

namespace game {

class Character;
class CharacterData;

// Knows every fighter. A stand-in until there is such a thing: it answers as in an empty world.
class CharacterManager final : public Module {
public:
    static const ClassOf<CharacterManager, Module> s_Class;

    void ClearAll() {}
    void ClearUIModel() {}
    Ptr<Character> GetMainPlayer() const { return nullptr; }
    Ptr<CharacterData> GetMainPlayerData() const { return nullptr; }
};

}  // namespace game
