/*
 * Binds the AI data lists to classes that find their rows by id. Where an id stands for one row,
 * KeyedConfig does the work, and the class adds a name and an accessor for the whole list. Stages
 * are different: several share one CHARACTER_AI, so their table derives from ConfigBase and groups
 * the rows itself. A caller takes the group of an AI, picks a stage from it and goes on from that
 * row to the behaviour tables. Rows and lists are handed out as pointers into the table, which
 * keeps them.
 */
#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/AIStageAnimationInfoList.h"
#include "schema/ConfigModel/AIStageArenaAttackInfoList.h"
#include "schema/ConfigModel/AIStageArenaDodgeInfoList.h"
#include "schema/ConfigModel/AIStageArenaPathInfoList.h"
#include "schema/ConfigModel/AIStageAttackInfoList.h"
#include "schema/ConfigModel/AIStageAttackPlayerInfoList.h"
#include "schema/ConfigModel/AIStageAttackRandomInfoList.h"
#include "schema/ConfigModel/AIStageAttackSummonInfoList.h"
#include "schema/ConfigModel/AIStageFollowInfoList.h"
#include "schema/ConfigModel/AIStageJumpInfoList.h"
#include "schema/ConfigModel/AIStagePatrolInfoList.h"
#include "schema/ConfigModel/AIStagePetInfoList.h"
#include "schema/ConfigModel/AIStageWeaponInfoList.h"
#include "schema/ConfigModel/AISwitchTargetInfoList.h"
#include "schema/ConfigModel/CharacterConditionAIInfoList.h"
#include "schema/ConfigModel/CharacterStageAIInfoList.h"

namespace game {

// The behaviours that a stage of a character's AI can have, one table for each: CharacterStageAI names the
// class and the row.

class DataConfigAIStageAnimationInfoList final
    : public KeyedConfig<DataConfigAIStageAnimationInfoList, &ConfigModel::AIStageAnimationInfoList::listInfo,
                         &ConfigModel::AIStageAnimationInfo::TYPE_ID> {
public:
    // Make in Tables.cpp puts this into TableKind::m_Name, so it has to match the file and not the
    // class.
    static constexpr const char* kName = "AIStageAnimation";
    // The table's own list, not a copy, and open to changes although the method is const. It can
    // be null, as for a table without a file, so test it before walking it.
    List<Row>* GetAllAIStageAnimationInfo() const { return GetRows(); }
};

// Passing the class itself as the first argument gives it a base of its own, so static members of
// that base are not shared with other tables.
class DataConfigAIStageArenaAttackInfoList final
    : public KeyedConfig<DataConfigAIStageArenaAttackInfoList,
                         &ConfigModel::AIStageArenaAttackInfoList::listInfo,
                         &ConfigModel::AIStageArenaAttackInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageArenaAttack";
    List<Row>* GetAllAIStageArenaAttackInfo() const { return GetRows(); }
};

// The key column is fixed at compile time by the last argument; to look rows up by another one,
// change it there.
class DataConfigAIStageArenaDodgeInfoList final
    : public KeyedConfig<DataConfigAIStageArenaDodgeInfoList,
                         &ConfigModel::AIStageArenaDodgeInfoList::listInfo,
                         &ConfigModel::AIStageArenaDodgeInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageArenaDodge";
    List<Row>* GetAllAIStageArenaDodgeInfo() const { return GetRows(); }
};

class DataConfigAIStageArenaPathInfoList final
    : public KeyedConfig<DataConfigAIStageArenaPathInfoList, &ConfigModel::AIStageArenaPathInfoList::listInfo,
                         &ConfigModel::AIStageArenaPathInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageArenaPath";
    List<Row>* GetAllAIStageArenaPathInfo() const { return GetRows(); }
};

// Ids count only within one table: TYPE_ID 5 here and TYPE_ID 5 in AIStageAttackPlayer are
// different rows, so an id has to travel together with its class.
class DataConfigAIStageAttackInfoList final
    : public KeyedConfig<DataConfigAIStageAttackInfoList, &ConfigModel::AIStageAttackInfoList::listInfo,
                         &ConfigModel::AIStageAttackInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageAttack";
    List<Row>* GetAllAIStageAttackInfo() const { return GetRows(); }
};

class DataConfigAIStageAttackPlayerInfoList final
    : public KeyedConfig<DataConfigAIStageAttackPlayerInfoList,
                         &ConfigModel::AIStageAttackPlayerInfoList::listInfo,
                         &ConfigModel::AIStageAttackPlayerInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageAttackPlayer";
    List<Row>* GetAllAIStageAttackPlayerInfo() const { return GetRows(); }
};

// Passes Repeated::IsLeftOut, as AIStagePatrol does and the other tables here do not: its rows may
// repeat a TYPE_ID. Keep the argument when changing the declaration.
class DataConfigAIStageAttackRandomInfoList final
    : public KeyedConfig<DataConfigAIStageAttackRandomInfoList,
                         &ConfigModel::AIStageAttackRandomInfoList::listInfo,
                         &ConfigModel::AIStageAttackRandomInfo::TYPE_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "AIStageAttackRandom";
    List<Row>* GetAllAIStageAttackRandomInfo() const { return GetRows(); }
};

