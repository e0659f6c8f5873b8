#include "script/Scripts.h"

#include <gtest/gtest.h>

#include "base/Files.h"
#include "base/records/Codec.h"
#include "common/Classes.h"
#include "config/DataComponent.h"
#include "config/LuaTables.h"
#include "config/UILanguage.h"
#include "config/tables/BuffTables.h"
#include "config/tables/CharacterTables.h"
#include "scene/LevelData.h"

namespace game {
namespace {

struct ConfigScripts : testing::Test {
    World m_World{ConfigClasses()};
    Lua& m_Lua = m_World.Get<Scripts>().Open();

    std::string Text(std::string_view code) { return std::string(m_Lua.Run(code, "test").ToText()); }
};

TEST_F(ConfigScripts, ReadAndWriteTables) {
    ConfigModel::BuffConfigInfoList root;
    root.listInfo.resize(2);
    root.listInfo[0].Buff_ID = 301;
    root.listInfo[0].Argument = {"5", "Fire"};
    std::string bytes;
    ASSERT_TRUE(EncodeRecord(root, bytes));
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "sorvendal-config-scripts";
    WriteFile(folder / "Config/BuffConfig.ZemCfg", bytes);
    IConfig::SetFolder(folder);

    m_Lua.Run("buffs = DataConfigBuffConfigInfoList()  buffs:LoadConfig()", "test");
    std::filesystem::remove_all(folder);
    EXPECT_EQ(Text("return buffs.Name .. #buffs:GetAllBuffConfigInfo() .. #buffs.Data.listInfo"),
              "BuffConfig22");
    EXPECT_EQ(
        Text("return buffs:GetBuffArgumentIndex(301, 2) .. tostring(buffs:GetBuffArgumentIndex(301, 3))"),
        "Firenil");
    auto& buffs = DataConfigBuffConfigInfoList::Singleton();
    ASSERT_TRUE(buffs.GetInfoById(301)) << "the table that a script makes is the current one";
    m_Lua.Run("DataConfigBuffConfigInfoList.Singleton():GetInfoById(301).Buff_Name = 'hot'", "test");
    m_Lua.Run("buffs:GetAllBuffConfigInfo()[1].Time = 2.5", "test");
    EXPECT_EQ(buffs.GetInfoById(301)->Buff_Name, "hot");
    EXPECT_EQ(buffs.GetInfoById(301)->Time, 2.5f);

    EXPECT_EQ(Text("buffs:Clear() return tostring(buffs.Data) .. tostring(buffs:GetAllBuffConfigInfo())"),
              "nilnil");
    m_Lua.Run(
        "buffs.Data = require('pb').new('ConfigModel.BuffConfigInfoList', {listInfo = {{Buff_ID = 7}}})",
        "test");
    m_Lua.Collect();
    EXPECT_EQ((*buffs.GetAllBuffConfigInfo())[0].Buff_ID, 7) << "it belongs to the game now";
}

// Whoever has found a row may keep it, and whatever scripts change is found from then on.
TEST_F(ConfigScripts, AddRowsToATableAndChangeThem) {
    m_Lua.Run(R"(buffs = DataConfigBuffConfigInfoList()
        buffs.Data = pb.new("ConfigModel.BuffConfigInfoList", {listInfo = {{Buff_ID = 7, Time = 1}, {Buff_ID = 8}}})
        rows = buffs.Data.listInfo)",
              "test");
    auto& buffs = DataConfigBuffConfigInfoList::Singleton();
    const auto* found = buffs.GetInfoById(7);
    ASSERT_TRUE(found);
    m_Lua.Run("rows[#rows + 1] = rows[1]  rows[1].Time = 9  rows[3].Buff_ID = 30", "test");
    EXPECT_EQ(buffs.GetInfoById(7)->Time, 9);
    ASSERT_TRUE(buffs.GetInfoById(30));
    EXPECT_EQ(buffs.GetInfoById(30)->Time, 1);
    EXPECT_EQ(found->Time, 1) << "it was found before";

    m_Lua.Run("for id = 100, 599 do rows[#rows + 1] = {Buff_ID = id} end", "test");
    const auto* first = buffs.GetInfoById(100);
    m_Lua.Run("rows[#rows + 1] = {Buff_ID = 600}", "test");
    EXPECT_EQ(buffs.GetInfoById(100), first) << "a list that has room stays where it is";
    m_Lua.Run("rows[#rows] = nil  buffs.Data.listInfo = {{Buff_ID = 5}}", "test");
    EXPECT_FALSE(buffs.GetInfoById(100));
    EXPECT_TRUE(buffs.GetInfoById(5));
    EXPECT_EQ(first->Buff_ID, 100);
}

TEST_F(ConfigScripts, FindRowsByWhatTheySayNow) {
    m_Lua.Run(R"(maps = DataConfigMapConfigInfoList()
        maps.Data = pb.new("ConfigModel.MapConfigInfoList", {listInfo = {{MAP_ID = 1}, {MAP_ID = 2}}})
        rows = maps:GetAllMapConfigInfo()
        stages = DataConfigSkillStageInfoInfoList()
        stages.Data = pb.new("ConfigModel.SkillStageInfoInfoList",
            {listInfo = {{SKILL_GROUP = 5, SKILL_STAGE_ID = 1}, {SKILL_GROUP = 5, SKILL_STAGE_ID = 2}}}))",
              "test");
    const std::pair<const char*, const char*> cases[] = {
        {"maps:GetInfoById(2) == rows[2], maps:GetInfoById(2) == rows[1]", "true false"},
        {"table.insert(rows, {MAP_ID = 3}), maps:GetInfoById(3).MAP_ID, #maps.Data.listInfo", "nil 3 3"},
        {"rename(maps:GetInfoById(2), 'MAP_ID', 7), maps:GetInfoById(2), maps:GetInfoById(7) == rows[2]",
         "nil nil true"},
        {"#stages:GetSkillStageDataConfigByID(5), #stages:GetSkillStageDataConfigByID(6)", "2 0"},
        {"rename(stages:GetSkillStageDataConfigByID(5, 2), 'SKILL_GROUP', 6), "
         "#stages:GetSkillStageDataConfigByID(5), stages:GetSkillStageDataConfigByID(6)[1].SKILL_STAGE_ID",
         "nil 1 2"},
        {"findBetween(7), #rows", "7 1"},
    };
    m_Lua.Run(R"(function rename(row, column, number) row[column] = number end
        function findBetween(id)
            table.remove(rows, 1)
            local row = maps:GetInfoById(id)
            table.remove(rows, 1)
            return row.MAP_ID
        end
        function words(...)
            local all = table.pack(...)
            for i = 1, all.n do all[i] = tostring(all[i]) end
            return table.concat(all, " ")
        end)",
              "test");
    for (const auto& [code, words] : cases)
        EXPECT_EQ(Text("return words(" + std::string(code) + ")"), words) << code;
}

