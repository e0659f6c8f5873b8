/*
 * Declares the tables for buffs and for passive skills with their triggers, conditions and
 * effects. Four of them take one id column as a template argument and leave indexing to
 * KeyedConfig. Passive skills need id and level together, so that class derives from ConfigBase
 * and overrides Index() to fill its own map. Lookups hand out pointers to rows of the loaded
 * table, while the methods returning optionals hand out copies.
 */
#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/BuffConfigInfoList.h"
#include "schema/ConfigModel/PassiveSkillConditionNewInfoList.h"
#include "schema/ConfigModel/PassiveSkillEffectNEWInfoList.h"
#include "schema/ConfigModel/PassiveSkillInfoList.h"
#include "schema/ConfigModel/PassiveSkillTriggerNewInfoList.h"

namespace game {

// Effects that last for a while. Nothing is found under id 0.
class DataConfigBuffConfigInfoList final
    : public KeyedConfig<DataConfigBuffConfigInfoList, &ConfigModel::BuffConfigInfoList::listInfo,
                         &ConfigModel::BuffConfigInfo::Buff_ID, Repeated::IsLeftOut> {
public:
    static const ClassOf<DataConfigBuffConfigInfoList, IConfig> s_Class;
    static constexpr const char* kName = "BuffConfig";
    List<Row>* GetAllBuffConfigInfo() const { return GetRows(); }
    // Id 0 is answered here, before the index is asked, even if the table has a row with that id.
    // The base is named in full because this method hides it, and a plain call would come back
    // here without end.
    Row* GetInfoById(int32_t id) const { return id ? KeyedConfig::GetInfoById(id) : nullptr; }

    // An argument of a buff, counted from 1; none when there is no such buff or argument.
    std::optional<std::string> GetBuffArgumentIndex(int32_t id, int32_t index) const;
};

// What scripts learn of a passive skill.
struct PassiveSkillInfoToLua {
    static const ClassOf<PassiveSkillInfoToLua> s_Class;
    std::string Desc_Param;
};

// Passive skills, a row for each level: what sets them off, under which conditions, and what they do.
class DataConfigPassiveSkillInfoList final
    : public ConfigBase<DataConfigPassiveSkillInfoList, &ConfigModel::PassiveSkillInfoList::listInfo> {
public:
    static const ClassOf<DataConfigPassiveSkillInfoList, IConfig> s_Class;
    static constexpr const char* kName = "PassiveSkill";
    List<Row>* GetAllPassiveSkillInfo() const { return GetRows(); }
    // The result can be null and has to be tested, as GetPassiveSkillInfoByIdAndLevel does.
    Row* GetInfoByIdAndLevel(int32_t id, int32_t level) const;
    std::optional<PassiveSkillInfoToLua> GetPassiveSkillInfoByIdAndLevel(int32_t id, int32_t level) const;

private:
    // Must be run again after the rows are replaced, since the index points into them.
    void Index() override;

    RowIndex<int64_t, Row> m_Infos;  // by id and level
};

// Trigger rows by Trigger_ID. A repeated id is treated as Repeated::IsLeftOut says, as it is for
// effects.
class DataConfigPassiveSkillTriggerInfoList final
    : public KeyedConfig<DataConfigPassiveSkillTriggerInfoList,
                         &ConfigModel::PassiveSkillTriggerNewInfoList::listInfo,
                         &ConfigModel::PassiveSkillTriggerNewInfo::Trigger_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "PassiveSkillTriggerNEW";
    List<Row>* GetAllPassiveSkillTriggerInfo() const { return GetRows(); }
};

// Condition rows by Condition_ID. Unlike triggers and effects, this table names no rule for
// repeated ids, so the default of KeyedConfig applies.
class DataConfigPassiveSkillconditionInfoList final
    : public KeyedConfig<DataConfigPassiveSkillconditionInfoList,
                         &ConfigModel::PassiveSkillConditionNewInfoList::listInfo,
                         &ConfigModel::PassiveSkillConditionNewInfo::Condition_ID> {
public:
    static constexpr const char* kName = "PassiveSkillConditionNEW";
    List<Row>* GetAllPassiveSkillconditionInfo() const { return GetRows(); }
};

// Effect rows by EffectChange_ID, which is the key to look up here, not the id of the passive
// skill.
class DataConfigPassiveSkillEffectInfoList final
    : public KeyedConfig<DataConfigPassiveSkillEffectInfoList,
                         &ConfigModel::PassiveSkillEffectNEWInfoList::listInfo,
                         &ConfigModel::PassiveSkillEffectNEWInfo::EffectChange_ID, Repeated::IsLeftOut> {
public:
    static constexpr const char* kName = "PassiveSkillEffectNEW";
    List<Row>* GetAllPassiveSkillEffectInfo() const { return GetRows(); }
};

}  // namespace game
