/*
 * Feeds small tables made by hand to the table classes and checks what their lookups answer for
 * repeated, missing and damaged data. A test builds rows with Make, has Load write them to a file
 * and read them into a new table, and then questions that table. Singleton() gives the table made
 * last, and the texts, the language and the game constants are static too, so such state passes
 * from one test to the next. TakeLog empties the log, so a check of it covers what was logged
 * since the last call.
 */
#include "config/Tables.h"
#include "base/Files.h"
#include "common/Classes.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "config/ConfigComponent.h"
#include "config/TablesTest.h"
#include "config/UILanguage.h"
#include "config/tables/AITables.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "config/tables/SmallTables.h"
#include "script/Scripts.h"
#include "shell/ApplyTables.h"

namespace game {
namespace {

using namespace ConfigModel;
using Tables = TablesTest;

// Starts from a default row and lets the caller's function set the fields that matter, so that
// rows can be written inside a braced list. Row has to be named in the call; F is deduced.
template <class Row, class F>
Row Make(const F& fill) {
    Row row;
    fill(row);
    return row;
}

AIStageAttackInfo Attack(int id, const char* skill) {
    return Make<AIStageAttackInfo>([&](auto& row) { row.TYPE_ID = id, row.SKILL = skill; });
}

// Two ways to treat a repeated key. With keys 5, 7, 5, 9 the attack table stops its index at the
// second 5 and logs it, so 9 is not found. The patrol table passes over the second 7 without a
// word and still finds -9 behind it.
TEST_F(Tables, ARepeatedKeyEndsTheIndexOrIsLeftOut) {
    auto& attacks = Load<DataConfigAIStageAttackInfoList>(
        {Attack(5, "first"), Attack(7, "x"), Attack(5, "again"), Attack(9, "x")},
        &AIStageAttackInfoList::listInfo);
    EXPECT_EQ(attacks.GetInfoById(5)->SKILL, "first");
    EXPECT_TRUE(attacks.GetInfoById(7));
    EXPECT_FALSE(attacks.GetInfoById(9)) << "rows behind the repeated one are not found";
    // The index is cut short, not the list: all four rows are still there.
    EXPECT_EQ(attacks.GetAllAIStageAttackInfo()->size(), 4u);
    EXPECT_NE(TakeLog().find("Config/AIStageAttack: 5 "), std::string::npos);

    const auto patrol = [](int id) { return Make<AIStagePatrolInfo>([&](auto& row) { row.TYPE_ID = id; }); };
    auto& patrols = Load<DataConfigAIStagePatrolInfoList>({patrol(0), patrol(7), patrol(7), patrol(-9)},
                                                          &AIStagePatrolInfoList::listInfo);
    // Comparing addresses shows that the first of the two equal rows is meant, and that the index
    // points into the list and not at a copy.
    EXPECT_EQ(patrols.GetInfoById(7), &(*patrols.GetAllAIStagePatrolInfo())[1]);
    // Zero and negative numbers are ordinary keys in this table.
    EXPECT_TRUE(patrols.GetInfoById(0) && patrols.GetInfoById(-9));
    EXPECT_EQ(TakeLog(), "");
}

// The jump file is empty, the follow file does not exist and the pet file holds bytes that are no
// table. The first two count as tables without rows and log nothing; the third is reported.
TEST_F(Tables, MissingEmptyAndDamagedFilesHaveNoRows) {
    WriteFile(m_Folder / "Config/AIStageJump.ZemCfg", "");
    WriteFile(m_Folder / "Config/AIStagePet.ZemCfg", "\x0a\x7f");
    for (IConfig* table : std::initializer_list<IConfig*>{new DataConfigAIStageJumpInfoList,
                                                          new DataConfigAIStageFollowInfoList})
        table->LoadConfig();
    EXPECT_EQ(TakeLog(), "");
    (new DataConfigAIStagePetInfoList)->LoadConfig();
    EXPECT_NE(TakeLog().find("Config/AIStagePet.ZemCfg is damaged"), std::string::npos);
    // After a damaged file the list itself is null, not empty, and a lookup must still answer
    // null.
    EXPECT_FALSE(DataConfigAIStagePetInfoList::Singleton().GetAllAIStagePetInfo());
    EXPECT_FALSE(DataConfigAIStagePetInfoList::Singleton().GetInfoById(0));
}

// Code may hold on to a row while tables are cleared or loaded again, so neither may free or
// overwrite it.
TEST_F(Tables, RowsOutliveClearAndLaterLoads) {
    const auto map = [](int id, const char* name) {
        return Make<MapConfigInfo>([&](auto& row) { row.MAP_ID = id, row.MAP_NAME = name; });
    };
    auto& maps = Load<DataConfigMapConfigInfoList>({map(3, "old court")}, &MapConfigInfoList::listInfo);
    MapConfigInfo* const old = maps.GetInfoById(3);
    maps.Clear();
    // Clear takes away the list, but the index still leads to the same row.
    EXPECT_FALSE(maps.GetAllMapConfigInfo());
    EXPECT_EQ(maps.GetInfoById(3), old);

    // This makes a second table with rows of its own; the old pointer goes on showing the old name
    // while Singleton() gives the new one.
    Load<DataConfigMapConfigInfoList>({map(3, "new court")}, &MapConfigInfoList::listInfo);
    EXPECT_EQ(old->MAP_NAME, "old court");
    EXPECT_EQ(DataConfigMapConfigInfoList::Singleton().GetInfoById(3)->MAP_NAME, "new court");
}

// Skills, sounds and clips keep their index when a new load finds no file, while items lose
// theirs.
TEST_F(Tables, SomeIndexesOutliveALoadThatReadsNothing) {
    auto& skills = Load<DataConfigSkillInfoInfoList>(
        {Make<SkillInfoInfo>([](auto& row) { row.SKILL_ID = 7; })}, &SkillInfoInfoList::listInfo);
    auto& sounds = Load<DataConfigSoundInfoList>({Make<SoundInfo>([](auto& row) { row.SOUND_ID = 7; })},
                                                 &SoundInfoList::listInfo);
    auto& clips = Load<DataConfigCharacterAnimationInfoList>(
        {Make<CharacterAnimationInfo>([](auto& row) { row.ANIMATION_ID = 7; })},
        &CharacterAnimationInfoList::listInfo);
    auto& items = Load<DataConfigItemConfigInfoList>(
        {Make<ItemConfigInfo>([](auto& row) { row.ITEM_ID = 7; })}, &ItemConfigInfoList::listInfo);
    std::filesystem::remove_all(m_Folder / "Config");
    // The same four objects are loaded again, not new ones, since the question is what becomes of
    // an index that is already filled.
    for (IConfig* table : std::initializer_list<IConfig*>{&skills, &sounds, &clips, &items})
        table->LoadConfig();
    EXPECT_TRUE(skills.GetInfoById(7) && sounds.GetInfoById(7) && clips.GetInfoById(7));
    EXPECT_FALSE(items.GetInfoById(7));
}

// Stages are gathered by SKILL_GROUP in the order of the file, and neither a repeated ID nor a
// repeated stage number drops a row from its group.
TEST_F(Tables, StagesStandInGroups) {
    const auto stage = [](int id, int group, int number, float damage = 0) {
        return Make<SkillStageInfoInfo>([&](auto& row) {
            row.ID = id, row.SKILL_GROUP = group, row.SKILL_STAGE_ID = number;
            row.PCTBASE = damage, row.PCTBASEGROWTH = 0.02f;
        });
    };
    // Counted from 0, rows 0, 2 and 4 belong to group 20 and rows 1 and 3 to group 10. The ID 3 is
    // there twice, once in each group.
    auto& table = Load<DataConfigSkillStageInfoInfoList>(
        {stage(1, 20, 1, 0.5f), stage(2, 10, 1), stage(3, 20, 2), stage(3, 10, 2, 1), stage(9, 20, 2)},
        &SkillStageInfoInfoList::listInfo);
    const auto& rows = *table.GetAllSkillStageInfoInfo();
    const auto& group = *table.GetSkillStageDataConfigByID(10);
    EXPECT_EQ(std::vector<const SkillStageInfoInfo*>(group.begin(), group.end()),
              (std::vector{&rows[1], &rows[3]}));
    // Rows 2 and 4 are both stage 2 of group 20; the first in the file is taken.
    EXPECT_EQ(table.GetSkillStageDataConfigByID(20, 2), &rows[2]);
    // An unknown group gives an empty list as long as the table is filled. After Clear, further
    // down, the answer is null.
    EXPECT_TRUE(table.GetSkillStageDataConfigByID(99)->empty());
    // 0.5 at the base and 10 times a growth of 0.02 make 0.7, which is given as 70 percent.
    EXPECT_EQ(table.CalculateSkillStageDamageValue(20, 1, 10), 70);
    EXPECT_EQ(table.CalculateSkillStageDamageValue(20, 7, 10), 0);
    // Row 2 has a base of 0 and row 3 a base of 1, so an answer of 0 shows which of the two rows
    // with ID 3 was used.
    EXPECT_EQ(table.CalculateSkillStageDamageValueByMainId(3, 0), 0) << "group 20 comes first in the file";
    // With the groups gone, damage must come out as 0 and the path as empty, without a crash.
    table.Clear();
    EXPECT_FALSE(table.GetSkillStageDataConfigByID(20));
    EXPECT_EQ(table.CalculateSkillStageDamageValueByMainId(1, 10), 0);
    EXPECT_EQ(table.GetLightingSkillEffectPath(20, 1), "");
}

// The answer has three parts with two bars between them: the path of the effect, the first point
// and the second. A part that is missing stays empty but keeps its bar, and without an effect name
// not even the folder is written. The rows set no group, so they are asked for under group 0.
TEST_F(Tables, LinesOfStagesNameEffectAndPoints) {
    const auto stage = [](int id, const char* effect, const char* points) {
        return Make<SkillStageInfoInfo>([&](auto& row) {
            row.SKILL_STAGE_ID = id, row.LINEEFFECT_ID = effect, row.LINEEFFECT_POINT = points;
        });
    };
    auto& table = Load<DataConfigSkillStageInfoInfoList>(
        {stage(1, "", ""), stage(2, "", "4|5"), stage(3, "Bolt", "4")}, &SkillStageInfoInfoList::listInfo);
    EXPECT_EQ(table.GetLightingSkillEffectPath(0, 1), "||");
    EXPECT_EQ(table.GetLightingSkillEffectPath(0, 2), "|4|5");
    EXPECT_EQ(table.GetLightingSkillEffectPath(0, 3), "Assets/Asset/Prefabs/EffectPrefab/Bolt.template|4|");
}

// A model is listed with the stars it needs, as in "B&3". The last entry in the list that the
// stars reach wins, not the one with the highest number.
TEST_F(Tables, WeaponsLookByTheirStars) {
    const auto weapon = [](int id, const char* model) {
        return Make<WeaponInfoInfo>([&](auto& row) {
            row.Weapon_ID = id, row.Weapon_Model = model;
            row.Weapon_Model_Effect = "Fire|Smoke|Lost", row.Weapon_Model_Effect_Point = "9|40";
        });
    };
    auto& table = Load<DataConfigWeaponInfoInfoList>({weapon(1, "A&0|B&3|C&5"), weapon(2, "A&5|B&1"),
                                                      weapon(3, "A&2|B"), weapon(4, "A"), weapon(5, "A&2|")},
                                                     &WeaponInfoInfoList::listInfo);
    // With "A&5|B&1" and 6 stars both entries are reached and B stands last. An entry without a
    // number is reached even at 0 stars. In "A&2|" the empty entry behind the bar is the last one,
    // so the answer is empty, as it is for the unknown weapon 6.
    for (const auto& [id, stars, model] :
         std::initializer_list<std::tuple<int, int, const char*>>{{1, 4, "B"},
                                                                  {1, 5, "C"},
                                                                  {1, -1, ""},
                                                                  {2, 6, "B"},
                                                                  {3, 0, "B"},
                                                                  {4, 0, "A"},
                                                                  {5, 3, ""},
                                                                  {6, 0, ""}})
        EXPECT_EQ(table.GetWeaponModelByStar(id, stars), model) << id << " with " << stars;
    const std::string folder = "Assets/Asset/Prefabs/EffectPrefab/";
    // Effects and points are paired by position, and "Lost" has no point, so it is left out. Point
    // 9 comes out as a named point, 40 stays a number, and each pair ends with a bar.
    EXPECT_EQ(table.GetWeaponPointEffect(1),
              "0@Point_L_Weapon&" + folder + "Fire.template|40&" + folder + "Smoke.template|");
    EXPECT_EQ(table.GetWeaponPointEffect(6), "");
}

// The main table merely names the scripts, and each is read from its own file. A name without a
// file, an empty name and one that leads out of the folder give null, and a name listed twice does
// no harm.
TEST_F(Tables, LevelScriptsLieInFilesOfTheirOwn) {
    LevelScriptInfoList script;
    for (const int stage : {1, 2, 2, 3})
        script.listInfo.push_back(Make<LevelScriptInfo>([&](auto& row) { row.ScriptStage = stage; }));
    // Written before the table is loaded, so that the script is there whenever the table reads it.
    Write("Gate", script);
    WriteFile(m_Folder / "Secret.ZemCfg", "\x0a\x00");
    const auto group = [](const char* name) {
        return Make<LevelScriptGroupInfo>([&](auto& row) { row.ScriptName = name; });
    };
    auto& table = Load<DataConfigLevelScriptInfoList>(
        {group("Gate"), group("Lost"), group("../Secret"), group("Gate"), group("")},
        &LevelScriptGroupInfoList::listInfo);
    LevelScriptInfoList* gate = table.GetStageInfoById("Gate");
    ASSERT_TRUE(gate);
    // Two rows have stage 2; the first, at position 1, is the answer. Stage 4 has no row and gives
    // null.
    EXPECT_EQ(DataConfigLevelScriptInfoList::GetStageInfoById(gate->listInfo, 2), &gate->listInfo[1]);
    EXPECT_FALSE(DataConfigLevelScriptInfoList::GetStageInfoById(gate->listInfo, 4));
    for (const char* name : {"Lost", "../Secret", ""}) EXPECT_FALSE(table.GetStageInfoById(name)) << name;
}

// ApplyTables carries rows into static values, and the names on both sides can differ:
// Gravity_Skill sets Gravity_Fly, and JoySticks sets JoyRun.
TEST_F(Tables, ConstantsGoWhereTheyAreUsed) {
    const auto constant = [](const char* name, const char* first, const char* second = "") {
        return Make<SystemConstantInfo>(
            [&](auto& row) { row.FIELD = name, row.VALUE1 = first, row.VALUE2 = second; });
    };
    // Set beforehand, so that the check below can tell a value that was kept from one that was
    // reset.
    GlobalCacheValueManager::MPValue = 100;
    Load<DataConfigSystemConstantInfoList>(
        {constant("Gravity", "23.5"), constant("Gravity_Skill", "30"), constant("JoySticks", "0.8")},
        &SystemConstantInfoList::listInfo);
    ApplyTables();
    EXPECT_EQ(GlobalConst::Gravity, 0) << "a whole number is wanted";
    EXPECT_EQ(GlobalConst::Gravity_Fly, 30);
    EXPECT_EQ(GlobalConst::Gravity_Down, 0);
    EXPECT_EQ(GlobalCacheValueManager::JoyRun, 0.8f);
    EXPECT_EQ(GlobalCacheValueManager::MPValue, 100) << "without a row the old value stays";
    // The repeated key spoils the whole table, so neither 9 nor 8 may arrive.
    Load<DataConfigSystemConstantInfoList>({constant("Gravity", "9"), constant("Gravity", "8")},
                                           &SystemConstantInfoList::listInfo);
    ApplyTables();
    EXPECT_EQ(GlobalConst::Gravity, 0) << "a damaged table sets nothing";
    // These values are static and outlast the test, so later tests must not find what was left
    // here.
    GlobalConst::Gravity = GlobalConst::Gravity_Fly = GlobalConst::Gravity_Down = 23;
    GlobalCacheValueManager::JoyRun = 0.9f;
}

// Words are patterns, applied one after another in the order of the rows. In "aab" the first rule
// turns "ab" into "x", which leaves "ax" with nothing for "a*b" to match; the other way round the
// answer would be "y".
TEST_F(Tables, ForbiddenWordsAreMasked) {
    const auto word = [](const char* text, const char* by) {
        return Make<ForbiddenStrInfo>([&](auto& row) { row.STR = text, row.STRREPLACE = by; });
    };
    auto& table =
        Load<DataConfigForbiddenStrList>({word("ab", "x"), word("a*b", "y"), word("", "z"), word("*", "z"),
                                          word("坏.*蛋", "$0"), word("(q+)*!", "!")},
                                         &ForbiddenStrInfoList::listInfo);
    using Masked = std::tuple<bool, std::string>;
    EXPECT_EQ(table.ContainForbiddenWords("aab"), Masked(true, "ax"));
    // The empty word and the lone "*" must not take part, or they would change even a harmless
    // text.
    EXPECT_EQ(table.ContainForbiddenWords("hello"), Masked(false, "hello"));
    // The pattern reaches from the first 坏 to 蛋, and "$0" is put in as plain text, not as a
    // reference to what was matched.
    EXPECT_EQ(table.ContainForbiddenWords("你坏坏的蛋!"), Masked(true, "你$0!"));
    // Nested repeats such as "(q+)*!" make a backtracking matcher try an exponential number of
    // ways when the "!" is missing. Sixty letters would then keep the test from ending.
    const std::string slow(60, 'q');
    EXPECT_EQ(table.ContainForbiddenWords(slow), Masked(false, slow));
}

// In the buff table an id of 0 means no row, and of two rows with the same id the first counts.
TEST_F(Tables, BuffsAndPassiveSkills) {
    const auto buff = [](int id, const char* name) {
        return Make<BuffConfigInfo>([&](auto& row) {
            row.Buff_ID = id, row.Buff_Name = name, row.Argument = {"5", "Fire"};
        });
    };
    auto& buffs = Load<DataConfigBuffConfigInfoList>({buff(0, "none"), buff(301, "A"), buff(301, "B")},
                                                     &BuffConfigInfoList::listInfo);
    EXPECT_FALSE(buffs.GetInfoById(0));
    EXPECT_EQ(buffs.GetInfoById(301)->Buff_Name, "A");
    // Arguments are counted from 1, so 2 gives "Fire". Index 0, index 3 and the unknown buff 7
    // have no value, which is not the same as an empty one.
    EXPECT_EQ(buffs.GetBuffArgumentIndex(301, 2), "Fire");
    for (const auto& [id, index] : {std::pair(301, 0), {301, 3}, {7, 1}})
        EXPECT_EQ(buffs.GetBuffArgumentIndex(id, index), std::nullopt);

    const auto skill = [](int id, int level, const char* text) {
        return Make<PassiveSkillInfo>(
            [&](auto& row) { row.PassiveSkill_ID = id, row.PassiveSkill_Lv = level, row.Desc_Param = text; });
    };
    // The key is made of id and level together. The third row repeats 7 at level 1 and is passed
    // over, so "A" stays.
    auto& skills = Load<DataConfigPassiveSkillInfoList>(
        {skill(7, 1, "A"), skill(7, 2, "B"), skill(7, 1, "C")}, &PassiveSkillInfoList::listInfo);
    EXPECT_EQ(skills.GetPassiveSkillInfoByIdAndLevel(7, 1)->Desc_Param, "A");
    EXPECT_EQ(skills.GetInfoByIdAndLevel(7, 2)->Desc_Param, "B");
    EXPECT_FALSE(skills.GetInfoByIdAndLevel(7, 3) || skills.GetInfoByIdAndLevel(8, 1));
}

// GetText looks up the key and picks the column of the current language at the moment of the call,
// so a change of language needs no new load.
TEST_F(Tables, TextsAreShownInTheChosenLanguage) {
    EXPECT_EQ(UILanguage::GetText("客户端检查"), "客户端检查") << "what has no row is a text already";
    const auto text = [](const char* key, const char* english, const char* chinese) {
        return Make<LanguageInfo>(
            [&](auto& row) { row.Key = key, row.English = english, row.SChinese = chinese; });
    };
    // The first text has a backslash and an n as two characters, which come out as a line break.
    // The second YES is passed over.
    Load<UILanguage>({text("YES", "Yes\\nplease", "好"), text("YES", "No", "不"), text("", "x", "x"),
                      text("HALF", "half", "")},
                     &Language::LanguageInfoList);
    EXPECT_EQ(UILanguage::GetText("YES"), "好");
    // A row with an empty text gives that empty text, neither the key nor the English one.
    EXPECT_EQ(UILanguage::GetText("HALF"), "");
    UILanguage::m_LanguageType = LanguageType::English;
    EXPECT_EQ(UILanguage::GetText("YES"), "Yes\nplease");
    // The language is static; the checks below and later tests count on this one.
    UILanguage::m_LanguageType = LanguageType::SimplifiedChinese;

    // The new table finds no file, yet the old texts are still found, so they do not belong to a
    // single UILanguage object. Clear is what drops them.
    std::filesystem::remove_all(m_Folder);
    (new UILanguage)->LoadConfig();
    EXPECT_EQ(UILanguage::GetText("YES"), "好") << "without a file the earlier texts stay";
    UILanguage::Singleton().Clear();
    EXPECT_EQ(UILanguage::GetText("YES"), "YES");
}

// Keeps the outcome as text: "all", or the names of the tables that failed. Empty means that no
// answer has come yet, which the loop in the test below waits on.
struct Listener : Live {
    void OnLoaded(bool isWhole, const std::string& failed) { m_Answer = isWhole ? "all" : failed; }
    std::string m_Answer;
};

// ConfigComponent spreads the loading over the frames, one table to a step, and answers when the
// last is done. A table that fails must not hold up the others.
TEST_F(Tables, LoadOneAFrame) {
    World world(ConfigClasses());
    ConfigComponent& config = world.GetRoot().AddChild("Config").Add<ConfigComponent>();
    // Directories stand where the files should be, so these two tables cannot be read.
    for (const char* name : {"Sound", "Table"})
        std::filesystem::create_directories(m_Folder / "Config" / (name + std::string(".ZemCfg")));
    Write("Language", Language());
    Listener listener;
    config.LoadConfig(On(&Listener::OnLoaded, &listener));
    // The table can be had right after the call, before the first frame has passed.
    auto* const sounds = config.GetConfig<DataConfigSoundInfoList>();
    ASSERT_TRUE(sounds);
    EXPECT_EQ(sounds, &DataConfigSoundInfoList::Singleton());
    size_t frames = 0;
    // The limit ends the test when no answer comes; it has to stay above the number of tables.
    for (; listener.m_Answer.empty() && frames < 100; ++frames) world.Step(0.02f);
    EXPECT_EQ(frames, AllTables().size());
    EXPECT_EQ(listener.m_Answer, "Table, Sound") << "the other tables are there all the same";

    // A second load without Clear is refused. After Clear the component has no tables, and the
    // next load makes new ones, so pointers to the earlier tables no longer match.
    EXPECT_THROW(config.LoadConfig({}), std::logic_error);
    config.Clear();
    EXPECT_FALSE(config.GetConfig<DataConfigSoundInfoList>());
    config.LoadConfig({});
    EXPECT_NE(&DataConfigSoundInfoList::Singleton(), sounds);
}

}  // namespace
}  // namespace game
