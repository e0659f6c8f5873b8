/*
 * Plays the visible effects of a fight in a real but pictureless world and checks where they
 * appear, what they follow and when they go. Each test asks EffectManager for an effect, or causes
 * one through a skill, buff, event or place, then lets game time run, since an effect may come
 * some steps after its request. It then looks through the world for components of the effect's
 * type. The fixture gives every test a fresh fight with one monster at x = 2.
 */
#include "Fight.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "effect/CombatEffects.h"
#include "effect/CommonEffect.h"
#include "effect/DropRewardEffect.h"
#include "effect/EffectManager.h"
#include "effect/GroundMarks.h"
#include "effect/LineEffect.h"
#include "engine/Layers.h"
#include "engine/picture/Line.h"
#include "hud/controls/SkillInfo.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {
namespace {

// The Show methods that take a key want this full prefab path. Stage rows and ShowDropRewardEffect
// take the shorter "CommonEffect/..." form.
std::string KeyOf(const std::string& effect) {
    return AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/" + effect);
}

struct FightEffects : testing::Test {
    template <class T>
    std::vector<T*> All() {
        return m_Fight.GetWorld().All<T>();
    }
    template <class T>
    Object& Only() {
        // A wrong count only marks the test as failed and goes on with the first one found; with
        // none at all, at() throws and ends the test.
        const std::vector<T*> all = All<T>();
        EXPECT_EQ(all.size(), 1u) << T::s_Class.m_Name;
        return all.at(0)->GetObject();
    }
    void ShowHit(Character& victim, const SkillStageRow& stage, CharacterDirection direction) {
        const Shared<BeHitEffectData> data = new BeHitEffectData;
        // The data holds the address of the caller's row, so the row has to outlive the use of
        // this request.
        data->SkillStageInfo = &stage;
        data->Owner = &victim;
        data->Duration = 1.5f;
        data->HitPoint = static_cast<int32_t>(HitPoint::Point_Center);
        data->BeHitDirection = direction;
        m_Effects.ShowBeHitEffect(KeyOf("Effect_Common_Hit"), data);
    }

