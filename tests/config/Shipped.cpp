#include <gtest/gtest.h>

#include "app/Classes.h"
#include "character/CreateCharacterData.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/ConfigComponent.h"
#include "config/LuaTables.h"
#include "config/Tables.h"
#include "config/UILanguage.h"
#include "config/tables/AITables.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Atlas.h"
#include "schema/BGGameBase.h"
#include "script/Scripts.h"

// The tables that the game ships name rows of each other, clips, sounds, models and pictures. All of them
// exist.

namespace game {
namespace {

struct Shipped : testing::Test {
    World m_World{AllClasses(), Content({std::filesystem::path(GAME_CONTENT), MADE_CONTENT})};

    Shipped() {
        IConfig::SetFolder(MADE_CONTENT);
        TakeLog();
        for (IConfig* (*make)() : AllTables()) make()->LoadConfig();
    }

    template <class Table>
    static auto& Rows(List<typename Table::Row>* (Table::*get)() const) {
        static List<typename Table::Row> none;
        List<typename Table::Row>* rows = (Table::Singleton().*get)();
        EXPECT_TRUE(rows && !rows->empty()) << Table::kName;
        return rows ? *rows : none;
    }

    static void ExpectText(std::string_view key) {
        if (key.empty()) return;
        for (const LanguageType language : {LanguageType::English, LanguageType::SimplifiedChinese}) {
            UILanguage::m_LanguageType = language;
            EXPECT_NE(UILanguage::GetText(std::string(key)), key) << "Language lacks it";
        }
    }
    static void ExpectSound(int id, const char* where) {
        if (!id) return;
        EXPECT_TRUE(DataConfigSoundInfoList::Singleton().GetConfigByID(id)) << where << ": sound " << id;
    }
    static void ExpectBuffs(std::string_view ids, const char* where) {
        for (const int id : OtherTool::SplitToInt(ids, "|"))
            EXPECT_TRUE(DataConfigBuffConfigInfoList::Singleton().GetInfoById(id))
                << where << ": buff " << id;
    }
    void ExpectFile(const std::string& name) {
        EXPECT_TRUE(m_World.GetAssets().GetContent().Has(name)) << name;
    }
    // "name&...|name&...": the names of effects.
    void ExpectEffects(std::string_view effects) {
        for (const std::string& effect : OtherTool::SplitToStringList(effects))
            ExpectFile("Prefabs/EffectPrefab/" + StringUtil::Split(effect, "&")[0] + ".template");
    }
    void ExpectSprite(std::string_view name) {
        static const Shared<Atlas> atlas = m_World.GetAssets().Load<Atlas>("UI/Atlas/Interface.atlas");
        if (name.empty()) return;
        EXPECT_TRUE(atlas->Find(std::string(name))) << name;
    }
};

TEST_F(Shipped, TablesLoadWithoutAWord) {
    EXPECT_EQ(TakeLog(), "");
    for (const auto& row : Rows(&DataConfigLevelScriptInfoList::GetAllLevelScriptInfo))
        EXPECT_TRUE(DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(row.ScriptName))
            << row.ScriptName;
}

TEST_F(Shipped, FightersHaveTheirSkillsWithClips) {
    const auto& skills = DataConfigSkillInfoInfoList::Singleton();
    const auto& stages = DataConfigSkillStageInfoInfoList::Singleton();
    for (const auto& character : Rows(&DataConfigCharacterInfoInfoList::GetAllCharacterInfoInfo)) {
        SCOPED_TRACE(std::string(character.CHARACTER_NAME));
        const Ptr<Object> model =
            m_World.Spawn("Prefabs/CharacterPrefab/" + std::string(character.MODEL_ID) + ".template");
        ASSERT_TRUE(model);
        Animation* player = nullptr;
        for (Animation* found : model->GetAllBelow<Animation>(true)) player = found;
        ASSERT_TRUE(player);
        const auto expectClip = [&](std::string_view name) {
            EXPECT_TRUE(player->GetClip(std::string(name))) << name;
        };
        const auto& clips = DataConfigCharacterAnimationInfoList::Singleton();
        for (const int id : {10101, 10501, 10502, 10601, 10602, 10701, 10702, 10901, character.MOVE_ANIMATION,
                             character.RUN_ANIMATION, character.DIE_ANIMATION, character.DASH_ANIMATION}) {
            if (!id) continue;
            ASSERT_TRUE(clips.GetAnimationInfoById(id)) << id;
            expectClip(clips.GetAnimationInfoById(id)->ANIMATION_NAME);
        }

        std::vector<int32_t> all = OtherTool::SplitToInt(character.SKILL, "|");
        for (const int id : {character.RUN_ATTACK, character.JUMP_ATTACK, character.JUMP_ATTACK2})
            if (id) all.push_back(id);
        if (!character.BAG_WEAPON.empty()) {
            for (const auto& weapon : Rows(&DataConfigWeaponInfoInfoList::GetAllWeaponInfoInfo))
                all.push_back(StringUtil::ToInt(StringUtil::Split(weapon.Skill_ID_[0], "|")[0]));
        }
        for (const int id : all) {
            const auto* skill = skills.GetSkillConfigByID(id);
            ASSERT_TRUE(skill) << id;
            const auto* group = stages.GetSkillStageDataConfigByID(skill->SKILL_GROUP);
            EXPECT_EQ(static_cast<int>(group->size()), skill->Skill_Stage_Count) << id;
            for (const auto* stage : *group) expectClip(stage->ANIMATION);
        }
        for (const int id : OtherTool::SplitToInt(character.PASSIVE_SKILL, "|"))
            EXPECT_TRUE(DataConfigPassiveSkillInfoList::Singleton().GetInfoByIdAndLevel(
                skills.GetSkillConfigByID(id)->SKILL_GROUP, 1));
        EXPECT_TRUE(
            DataConfigCharacterStageAIInfoList::Singleton().GetCharacterStageAIInfoByAIGroupIdAndStageId(
                character.CHARACTER_AI, character.CHARACTER_STAGE_AI));
        for (const std::string_view effect :
             {character.DIE_EFFECT, character.DASH_EFFECT, character.EVADE_EFFECT, character.ARMOR_EFFECT,
              character.ARMOR_BROKEN, character.ARMOR_RECOVER})
            ExpectEffects(effect);
        ExpectSound(character.DIE_SOUND, "DIE_SOUND");
        ExpectSound(character.LAND_SOUND, "LAND_SOUND");
        model->Destroy();
    }
}

TEST_F(Shipped, StagesNameWhatIsThere) {
    const auto& stages = DataConfigSkillStageInfoInfoList::Singleton();
    for (const auto& stage : Rows(&DataConfigSkillStageInfoInfoList::GetAllSkillStageInfoInfo)) {
        SCOPED_TRACE(stage.ID);
        const std::vector<float> moments = OtherTool::SplitToFloat(stage.Damage_Time, "|");
        const std::vector<int32_t> struck = OtherTool::SplitToInt(stage.DAMAGE_STAGE, "|");
        EXPECT_EQ(moments.size(), struck.size());
        for (const int id : struck) EXPECT_TRUE(stages.GetSkillStageDataConfigByID(stage.SKILL_GROUP, id));
        if (stage.GO_INTO_EFFECT != 2) {
            EXPECT_EQ(OtherTool::SplitToFloat(stage.AREA_FORM, "|").size(), 4u);
        }
        const size_t moves = OtherTool::SplitToInt(stage.MOVE_START, "|").size();
        for (const std::string_view column : {stage.MOVE_OVER, stage.MOVE_SPEED, stage.MOVE_FLY})
            EXPECT_EQ(OtherTool::SplitToFloat(column, "|").size(), moves);
        if (stage.PROJECTILEINFO) {
            EXPECT_TRUE(DataConfigProjectileInfoInfoList::Singleton().GetInfoById(stage.PROJECTILEINFO));
        }
        ExpectSound(stage.HIT_TARGET_SOUND, "HIT_TARGET_SOUND");
        for (const std::string& sound : OtherTool::SplitToStringList(stage.SOUND_ID))
            ExpectSound(StringUtil::ToInt(StringUtil::Split(sound, "&")[0]), "SOUND_ID");
        ExpectEffects(stage.EFFECT_ID);
        ExpectEffects(stage.HIT_EFFECT);
        EXPECT_EQ(OtherTool::SplitToStringList(stage.EFFECT_ID).size(),
                  OtherTool::SplitToStringList(stage.EFFECT_POINT).size());
        ExpectBuffs(stage.BUFF_ID, "BUFF_ID");
        EXPECT_EQ(OtherTool::SplitToStringList(stage.BUFF_ID).size(),
                  OtherTool::SplitToStringList(stage.Buff_Prob).size());
    }
    for (const auto& bullet : Rows(&DataConfigProjectileInfoInfoList::GetAllProjectileInfoInfo)) {
        ExpectEffects(bullet.PROJECTILE);
        ExpectEffects(StringUtil::Split(bullet.EFFECT_DESTORY_NEW, "|")[0]);
        ExpectSound(bullet.SOUND_DESTORY, "SOUND_DESTORY");
    }
    for (const auto& sound : Rows(&DataConfigSoundInfoList::GetAllSoundInfo))
        ExpectFile("Sounds/" + std::string(sound.SOUND_NAME) + ".ogg");
}

TEST_F(Shipped, StagesOfAisLeadOn) {
    const auto& ais = DataConfigCharacterStageAIInfoList::Singleton();
    for (const auto& stage : Rows(&DataConfigCharacterStageAIInfoList::GetAllCharacterStageAIInfo)) {
        SCOPED_TRACE(stage.ID);
        const std::map<std::string_view, bool> behaviours{
            {"AIStageAnimation",
             DataConfigAIStageAnimationInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
            {"AIStageAttack", DataConfigAIStageAttackInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
            {"AIStageAttackPlayer",
             DataConfigAIStageAttackPlayerInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
            {"AIStageAttackRandom",
             DataConfigAIStageAttackRandomInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
            {"AIStageFollow", DataConfigAIStageFollowInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
            {"AIStagePatrol", DataConfigAIStagePatrolInfoList::Singleton().GetInfoById(stage.AI_TYPE_ID)},
        };
        const auto found = behaviours.find(stage.AI_TYPE);
        EXPECT_TRUE(found != behaviours.end() && found->second) << stage.AI_TYPE << " " << stage.AI_TYPE_ID;

        const std::vector<int32_t> conditions = OtherTool::SplitToInt(stage.CONDITION, "|");
        const auto targets = OtherTool::SplitToStringList(stage.TARGET_AI);
        EXPECT_EQ(conditions.size(), targets.size());
        for (const int id : conditions)
            EXPECT_TRUE(DataConfigCharacterConditionAIInfoList::Singleton().GetInfoByConditionId(id)) << id;
        for (const std::string& target : targets)
            for (const std::string& next : StringUtil::Split(target, ";"))
                EXPECT_TRUE(ais.GetCharacterStageAIInfoByAIGroupIdAndStageId(
                    stage.CHARACTER_AI, StringUtil::ToInt(StringUtil::Split(next, "&")[0])))
                    << next;
        ExpectBuffs(stage.IN_BUFF, "IN_BUFF");
    }
}

TEST_F(Shipped, LevelsHaveMapsScriptsAndPlaces) {
    for (const auto& level : Rows(&DataConfigLevelConfigInfoList::GetAllLevelConfigInfo)) {
        SCOPED_TRACE(level.LEVEL_ID);
        const auto* map = DataConfigMapConfigInfoList::Singleton().GetInfoById(level.MAP_ID);
        const auto* places = DataConfigSceneDataList::Singleton().GetSceneData(level.MAP_ID);
        const auto* script = DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(level.SCRIPT_ID);
        ASSERT_TRUE(map && places && script);
        ExpectFile("Scenes/" + std::string(map->SCENE_ID) + ".scene");
        EXPECT_TRUE(DataConfigCameraConfigInfoList::Singleton().GetInfoById(map->CAMERA_FILTER));
        ExpectSound(map->MAP_SOUND, "MAP_SOUND");
        ExpectText(map->MAP_NAME);
        ExpectText(level.GAMESTART_TXT);
        EXPECT_FALSE(places->PlayerSpawnPostion.empty() || places->PathFindPos.empty());

        const std::map<char, std::string_view> monsters{
            {'M', level.Monster_M}, {'J', level.Monster_J}, {'B', level.Monster_B}, {'N', level.Monster_N}};
        for (const auto& row : script->listInfo) {
            SCOPED_TRACE(row.ScriptStage);
            for (const int next : OtherTool::SplitToInt(row.NextStage, "|"))
                EXPECT_TRUE(DataConfigLevelScriptInfoList::GetStageInfoById(
                    const_cast<List<ConfigModel::LevelScriptInfo>&>(script->listInfo), next));
            if (row.Type != 61) continue;
            const size_t position = static_cast<size_t>(StringUtil::ToInt(row.Num2.substr(1)));
            EXPECT_LE(position, OtherTool::SplitToInt(monsters.at(row.Num2[0]), "|").size()) << row.Num2;
            EXPECT_TRUE(std::ranges::any_of(places->MonsterSpawnPosList, [&](const auto& place) {
                return place.ID == row.Num3;
            })) << row.Num3;
        }
    }
    for (const auto& unit : Rows(&DataConfigSceneUnitInfoList::GetAllSceneUnitInfo)) {
        ExpectFile("Prefabs/" + std::string(unit.MODEL_ID) + ".template");
        ExpectText(unit.NAME);
        ExpectSound(unit.SOUND_ACTION, "SOUND_ACTION");
    }
}

TEST_F(Shipped, MonstersGetTheirAttributes) {
    m_World.Get<Scripts>().Open().Run("require 'Config.Monsters'", "test");
    for (const auto& level : Rows(&DataConfigLevelConfigInfoList::GetAllLevelConfigInfo))
        for (const auto monsters : {level.Monster_M, level.Monster_J, level.Monster_B, level.Monster_N})
            for (const int id : OtherTool::SplitToInt(monsters, "|")) {
                const Shared<CreateCharacterData> data = new CreateCharacterData;
                data->nConfigId = id;
                DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*data, true,
                                                                                         nullptr);
                EXPECT_GT(data->GetAttribData(BGGameBase::HPMax), 0) << id;
                EXPECT_NE(data->strRoleName, "") << id;
            }
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Shipped, TextsAndPicturesAreThere) {
    for (const auto& skill : Rows(&DataConfigSkillInfoInfoList::GetAllSkillInfoInfo)) {
        ExpectText(skill.Skill_Name);
        ExpectSprite(skill.Skill_Icon);
    }
    for (const auto& buff : Rows(&DataConfigBuffConfigInfoList::GetAllBuffConfigInfo)) {
        ExpectText(buff.Buff_Name);
        ExpectSprite(buff.Icon_ID);
        ExpectEffects(buff.Effect_ID);
        ExpectEffects(StringUtil::Split(buff.EffectShow_ID, "|")[0]);
        ExpectSound(buff.Buff_Sound, "Buff_Sound");
    }
    for (const auto& item : Rows(&DataConfigItemConfigInfoList::GetAllItemConfigInfo)) {
        ExpectText(item.ITEM_NAME);
        ExpectSprite(item.ITEM_ICON);
        if (item.ITEM_TYPE == 6) {
            EXPECT_TRUE(
                DataConfigWeaponInfoInfoList::Singleton().GetInfoById(StringUtil::ToInt(item.ITEM_VALUE)));
        }
    }
    for (const auto& weapon : Rows(&DataConfigWeaponInfoInfoList::GetAllWeaponInfoInfo)) {
        ExpectFile("Prefabs/WeaponPrefab/" + std::string(weapon.Weapon_Model) + ".template");
        ExpectSprite(weapon.Weapon_Icon);
    }
    UILanguage::m_LanguageType = LanguageType::SimplifiedChinese;
}

}  // namespace
}  // namespace game
