/*
 * Plays fingers and keys on the battle panel of a fight and checks what the panel tells the rest
 * of the game. The fixture opens UIMainBattlePanel, listens on BGEvent and turns attacks, aims,
 * jumps, rolls and tips into words in the order in which they come. A test moves a finger through
 * m_Screen, presses a key or sends an event as a script would, then compares the words it takes.
 * What a finger or an event does is told at once, while keys, cooldowns and states of the player
 * need m_Fight to step or run first.
 */
#include "action/states/Vehicles.h"
#include "base/Temporarily.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "config/UILanguage.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "framework/DebuggerModule.h"
#include "hud/HudFight.h"
#include "hud/controls/KeyCap.h"
#include "hud/controls/SkillInfo.h"
#include "hud/controls/UISkillPanel.h"

namespace game {
namespace {

// The order of the members matters: the listener is built before the fight and destroyed after it,
// and the three references below m_Fight are taken from it.
struct ControlsTest : testing::Test {
    // What the buttons tell, as words.
    struct Told final : Live {
        // Joined by single blanks in the order of the events, so a test checks order and number of
        // events with one string.
        std::string m_Words;
        // Holds the info of the last attack or aim. Jumps, rolls and hides leave it alone, so a
        // test can send the info of an earlier aim again.
        SkillInfo m_Info;
        void Add(const std::string& word) { m_Words += (m_Words.empty() ? "" : " ") + word; }
        // A press of skill 1004 that is no weapon becomes "cast1004+", and its release
        // "cast1004-". A weapon says "fire" instead.
        void OnAttack(const SkillInfo& info) {
            m_Info = info;
            Add((info.IsWeapon ? "fire" : "cast") + std::to_string(info.skillId) +
                (info.isPress ? "+" : "-"));
        }
        void OnAim(const SkillInfo& info) { Add("aim" + std::to_string(info.skillId)), m_Info = info; }
        void OnHide() { Add("hide"); }
        void OnJump() { Add("jump"); }
        void OnDodge() { Add("roll"); }
        void OnTip(const std::string& tip) { Add(tip); }
        // Adds no word, or each move of a thumb would show up in the strings the tests expect.
        void OnMark(const IndicatorInfo& mark) { m_Mark = mark; }
        // Empties the words while handing them over, so each check sees only what came since the
        // last one.
        std::string Take() { return std::exchange(m_Words, ""); }
        IndicatorInfo m_Mark;
    } m_Told;

    HudFight m_Fight;
    CharacterPlayer& m_Player = m_Fight.SpawnPlayer({});
    Object& m_Panel = m_Fight.Open("UIMainBattlePanel");
    Screen& m_Screen = m_Fight.GetWorld().Get<Screen>();

    ControlsTest() {
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, On(&Told::OnAttack, &m_Told));
        BGEvent.RegistEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, On(&Told::OnAim, &m_Told));
        BGEvent.RegistEvent(EVENT_FIGHT_SKILL_INDICATOR_HIDE, On(&Told::OnHide, &m_Told));
        BGEvent.RegistEvent(EVENT_FIGHT_SKILL_INDICATOR_MOVE, On(&Told::OnMark, &m_Told));
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP, On(&Told::OnJump, &m_Told));
        BGEvent.RegistEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE, On(&Told::OnDodge, &m_Told));
        BGEvent.RegistEvent(EVENT_UI_SHOW_UITIP, On(&Told::OnTip, &m_Told));
        // Takes 99 seconds off the wait before each skill's first use, so that a first press can
        // cast at once.
        for (const auto& [id, skill] : m_Player.GetSkills()->GetAllSkills()) skill->ChangeSkillCurPreCD(-99);
    }
    // The child is dereferenced without a check, so the name must be one of a button in
    // NormalPart.
    Object& ButtonOf(const std::string& name) {
        return *m_Panel.FindChild("BottomRightAnchor/Skills/NormalPart/" + name);
    }
    // Turns a position of the interface into pixels, with the origin in the middle of 1280 by 720
    // and 360 pixels to a unit. A button at (0.5, -0.5) gives (820, 180).
    Vec2 PlaceOf(const Object& object) {
        const Vec3 at = object.GetPosition() * 360;
        return {640 + at.x, 360 + at.y};
    }
    // Finger 0 presses the middle of the button. The result also holds words which nobody took
    // before, so a test that doesn't want those calls Take first.
    std::string Press(const std::string& name) {
        m_Screen.Press(0, PlaceOf(ButtonOf(name)));
        return m_Told.Take();
    }
    // Lets finger 0 go at the button's middle, even if the thumb was moved elsewhere in between.
    std::string Release(const std::string& name) {
        m_Screen.Release(0, PlaceOf(ButtonOf(name)));
        return m_Told.Take();
    }
    Skill& SkillOf(int32_t id) { return *m_Player.GetSkills()->GetSkill(id); }
};