    // The order matters: Fight brings up the modules, so GameEntry::Effect can be read and the
    // monster spawned only after it.
    Fight m_Fight;
    EffectManager& m_Effects = *GameEntry::Effect;
    Character& m_Imp = m_Fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
};

TEST_F(FightEffects, BlowsShowUntilTheyAreSeen) {
    SkillStageRow stage;
    stage.HIT_EFFECT_FOLLOW = 2;
    ShowHit(m_Imp, stage, CharacterDirection::Right);
    // The count covers requests still under way. It rises at once and falls back when the spark
    // appears, within the 0.05 s that follow.
    EXPECT_EQ(m_Effects.m_beHitEffectCount, 1);
    m_Fight.Run(0.05);
    EXPECT_EQ(m_Effects.m_beHitEffectCount, 0);
    Object& spark = Only<BeHitEffect>();
    EXPECT_NEAR(spark.GetLocalEuler().y, 180, 0.05f);
    EXPECT_NEAR(Distance(spark.GetPosition(), m_Imp.GetHitPoint(HitPoint::Point_Center)->GetPosition()), 0,
                0.1f);

    // Whatever becomes of a request, it no longer counts.
    ShowHit(m_Imp, stage, CharacterDirection::Left);
    // Hiding withdraws the request before its spark has come, and also removes the spark already
    // on show, as the empty list at the end proves.
    m_Effects.HideBeHitEffect(m_Imp);
    EXPECT_EQ(m_Effects.m_beHitEffectCount, 0);
    m_Imp.GetCharacterData()->CanShowEffect = false;
    ShowHit(m_Imp, stage, CharacterDirection::Left);
    EXPECT_EQ(m_Effects.m_beHitEffectCount, 0);
    m_Imp.GetCharacterData()->CanShowEffect = true;
    m_Fight.Run(0.05);
    EXPECT_TRUE(All<BeHitEffect>().empty());
}

TEST_F(FightEffects, StagesPutTheirEffectsWhereTheirRowsSay) {
    SkillStageRow stage;
    stage.EFFECT_SPAWN_OFFSET = "1|0|2";
    // One height for each job, counted from 1: job 2 takes the second, 1, which lifts the offset
    // (1, 0, 2) to (1, 1, 2).
    stage.PROFRESSION_EFFECT = "0.5|1|1.5";
    m_Imp.GetProperty().JobId = 2;
    m_Imp.SetCharacterDirection(CharacterDirection::Left);  // its own right is the camera's far side
    m_Imp.ForceSetToDir(CharacterDirection::Left);
    const auto show = [&](int32_t placing) {
        // 0 leaves the effect where it was born, 1 carries it along at its offset, and 2 keeps it
        // on the fighter's own position without the offset.
        stage.EFFECT_CONNECT_HOST = placing;
        const Shared<SkillEffectData> data = new SkillEffectData;
        data->SkillStageInfo = &stage;
        data->Owner = &m_Imp;
        data->Duration = 0.5f;
        data->EffectPoint = 99;  // no such point: the fighter himself
        const int32_t id = EntityExtension::GenerateSerialId();
        m_Effects.ShowSkillStageEffect(id, KeyOf("Effect_Common_Slash"), data);
        // Find needs the entity to be there already. The three calls together take about 0.15 s,
        // so all the effects are still alive when they are compared.
        m_Fight.Run(0.04);
        return Ref<Object>(&GameEntry::Entity->Find(id)->GetObject());
    };
    const Vec3 start = m_Imp.GetPosition();
    const Ref<Object> placed = show(0), attached = show(1), following = show(2);
    EXPECT_NEAR(Distance(placed->GetPosition(), m_Imp.GetObject().ToWorld({1, 1, 2})), 0, 0.05f);
    EXPECT_LT(placed->GetForward().x, -0.9f);
    m_Imp.GetObject().SetPosition(start + Vec3{1, 0, 0});
    m_Fight.Step();
    // He looks left, so the 2 ahead of him points to negative x. He has moved by 1 since, but this
    // effect has stayed behind.
    EXPECT_NEAR(placed->GetPosition().x, start.x - 2, 0.01f);
    EXPECT_NEAR(Distance(attached->GetPosition(), m_Imp.GetObject().ToWorld({1, 1, 2})), 0, 0.05f);
    EXPECT_NEAR(Distance(following->GetPosition(), m_Imp.GetPosition()), 0, 0.05f);
    m_Fight.Run(0.6);
    EXPECT_TRUE(All<SkillEffect>().empty());
}

TEST_F(FightEffects, ABarAtTheEndOfAListMeansNothing) {
    Skill& bite = *m_Imp.GetSkills()->GetSkill(2001);
    auto& stage = const_cast<SkillStageRow&>(*bite.GetSkillStageData(1));
    // The bar leaves an empty second entry, which must not become an effect. The row belongs to
    // tables that are loaded once for the whole run, so the old texts are put back or later tests
    // would read these.
    const LastingText own =
        std::exchange(stage.EFFECT_ID, LastingText("CommonEffect/Effect_Common_Slash&0&0.3|"));
    const LastingText point = std::exchange(stage.EFFECT_POINT, LastingText("1"));
    m_Imp.PlaySkillEffect(bite, 1);
    stage.EFFECT_ID = own;
    stage.EFFECT_POINT = point;
    m_Fight.Run(0.04);
    EXPECT_EQ(All<SkillEffect>().size(), 1u);
}

// His clip has marks of its own, where he leaps and lands.
TEST_F(FightEffects, WhoBitesWarnsOnce) {
    m_Imp.GetSkills()->ReleaseSkill(m_Imp.GetSkills()->GetSkill(2001));
    std::set<int32_t> warnings;
    // The condition is never true, so this runs the whole second and looks before each step. The
    // set keeps each id once, however many steps its effect lasts.
    m_Fight.RunUntil(
        [&] {
            for (SkillEffect* effect : All<SkillEffect>()) warnings.insert(effect->GetId());
            return false;
        },
        1);
    EXPECT_EQ(warnings.size(), 1u);
}

TEST_F(FightEffects, ABuffOfOneMomentIsSeenForALittleLonger) {
    constexpr int32_t kSpikes = 2013;  // 0.3 s
    m_Imp.GetBuffs().AddBuff(kSpikes, nullptr, m_Imp.GetCharacterData());
    // The two looks, at 0.2 s and 0.4 s, lie on either side of the buff's 0.3 s.
    m_Fight.Run(0.2);
    EXPECT_EQ(All<BuffEffect>().size(), 1u);
    m_Fight.Run(0.2);
    EXPECT_TRUE(All<BuffEffect>().empty());
}

TEST_F(FightEffects, LinesJoinTwoFightersUntilOneGoes) {
    Character& other = m_Fight.Spawn(2001, CampType::Enemy, {4, 0, 0});
    const auto show = [&] { m_Effects.ShowLineEffect(KeyOf("Effect_Common_Beam"), m_Imp, other, 1, 1); };
    show();
    // The second request for the same pair adds no second beam, so with the lightning there are
    // two lines and not three.
    show();
    m_Effects.ShowLightingEffect(KeyOf("Effect_Common_Lightning"), &m_Imp, &other, 1, 1);
    m_Fight.Run(0.05);
    EXPECT_EQ(All<LineEffect>().size(), 2u);
    m_Fight.Run(0.6);  // the flash is over, and the beam is still known
    EXPECT_TRUE(m_Imp.GetEffects().HaveLineEffect(other.GetId()));
    const Line& line = *Only<LineEffect>().GetBelow<Line>();
    EXPECT_NEAR(Distance(line.GetPosition(1), other.GetHitPoint(1)->GetPosition()), 0, 0.1f);
    // Only one end is taken away, and the line must not stay behind with the other.
    EntityExtension::TryHideEntity(other.GetId());
    m_Fight.Run(0.05);
    EXPECT_TRUE(All<LineEffect>().empty());
}

TEST_F(FightEffects, TheRingOfATargetGoesWithWhoAimsAtIt) {
    m_Fight.SpawnPlayer({}).SetMyCurrentTarget(&m_Imp);
    m_Fight.Run(0.1);
    // Other effects of this type may be about, so only the difference counts: exactly one goes
    // with the player, whom SpawnPlayer gives the id 1.
    const size_t before = All<CommonFollowEffect>().size();
    GameEntry::Character->HideCharacter(1);
    m_Fight.Run(0.1);
    EXPECT_EQ(All<CommonFollowEffect>().size(), before - 1);
}

TEST_F(FightEffects, NoLineLeadsFromWhoIsHidden) {
    // The label has to match the text sent below, which is how the event picks its fighter.
    m_Imp.GetCharacterData()->Label = 77;
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_TARGET_EFFECT_LINE, true);
    BGEvent.SendEvent(EVENT_FIGHT_SHOW_EFFECT_LINE, "77");
    m_Imp.SetMyCurrentTarget(&m_Fight.Spawn(2001, CampType::Player, {4, 0, 0}));
    // Shown, hidden, shown: the line must also come back, not just go.
    for (const bool isHidden : {false, true, false}) {
        m_Imp.HideSelf(isHidden);
        m_Fight.Run(0.1);
        EXPECT_EQ(All<LineEffect>().empty(), isHidden);
    }
}

