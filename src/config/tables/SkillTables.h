#pragma once

#include "config/ConfigBase.h"
#include "schema/ConfigModel/ProjectileInfoInfoList.h"
#include "schema/ConfigModel/SkillInfoInfoList.h"
#include "schema/ConfigModel/SkillStageInfoInfoList.h"

namespace game {

// Skills. A skill runs the stages of its group, which SkillStageInfo holds.
class DataConfigSkillInfoInfoList final
    : public KeyedConfig<DataConfigSkillInfoInfoList, &ConfigModel::SkillInfoInfoList::listInfo,
                         &ConfigModel::SkillInfoInfo::SKILL_ID, Repeated::IsLeftOut> {
public:
    static const ClassOf<DataConfigSkillInfoInfoList, IConfig> s_Class;
    static constexpr const char* kName = "SkillInfo";
    static constexpr bool kKeepsIndex = true;
    List<Row>* GetAllSkillInfoInfo() const { return GetRows(); }
    Row* GetSkillConfigByID(int32_t id) const { return GetInfoById(id); }
};

// A stage's share of the attack that it deals as damage, for scripts.
struct SkillStageInfo {
    static const ClassOf<SkillStageInfo> s_Class;
    float PCTBASE = 0;
    float PCTBASEGROWTH = 0;  // for each level of the skill
};

// The stages of all skills, in groups.
class DataConfigSkillStageInfoInfoList final
    : public ConfigBase<DataConfigSkillStageInfoInfoList, &ConfigModel::SkillStageInfoInfoList::listInfo> {
public:
    static const ClassOf<DataConfigSkillStageInfoInfoList, IConfig> s_Class;
    using Group = RowGroups<Row>::Group;
    static constexpr const char* kName = "SkillStageInfo";
    List<Row>* GetAllSkillStageInfoInfo() const { return GetRows(); }

    // Empty for an unknown group, none without data.
    const Group* GetSkillStageDataConfigByID(int32_t group) const;
    Row* GetSkillStageDataConfigByID(int32_t group, int32_t stage) const;

    std::optional<SkillStageInfo> GetSkillStageDamageValues(int32_t group, int32_t stage) const;
    std::optional<SkillStageInfo> GetSkillStageConfigByMainID(int32_t id) const;
    // In percent of the attack; 0 when there is no such stage.
    float CalculateSkillStageDamageValue(int32_t group, int32_t stage, float level) const;
    float CalculateSkillStageDamageValueByMainId(int32_t id, float level) const;

    // "effect|from|to": the asset of a stage's line and the points it joins.
    std::string GetLightingSkillEffectPath(int32_t group, int32_t stage) const;

private:
    void Index() override;

    RowGroups<Row> m_Groups;
};

// What skills throw.
class DataConfigProjectileInfoInfoList final
    : public KeyedConfig<DataConfigProjectileInfoInfoList, &ConfigModel::ProjectileInfoInfoList::listInfo,
                         &ConfigModel::ProjectileInfoInfo::ID> {
public:
    static constexpr const char* kName = "ProjectileInfo";
    List<Row>* GetAllProjectileInfoInfo() const { return GetRows(); }
};

}  // namespace game
