/*
 * Drives the developer windows without drawing anything. Fingers stands behind the drawing
 * interface, presses the button whose text a test names and fills in fields by the label before
 * them. The results arrive in two places: commands sent as events are gathered by m_Listener, and
 * those meant for the scripts in the Lua variable sent. The last test sends the same commands
 * through a panel made from a template.
 */
#include "Folders.h"
#include "config/ConfigBase.h"
#include "config/tables/SmallTables.h"
#include "framework/DebuggerModule.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "ui/UIPanelComponent.h"
#include "ui/UiTest.h"
#include "ui/devtools/CustomSettingWindow.h"
#include "ui/devtools/NetWindow.h"
#include "ui/devtools/ProtocolWindow.h"
#include "ui/devtools/UIGMToolsPanel.h"

namespace game {
namespace {

// Clicks one button and writes into the fields behind captions.
struct Fingers final : DeveloperGui {
    void BeginWindow(std::string_view) override {}
    void EndWindow() override {}
    void BeginRow() override {}
    void EndRow() override {}
    void BeginColumn() override {}
    void EndColumn() override {}
    void BeginBox() override {}
    void EndBox() override {}
    Vec2 BeginScroll(Vec2 position, float) override { return position; }
    void EndScroll() override {}
    // A field is drawn without a name, so the last label before it serves as its caption.
    void Label(std::string_view text, float) override { m_Caption = text; }
    bool Button(std::string_view text, const ButtonLook&) override {
        // Every button is noted, pressed or not, so that a test can see what a window offers.
        m_Buttons += std::string(text) + ";";
        return text == m_Click;
    }
    std::string TextField(std::string_view text, float) override {
        const auto typed = m_Type.find(m_Caption);
        // A field without an entry in m_Type gives its text back unchanged, as if nobody had
        // touched it.
        const std::string result = typed == m_Type.end() ? std::string(text) : typed->second;
        m_Fields[m_Caption] = result;
        return result;
    }

    std::string m_Click, m_Caption, m_Buttons;
    std::map<std::string, std::string> m_Type, m_Fields;
};

struct DeveloperTools : UiTest {
    UIPanelComponent& m_Forms = m_Main->Add<UIPanelComponent>();
    EventModule& m_Events = m_Main->Add<EventModule>();
    Fingers m_Gui;

    struct Listener : Live {
        void OnCommand(const TarnDebuggerSettingChangeEventArgs& args) { m_Commands += args.m_Param; }
        std::string m_Commands;
    } m_Listener;

    DeveloperTools() {
        Step();
        GameEntry::UI = &m_Forms;
        GameEntry::Event = &m_Events;
        m_Events.Subscribe(kDeveloperCommand, On(&Listener::OnCommand, &m_Listener));
        // This Lua function gathers the commands, each closed by a semicolon, so both their order
        // and their number can be checked.
        Run("sent, LuaUtil = '', {CallSendGMMsg = function(command) sent = sent .. command .. ';' end}");
    }
    template <class Window>
    void Draw(Window& window, const std::string& click = "") {
        // One call is one frame with at most one button text to press. The list of buttons starts
        // anew, while m_Type stays and is typed again in every frame.
        m_Gui.m_Click = click;
        m_Gui.m_Buttons.clear();
        window.OnDrawScrollableWindow(m_Gui);
    }
    std::string GetSent() { return std::string(Run("return sent").ToText()); }
};

TEST_F(DeveloperTools, ProtocolsTravelAsOneText) {
    ProtocolWindow window;
    // Two protocols are asked for, and their fields share the same captions, so both get the same
    // values. That is why the expected text holds the same part twice, each closed by &, with x in
    // fifth place behind the ID, the count and two empty parameters.
    m_Gui.m_Type = {{"协议个数", "2"}, {"协议ID", "2130"}, {"发送次数", "1"}, {"参数3", "x"}};
    Draw(window, "确定");
    Draw(window, "发送协议");
    EXPECT_EQ(m_Listener.m_Commands, "2130|1|||x|||||||||&2130|1|||x|||||||||&");
    m_Gui.m_Type["协议个数"] = "0";
    Draw(window, "确定");
    // The buttons are read from a frame after the click, when the new number of protocols has
    // taken effect.
    Draw(window);
    EXPECT_EQ(m_Gui.m_Buttons, "确定;");
}

// A table of commands as the build makes it.
struct Commands : DeveloperTools {
    Commands() {
        IConfig::SetFolder(MADE_CONTENT);
        DataConfigGMTableInfo::Singleton().LoadConfig();
        GetFirst().Side = 1;  // the game's own
    }
    // The table is a singleton and outlives the fixture, so the changed row has to be set back.
    ~Commands() override { GetFirst().Side = 0; }

    static ConfigModel::GMConfigInfo& GetFirst() {
        return *DataConfigGMTableInfo::Singleton().GetGMConfigList().front();
    }
};

TEST_F(Commands, GoToTheScriptsUnlessTheyAreTheGamesOwn) {
    const std::vector<ConfigModel::GMConfigInfo*> rows = DataConfigGMTableInfo::Singleton().GetGMConfigList();
    ASSERT_GE(rows.size(), 2u);
    NetWindow window;
    // Nothing has been chosen yet, so this click must send nothing. The text expected below holds
    // a single command.
    Draw(window, "发送指令");
    // The button's text is the name, two spaces, a line break and the description. It must match
    // exactly, or no button is pressed.
    Draw(window, std::string(rows[1]->Name) + "  \r\n" + std::string(rows[1]->Desc));
    Draw(window, "发送指令");
    EXPECT_EQ(GetSent(), "WinLevels(6,3);");
    // The first row is marked as the game's own, so sending it must leave the scripts' list as it
    // was.
    Draw(window, std::string(rows[0]->Name) + "  \r\n" + std::string(rows[0]->Desc));
    Draw(window, "发送指令");
    EXPECT_EQ(GetSent(), "WinLevels(6,3);");
}

TEST_F(Commands, AreTypedOnTheScreenToo) {
    Object& panel = m_World.LoadTemplate("UI/UIPrefab/UITips/GMTools.template")->Copy(m_World.GetRoot());
    Step();
    // The entries of the grid count from 1, so entry 2 belongs to the second row of the table.
    const Ptr<Object> item = panel.FindChild("Scroll View/Grid/2");
    EXPECT_EQ(TextOf(*item, "CmdLabel"), "WinLevels(6,3)");
    Click(panel, "SendBtn");
    Click(panel, "Scroll View/Grid/2");
    Click(panel, "SendBtn");
    EXPECT_EQ(GetSent(), "WinLevels(6,3);");
    Click(panel, "Scroll View/Grid/1");
    EXPECT_EQ(panel.FindChild("GMInput")->Get<TextInput>()->GetText(), "Trigger.Instruction(\"win\")");
    // The text of the first row stands in the field now, but it doesn't go to the scripts, so the
    // list keeps its one command.
    Click(panel, "SendBtn");
    EXPECT_EQ(GetSent(), "WinLevels(6,3);");
    Click(panel, "CloseBtn");
    EXPECT_FALSE(panel.IsActive());
}

}  // namespace
}  // namespace game