TEST_F(FightEffects, WarningsShowWhatWillBeHit) {
    SkillStageRow stage;
    stage.AREA_WARNING = 4;
    // This kind draws no warning, and the id 0 says that nothing was shown.
    EXPECT_EQ(m_Effects.ShowSkillWarningEffect(stage, m_Imp, 1), 0);
    stage.AREA_WARNING = 1;
    stage.AREA_WARNING_FORM = "8&2";
    stage.AREA_WARNING_POSITION = 3;
    m_Imp.SetCharacterDirection(CharacterDirection::Left);
    m_Effects.ShowSkillWarningEffect(stage, m_Imp, 1);
    m_Fight.Run(0.05);
    const Object& mark = Only<SkillWarningEffect>();
    // The form gives length before width: "8&2" becomes 8 along z and 2 along x. The position 3 is
    // measured ahead of him, so to the left it lowers x.
    EXPECT_EQ(mark.GetScale(), (Vec3{2, 1, 8}));
    EXPECT_NEAR(mark.GetPosition().x, m_Imp.GetPosition().x - 3, 0.01f);
    m_Fight.Run(1.1);
    EXPECT_TRUE(All<SkillWarningEffect>().empty());
}

TEST_F(FightEffects, PlacesGiveWhoStandsInThemAnEffect) {
    Object& mist = m_Fight.GetWorld()
                       .ReadTemplate(
                           "position: [8, 0, 0]\n"
                           "components: [BoxCollider: {Size: [2, 4, 8]}, SceneUnitCreateEffect: "
                           "{Height: 0.5, EffectPath: " +
                               KeyOf("Effect_Comon_PlayerRing01") + "}]",
                           "mist")
                       ->Copy(m_Fight.GetWorld().GetRoot());
    // The box is 2 wide around x = 8 and reaches from 7 to 9, so 8 is inside and 2 is outside.
    const auto go = [&](float x) {
        m_Imp.GetObject().SetPosition({x, 0, 0});
        m_Fight.Run(0.1);
    };
    m_Imp.SetMeshState(false);
    go(8);
    EXPECT_TRUE(All<SpeicalFollowEffect>().empty());
    // He leaves before his mesh returns, so that the effect comes from a new entry.
    go(2);
    m_Imp.SetMeshState(true);
    go(8);
    Object& effect = Only<SpeicalFollowEffect>();
    EXPECT_NEAR(effect.GetPosition().x, 8, 0.1f);
    EXPECT_FLOAT_EQ(effect.GetLocalPosition().y, 0.5f);
    go(2);
    // Leaving only switches the effect off. The next entry wakes the same object, which is why the
    // count stays at 1.
    EXPECT_FALSE(effect.IsActive());
    go(8);
    EXPECT_TRUE(effect.IsActive());
    EXPECT_EQ(All<SpeicalFollowEffect>().size(), 1u);
    mist.Destroy();
}

