/*
 * Loads the game's real tables and follows the names and ids in their rows to what they stand for:
 * scripts, clips, skill stages, monsters, points on a map. The fixture builds a world over both
 * content folders and loads the tables in its constructor, so a test starts with filled singletons
 * and reads them through Rows. The log is shared state: it is emptied before the load, and two of
 * the tests want it still empty afterwards.
 */
#include <gtest/gtest.h>

#include <set>

#include "Folders.h"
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
    World m_World{AllClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT})};

    Shipped() {
        IConfig::SetFolder(MADE_CONTENT);
        // Throws away what was logged up to here, so that a later TakeLog shows what came from
        // loading and from the test itself.
        TakeLog();
        // The tables made here are not kept in the fixture; the tests reach them through
        // Singleton().
        for (const TableKind& kind : AllTables()) kind.m_Make()->LoadConfig();
    }

    // Table is deduced from the getter, so a call names just that. A list that is null or empty
    // fails the test without ending it, and for null the caller still gets an empty list to loop
    // over.
    template <class Table>
    static auto& Rows(List<typename Table::Row>* (Table::*get)() const) {
        // Static because a reference to it is returned and must outlive the call.
        static List<typename Table::Row> none;
        List<typename Table::Row>* rows = (Table::Singleton().*get)();
        EXPECT_TRUE(rows && !rows->empty()) << Table::kName;
        return rows ? *rows : none;
    }
};

TEST_F(Shipped, TablesLoadWithoutAWord) {
    EXPECT_EQ(TakeLog(), "");
    // A level script lies in a file of its own, so a row in this list does not yet prove that the
    // script can be read.
    for (const auto& row : Rows(&DataConfigLevelScriptInfoList::GetAllLevelScriptInfo))
        EXPECT_TRUE(DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(row.ScriptName))
            << row.ScriptName;
}

// Spawns the model of a character, then checks the clips of its plain motions and those of the
// stages of its skills. An ASSERT ends the whole test, with the characters still to come; an
// EXPECT notes the failure and goes on.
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
        // With several Animation components in the model, the last one found is used.
        for (Animation* found : model->GetAllBelow<Animation>(true)) player = found;
        ASSERT_TRUE(player);
        // The numbers written out are asked of each character, the other four come from its row.
        // An id of 0 stands for no motion and is skipped.
        for (const int id : {10101, 10501, 10502, 10601, 10602, 10701, 10702, 10901, character.MOVE_ANIMATION,
                             character.RUN_ANIMATION, character.DIE_ANIMATION, character.DASH_ANIMATION}) {
            if (!id) continue;
            const std::string name(clips.GetAnimationInfoById(id)->ANIMATION_NAME);
            EXPECT_TRUE(player->GetClip(name)) << id << " " << name;
        }

        // Skill ids are split at the bar: "7|8" gives 7 and 8. The attacks from running and
        // jumping have columns of their own and are added when they are not 0.
        std::vector<int32_t> all = OtherTool::SplitToInt(character.SKILL, "|");
        for (const int id : {character.RUN_ATTACK, character.JUMP_ATTACK, character.JUMP_ATTACK2})
            if (id) all.push_back(id);
        // A character with an occupation is checked against the skills of all weapons, whatever
        // the occupation. From a first slot of "12|13" just 12 is taken.
        if (character.OCCUPATION) {
            for (const auto& weapon : Rows(&DataConfigWeaponInfoInfoList::GetAllWeaponInfoInfo)) {
                if (weapon.Skill_ID_[0].empty()) continue;  // worn on the hand
                all.push_back(StringUtil::ToInt(StringUtil::Split(weapon.Skill_ID_[0], "|")[0]));
            }
        }
        // The way goes from skill id to SKILL_GROUP, to the stages of that group, to the clip each
        // stage names. An unknown group comes back as an empty list and not as null, hence the
        // separate check for empty.
        for (const int id : all) {
            const auto* skill = skills.GetSkillConfigByID(id);
            ASSERT_TRUE(skill) << id;
            const auto* group = stages.GetSkillStageDataConfigByID(skill->SKILL_GROUP);
            ASSERT_TRUE(group) << id;
            EXPECT_FALSE(group->empty()) << id;
            for (const auto* stage : *group) {
                const Ptr<ClipState> clip = player->GetClip(std::string(stage->ANIMATION));
                ASSERT_TRUE(clip) << stage->ID << " " << stage->ANIMATION;
                // Frames become seconds at 30 to the second: frame 45 is 1.5 s, so the clip must
                // last at least 1.5 s.
                for (const int frame : OtherTool::SplitToInt(stage->MOVE_OVER, "|"))
                    EXPECT_LE(static_cast<float>(frame) / 30, clip->GetLength())
                        << stage->ID << ": a motion that outlasts its clip never begins";
                // Repeating stages are spared the check of damage times, but not the one above.
                // For the others, a clip of 1 s at speed 2 lasts 0.5 s, so damage must fall before
                // 0.41 s.
                if (stage->IS_REPEAT) continue;
                // A stage ends a little before its clip.
                for (const float moment : OtherTool::SplitToFloat(stage->Damage_Time, "|"))
                    EXPECT_LT(moment, clip->GetLength() / stage->SKILL_SPEED - 0.09f) << stage->ID;
            }
        }
        model->Destroy();
    }
}