TEST_F(ControlsTest, EachButtonTellsWhatItMeans) {
    // The fist goes by the id -1 and not by that of a skill in the tables.
    EXPECT_EQ(Press("Fist"), "cast-1+");
    EXPECT_EQ(Release("Fist"), "hide cast-1-");
    EXPECT_EQ(Press("Jump"), "jump");
    EXPECT_EQ(Release("Jump"), "hide jump");
    EXPECT_EQ(Press("Roll"), "roll");
    EXPECT_EQ(Release("Roll"), "hide roll");
    EXPECT_EQ(Press("Skill_B"), "cast1004+");
    EXPECT_EQ(Release("Skill_B"), "hide cast1004-");
    // Without power the same press is refused: it hides the aim and shows a tip, and neither press
    // nor release sends an attack.
    m_Player.GetProperty().SetCurMP(0);
    EXPECT_EQ(Press("Skill_B"), "hide " + UILanguage::GetText("SkillNeedPower"));
    EXPECT_EQ(Release("Skill_B"), "hide hide");
}

TEST_F(ControlsTest, APressThatComesALittleEarlyCountsOnce) {
    Skill& skill = SkillOf(1004);
    skill.ResetCastSkillMarkTime();
    // The change is added to the cooldown that has just begun. If that is 5 seconds, 0.3 - 5 =
    // -4.7 leaves 0.3 to wait.
    skill.ChangeSkillCurCD(0.3f - skill.GetSkillCD());
    EXPECT_EQ(Press("Skill_B"), "hide");
    EXPECT_EQ(Release("Skill_B"), "hide hide");
    // Runs past the end of the cooldown, to show that the early press was dropped and not kept
    // until the skill was ready.
    m_Fight.Run(0.4);
    EXPECT_EQ(m_Told.Take(), "") << "too early";

    skill.ResetCastSkillMarkTime();
    // With 0.15 seconds left the press is near enough to be kept. It is cast once the skill is
    // ready, followed by its release, though the finger has long gone.
    skill.ChangeSkillCurCD(0.15f - skill.GetSkillCD());
    Press("Skill_B"), Release("Skill_B");
    m_Fight.Run(0.4);
    EXPECT_EQ(m_Told.Take(), "cast1004+ hide cast1004-");

    // Lets time pass after the cast before, so that the last case starts on its own.
    m_Fight.Run(3);
    skill.ResetCastSkillMarkTime();
    skill.ChangeSkillCurCD(0.15f - skill.GetSkillCD());
    Press("Skill_B");
    // Takes off more than the 0.15 seconds left, so the skill becomes ready between press and
    // release without a frame in between. The kept press and the release must not make two casts
    // of it.
    skill.ChangeSkillCurCD(-0.2f);
    Release("Skill_B");
    m_Fight.Run(0.4);
    EXPECT_EQ(m_Told.Take(), "cast1004+ hide cast1004-") << "let go in the frame in which it is ready";
}

