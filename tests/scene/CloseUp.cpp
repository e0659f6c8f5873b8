/*
 * Checks the camera's close-ups, which slow the game or show a great skill alone, against a whole
 * fight with a hero and now and then a foe. A close-up is begun directly, by a clip's event or by
 * releasing a skill, the fight is run past its stages, and the clock's speed, the hero's
 * protection, the stopped fighters, the visible layers and the mask events are read back. The
 * camera is reached through GameEntry::Camera, which has to be set anew for each world. A close-up
 * for a skill takes hold only if the hero has a current skill.
 */
#include "base/Temporarily.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "config/tables/SkillTables.h"
#include "effect/CommonEffect.h"
#include "effect/EffectManager.h"
#include "engine/Layers.h"
#include "engine/picture/Renderer.h"
#include "fight/Fight.h"
#include "framework/EntityModule.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

struct CloseUpTest : testing::Test {
    CloseUpTest() {
        Object& rig = *m_Fight.GetWorld().Spawn("Scenes/BattleCamera.template");
        GameEntry::Camera = &rig.Add<CameraComponent>();
        m_Node = GameEntry::Camera->GetCameraNode();
        m_Hero = &m_Fight.SpawnPlayer({});
        BGEvent.RegistEvent(EVENT_CHANGE_BATTLE_MASK_STATE, On(&Heard::OnMask, &m_Heard));
    }
    // Some tests end while the game is still slowed or paused, so the speed is set back before the
    // fight goes.
    ~CloseUpTest() override { m_Fight.GetWorld().SetSpeed(1); }

    float GetSpeed() { return m_Fight.GetWorld().GetClock().m_Speed; }
    bool IsProtected() const { return m_Hero->GetProperty().IsInvincible_CameraEffect; }

    struct Heard : Live {
        // The mask events are kept as a text, so a test can check their order and number at once:
        // "on on off " is two beginnings and one end.
        void OnMask(bool on) { m_Log += on ? "on " : "off "; }
        std::string m_Log;
    } m_Heard;
    // Declared after m_Heard and so destroyed before it: an event sent while the fight is taken
    // down still finds its listener.
    Fight m_Fight;
    Ref<Object> m_Node;
    Ref<Character> m_Hero;
};

TEST_F(CloseUpTest, SlowMotionProtectsThePlayerUntilItsEnd) {
    GameEntry::Camera->CameraClose_Up(0.5f, 0.25f);
    EXPECT_EQ(GetSpeed(), 0.25f);
    EXPECT_TRUE(GameEntry::Camera->IsInCloseUP());
    EXPECT_TRUE(IsProtected());
    // 0.45 lies just short of the 0.5 asked for, and the next 0.1 goes beyond it.
    m_Fight.Run(0.45);
    EXPECT_EQ(GetSpeed(), 0.25f) << "its time is the game's";
    m_Fight.Run(0.1);
    EXPECT_EQ(GetSpeed(), 1);
    EXPECT_FALSE(GameEntry::Camera->IsInCloseUP());
    EXPECT_FALSE(IsProtected());
    // The duration is counted in game time, which would stand still at speed 0, so such a call
    // must leave the speed alone.
    GameEntry::Camera->CameraClose_Up(0.5f, 0.0f);
    EXPECT_EQ(GetSpeed(), 1) << "or it would never end";
}

TEST_F(CloseUpTest, ANumberInAClipSetsTheSpeedOfTheGame) {
    Object& eye = m_Fight.GetWorld()
                      .ReadTemplate(
                          "components: [Animation: {Clips: Scenes/BattleCamera.motion}, "
                          "CameraAnimEventCallback]",
                          "eye")
                      ->Copy(m_Fight.GetWorld().GetRoot());
    const Ptr<Animation> player = eye.Get<Animation>();
    // The clip passes 0.1 s during the run below, and the callback component on the same object
    // turns the event's number into the speed of the game.
    player->GetClip("Near")->AddEvent({.m_Time = 0.1f, .m_Text = "", .m_Number = 0.5f});
    player->Play("Near");
    m_Fight.Run(0.2);
    EXPECT_EQ(GetSpeed(), 0.5f);
}

