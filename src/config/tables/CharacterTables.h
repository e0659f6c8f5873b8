#pragma once

#include <map>

#include "config/ConfigBase.h"
#include "schema/ConfigModel/CharacterAnimationInfoList.h"
#include "schema/ConfigModel/CharacterInfoInfoList.h"
#include "schema/ConfigModel/CharacterProfressionInfoInfoList.h"

namespace game {

// What each kind of character is and can do.
class DataConfigCharacterInfoInfoList final
    : public KeyedConfig<DataConfigCharacterInfoInfoList, &ConfigModel::CharacterInfoInfoList::listInfo,
                         &ConfigModel::CharacterInfoInfo::CHARACTER_ID, Repeated::IsLeftOut> {
public:
    static const ClassOf<DataConfigCharacterInfoInfoList, IConfig> s_Class;
    static constexpr const char* kName = "CharacterInfo";
    static constexpr bool kKeepsIndex = true;
    List<Row>* GetAllCharacterInfoInfo() const { return GetRows(); }
    Row* GetCharacterInfo(int32_t id) const { return GetInfoById(id); }
    void Clear() override;

    // The clips whose events are wanted for a character, each once, as scripts name them.
    void AddAnimationIdToDic(int32_t character, int32_t animation);
    std::map<int32_t, std::vector<int32_t>> CharacterAnimationIdDic;
};

// The professions a player can have; each names its character.
class DataConfigCharacterProfressionInfoInfoList final
    : public KeyedConfig<DataConfigCharacterProfressionInfoInfoList,
                         &ConfigModel::CharacterProfressionInfoInfoList::listInfo,
                         &ConfigModel::CharacterProfressionInfoInfo::PROFRESSION_ID> {
public:
    static constexpr const char* kName = "CharacterProfressionInfo";
    List<Row>* GetAllCharacterProfressionInfoInfo() const { return GetRows(); }
};

// The clips, and what happens during them.
class DataConfigCharacterAnimationInfoList final
    : public KeyedConfig<DataConfigCharacterAnimationInfoList,
                         &ConfigModel::CharacterAnimationInfoList::listInfo,
                         &ConfigModel::CharacterAnimationInfo::ANIMATION_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "CharacterAnimation";
    static constexpr bool kKeepsIndex = true;
    List<Row>* GetAllCharacterAnimationInfo() const { return GetRows(); }
    Row* GetAnimationInfoById(int32_t id) const { return GetInfoById(id); }
    void Clear() override;
};

}  // namespace game
