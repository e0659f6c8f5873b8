#pragma once

#include "character/CharacterData.h"
#include "config/DataComponent.h"

namespace game {

// The attributes of a level's characters, by their id.
class LevelData final : public DataBase {
public:
    static const ClassOf<LevelData> s_Class;
    LevelData() { m_Class = &s_Class; }

    void Init() override {}
    void Clear() override {}

    std::map<uint64_t, Shared<CharacterProperty>> CharacterData;
};

}  // namespace game
