#pragma once

#include <map>

#include "core/Live.h"

namespace game {

// A character's attributes, by AttrType_t. A stand-in without changes by buffs and the like.
class CharacterProperty {
public:
    double GetBaseBatAttr(int32_t type, bool /*withChanges*/) const {
        const auto found = m_BaseBatAttr.find(type);
        return found == m_BaseBatAttr.end() ? 0 : found->second;
    }
    void SetBaseBatAttr(int32_t type, double value) { m_BaseBatAttr[type] = value; }

private:
    std::map<int32_t, double> m_BaseBatAttr;
};

// What is known of a character, whether it is on view or not. A stand-in.
class CharacterData : public Live {
public:
    int32_t Level = 0;
    CharacterProperty m_CharacterProperty;
};

}  // namespace game