TEST_F(ControlsTest, AnAimFollowsTheThumbAndEndsInACast) {
    EXPECT_EQ(Press("Skill_Power"), "aim1006");
    // The aim carries the button it began on, which is how later tests tell one aim from another.
    EXPECT_EQ(m_Told.m_Info.ClickSkillBtn, &ButtonOf("Skill_Power"));
    const Vec2 from = PlaceOf(ButtonOf("Skill_Power"));
    const struct {
        Vec2 m_By, m_Direction;
        // The whole way of a thumb is 80 pixels. 60 to the left gives -60 / 80 = -0.75, and 160
        // upwards is twice the way but is cut to 1.
        float m_Ratio;
    } cases[] = {{{-60, 0}, {-0.75f, 0}, 0.75f}, {{0, 160}, {0, 1}, 1}};
    for (const auto& [by, direction, ratio] : cases) {
        m_Screen.Move(0, from + by);
        EXPECT_NEAR(m_Told.m_Mark.Direction.x, direction.x, 0.01f);
        EXPECT_NEAR(m_Told.m_Mark.Direction.y, direction.y, 0.01f);
        EXPECT_NEAR(m_Told.m_Mark.PositionRatio, ratio, 0.01f);
    }
    m_Screen.Release(0, from);
    // An aimed skill sends its press only when the thumb lets go, so press and release come
    // together, before the hide.
    EXPECT_EQ(m_Told.Take(), "cast1006+ cast1006- hide");

    const Vec2 stick = PlaceOf(*m_Panel.FindChild("BottomLeftAnchor/Background"));
    // A second finger holds the stick, to show that letting it go doesn't end the aim of finger 0.
    m_Screen.Press(1, stick);
    m_Screen.Move(1, stick + Vec2{40, 0});
    Press("Skill_Power");
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, false);  // a blow of before ends
    m_Screen.Move(0, PlaceOf(*m_Panel.FindChild("BottomRightAnchor/Aim/CancelBtn")));
    m_Screen.Release(1, stick);  // which says nothing about the aim
    // Sent past the buttons, so that he is in the middle of a skill while the aim is still open.
    // The step after it lets his state change.
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, {.isPress = true, .skillId = 1004});
    m_Fight.Step();
    EXPECT_TRUE(m_Player.IsInState(CHARACTER_STATE::CS_SKILL));
    // Drops the words of the aim and of the skill sent by hand, so that only the release is
    // checked.
    m_Told.Take();
    // The release is given the button's place, yet the aim stays cancelled, as the last move had
    // put the thumb on the cross.
    m_Screen.Release(0, from);
    EXPECT_EQ(m_Told.Take(), "hide") << "it was let go on the cancel button";
    EXPECT_FALSE(m_Player.IsInState(CHARACTER_STATE::CS_SKILL)) << "which ends what he is doing, too";
}

TEST_F(ControlsTest, WhoAimsTheNextSkillCastsTheOneBefore) {
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW,
                      {.skillId = 1004, .IsIndicator = true});  // aims at none
    m_Told.Take();
    EXPECT_EQ(Press("Skill_Power"), "aim1006");
    // A copy with another button counts as a new aim, although the skill is the same.
    SkillInfo next = m_Told.m_Info;
    next.ClickSkillBtn = &ButtonOf("Skill_B");
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, next);
    // The aim before is cast in full before the new one is told, and no hide comes between them
    // that would take away the new aim's mark.
    EXPECT_EQ(m_Told.Take(), "cast1006+ cast1006- aim1006");
    EXPECT_TRUE(m_Panel.FindChild("BottomRightAnchor/Aim/IndicatorPanel")->IsActive());
}

TEST_F(ControlsTest, AFingerThatStaysOnTheCrossBreaksOffOneAimOnly) {
    // P is the key of Skill_Power, so this opens an aim that no finger holds. The finger on the
    // cross belongs to Roll.
    m_Fight.GetWorld().GetInput().Press(Key::P);
    m_Fight.Step();
    m_Screen.Press(0, PlaceOf(ButtonOf("Roll")));
    m_Screen.Move(0, PlaceOf(*m_Panel.FindChild("BottomRightAnchor/Aim/CancelBtn")));
    m_Told.Take();
    // Roll has told no info, so m_Info is still that of the aim by key. Finger 0 still lies on the
    // cross while this second aim opens.
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, m_Told.m_Info);
    // Ends the second aim by an event. It is cast, so a finger that merely rests on the cross
    // doesn't cancel an aim that came later.
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_HIDE, m_Told.m_Info);
    EXPECT_EQ(m_Told.Take(), "aim1006 cast1006+ cast1006- hide");
}