TEST_F(CloseUpTest, AGreatSkillIsShownAlone) {
    CameraComponent& camera = *GameEntry::Camera;
    camera.Position = {0, 3, -12};
    camera.Rotation = {6, 0, 0};
    camera.ResetCameraSetting();
    // The first three numbers are the camera node's local position and the last one is YRotation,
    // as the checks below show.
    const auto begin = [&] { camera.CameraClose_Up(0.5f, "0&1.5&-4&10&0&0&30", "", "", ""); };
    SkillController& skills = *m_Hero->GetSkills();
    begin();
    EXPECT_EQ(m_Heard.m_Log, "") << "without a skill";
    skills.SetCurrentSkill(skills.GetSkill(1009));  // without its own stages
    begin();
    EXPECT_EQ(m_Heard.m_Log, "on ");
    EXPECT_TRUE(GameEntry::SceneData->IsStopAI_InCamera && IsProtected());
    EXPECT_EQ(m_Node->GetLocalPosition(), (Vec3{0, 1.5f, -4}));
    EXPECT_EQ(camera.YRotation, 30);
    m_Hero->GetObject().SetPosition({3, 1, 2});  // far from where the rig may go
    camera.SetLookTarget(&m_Hero->GetObject());
    // The offset counts from the hero and not from the rig. With him at {3, 1, 2} the eye belongs
    // near {3, 2.5, -2}, although the rig itself may not go there.
    m_Fight.Run(0.05);
    const Vec3 eye = camera.GetMainCamera()->GetObject().GetPosition();
    EXPECT_LT(Distance(eye, m_Hero->GetPosition() + Vec3{0, 1.5f, -4}), 0.01f);
    // The end comes in stages: by 0.55 s the mask is off, by 0.7 s the fighters and the hero's
    // protection are released and the turn is undone, and the node then needs up to another second
    // to glide back to its place.
    m_Fight.Run(0.5);
    EXPECT_EQ(m_Heard.m_Log, "on off ");
    m_Fight.Run(0.15);
    EXPECT_FALSE(GameEntry::SceneData->IsStopAI_InCamera || IsProtected() || camera.IsInCloseUP());
    EXPECT_EQ(camera.YRotation, 0);
    m_Fight.Run(1);
    EXPECT_NEAR(m_Node->GetLocalEuler().x, 6, 0.5f) << "it has glided back";
    EXPECT_EQ(m_Node->GetLocalPosition(), camera.Position);
}

TEST_F(CloseUpTest, WhatAScriptDoesToTheCameraComesAfterwards) {
    CameraComponent& camera = *GameEntry::Camera;
    SkillController& skills = *m_Hero->GetSkills();
    skills.SetCurrentSkill(skills.GetSkill(1009));
    camera.CameraClose_Up(0.5f, "0&1.5&-4", "", "", "");
    // The script's move to {0, 3, -12} is held back while the close-up runs. At 0.4 s the node is
    // still at the close-up's place, at 0.7 s it has reached the script's.
    GameEntry::SceneData->ExecuteScript("14$0.3$0;3;-12|6;0;0|0$$$$");
    m_Fight.Run(0.4);
    EXPECT_EQ(m_Node->GetLocalPosition(), (Vec3{0, 1.5f, -4}));
    m_Fight.Run(0.3);
    EXPECT_EQ(m_Node->GetLocalPosition(), (Vec3{0, 3, -12}));

    // A pause that begins in the same frame as a blow's slow motion holds.
    m_Fight.GetWorld().SetSpeed(0);
    camera.CameraClose_Up(0.5f, 0.25f);
    EXPECT_EQ(GetSpeed(), 0);
}