// What the rows of a level's script name, with the tables that it runs: "place 5" and its like.
std::set<std::string> GetNamesInScript(std::string_view table) {
    std::set<std::string> names;
    const auto* script = DataConfigLevelScriptInfoList::Singleton().GetStageInfoById(table);
    // No level lists a name that begins with "script", so a script that cannot be found makes the
    // caller's check fail and is named in the message.
    if (!script) return {"script " + std::string(table)};
    const auto add = [&names](const char* kind, std::string_view name) {
        if (!name.empty() && name != "0") names.insert(kind + (" " + std::string(name)));
    };
    // The type of a row decides which column holds a name and what kind of thing it is: type 5
    // with "7" in Num2 gives "point 7". Types not listed add nothing.
    for (const auto& row : script->listInfo) switch (row.Type) {
            case 5: add("point", row.Num2); break;
            case 9: add("story", row.Num1); break;
            case 23:
            case 80: add("wall", row.Num2); break;
            // Such a row names both a place and a monster: "5" in Num3 and "M2" in Num2 give
            // "place 5" and "monster M2".
            case 61: add("place", row.Num3); [[fallthrough]];
            case 74: add("monster", row.Num2); break;
            case 62: add("thing", row.Num3); break;
            case 71:
            case 103: add("point", row.Num1); break;
            case 6:
            case 75: add("point", row.Num2); break;
            case 205: add("box", row.Num2); break;
            case 206: add("box", row.Num3); break;
            // This row runs another table, whose names count as the level's own. Names met twice
            // merge in the set.
            case 301: names.merge(GetNamesInScript(row.Num1)); break;
            default: break;
        }
    return names;
}

// Collects what a level has, worded just as GetNamesInScript words it, and looks up the script's
// names there. Things that no script names are no failure.
TEST_F(Shipped, LevelsHaveWhatTheirScriptsName) {
    for (const auto& level : Rows(&DataConfigLevelConfigInfoList::GetAllLevelConfigInfo)) {
        std::set<std::string> there;
        // Scripts name a monster by its list and its position from 1, not by id: "101|102" in
        // Monster_M gives "monster M1" and "monster M2".
        const auto list = [&there](const std::string& kind, std::string_view ids) {
            for (int i = 1; i <= static_cast<int>(OtherTool::SplitToInt(ids, "|").size()); ++i)
                there.insert("monster " + kind + std::to_string(i));
        };
        list("M", level.Monster_M), list("J", level.Monster_J), list("B", level.Monster_B);
        list("N", level.Monster_N);
        // The name of a story ends at the '&': "3&x|4" gives "story 3" and "story 4". Without an
        // '&' the whole part is taken.
        for (const std::string& story : StringUtil::Split(level.UISTORY_DATA, "|"))
            there.insert("story " + story.substr(0, story.find('&')));
        // A level covers its own map and the ones that follow. Their contents go into one set, so
        // a name may be found on any of these maps.
        std::vector<int32_t> maps = OtherTool::SplitToInt(level.NEXT_MAP_ID, "|");
        maps.push_back(level.MAP_ID);
        for (const int map : maps) {
            const auto* places = DataConfigSceneDataList::Singleton().GetSceneData(map);
            ASSERT_TRUE(places) << map;
            EXPECT_FALSE(places->PlayerSpawnPostion.empty() || places->PathFindPos.empty()) << map;
            for (const auto& at : places->MonsterSpawnPosList) there.insert("place " + std::string(at.ID));
            for (const auto& at : places->PathFindPos) there.insert("point " + std::string(at.ID));
            for (const auto& at : places->NodeLocks) there.insert("wall " + std::string(at.ID));
            for (const auto& at : places->SceneUnitList) there.insert("thing " + std::to_string(at.ID));
            for (const auto& at : places->SceneTriggerDatas)
                there.insert("box " + std::to_string(at.TriggerID));
        }
        for (const std::string& name : GetNamesInScript(level.SCRIPT_ID))
            EXPECT_TRUE(there.contains(name)) << "level " << level.LEVEL_ID << " has no " << name;
    }
}

// Follows the monster ids of the levels to their rows and has the property table fill in the
// attributes. The last check of the log covers the loading of the tables as well, since nothing
// has emptied it in between.
TEST_F(Shipped, MonstersGetTheirAttributes) {
    m_World.Get<Scripts>().Open().Run("require 'Config.Monsters'", "test");
    for (const auto& level : Rows(&DataConfigLevelConfigInfoList::GetAllLevelConfigInfo))
        for (const auto monsters : {level.Monster_M, level.Monster_J, level.Monster_B, level.Monster_N})
            for (const int id : OtherTool::SplitToInt(monsters, "|")) {
                const auto* row = DataConfigMonsterInformationInfoList::Singleton().GetInfoById(id);
                ASSERT_TRUE(row) << "level " << level.LEVEL_ID << " names monster " << id;
                if (row->Type == 2) continue;  // who is like a player has no strength of his own
                // Fresh data for each monster, so that health or a name left from the one before
                // cannot pass the checks.
                const Shared<CreateCharacterData> data = new CreateCharacterData;
                // Must be set before the call below, which is told the monster's id in no other
                // way.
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