TEST_F(ControlsTest, TheCrossOfASkillThatRunsStaysWhateverElseIsTapped) {
    const Object& cross = *m_Panel.FindChild("BottomRightAnchor/Aim/CancelBtn");
    // From here until the event with false the cross belongs to the running skill, and the end of
    // an aim must not take it away.
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, true);
    for (const char* button : {"Jump", "Fist", "Skill_Power"}) {
        // Looks before each tap, so a failure names the button after the one that did the harm.
        // The check after the loop covers the last tap.
        EXPECT_TRUE(cross.IsActive()) << button;
        Press(button), Release(button);
    }
    EXPECT_TRUE(cross.IsActive()) << "he could not break in";
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, false);
    EXPECT_FALSE(cross.IsActive());
    Press("Skill_Power");
    EXPECT_TRUE(cross.IsActive());
    Release("Skill_Power");
    EXPECT_FALSE(cross.IsActive()) << "it goes with an aim";
}

TEST_F(ControlsTest, AKeyBreaksOffAnAim) {
    Press("Skill_Power");
    m_Fight.Run(0.1);
    m_Screen.Move(0, PlaceOf(ButtonOf("Skill_Power")) + Vec2{-60, 0});
    m_Fight.Step();
    // Set while the thumb points somewhere, here 60 pixels to the left.
    EXPECT_TRUE(SkillOf(1006).m_IsIndicator);
    m_Fight.GetWorld().GetInput().Press(Key::X);
    m_Fight.Step();
    EXPECT_FALSE(SkillOf(1006).m_IsIndicator) << "a level that casts it would send him there";
    EXPECT_FALSE(m_Panel.FindChild("BottomRightAnchor/Aim/IndicatorPanel")->IsActive());
    // The finger was still down when the key broke off the aim, so its release must not cast after
    // all.
    EXPECT_EQ(Release("Skill_Power"), "hide");
}

// A thumb has as much room towards the glass's edge as it needs for the whole way.
TEST_F(ControlsTest, AnAimReachesAsFarInEachDirection) {
    // The aim is opened by an event and for Skill_A, so that the way to the right edge of the
    // glass is tried from that button.
    SkillInfo info{
        .isPress = true, .skillId = 1006, .IsIndicator = true, .ClickSkillBtn = &ButtonOf("Skill_A")};
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, info);
    const Vec2 from = PlaceOf(ButtonOf("Skill_A"));
    m_Screen.Press(0, from);
    // One place is 26 pixels short of the right edge, the other a whole way of 80 to the left.
    // Both must give the full length of 1, however much room the first one has.
    for (const float x : {1280 - 26.0f, from.x - 80}) {
        m_Screen.Move(0, {x, from.y});
        EXPECT_NEAR(std::abs(m_Told.m_Mark.Direction.x), 1, 0.01f) << x;
    }
}

// Nor by what the other thumb does meanwhile.
TEST_F(ControlsTest, AnAimIsCastByNothingButItsOwnThumb) {
    const Vec2 from = PlaceOf(ButtonOf("Skill_Power")), jump = PlaceOf(ButtonOf("Jump"));
    // Each row opens a new aim with finger 0, disturbs it, and names all words up to the release.
    // In this table m_Told is the expected text and not the listener.
    const struct {
        const char* m_What;
        std::function<void()> m_Do;
        const char* m_Told;
    } cases[] = {
        {"another button",
         [&] {
             // Finger 1 slides 90 pixels to the right. Neither the slide nor its release may turn
             // or end the aim of finger 0, so the cast comes only after both jumps.
             m_Screen.Press(1, jump);
             m_Screen.Move(1, jump + Vec2{90, 0});
             m_Screen.Release(1, jump);
         },
         "jump jump cast1006+ cast1006- hide"},
        {"a pause",
         [&] {
             // Hiding the panel ends the aim without a cast, and the release after it adds no
             // word.
             m_Panel.SetActive(false);
             m_Panel.SetActive(true);
         },
         "hide"},
        {"another window", [&] { m_Screen.ReleaseAll(); }, "hide"},
        {"his death", [&] { BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_DIE, m_Player.GetCharacterData()); },
         "hide"},
    };
    for (const auto& [what, act, told] : cases) {
        Press("Skill_Power");
        m_Screen.Move(0, from + Vec2{-60, 0});
        act();
        // The thumb lies at -60 / 80 = -0.75. A mark turned by the other finger's slide would
        // point to the right.
        EXPECT_LT(m_Told.m_Mark.Direction.x, -0.5f) << what;
        m_Screen.Release(0, from);
        EXPECT_EQ(m_Told.Take(), told) << what;
    }
}