TEST_F(CloseUpTest, OneTakesOverAnothersRoomAndNoneOutlivesItsLevel) {
    CameraComponent& camera = *GameEntry::Camera;
    SkillController& skills = *m_Hero->GetSkills();
    skills.SetCurrentSkill(skills.GetSkill(1009));
    camera.SetLookTarget(&m_Hero->GetObject());
    const uint32_t layers = camera.GetMainCamera()->GetLayers();
    const auto countRooms = [&] { return m_Fight.GetWorld().GetRoot().GetAllBelow<CommonEffect>().size(); };
    // The second round begins while the first is still running. Its log starts at "on ", so the
    // takeover itself sends no "off ", and afterwards there is one room and not two.
    for (const char* before : {"", "on "}) {
        camera.CameraClose_Up(1, "0&1.5&-4", "Effect_CloseUp_Room", "", "");
        EXPECT_EQ(m_Heard.m_Log, before) << "the others are seen until the room is there";
        m_Fight.Run(0.3);
        EXPECT_EQ(countRooms(), 1u);
    }
    EXPECT_NE(camera.GetMainCamera()->GetLayers(), layers) << "the street is gone";
    camera.ResetData();
    // The room is counted after one more step, the mask and the layers are back by then as well.
    m_Fight.Step();
    EXPECT_EQ(countRooms(), 0u);
    EXPECT_EQ(camera.GetMainCamera()->GetLayers(), layers);
    EXPECT_FALSE(GameEntry::SceneData->IsStopAI_InCamera || IsProtected() || camera.IsInCloseUP());
    EXPECT_EQ(m_Heard.m_Log, "on on off ");
}

TEST_F(CloseUpTest, ItsDarkRoomShowsOnlyWhatIsThePlayersOwn) {
    CameraComponent& camera = *GameEntry::Camera;
    SkillController& skills = *m_Hero->GetSkills();
    skills.SetCurrentSkill(skills.GetSkill(1009));
    camera.SetLookTarget(&m_Hero->GetObject());
    Character& foe = m_Fight.Spawn(2001, CampType::Enemy, {1, 0, 0});
    // The owner decides what the dark room leaves visible. The hero, the foe and nobody each get
    // the same effect, so nothing but the owner tells them apart.
    const auto show = [](Entity* owner) {
        return GameEntry::Effect->ShowCommonEffect(
            AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Common_Die"), 5, {}, {}, {1, 1, 1},
            false, false, owner);
    };
    show(m_Hero.Get());
    const int32_t foes = show(&foe), nobodys = show(nullptr);
    camera.CameraClose_Up(1, "0&1.5&-4", "Effect_CloseUp_Room", "", "");
    m_Fight.Run(0.3);
    // An effect is seen if the layer of its object is among the layers that the camera draws, so
    // either side may have been changed to hide it.
    const auto isSeen = [&](int32_t effect) {
        const int layer = GameEntry::Entity->Find(effect)->GetObject().GetLayer();
        return (camera.GetMainCamera()->GetLayers() & layers::Mask(layer)) != 0;
    };
    EXPECT_FALSE(isSeen(foes));
    EXPECT_FALSE(isSeen(nobodys));
    // Goes through whatever effects there are, because the room is one of them and its id is not
    // known here. Just the two strangers are let off.
    for (const CommonEffect* effect : m_Fight.GetWorld().GetRoot().GetAllBelow<CommonEffect>())
        EXPECT_TRUE(isSeen(effect->GetId()) || effect->GetId() == foes || effect->GetId() == nobodys)
            << "his own, and the room";
    camera.ResetData();
    EXPECT_TRUE(isSeen(foes));
}