TEST_F(FightEffects, AimsFollowTheThumb) {
    CharacterPlayer& player = m_Fight.SpawnPlayer({0, 0, 0});
    Skill& skill = *player.GetSkills()->GetSkill(1003);
    ConfigModel::SkillInfoInfo row = *skill.m_SkillConfigInfo;
    row.INDICATE_VALUE = "1.5";
    row.INDICATE_DIS = 6;
    // The skill now points to the local copy, so its own row must be back before this test
    // returns; the fight outlives the copy.
    const Ptr own = std::exchange(skill.m_SkillConfigInfo, &row);
    const int32_t id = m_Effects.ShowIndicatorEffect(KeyOf("Effect_Skill_Indicate_Finger03"), player,
                                                     IndicatorEffectData::Point, &skill);
    m_Fight.Run(0.1);
    EXPECT_EQ(All<IndicatorEffect>().size(), 2u);  // with the circle of its reach
    // A full push to the right puts the mark at the whole reach, 6. No step runs before the
    // checks: the event moves the mark and the cast position at once.
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_MOVE, {{1, 0}, 1});
    Object& mark = GameEntry::Entity->Find(id)->GetObject();
    EXPECT_NEAR(mark.GetPosition().x, player.GetPosition().x + 6, 0.01f);
    EXPECT_NEAR(skill.GetLastCastPosition().x, mark.GetPosition().x, 0.01f);
    BGEvent.SendValue(EVENT_FIGHT_SKILL_INDICATOR_MOVE.m_Id, {});  // as a script may
    m_Effects.HideEffect(id);
    // Hiding the mark by its id takes the circle along, without waiting for a step.
    EXPECT_TRUE(All<IndicatorEffect>().empty());
    skill.m_SkillConfigInfo = own;
}

// Nobody is near, and no thumb aims: he only holds the button, and runs.
TEST_F(FightEffects, AKegComesDownOnItsMark) {
    CharacterPlayer& dou = m_Fight.SpawnPlayer({-4, 0, 0}, 2, "5003");
    Skill& skill = *dou.GetSkills()->GetSkill(5003);
    const int32_t id = m_Effects.ShowIndicatorEffect(KeyOf("Effect_Skill_Indicate_Finger03"), dou,
                                                     IndicatorEffectData::Point, &skill);
    m_Fight.Run(0.1);
    const Object& mark = GameEntry::Entity->Find(id)->GetObject();
    dou.GetObject().SetPosition({-1, 0, 0});
    m_Fight.Step();
    // With no aim given, the mark keeps 3.5 ahead of him: -1 + 3.5 = 2.5.
    EXPECT_NEAR(mark.GetPosition().x, 2.5f, 0.1f);
    EXPECT_TRUE(skill.m_IsIndicator);
    EXPECT_NEAR(skill.GetLastCastPosition().x, mark.GetPosition().x, 0.01f);
    m_Fight.GetWorld()
        .ReadTemplate("layer: Wall\nposition: [1, 2, 0]\ncomponents: [BoxCollider: {Size: [0.6, 8, 20]}]",
                      "wall")
        ->Copy(m_Fight.GetWorld().GetRoot());
    m_Fight.Run(0.1);
    // The wall is 0.6 thick around x = 1, so its near face is at 0.7, and the mark stops 0.5 short
    // of it.
    EXPECT_NEAR(mark.GetPosition().x, 0.2f, 0.01f) << "before the wall";
}

TEST_F(FightEffects, LootHopsLiesAndFliesToItsOwner) {
    struct Listener : Live {
        void OnFlyOver(int32_t) { ++m_Count; }
        int m_Count = 0;
    } listener;
    BGEvent.RegistEvent(EVENT_GOLD_EFFECT_FLY_OVER, On(&Listener::OnFlyOver, &listener));
    for (const char* landing : {"", "Idle"}) {  // the second one loops
        listener.m_Count = 0;
        m_Effects.ShowDropRewardEffect("CommonEffect/Effect_Common_Loot",
                                       new DropRewardEffectData({0, 1, 0}, m_Imp, "DropHud", "Gold",
                                                                "[ffcc00]", landing, "Effect_Drop_Fly", 3));
        // After 2 s the loot has come down from height 1 and lies still unclaimed, so the event
        // has not been sent yet.
        m_Fight.Run(2);
        Object& loot = Only<DropRewardEffect>();
        EXPECT_LT(std::abs(loot.GetPosition().y), 0.1f);
        EXPECT_EQ(listener.m_Count, 0);
        // The loot must be gone before the next round, where Only expects a single one. By then
        // its arrival has been told exactly once.
        EXPECT_TRUE(m_Fight.RunUntil([&] { return All<DropRewardEffect>().empty(); }, 4));
        EXPECT_EQ(listener.m_Count, 1);
    }
}

}  // namespace
}  // namespace game