TEST_F(ControlsTest, AnAimOfAScriptsGoesAsItCame) {
    // Neither a press nor a button is set, so nothing ties this aim to a thumb. That is why its
    // end only hides the mark.
    SkillInfo info;
    info.skillId = 1006;
    const Object& mark = *m_Panel.FindChild("BottomRightAnchor/Aim/IndicatorPanel");
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, info);
    EXPECT_TRUE(mark.IsActive());
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_HIDE, info);
    EXPECT_FALSE(mark.IsActive());
    EXPECT_EQ(m_Told.Take(), "aim1006 hide") << "nobody has cast it";
}

TEST_F(ControlsTest, ATapIsEnoughToAimAtSomebody) {
    m_Fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    const Vec2 from = PlaceOf(ButtonOf("Skill_Power"));
    Press("Skill_Power");
    // Slips of up to 6 pixels each way, about 8.5 in all, still count as a tap, and the skill goes
    // to the enemy at x = 3.
    for (const float slip : {3.0f, -6.0f, 0.0f}) {
        m_Screen.Move(0, from + Vec2{slip, slip});
        m_Fight.Step();
        EXPECT_NEAR(SkillOf(1006).GetLastCastPosition().x, 3, 0.1f) << "thumbs slip a little";
    }
    // 40 of 80 pixels is a real aim, which wins over the enemy on the right and turns him to the
    // left.
    m_Screen.Move(0, from + Vec2{-40, 0});
    m_Fight.Step();
    EXPECT_NEAR(m_Told.m_Mark.Direction.x, -0.5f, 0.01f) << "the thumb knows better";
    m_Screen.Release(0, from);
    m_Fight.Run(0.1);
    ASSERT_TRUE(m_Player.IsInState(CHARACTER_STATE::CS_SKILL));
    EXPECT_EQ(m_Player.GetCharacterDirection(), CharacterDirection::Left) << "though somebody is behind him";
}

TEST_F(ControlsTest, ATapWithNobodyNearMeansStraightAhead) {
    Press("Skill_Power");
    m_Fight.Run(0.1);
    // With nobody to aim at, a tap leaves the skill without a chosen place. Only the move of 40
    // pixels below gives it one.
    EXPECT_FALSE(SkillOf(1006).m_IsIndicator) << "not where he stands";
    m_Screen.Move(0, PlaceOf(ButtonOf("Skill_Power")) + Vec2{40, 0});
    m_Fight.Step();
    EXPECT_TRUE(SkillOf(1006).m_IsIndicator);
}

TEST_F(ControlsTest, CoolDownsAreSeenAndStandStillInAPause) {
    const Object& button = ButtonOf("Skill_B");
    SkillOf(1004).ResetCastSkillMarkTime();
    m_Fight.Run(0.1);
    EXPECT_EQ(HudFight::TextOf(button, "CDTime"), "5");
    // Without the pause, two seconds more would bring the number down to 3.
    GameEntry::SceneData->PauseGame = true;
    m_Fight.Run(2);
    EXPECT_EQ(HudFight::TextOf(button, "CDTime"), "5");
    GameEntry::SceneData->PauseGame = false;
    // Longer than what is left, so the number goes and the effect for a skill that is ready comes.
    m_Fight.Run(5);
    EXPECT_EQ(HudFight::TextOf(button, "CDTime"), "");
    EXPECT_TRUE(button.FindChild("Effect_SkillCD")->IsActive());

    SkillOf(1004).ResetPreCD();
    // Leaves 2.5 seconds before the first use. After 0.2 of them 2.3 are left, which is rounded up
    // to 3, and the paused round must not change it.
    SkillOf(1004).ChangeSkillCurPreCD(2.5f - SkillOf(1004).GetSkillPreCDTime());
    for (const bool isPaused : {false, true}) {  // before its first use, too
        GameEntry::SceneData->PauseGame = isPaused;
        m_Fight.Run(0.2);
        EXPECT_EQ(HudFight::TextOf(button, "CDTime"), "3") << isPaused;
    }
    // The flag is reached through GameEntry and not through the fight, so the test puts it back
    // itself.
    GameEntry::SceneData->PauseGame = false;
}

