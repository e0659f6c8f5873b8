#include "action/AnimationEventCallBack.h"
#include "character/look/Companions.h"
#include "common/GameEvent.h"
#include "config/tables/CharacterTables.h"
#include "engine/motion/Animation.h"
#include "fight/Fight.h"

namespace game {
namespace {

using CS = CHARACTER_STATE;

TEST(Characters, StandOnTheGroundAndWalkTheWayTheyAreSent) {
    TakeLog();
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({-2, 0, 0});
    Character& imp = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    fight.Run(0.5);
    EXPECT_EQ(GameEntry::Character->GetMainPlayer(), &player);
    EXPECT_EQ(GameEntry::Character->GetCharactersByLabel(-2).size(), 1u);
    for (const Character* each : {static_cast<Character*>(&player), &imp}) {
        EXPECT_NEAR(each->GetPosition().y, 0, 0.05f);
        EXPECT_TRUE(each->IsInState(CS::CS_IDLE));
    }
    imp.GetAI().SendStateMessage(CS::CS_MOVE, {MoveType::MT_MoveToDir, Vec3{-1, 0, 0}, 1.0f});
    fight.Run(1);
    EXPECT_TRUE(imp.IsInState(CS::CS_MOVE));
    EXPECT_NEAR(imp.GetPosition().x, 1.5f, 0.1f) << "an imp walks 1.5 metres a second";
    EXPECT_LT(imp.GetModel()->GetScale().x, 0) << "who looks left is mirrored";
    EXPECT_EQ(TakeLog(), "");
}

TEST(Characters, JumpAndLand) {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    fight.Run(0.2);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    EXPECT_TRUE(fight.RunUntil([&] { return player.GetPosition().y > 1.5f; }, 1));
    EXPECT_TRUE(fight.RunUntil([&] { return player.IsInState(CS::CS_IDLE); }, 2));
    EXPECT_NEAR(player.GetPosition().y, 0, 0.05f);
}

TEST(Characters, GoWhenTheyDie) {
    Fight fight;
    Character& imp = fight.Spawn(2001, CampType::Enemy, {3, 0, 0});
    const Ref<Character> kept = &imp;
    imp.GetAI().SendStateMessage(CS::CS_DIE);
    EXPECT_TRUE(imp.IsInState(CS::CS_DIE));
    imp.GetAI().SendStateMessage(CS::CS_IDLE);
    EXPECT_TRUE(imp.IsInState(CS::CS_DIE));
    EXPECT_TRUE(fight.RunUntil([&] { return !kept; }));
}

TEST(Characters, MendNoArmourWhenTheyAreDead) {
    Fight fight;
    Character& brute = fight.Spawn(2101, CampType::Enemy, {3, 0, 0});
    CharacterProperty& armour = brute.GetProperty();
    brute.BeHitSetArmor(1e6f);
    ASSERT_TRUE(armour.IsArmorBreaking);
    fight.Run(armour.ArmorRestNeedTime - 0.5);
    brute.GetAI().SendStateMessage(CS::CS_DIE);
    fight.Run(1);
    EXPECT_TRUE(armour.IsArmorBreaking);
}

TEST(Characters, StandApartAsFarAsTheyAreLarge) {
    const auto getGap = [](bool isGiant) {
        Fight fight;
        const Character& player = fight.SpawnPlayer({});
        Character& imp = fight.Spawn(2001, CampType::Enemy, {0.2f, 0, 0});
        const Ptr<CharacterData> data = imp.GetCharacterData();
        if (isGiant) imp.GetBuffs().AddBuff(9031, data, data);
        fight.Run(1);
        return Distance(player.GetPosition(), imp.GetPosition());
    };
    EXPECT_GT(getGap(true), getGap(false) + 0.3f);
}

TEST(Characters, StepAsLoudInOtherClothes) {
    constexpr int32_t kJump = 10401;
    DataConfigCharacterInfoInfoList::Singleton().AddAnimationIdToDic(1001, kJump);
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    const ClipState& jump = *player.GetAnimation()->GetClip("jump");
    const size_t events = jump.GetEvents().size();
    EXPECT_GT(events, 0u);
    player.ChangeMesh();
    EXPECT_EQ(jump.GetEvents().size(), events);
}

TEST(Characters, WalkWhileTheyFireInOtherClothes) {
    constexpr int32_t kSteam = 5006;
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({});
    player.GetAnimation()->GetObject().Get<AnimationEventCallBack>()->RegistASkillAnimationEvent(kSteam);
    const ClipState& steam = *player.GetAnimation()->GetClip("charge");
    Object& spine = *steam.GetMixingRoot();
    Object& other = spine.Copy(*spine.GetParent());
    spine.Destroy();
    player.ChangeMesh();
    EXPECT_EQ(steam.GetMixingRoot(), &other);
}

TEST(Characters, AnAfterImageFadesAndGoes) {
    Fight fight;
    Object& image = fight.GetWorld().GetRoot().AddChild("image");
    ShadowItem& item = image.Add<ShadowItem>();
    item.duration = 1;
    item.deleteTime = static_cast<float>(fight.Now()) + 0.5f;
    const Ref<Object> kept = &image;
    fight.Run(0.4);
    EXPECT_TRUE(kept);
    fight.Run(0.2);
    EXPECT_FALSE(kept);
}

}  // namespace
}  // namespace game