// The class says Summ where the file and the schema say Summon. Both spellings are in use, so
// renaming one does not carry over to the other.
class DataConfigAIStageAttackSummInfoList final
    : public KeyedConfig<DataConfigAIStageAttackSummInfoList,
                         &ConfigModel::AIStageAttackSummonInfoList::listInfo,
                         &ConfigModel::AIStageAttackSummonInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageAttackSummon";
    List<Row>* GetAllAIStageAttackSummonInfo() const { return GetRows(); }
};

class DataConfigAIStageFollowInfoList final
    : public KeyedConfig<DataConfigAIStageFollowInfoList, &ConfigModel::AIStageFollowInfoList::listInfo,
                         &ConfigModel::AIStageFollowInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageFollow";
    List<Row>* GetAllAIStageFollowInfo() const { return GetRows(); }
};

class DataConfigAIStageJumpInfoList final
    : public KeyedConfig<DataConfigAIStageJumpInfoList, &ConfigModel::AIStageJumpInfoList::listInfo,
                         &ConfigModel::AIStageJumpInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageJump";
    List<Row>* GetAllAIStageJumpInfo() const { return GetRows(); }
};

// The second table that passes Repeated::IsLeftOut, for rows whose TYPE_ID comes again.
class DataConfigAIStagePatrolInfoList final
    : public KeyedConfig<DataConfigAIStagePatrolInfoList, &ConfigModel::AIStagePatrolInfoList::listInfo,
                         &ConfigModel::AIStagePatrolInfo::TYPE_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "AIStagePatrol";
    List<Row>* GetAllAIStagePatrolInfo() const { return GetRows(); }
};

class DataConfigAIStagePetInfoList final
    : public KeyedConfig<DataConfigAIStagePetInfoList, &ConfigModel::AIStagePetInfoList::listInfo,
                         &ConfigModel::AIStagePetInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStagePet";
    List<Row>* GetAllAIStagePetInfo() const { return GetRows(); }
};

class DataConfigAIStageWeaponInfoList final
    : public KeyedConfig<DataConfigAIStageWeaponInfoList, &ConfigModel::AIStageWeaponInfoList::listInfo,
                         &ConfigModel::AIStageWeaponInfo::TYPE_ID> {
public:
    static constexpr const char* kName = "AIStageWeapon";
    List<Row>* GetAllAIStageWeaponInfo() const { return GetRows(); }
};

// How a stage chooses another target.
class DataConfigAISwitchTargetInfo final
    : public KeyedConfig<DataConfigAISwitchTargetInfo, &ConfigModel::AISwitchTargetInfoList::listInfo,
                         &ConfigModel::AISwitchTargetInfo::ID> {
public:
    static constexpr const char* kName = "AISwitchTarget";
    List<Row>* GetAllAISwitchTargetInfo() const { return GetRows(); }
};

// When a stage ends.
class DataConfigCharacterConditionAIInfoList final
    : public KeyedConfig<DataConfigCharacterConditionAIInfoList,
                         &ConfigModel::CharacterConditionAIInfoList::listInfo,
                         &ConfigModel::CharacterConditionAIInfo::CONDITION_ID> {
public:
    static constexpr const char* kName = "CharacterConditionAI";
    List<Row>* GetAllCharacterConditionAIInfo() const { return GetRows(); }
    // The same lookup as GetInfoById, since CONDITION_ID is the key of this table.
    Row* GetInfoByConditionId(int32_t id) const { return GetInfoById(id); }
};

// The stages that make up each AI, by the AI's id.
class DataConfigCharacterStageAIInfoList final
    : public ConfigBase<DataConfigCharacterStageAIInfoList,
                        &ConfigModel::CharacterStageAIInfoList::listInfo> {
public:
    using Group = RowGroups<Row>::Group;
    static constexpr const char* kName = "CharacterStageAI";
    List<Row>* GetAllCharacterStageAIInfo() const { return GetRows(); }

    // None when no row has this id.
    const Group* GetCharacterStageAIInfosByAIGroupId(int32_t group) const { return m_Groups.Find(group); }
    // Walks the group from its start, so the cost grows with the stages of one AI and not with the
    // whole table. Gives nullptr when the group or the stage is unknown.
    Row* GetCharacterStageAIInfoByAIGroupIdAndStageId(int32_t group, int32_t stage) const;

private:
    // Has to run again whenever the rows are replaced, because the groups point at them. Without
    // rows Fill gets null and empties the groups, whereas UILanguage keeps its old index in that
    // case.
    void Index() override;

    // Holds pointers to the rows, group by group: CHARACTER_AI 7, 3, 7 becomes the group of 7 with
    // the first and third row, then the group of 3 with the second. Growing or reordering the list
    // from GetAllCharacterStageAIInfo would leave these pointers behind until the next Index.
    RowGroups<Row> m_Groups;
};

}  // namespace game