TEST_F(CloseUpTest, SceneryBeforeAFoeFades) {
    CameraComponent& camera = *GameEntry::Camera;
    camera.SetLookTarget(&m_Hero->GetObject());
    const Vec3 foe = m_Fight.Spawn(2001, CampType::Enemy, {4, 0, 0}).GetPosition();
    Object& tree = m_Fight.GetWorld()
                       .ReadTemplate(
                           "components: [Plane: {Materials: [Scenes/Fading.mat]}, BoxCollider, "
                           "SceneAlphaSetting]",
                           "tree")
                       ->Copy(m_Fight.GetWorld().GetRoot());
    const auto fadesAt = [&](Vec3 place) {
        // The tree is put four tenths of the way from the place to the eye, which is on the line
        // of sight whatever the camera's angle. The second run then gives it time to fade or to
        // come back.
        tree.SetPosition(Lerp(place, camera.GetMainCamera()->GetObject().GetPosition(), 0.4f));
        m_Fight.Run(1);
        return tree.Get<Renderer>()->GetMaterial(0)->GetNumber("_AlphaScale") < 0.5f;
    };
    EXPECT_TRUE(fadesAt(foe + Vec3{0, 0.8f, 0}));
    // Nobody stands on this side, so a tree that hides the place hides no foe and keeps its
    // colour.
    EXPECT_FALSE(fadesAt({-4, 0.8f, 0}));
}

TEST_F(CloseUpTest, AVictoryIsNone) {  // though cheered with the clip of a great skill
    SkillController& skills = *m_Hero->GetSkills();
    m_Hero->GetProperty().SetCurMP(100);
    ASSERT_TRUE(skills.ReleaseSkill(skills.GetSkill(1009)));
    m_Fight.Run(0.25);
    EXPECT_TRUE(GameEntry::Camera->IsInCloseUP());
    // Long enough for the skill's own close-up to end, so that one seen after the victory could
    // come from nowhere else.
    m_Fight.Run(3);
    m_Hero->GetAI().SendStateMessage(CHARACTER_STATE::CS_WIN);
    EXPECT_EQ(m_Hero->GetCurrentPlayingAnimationClip(), "win");
    m_Fight.Run(0.25);
    EXPECT_FALSE(GameEntry::Camera->IsInCloseUP());
}

// Who has spent all his energy sees it strike.
TEST(CloseUps, AreOverWhenTheBlowFalls) {
    // Each pass has a world and a camera of its own. The foe stands 1.2 away, within reach of both
    // finishers, and its first loss of health marks the blow.
    for (const auto& [profession, finisher] : {std::pair{1, 1009}, {2, 5007}}) {
        Fight fight;
        GameEntry::Camera = &fight.GetWorld().Spawn("Scenes/BattleCamera.template")->Add<CameraComponent>();
        CharacterPlayer& hero = fight.SpawnPlayer({}, profession, std::to_string(finisher));
        const CharacterProperty& foe = fight.Spawn(2101, CampType::Enemy, {1.2f, 0, 0}).GetProperty();
        fight.Run(0.3);
        hero.GetSkills()->ReleaseSkill(hero.GetSkills()->GetSkill(finisher));
        EXPECT_TRUE(fight.RunUntil([] { return GameEntry::Camera->IsInCloseUP(); }, 1)) << finisher;
        EXPECT_TRUE(fight.RunUntil([&] { return foe.GetHPRatio() < 1; }, 3)) << finisher;
        EXPECT_FALSE(GameEntry::Camera->IsInCloseUP()) << finisher;
        // The blow may fall while the game is slowed, so the speed is set back for the next pass.
        fight.GetWorld().SetSpeed(1);
    }
}

TEST(CloseUps, MayBeSlowMotionAlone) {
    Fight fight;
    GameEntry::Camera = &fight.GetWorld().Spawn("Scenes/BattleCamera.template")->Add<CameraComponent>();
    // The skill table is a singleton that other tests use as well, so the changed duration is held
    // by an object that ends with this test.
    const Temporarily none(
        DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(1009, 1)->CAMERA_DURATION,
        LastingText());
    CharacterPlayer& hero = fight.SpawnPlayer({}, 1, "1009");
    fight.Run(0.3);
    hero.GetSkills()->ReleaseSkill(hero.GetSkills()->GetSkill(1009));
    EXPECT_TRUE(fight.RunUntil([&] { return fight.GetWorld().GetClock().m_Speed < 1; }, 1));
    fight.GetWorld().SetSpeed(1);
}

}  // namespace
}  // namespace game
