/*
 * Tests how text tables are read against a protobuf schema and how a list of reference rules is
 * then held against their rows. Read adds a table to m_Tables, and Check runs the rules over all
 * tables gathered so far. Both report into the same m_Faults, so a test with several cases has to
 * empty it and take its table away before the next one.
 */
#include <google/protobuf/compiler/importer.h>
#include <gtest/gtest.h>

#include "base/Files.h"
#include "tables/References.h"
#include "tables/TableText.h"

namespace tables {
namespace {

using namespace google::protobuf;

// The order of the members matters. The importer keeps pointers to the folders and the fault
// collector, so these come first. The tables come last and are therefore destroyed first, because
// messages made by a DynamicMessageFactory must not outlive it.
struct ConfigTexts : testing::Test {
    struct NoFaults : compiler::MultiFileErrorCollector {
        void AddError(const std::string& file, int, int, const std::string& fault) override {
            // A broken schema fails the running test but does not stop it.
            ADD_FAILURE() << file << ": " << fault;
        }
    } m_SchemaFaults;
    compiler::DiskSourceTree m_Folders;
    compiler::Importer m_Importer{&m_Folders, &m_SchemaFaults};
    DynamicMessageFactory m_Factory;
    Faults m_Faults;
    std::vector<std::unique_ptr<TableText>> m_Tables;