TEST_F(ControlsTest, AChainsNextSkillHasItsOwnCost) {
    const Object& cost = *ButtonOf("Skill_B").FindChild("MPCost");
    EXPECT_TRUE(cost.IsActive());
    // Tries the way back from both ends of the chain: first 1008 leaves and 1004 stays, then the
    // other way round. Each time the cost has to return.
    for (const auto& [leaves, stays] : {std::pair(1008, 1004), {1004, 1008}}) {
        BGEvent.SendEvent(EVENT_UI_COMBO_CHANGE_SKILL, &SkillOf(1004));
        EXPECT_FALSE(cost.IsActive()) << "it is free";
        SkillOf(leaves).Combo_Skill = &SkillOf(stays);
        SkillOf(leaves).ExitCombo();
        EXPECT_TRUE(cost.IsActive()) << leaves;
    }
    // Meanwhile the buttons may have been set up anew.
    SkillOf(1008).Combo_Skill = &SkillOf(1004);
    // No change was sent before this exit, so the cost is already visible, and leaving the chain
    // must not hide it.
    SkillOf(1008).ExitCombo();
    EXPECT_TRUE(cost.IsActive());
}

TEST_F(ControlsTest, SkillsThatAScriptExchangesInAChainLieOnTheirButtons) {
    m_Player.GetSkills()->ReleaseSkill(&SkillOf(1004));
    m_Fight.Run(1);
    // Sets up his skills anew from his own data a second after the cast. The button must then hold
    // 1004 again and not its follow-up.
    m_Player.InitSkill(m_Player.GetCharacterData()->Skills);
    m_Fight.Run(0.1);
    EXPECT_EQ(Press("Skill_B"), "cast1004+");
}

// Things, levels and scripts cast what they like, also while its follow-up waits.
TEST(Controls, ASkillThatIsCastAgainGivesItsButtonBack) {
    // Each list is cast in order. 1008 follows 1004, so the lists cover a first skill cast again,
    // a second one cast again, and a chain entered in its middle.
    for (const std::vector<int32_t>& casts :
         {std::vector{1004, 1004}, {1004, 1008, 1004}, {1004, 1008, 1008}, {1008, 1008}}) {
        HudFight fight;
        auto& second = *DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(1008);
        // Makes the chain three long, 1004, 1008 and 1013, so that 1008 has a follow-up that
        // waits, too. The table is one for all tests, so it is changed only through Temporarily.
        const Temporarily goesOn(second.Skill_Combo, 1), third(second.Skill_Combo_Next, 1013);
        const Temporarily time(second.Skill_Combo_Time, 2.0f);
        CharacterPlayer& player = fight.SpawnPlayer({}, 1, "1001|1003|1004|0|0|1009|0|1008|1013");
        const Object& buttons =
            *fight.Open("UIMainBattlePanel").FindChild("BottomRightAnchor/Skills/NormalPart");
        // Changes the player's next skill on each call and gives back the first button that glows,
        // or "none".
        const auto find = [&](int32_t skill) {  // it glows when its skill is the next one
            player.SetNextSkillId(skill);
            for (const Object* button : buttons.GetChildren())
                if (const Ptr<Object> glow = button->FindChild("Effect_UI_SkillWait");
                    glow && glow->IsActive())
                    return std::string(button->GetName());
            return std::string("none");
        };
        SkillController& skills = *player.GetSkills();
        for (const int32_t skill : casts) {
            skills.ReleaseSkill(skills.GetSkill(skill));
            // Shorter than the 2 seconds of the chain's time, so the next cast comes while the
            // follow-up still waits.
            fight.Run(0.7);
        }
        // Long after the chain's time has run out, so each button should hold its first skill
        // again. 1009 is looked up as well, to see that its button was left alone.
        fight.Run(8);
        const std::string order = std::to_string(casts[0]) + " ... " + std::to_string(casts.back());
        EXPECT_EQ(find(1004) + " " + find(1009), "Skill_B Skill_Finisher") << order;
        EXPECT_TRUE(skills.CheckSkillCastState(1004)) << order;
    }
}

