#include <gtest/gtest.h>

#include "app/Classes.h"
#include "character/CreateCharacterData.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/ConfigComponent.h"
#include "config/LuaTables.h"
#include "config/Tables.h"
#include "config/tables/AITables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "engine/motion/Animation.h"
#include "schema/BGGameBase.h"
#include "script/Scripts.h"

// What the build cannot see when it checks the tables (content/tables/References.txt): clips, scripts, and
// which monsters and places a level has.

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
};

TEST_F(Shipped, TablesLoadWithoutAWord) {
    EXPECT_EQ(TakeLog(), "");
    for (const auto& row : Rows(&DataConfigLevelScriptInfoList::GetAllLevelScriptInfo))
        EXPECT_TRUE(DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(row.ScriptName))
            << row.ScriptName;
}

TEST_F(Shipped, FightersHaveTheClipsOfTheirSkills) {
    const auto& skills = DataConfigSkillInfoInfoList::Singleton();
    const auto& stages = DataConfigSkillStageInfoInfoList::Singleton();
    const auto& clips = DataConfigCharacterAnimationInfoList::Singleton();
    for (const auto& character : Rows(&DataConfigCharacterInfoInfoList::GetAllCharacterInfoInfo)) {
        SCOPED_TRACE(std::string(character.CHARACTER_NAME));
        const Ptr<Object> model =
            m_World.Spawn("Prefabs/CharacterPrefab/" + std::string(character.MODEL_ID) + ".template");
        ASSERT_TRUE(model);
        Animation* player = nullptr;
        for (Animation* found : model->GetAllBelow<Animation>(true)) player = found;
        ASSERT_TRUE(player);
        for (const int id : {10101, 10501, 10502, 10601, 10602, 10701, 10702, 10901, character.MOVE_ANIMATION,
                             character.RUN_ANIMATION, character.DIE_ANIMATION, character.DASH_ANIMATION}) {
            if (!id) continue;
            const std::string name(clips.GetAnimationInfoById(id)->ANIMATION_NAME);
            EXPECT_TRUE(player->GetClip(name)) << id << " " << name;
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
            const auto* group = stages.GetSkillStageDataConfigByID(skill->SKILL_GROUP);
            EXPECT_EQ(static_cast<int>(group->size()), skill->Skill_Stage_Count) << id;
            for (const auto* stage : *group) {
                const Ptr<ClipState> clip = player->GetClip(std::string(stage->ANIMATION));
                ASSERT_TRUE(clip) << stage->ID << " " << stage->ANIMATION;
                if (stage->IS_REPEAT) continue;
                // A stage ends a little before its clip.
                for (const float moment : OtherTool::SplitToFloat(stage->Damage_Time, "|"))
                    EXPECT_LT(moment, clip->GetLength() / stage->SKILL_SPEED - 0.09f) << stage->ID;
            }
        }
        model->Destroy();
    }
}

TEST_F(Shipped, LevelsHaveTheMonstersAndPlacesOfTheirScripts) {
    for (const auto& level : Rows(&DataConfigLevelConfigInfoList::GetAllLevelConfigInfo)) {
        SCOPED_TRACE(level.LEVEL_ID);
        const auto* places = DataConfigSceneDataList::Singleton().GetSceneData(level.MAP_ID);
        const auto* script = DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(level.SCRIPT_ID);
        ASSERT_TRUE(places && script);
        EXPECT_FALSE(places->PlayerSpawnPostion.empty() || places->PathFindPos.empty());
        const std::map<char, std::string_view> monsters{
            {'M', level.Monster_M}, {'J', level.Monster_J}, {'B', level.Monster_B}, {'N', level.Monster_N}};
        for (const auto& row : script->listInfo) {
            SCOPED_TRACE(row.ScriptStage);
            if (row.Type != 61) continue;
            const size_t position = static_cast<size_t>(StringUtil::ToInt(row.Num2.substr(1)));
            EXPECT_LE(position, OtherTool::SplitToInt(monsters.at(row.Num2[0]), "|").size()) << row.Num2;
            EXPECT_TRUE(std::ranges::any_of(places->MonsterSpawnPosList, [&](const auto& place) {
                return place.ID == row.Num3;
            })) << row.Num3;
        }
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

}  // namespace
}  // namespace game