    ConfigTexts() {
        // Must come before Import, which finds files only through the mapped folders.
        m_Folders.MapPath("", SCHEMA_FOLDER);
        m_Importer.Import("ConfigModel.proto");
    }
    const TableText& Read(const std::string& name, const std::string& record, const std::string& rows) {
        const std::string text = "# proto-message: " + record + "\n" + rows;
        m_Tables.push_back(
            std::make_unique<TableText>(name + ".txt", text, *m_Importer.pool(), m_Factory, m_Faults));
        // The table lies on the heap, so this reference stays valid while later calls make
        // m_Tables grow. It ends when the table is popped or erased.
        return *m_Tables.back();
    }
    // What the references say of the tables that were read.
    std::string Check(const std::string& references, const std::filesystem::path& content = {}) {
        References("References.txt", references, {content}, m_Faults).Check(m_Tables);
        // Faults from Read show up here too, since both steps write into m_Faults.
        return m_Faults.GetAll();
    }
};

// The word like also appears in a comment and inside a quoted text, where it must not copy
// anything. In the third row it stands after another column, which must make no difference.
TEST_F(ConfigTexts, ARowMayStartFromAnother) {
    const TableText& table =
        Read("BuffConfig", "BuffConfigInfoList",
             "# like: a comment\n"
             "listInfo { Buff_ID: 1 Time: 4 Max_Lv: 3 Argument: [\"1\", \"2\"] REMARKS: \"like: 7\" }\n"
             "listInfo { like: 1 Buff_ID: 2 Time: 5 Argument: \"3\" }\n"
             "listInfo {\n  Buff_ID: 3\n  like: 2\n  Max_Lv: 0\n}");
    ASSERT_EQ(m_Faults.GetAll(), "");
    const std::vector<Row> rows = table.GetRows();
    ASSERT_EQ(rows.size(), 3u);
    // Row 2 takes REMARKS and Max_Lv from row 1. Its own Argument replaces the whole list [1, 2]
    // instead of being added to it.
    EXPECT_EQ(rows[1].m_Record->ShortDebugString(),
              "Buff_ID: 2 REMARKS: \"like: 7\" Argument: \"3\" Time: 5 Max_Lv: 3");
    // Row 3 copies the finished row 2, so it has Time 5 from there and REMARKS from row 1. A
    // written 0 counts as a value and replaces the 3.
    EXPECT_EQ(rows[2].m_Record->ShortDebugString(),
              "Buff_ID: 3 REMARKS: \"like: 7\" Argument: \"3\" Time: 5 Max_Lv: 0");

    // The row to copy may also be named by a text, here by its FIELD.
    const TableText& constants = Read("SystemConstant", "SystemConstantInfoList",
                                      "listInfo { FIELD: \"a\" VALUE1: \"5\" }\n"
                                      "listInfo { like: \"a\" FIELD: \"b\" }");
    EXPECT_EQ(constants.GetRows()[1].m_Record->ShortDebugString(), "FIELD: \"b\" VALUE1: \"5\"");

    // Only rows further up can be copied, which also rules out circles. Row 2 exists here but
    // comes too late.
    Read("Later", "BuffConfigInfoList", "listInfo { Buff_ID: 1 like: 2 } listInfo { Buff_ID: 2 }");
    EXPECT_EQ(m_Faults.GetAll(), "Later.txt:2:23: error: there is no row 2 above\n");
}

TEST_F(ConfigTexts, SlipsAreFoundWithFileAndLine) {
    const std::filesystem::path content = std::filesystem::temp_directory_path() / "TableContent";
    game::WriteFile(content / "Effects/Hit.template", "");
    game::WriteFile(content / "UI/Icons.atlas", "fist 0 0\nbolt 8 8");
    const std::string json = R"({"animations": [{"name": "punch"}]})";
    // A small binary glTF file: 12 bytes in place of the header, the length of the JSON chunk in
    // four bytes with the lowest first, the chunk's type and the JSON. One byte holds the length
    // of 35, and would do so up to 255.
    const std::string length(1, static_cast<char>(json.size()));
    game::WriteFile(content / "Figures/imp.glb",
                    std::string(12, ' ') + length + std::string(3, '\0') + "JSON" + json);
    const std::string references = R"(# what columns hold
SkillStageInfo.ID            must unique
SkillStageInfo.SKILL_GROUP   SkillInfo.SKILL_GROUP
SkillStageInfo.MODEL_HIGH    must               when GO_INTO_EFFECT=1,3
SkillStageInfo.AREA_FORM     number|number
SkillStageInfo.Damage_Time   0..2|...           as-many-as DAMAGE_STAGE
SkillStageInfo.DAMAGE_STAGE  .SKILL_STAGE_ID|... same SKILL_GROUP
SkillStageInfo.EFFECT_ID     Effects/*.template&number&number?|...
SkillStageInfo.COST_POWER    1,2|whole          only DAMAGE_TYPE=2
SkillStageInfo.ANIMATION     clip
SkillInfo.Skill_Icon         UI/Icons.atlas
CharacterStageAI.AI_TYPE_ID  {AI_TYPE}.TYPE_ID
SceneDetailData.SceneUnitList.ItemID SkillInfo.SKILL_ID
)";
    const std::string stage = "listInfo { ID: 1 SKILL_GROUP: 7 SKILL_STAGE_ID: 1 }\n";
    Read("SkillInfo", "SkillInfoInfoList", "listInfo { SKILL_ID: 7 SKILL_GROUP: 7 Skill_Icon: \"fist\" }");
    Read("AIStageJump", "AIStageJumpInfoList", "listInfo { TYPE_ID: 4 }");
    // Each pair holds the columns of one row and the fault expected for it; an empty text means
    // that the row must pass.
    const std::pair<std::string, std::string> cases[] = {
        {"ID: 2 SKILL_GROUP: 7 DAMAGE_STAGE: \"1\" Damage_Time: \"0.3\" AREA_FORM: \"1|2\" "
         "EFFECT_ID: \"Hit&0&1|Hit&0\" COST_POWER: \"2|5\" DAMAGE_TYPE: 2 ANIMATION: \"punch\"",
         ""},
        {"ID: 1", "another row has ID 1 already"},
        {"SKILL_GROUP: 7", "ID: is missing"},
        {"ID: 2 GO_INTO_EFFECT: 3", "MODEL_HIGH: is missing"},
        {"ID: 2 SKILL_GROUP: 8", "SKILL_GROUP: no row of SkillInfo has SKILL_GROUP 8"},
        {"ID: 2 AREA_FORM: \"1|2|3\"", "AREA_FORM: \"1|2|3\" does not look like \"number|number\""},
        {"ID: 2 AREA_FORM: \"1|2,5\"", "AREA_FORM: \"2,5\" is no number"},
        {"ID: 2 Damage_Time: \"0.3|3\"", "Damage_Time: \"3\" does not lie in 0..2"},
        {"ID: 2 Damage_Time: \"0.3|1\" DAMAGE_STAGE: \"1\" SKILL_GROUP: 7",
         "Damage_Time: has not as many parts as DAMAGE_STAGE"},
        {"ID: 2 Damage_Time: \"0\" DAMAGE_STAGE: \"1\"",
         "DAMAGE_STAGE: no row of this table has SKILL_STAGE_ID 1 and the same SKILL_GROUP"},
        {"ID: 2 EFFECT_ID: \"Hti&0&1\"", "EFFECT_ID: there is no Effects/Hti.template"},
        {"ID: 2 COST_POWER: \"3|5\" DAMAGE_TYPE: 2", "COST_POWER: \"3\" is none of 1,2"},
        {"ID: 2 COST_POWER: \"1|5\"", "COST_POWER: nobody reads it in a row of this kind"},
        {"ID: 2 ANIMATION: \"punhc\"", "ANIMATION: no figure has a clip \"punhc\""},
    };
    Read("CharacterStageAI", "CharacterStageAIInfoList",
         "listInfo { AI_TYPE: \"AIStageJump\" AI_TYPE_ID: 4 }");
    Read("SceneDetailData", "SceneDataList", "SceneList { SceneUnitList { ItemID: 7 } }");
    for (const auto& [row, fault] : cases) {
        SCOPED_TRACE(row);
        Read("SkillStageInfo", "SkillStageInfoInfoList", stage + "listInfo { " + row + " }");
        const std::string said = Check(references, content);
        if (fault.empty()) EXPECT_EQ(said, "");
        else
            EXPECT_TRUE(said.starts_with("SkillStageInfo.txt:3:") &&
                        said.find(": error: " + fault + "\n") != said.npos)
                << said;
        // Takes back what this case added. The four tables read before the loop stay for the next
        // case.
        m_Faults = {};
        m_Tables.pop_back();
    }

    Read("SkillStageInfo", "SkillStageInfoInfoList", stage);
    Read("SkillInfo", "SkillInfoInfoList", "\nlistInfo { SKILL_ID: 8\nSkill_Icon: \"bot\" }");
    Read("CharacterStageAI", "CharacterStageAIInfoList",
         "listInfo { AI_TYPE: \"AIStagePet\" AI_TYPE_ID: 4 }");
    Read("SceneDetailData", "SceneDataList", "SceneList {\n SceneUnitList { ID: 1\n ItemID: 9 } }");
    // The faults are expected in the order of the file names, although SkillInfo was read before
    // CharacterStageAI. Faults in the rules themselves are listed under References.txt.
    EXPECT_EQ(Check(references + "SkillInfo.Icon must\nSkill.ID must", content),
              "CharacterStageAI.txt:2:34: error: AI_TYPE_ID: no row of AIStagePet has TYPE_ID 4\n"
              "References.txt:14:1: error: SkillInfo has no column Icon\n"
              "References.txt:15:1: error: there is no table Skill\n"
              "SceneDetailData.txt:4:2: error: ItemID: no row of SkillInfo has SKILL_ID 9\n"
              "SkillInfo.txt:4:1: error: Skill_Icon: UI/Icons.atlas has no \"bot\"\n");
}

TEST_F(ConfigTexts, ListsAndCopiedRowsAreCheckedToo) {
    // Unique together with same lets Buff_ID 1 occur twice as long as BUFF_Type differs. The word
    // first limits the third rule to the first item of the list, so "one" behind "1" passes.
    const std::string references =
        "BuffConfig.Buff_ID  unique                same BUFF_Type\n"
        "BuffConfig.Argument must number|...       when BUFF_Type=1\n"
        "BuffConfig.Argument must first .Buff_ID   when BUFF_Type=2\n";
    Read("BuffConfig", "BuffConfigInfoList",
         "listInfo { Buff_ID: 1 BUFF_Type: 1 Argument: [\"2\", \"0.5\"] }\n"
         "listInfo { Buff_ID: 1 BUFF_Type: 2 Argument: [\"1\", \"one\"] }\n");
    EXPECT_EQ(Check(references), "");
    Read("BuffConfig", "BuffConfigInfoList",
         "listInfo { Buff_ID: 1 BUFF_Type: 1\n Argument: [\"2\", \"0,5\"] }\n"
         "listInfo { Buff_ID: 2 BUFF_Type: 1 }\n"
         "listInfo { Buff_ID: 2 BUFF_Type: 2 Argument: [\"7\", \"1\"] }\n"
         "listInfo { like: 1 Time: 3 }\n");
    // The first table has the same name and the same IDs, so it has to go before the second is
    // checked.
    m_Tables.erase(m_Tables.begin());
    // The last row copies Buff_ID, BUFF_Type and the bad Argument from row 1. Its faults point to
    // 6:1, the start of the copying row, because these columns are not written there, while the
    // original is blamed at 3:2.
    EXPECT_EQ(Check(references),
              "BuffConfig.txt:3:2: error: Argument: \"0,5\" is no number\n"
              "BuffConfig.txt:4:1: error: Argument: is missing\n"
              "BuffConfig.txt:5:36: error: Argument: no row of this table has Buff_ID 7\n"
              "BuffConfig.txt:6:1: error: another row has Buff_ID 1 and the same BUFF_Type already\n"
              "BuffConfig.txt:6:1: error: Argument: \"0,5\" is no number\n");
}

}  // namespace
}  // namespace tables
