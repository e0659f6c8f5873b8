#include "engine/Preferences.h"
#include "ui/UITipManager.h"
#include "ui/UiTest.h"

namespace game {
namespace {

struct Tips : UiTest {
    UITipManager& m_Tips = *m_World.Spawn("UI/UIPrefab/UITips.template")->Get<UITipManager>();
    Object& m_Anchor = *m_Tips.GetObject().FindChild("UICamera/Anchor");
    Object& m_Dialog = *m_Anchor.FindChild("UITipsDialogPanel");

    struct Asker : Live {
        void OnAnswer(int32_t button, const Value& parameter) {
            m_Answers += std::to_string(button) + std::string(parameter.ToText()) + " ";
        }
        std::string m_Answers;
    } m_Asker;

    UITipShowInfo Ask(const std::string& title, std::vector<std::string> buttons = {"Yes", "No"}) {
        UITipShowInfo info{title, "Really?\\nYes?", std::move(buttons), On(&Asker::OnAnswer, &m_Asker)};
        info.m_Param = title;
        return info;
    }
    std::string GetToasts() const {
        std::string all;
        for (const Object* toast : m_Anchor.FindChild("UITipsPanel/Main/Grid")->GetChildren())
            if (toast->IsActive()) all += TextOf(*toast, "Label") + " ";
        return all;
    }
    bool IsShown(const char* path) const { return m_Anchor.FindChild(path)->IsActive(); }
};

TEST_F(Tips, ToastsComeOneAfterTheOther) {
    Step();
    for (const char* text : {"a", "b", "", "c"}) m_Tips.ShowUITip(text);
    Step();
    EXPECT_EQ(GetToasts(), "a ");
    Step(7);
    EXPECT_EQ(GetToasts(), "a b ");
    Step(15);
    EXPECT_EQ(GetToasts(), "a b c ");
    Step(60);
    EXPECT_EQ(GetToasts(), "");

    // Those of events are 0.8 s apart, and what is not shown a second after the last one is dropped.
    for (const char* text : {"d", "e", "f"}) BGEvent.SendEvent(EVENT_UI_SHOW_UITIP, text);
    Step(30);
    EXPECT_EQ(GetToasts(), "d e ");
    Step(60);
    EXPECT_EQ(GetToasts(), "");

    m_Tips.Clear();
    m_Tips.ShowUITip("lost");
    m_Tips.SetCanShowTips(true);
    Step(2);
    EXPECT_EQ(GetToasts(), "");
}

// However many lines they have.
TEST_F(Tips, ToastsDoNotCoverEachOther) {
    Step();
    for (const char* text : {"a\nb\nc", "d\ne", "f"}) m_Tips.ShowUITip(text);
    Step(22);
    const Ptr<Object> toasts = m_Anchor.FindChild("UITipsPanel/Main/Grid");
    const auto boxOf = [&](size_t toast) { return GetBounds(*toasts->GetChild(toast), &*toasts); };
    ASSERT_EQ(GetToasts(), "a\nb\nc d\ne f ");
    EXPECT_GE(boxOf(0).m_Low.y, boxOf(1).m_High.y - 0.01f);
    EXPECT_GE(boxOf(1).m_Low.y, boxOf(2).m_High.y - 0.01f);
}

TEST_F(Tips, EachDialogIsAnsweredOnce) {
    m_Tips.OpenDialogTips(Ask("first"));
    m_Tips.OpenDialogTips(Ask("second"));
    Step(10);
    EXPECT_EQ(TextOf(m_Dialog, "Panel/TitlelLabel"), "second");
    EXPECT_EQ(TextOf(m_Dialog, "Panel/IntrolLabel"), "[b]Really?\nYes?");
    Click(m_Dialog, "Panel/Grid/1");
    Click(m_Dialog, "Panel/Grid/0");  // while it closes
    EXPECT_EQ(m_Asker.m_Answers, "1second ");
    Step(10);
    EXPECT_FALSE(m_Dialog.IsActive());

    m_Tips.OpenDialogTips(Ask("third", {"Well"}));
    Step();
    EXPECT_FALSE(m_Dialog.FindChild("Panel/Grid/1")->IsActive());
    Click(m_Dialog, "Panel/CloseButton");
    m_Tips.OpenDialogTips(Ask("fourth", {}));
    EXPECT_FALSE(m_Dialog.FindChild("Panel/Grid/0")->IsActive());
    EXPECT_EQ(m_Dialog.FindChild("Panel")->GetScale().x, 1);
    Click(m_Dialog, "Mask");
    EXPECT_FALSE(m_Dialog.IsActive());
    EXPECT_EQ(m_Asker.m_Answers, "1second 2third ");
}

TEST_F(Tips, ADialogClosesByItself) {
    UITipShowInfo info = Ask("timed");
    info.m_Duration = 5;
    m_Tips.OpenDialogTips(info);
    Step(2);
    EXPECT_EQ(TextOf(m_Dialog, "Panel/Grid/0/Text"), "Yes(4)");
    Step(26);
    EXPECT_EQ(TextOf(m_Dialog, "Panel/Grid/0/Text"), "Yes(3)");
    Step(90);
    EXPECT_EQ(m_Asker.m_Answers, "0timed ");

    // Its time ends with it, and never answers for the next one.
    info.m_Duration = 1;
    m_Tips.OpenDialogTips(info);
    Click(m_Dialog, "Mask");
    m_Tips.OpenDialogTips(Ask("patient"));
    Step(40);
    EXPECT_EQ(m_Asker.m_Answers, "0timed ");
    EXPECT_EQ(TextOf(m_Dialog, "Panel/Grid/0/Text"), "Yes");
}

TEST_F(Tips, TheLastDialogStays) {
    m_Tips.OpenDialogTips(Ask("last"));
    m_Tips.ForceQuit = true;
    m_Tips.OpenDialogTips(Ask("late"));
    Click(m_Dialog, "Mask");
    BGEvent.SendEvent(EVENT_UI_HIDE_UITIP_DIALOG, {});
    m_Tips.HideAllTips();
    EXPECT_TRUE(m_Dialog.IsActive());
    Click(m_Dialog, "Panel/Grid/0");
    EXPECT_EQ(m_Asker.m_Answers, "0last ");
}

TEST_F(Tips, ScriptsAskAndKeepATickedToggle) {
    Run("info = UITipShowInfo('Sell?', 'All', 'Yes', 'No', function(button, what) answer = what .. button "
        "end,"
        " 'it', nil, nil, true, true) "
        "info.m_ToggleLab = 'Never ask again' "
        "UITipManager.Singleton():OpenDialogTips(info)");
    EXPECT_EQ(TextOf(m_Dialog, "Panel/Toggle/ToggleLab"), "Never ask again");
    const auto store = [&] { BGEvent.SendValue(EVENT_UI_SHOW_UITIP_DIALOG.m_Id, std::string("NoAsking")); };
    const Preferences& kept = m_World.Get<Preferences>();
    store();
    EXPECT_FALSE(kept.Has("NoAsking"));
    Click(m_Dialog, "Panel/Toggle");
    store();
    EXPECT_EQ(kept.GetInt("NoAsking"), 1);
    Click(m_Dialog, "Panel/Grid/1");
    EXPECT_EQ(Run("return answer").ToText(), "it1");
}

TEST_F(Tips, BlackScreensGoWhenTheyAreTold) {
    m_Tips.CloseBlackAnimationDelay(0.5f, 0);  // there is none yet
    m_Tips.PlayBlackAnimationEnter(0);
    m_Tips.CloseBlackAnimationDelay(0.5f, 0);
    Step(5);
    m_Tips.ShowBlack(0);  // takes that back
    Step(20);
    EXPECT_TRUE(IsShown("UIFightDarkScreen"));
    EXPECT_FLOAT_EQ(m_Anchor.FindChild("UIFightDarkScreen/Animation")->GetScale().x, 0.001f);
    m_Tips.PlayBlackAnimationOut(0);
    m_Tips.CloseBlackAnimationDelay(0.5f, 0);
    Step(15);
    EXPECT_FALSE(IsShown("UIFightDarkScreen"));

    m_Tips.PlayBlackAnimationEnter(1);
    Step();
    m_Tips.ShowBlack(1);
    EXPECT_EQ(m_Anchor.FindChild("UIFightDarkScreen02/Cover")->GetLocalPosition().x, 0);
    m_Tips.CloseBlackAnimationDelay(0, 1);
    m_Tips.ShowBlack(7);
    EXPECT_FALSE(IsShown("UIFightDarkScreen02"));

    m_Tips.ShowBlackWithText("The end", 20, 2);
    EXPECT_EQ(TextOf(m_Anchor, "UIDarkScreenText/BG/Label"), "The end");
    m_Tips.CloseBlackWithText();
    EXPECT_FALSE(IsShown("UIDarkScreenText"));
}

TEST_F(Tips, TheComboGoesTwoSecondsAfterTheLastBlow) {
    for (int blow = 1; blow <= 3; ++blow) {
        m_Tips.PlayComboAnimation(blow);
        Step(30);
    }
    EXPECT_EQ(TextOf(m_Anchor, "UIFightCombo/Animation/Scale/Num"), "3");
    Step(15);
    EXPECT_FALSE(IsShown("UIFightCombo"));

    m_Tips.PlayTipGoAnimation();
    Step(100);
    EXPECT_TRUE(IsShown("UIFightGo"));
    m_Tips.HideAllTips();
    EXPECT_FALSE(IsShown("UIFightGo"));
}

}  // namespace
}  // namespace game
