#pragma once

#include <map>

#include "config/LuaConfigBase.h"
#include "config/LuaRows.h"

namespace game {

class CharacterData;
class CreateCharacterData;

// Monsters, by the id that a character is created with.
class DataConfigMonsterInformationInfoList final
    : public LuaConfigBase<DataConfigMonsterInformationInfoList, MonsterInformationInfo> {
public:
    static const ClassOf<DataConfigMonsterInformationInfoList> s_Class;
};

// What monsters of a level are like, before their own row changes it.
class DataConfigMonsterLevelPropertyInfoList final
    : public LuaConfigBase<DataConfigMonsterLevelPropertyInfoList, MonsterLevelPropertyInfo> {
public:
    static const ClassOf<DataConfigMonsterLevelPropertyInfoList> s_Class;

    int32_t GetMonsterLevel(int32_t monster) const;  // that a new one gets; 0 for an unknown one

    // Gives a new monster (its nConfigId) the attributes of its level, its name, skills and weapon; those of
    // `model` instead when there is one. When a row or the player is missing, it stays as it is.
    void SetSingleMonsterAttr(CreateCharacterData& data, bool setLevel, Ptr<CharacterData> model) const;
};

class DataConfigNpcInformationInfoList final
    : public LuaConfigBase<DataConfigNpcInformationInfoList, NpcInformationInfo> {
public:
    static const ClassOf<DataConfigNpcInformationInfoList> s_Class;
};

class DataConfigPetInformationInfoList final
    : public LuaConfigBase<DataConfigPetInformationInfoList, PetInformationInfo> {
public:
    static const ClassOf<DataConfigPetInformationInfoList> s_Class;
};

// The attributes, by their AttrType_t.
class DataConfigPropertyConfigInfoList final
    : public LuaConfigBase<DataConfigPropertyConfigInfoList, PropertyConfigInfo> {
public:
    static const ClassOf<DataConfigPropertyConfigInfoList> s_Class;

    int32_t GetPropertyPercentage(int32_t id) const;  // the attribute that belongs to this one; -1: none
    int32_t GetPropertyRelationId(int32_t id) const;  // the attribute that this one belongs to; -1: none
};

class DataConfigPropertyTransformInfoList final
    : public LuaConfigBase<DataConfigPropertyTransformInfoList, PropertyTransformInfo> {
public:
    static const ClassOf<DataConfigPropertyTransformInfoList> s_Class;
};

class DataConfigRoleLevelConfigInfoList final
    : public LuaConfigBase<DataConfigRoleLevelConfigInfoList, RoleLevelConfigInfo> {
public:
    static const ClassOf<DataConfigRoleLevelConfigInfoList> s_Class;
};

// Scripts cannot fill the next three.
class DataConfigPetTalentInformationInfoList final
    : public LuaConfigBase<DataConfigPetTalentInformationInfoList, PetTalentInformationInfo> {};

class DataConfigWeaponTechTacticsInfoList final
    : public LuaConfigBase<DataConfigWeaponTechTacticsInfoList, WeaponTechTacticsInfo> {};

class DataConfigRoleLevelPropertyInfoList final
    : public LuaConfigBase<DataConfigRoleLevelPropertyInfoList, RoleLevelPropertyInfo> {
public:
    using LuaConfigBase::AddInfo;
    void AddInfo(int32_t job, int32_t level, RoleLevelPropertyInfo& row);  // throws when there is one already
    RoleLevelPropertyInfo* GetInfoByJobAndLevel(int32_t job, int32_t level) const;
    void Clear() override {
        LuaConfigBase::Clear();
        m_AllInfo.clear();
    }

private:
    std::map<int32_t, std::map<int32_t, Shared<RoleLevelPropertyInfo>>> m_AllInfo;
};

}  // namespace game