TEST_F(ControlsTest, AButtonWithoutMarksShowsPointsAsANumber) {
    // Fist shows the skill in the first place of his data, and the panel notices the change while
    // the fight runs.
    m_Player.GetCharacterData()->Skills[0].nSkillID = 1003;
    m_Fight.Run(0.1);
    const Object& count = *ButtonOf("Fist").FindChild("PointPart/PointCount");
    EXPECT_TRUE(count.IsActive());
    // The label's text begins with the colour in brackets. The 2 after it is the number of points.
    EXPECT_EQ(HudFight::TextOf(count, "Label"), "[3CFF00]2");
}

TEST_F(ControlsTest, TheUsesOfWhatHeHasTakenUpLeaveTheFistWithIt) {
    m_Player.GetCharacterData()->Skills[0].nSkillID = 1103;  // as the hammer strikes
    const Object& uses = *ButtonOf("Fist").FindChild("PointPart");
    // The last argument is the number of uses, which the button shows as 3.
    GameEntry::Weapon->AddPickUpWeapon(1, *DataConfigSceneUnitInfoList::Singleton().GetInfoById(5), 3);
    m_Fight.Run(0.2);
    EXPECT_TRUE(uses.IsActive());
    EXPECT_EQ(HudFight::TextOf(uses, "PointCount/Label"), "3");
    // The skill's id stays 1103, so only the loss of the weapon can take the number away.
    GameEntry::Weapon->RemoveWeapon(1, false);
    m_Fight.Run(0.2);
    EXPECT_FALSE(uses.IsActive());
}

TEST_F(ControlsTest, LettersAndArrowsMakeHimRun) {
    Input& input = m_Fight.GetWorld().GetInput();
    m_Fight.Run(0.2);
    for (const auto& [key, way] : std::initializer_list<std::pair<Key, Vec3>>{
             {Key::D, {1, 0, 0}}, {Key::Left, {-1, 0, 0}}, {Key::Up, {0, 0, 1}}, {Key::S, {0, 0, -1}}}) {
        const Vec3 from = m_Player.GetPosition();
        input.Press(key);
        m_Fight.Run(0.3);
        // Measures the way he went along the expected direction, so running sideways or backwards
        // fails.
        EXPECT_GT(Dot(m_Player.GetPosition() - from, way), 0.5f);
        input.Release(key);
        // He must stand still again before the next key, or the old run would count for the new
        // direction.
        m_Fight.Run(0.1);
        EXPECT_TRUE(m_Player.IsInState(CHARACTER_STATE::CS_IDLE));
    }
}

TEST_F(ControlsTest, AnOpenChatLeavesKeysTheirFight) {
    World& world = m_Fight.GetWorld();
    world.LoadTemplate("UI/UIPrefab/UIChat/UIChatPanel.template")->Copy(world.GetRoot());
    m_Fight.Run(0.2);
    const float from = m_Player.GetPosition().x;
    world.GetInput().Press(Key::D);
    m_Fight.Run(0.3);
    world.GetInput().Release(Key::D);
    EXPECT_GT(m_Player.GetPosition().x, from + 0.5f);
    world.GetInput().Press(Key::I);
    m_Fight.Step();
    EXPECT_EQ(m_Told.Take(), "cast1004+");
}