TEST_F(ConfigScripts, NameTheClipsOfCharacters) {
    m_Lua.Run(R"(characters = DataConfigCharacterInfoInfoList.Singleton()
        for _, clip in ipairs{5, 3, 5} do characters:AddAnimationIdToDic(7, clip) end
        table.insert(characters.CharacterAnimationIdDic[7], 9))",
              "test");
    auto& characters = DataConfigCharacterInfoInfoList::Singleton();
    EXPECT_EQ(characters.CharacterAnimationIdDic[7], (std::vector<int32_t>{5, 3, 9}));
    characters.Clear();
    EXPECT_TRUE(characters.CharacterAnimationIdDic.empty());
}

TEST_F(ConfigScripts, FillTablesOfTheirOwn) {
    m_Lua.Run(R"(properties = DataConfigPropertyConfigInfoList.Singleton()
        for id, relation in pairs{[11] = "", [12] = "11", [13] = "x"} do
            local row = PropertyConfigInfo()
            row.PropertyID, row.PropertyRelation = id, relation
            properties:AddInfo(id, row)
        end
        first, second = PetInformationInfo(), PetInformationInfo()
        pets = DataConfigPetInformationInfoList()
        pets:AddInfo(4, first) pets:AddInfo(4, second)
        first.Pet_Name = "Koi")",
              "test");
    auto& properties = DataConfigPropertyConfigInfoList::Singleton();
    EXPECT_EQ(properties.GetPropertyPercentage(11), 12);
    EXPECT_EQ(properties.GetPropertyPercentage(12), -1);
    for (const auto& [id, relation] : {std::pair(12, 11), {11, -1}, {13, -1}, {99, -1}})
        EXPECT_EQ(properties.GetPropertyRelationId(id), relation) << id;

    m_Lua.Run("first, second, pets = nil", "test");
    m_Lua.Collect();
    auto& pets = DataConfigPetInformationInfoList::Singleton();
    const PetInformationInfo* koi = pets.GetInfoById(4);
    EXPECT_EQ(koi->Pet_Name, "Koi") << "a script may write after it has added";
    EXPECT_EQ(pets.GetAllInfo().size(), 2u);
    m_Lua.Run("table.remove(DataConfigPetInformationInfoList.Singleton():GetAllInfo())", "test");
    EXPECT_EQ(pets.GetAllInfo().size(), 1u) << "scripts get the list itself";
    EXPECT_EQ(Text("local pet = PetInformationInfo() pet.Pet_Name = 'Carp' pet.Pet_Name = nil "
                   "return pet.Pet_Name"),
              "");
    EXPECT_EQ(Text("return CharacterInfoInfo{SKILL = '7'}.SKILL"), "7");
    pets.Clear();
    EXPECT_FALSE(pets.GetInfoById(4));
    EXPECT_EQ(koi->Pet_Name, "Koi") << "rows outlive their table";
    EXPECT_EQ(Text("return '' .. MonsterInformationInfo().Camp_Type .. MonsterLevelPropertyInfo().SDef"),
              "2014.0");
}

TEST_F(ConfigScripts, ChooseTheLanguage) {
    m_Lua.Run("UILanguage.m_LanguageType = 1", "test");
    EXPECT_EQ(UILanguage::m_LanguageType, LanguageType::English);
    UILanguage::m_LanguageType = LanguageType::SimplifiedChinese;
}

struct Score : DataBase {
    void Init() override { m_Log += "init "; }
    void Clear() override { m_Log += "clear "; }
    void OnUpdate(float seconds, float) override { m_Log += seconds > 0 ? "update " : "still "; }
    void Shutdown() override { m_Log += "end "; }
    std::string m_Log;
};

TEST(Data, HearsTheFrameUntilItIsShutDown) {
    World world(ConfigClasses());
    DataComponent& data = world.GetRoot().AddChild("Data").Add<DataComponent>();
    EXPECT_TRUE(data.GetData<LevelData>().CharacterData.empty());
    EXPECT_THROW(data.GetData<Score>(), std::out_of_range);
    data.Add<Score>();
    world.Step(0.02f);
    data.Clear();
    data.Shutdown();
    data.Clear();
    world.Step(0.02f);
    EXPECT_EQ(data.GetData<Score>().m_Log, "init update clear end ");
}

}  // namespace
}  // namespace game