TEST_F(ControlsTest, WhoHasKeysSeesWhatTheyAre) {
    const Object& cap = *m_Panel.GetAllBelow<KeyCap>().front()->GetObject().FindChild("Cap");
    Input& input = m_Fight.GetWorld().GetInput();
    input.Press(Key::Escape);  // a phone has it too
    m_Fight.Step();
    EXPECT_FALSE(cap.IsActive());
    // Escape leaves the caps hidden, while any other key, even one without a use, tells that there
    // is a keyboard.
    input.Press(Key::Home);  // which does nothing
    m_Fight.Step();
    EXPECT_TRUE(cap.IsActive());
}

TEST_F(ControlsTest, DevelopersWindowsTakeTheGreatSkillsKey) {
    DebuggerModule& windows = m_Fight.GetWorld().GetRoot().AddChild("Debugger").Add<DebuggerModule>();
    GameEntry::Debugger = &windows;
    // Gives him power enough, so that only the open window can be the reason why the skill isn't
    // cast.
    m_Player.GetProperty().SetCurMP(100);
    Input& input = m_Fight.GetWorld().GetInput();
    // Open comes first: a skill cast in the closed round could still run in the other and spoil
    // its check.
    for (const bool isOpen : {true, false}) {
        windows.SetOpen(isOpen);
        input.Press(Key::N);
        m_Fight.Run(0.1);
        EXPECT_EQ(m_Player.IsInState(CHARACTER_STATE::CS_SKILL), !isOpen);
        input.Release(Key::N);
        m_Fight.Step();
    }
}

TEST_F(ControlsTest, AKeyIsLetGoWhenThePanelIsHidden) {
    Input& input = m_Fight.GetWorld().GetInput();
    input.Press(Key::P);
    m_Fight.Step();
    EXPECT_EQ(m_Told.Take(), "aim1006");
    m_Panel.SetActive(false);
    EXPECT_EQ(m_Told.Take(), "hide") << "and casts nothing";
    // The key goes up while the panel is hidden. When the panel returns, it must not catch up on
    // that release with a cast.
    input.Release(Key::P);
    m_Fight.Step();
    m_Panel.SetActive(true);
    m_Fight.Step();
    EXPECT_EQ(m_Told.Take(), "");
}

TEST_F(ControlsTest, AKeyIsLetGoWhenAFingerPressesTheNextSkillOfItsChain) {
    m_Fight.GetWorld().GetInput().Press(Key::I);
    m_Fight.Step();
    EXPECT_EQ(m_Told.Take(), "cast1004+");
    BGEvent.SendEvent(EVENT_UI_COMBO_CHANGE_SKILL, &SkillOf(1004));
    // The button now holds 1008, while the key still holds 1004. The old skill gets its release
    // first, so that each press has one.
    EXPECT_EQ(Press("Skill_B"), "cast1004- cast1008+");
    EXPECT_EQ(Release("Skill_B"), "hide cast1008-");
}

TEST_F(ControlsTest, AVehicleHasItsOwnButtons) {
    // An enter event with "none" leaves the usual buttons, while "1" replaces them.
    BGEvent.SendEvent(EVENT_FIGHT_ENTERVEHICLE, "none");
    EXPECT_TRUE(ButtonOf("Fist").IsActive());
    BGEvent.SendEvent(EVENT_FIGHT_ENTERVEHICLE, "1");
    EXPECT_FALSE(ButtonOf("Fist").IsActive());
    BGEvent.SendEvent(EVENT_FIGHT_LEVELVEHICLE);
    EXPECT_TRUE(ButtonOf("Fist").IsActive());

    // No event is sent from here on. A panel that is refreshed has to find out from the player
    // whether he is driving.
    m_Player.GetAI().Get<GoIntoVehicleState>().m_SkillType = "1";
    for (const bool isDriving : {true, false}) {  // the panel may come, or be made anew, at any time
        m_Player.IsInVehicle = isDriving;
        m_Panel.FindChild("BottomRightAnchor/Skills")->Get<UISkillPanel>()->RefreshSkillPenel();
        EXPECT_EQ(ButtonOf("Fist").IsActive(), !isDriving);
    }
}

}  // namespace
}  // namespace game
