/*
 * Runs a simulated fight with a player in it and checks how weapons behave in his hand: how they
 * wear out, what happens to taps that arrive during a blow, and how they are dropped, taken back
 * or exchanged. Most tests build an Armory, arm it through PickUp or Carry, send input with Press
 * or BGEvent, and let fight time pass before they look at the player. Events, components and
 * config tables are reached through globals, so a test that changes a config row has to put it
 * back. The expected numbers rest on rows of those tables.
 */
#include "buff/PassiveSkillManager.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "effect/CommonEffect.h"
#include "engine/picture/Renderer.h"
#include "fight/Attacks.h"

namespace game {
namespace {

// The order of the fields matters: the player is spawned from the fight, and the property is taken
// from the player. All but the fight are references, so they are good only as long as the Armory
// lives.
struct Armory {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    WeaponComponent& weapons = *GameEntry::Weapon;
    CharacterProperty& property = player.GetProperty();

    Armory() { fight.Run(0.3); }
    // Gives the weapon straight to the component, with nothing lying on the ground first. The unit
    // must have a row in the scene unit list, because the result of the lookup is dereferenced at
    // once.
    void PickUp(int32_t unit, int32_t uses) {
        weapons.AddPickUpWeapon(1, *DataConfigSceneUnitInfoList::Singleton().GetInfoById(unit), uses);
        fight.Run(0.2);
    }
    // The slot is filled and made current before the data is handed over, and only then is
    // AddWeapon called, which is not told the weapon and has to find it in that data.
    void Carry(int32_t weapon) {
        const Shared<WeaponInfos> slots = new WeaponInfos;
        slots->SetMainWeaponInfo(1, weapon, 1, 1, 0);
        slots->CurrentUsingPos = 1;
        player.GetCharacterData()->SetWeaponInfos(slots.Get());
        weapons.AddWeapon(1);
        fight.Run(0.2);
    }
    // He has just begun to strike with it, or to pick something up.
    void Busy(int32_t unit, bool strikes) {
        PickUp(unit, 3);
        if (strikes) Press(-1);
        else player.GetAI().SendStateMessage(CHARACTER_STATE::CS_PICKUP);
        // Short enough that the caller's tap still falls within the blow or the pick-up. The
        // release that follows is sent in both cases, even where nothing was pressed.
        fight.Run(0.05);
        Press(-1, false);
    }
    // Counts each pick-up in the scene, whoever put it there, so things left from an earlier step
    // of the same test are found again.
    std::vector<SceneUnit_Pickup*> FindDropped() {
        fight.Run(0.2);
        return GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Pickup>();
    }
    // Wears the weapon down by event, without a blow. Skill 1103 is the one the hammer brings, so
    // this is meant for a hammer in the hand.
    void Use(int32_t times) {
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CASTWEAPON, {player.GetSkills()->GetSkill(1103), times});
    }
};
// Rows of the scene unit list, as PickUp wants them, and not weapon numbers such as the 5101 that
// Carry takes.
constexpr int32_t kHammer = 5, kGlaive = 7, kBow = 71, kPipe = 72, kRocket = 73;

TEST(Weapons, WearOutAndAreGone) {
    Armory armory;
    armory.PickUp(kHammer, 3);
    ASSERT_TRUE(armory.player.GetWeapon());
    EXPECT_EQ(armory.property.WeaponData->GetWeaponSkillId(), 1103);
    // Of 3 uses this leaves 1, so the weapon must stay; the next use brings it to 0, and both the
    // object in the hand and its data must go.
    armory.Use(2);
    EXPECT_TRUE(armory.player.GetWeapon());
    armory.Use(1);
    EXPECT_FALSE(armory.player.GetWeapon());
    EXPECT_FALSE(armory.property.WeaponData);
}

TEST(Weapons, GiveAsManyPressesAsTheyHaveUses) {
    Armory armory;
    armory.PickUp(kPipe, 3);
    Character& imp = armory.fight.Spawn(2001, CampType::Enemy, {1.6f, 0, 0});
    // Each press has to cost one use and still give three flames, so 3 uses leave 2, 1 and then 0.
    for (int left = 2; left >= 0; --left) {
        int flames = 0;
        Press(-1);
        for (int frame = 0; frame < 60; ++frame) {
            // Damage is measured step by step. Life is filled up again and the imp put back in
            // place after each step, so he neither dies nor drifts out of reach before the third
            // flame.
            const double life = imp.GetProperty().GetCurHP();
            armory.fight.Step();
            if (life - imp.GetProperty().GetCurHP() > 100) ++flames;  // embers burn for less
            imp.GetProperty().SetCurHP(imp.GetProperty().GetMaxHP());
            imp.GetObject().SetPosition({1.6f, 0, 0});
            // The button is let go after four of the sixty steps, so the flames must go on without
            // it.
            if (frame == 3) Press(-1, false);
        }
        EXPECT_EQ(flames, 3) << left;
        // A weapon that is used up has no data left, which counts as 0 here.
        EXPECT_EQ(armory.property.WeaponData ? armory.property.WeaponData->Durability : 0, left);
    }
}

TEST(Weapons, LetATapDuringTheirBlowOrWhileTheyArePickedUpComeAfterwards) {
    using CS = CHARACTER_STATE;
    const struct {
        Event<> m_Tap;
        CS m_Comes;
    } taps[] = {{EVENT_FIGHT_UIINPUT_PLAYERJUMP, CS::CS_JUMPUP},
                {EVENT_FIGHT_UIINPUT_PLAYERDODGE, CS::CS_Dodge}};
    // Two taps, each tried during a blow and during a pick-up, make four cases, each with a fresh
    // fight so that no remembered tap is carried over.
    for (const auto& [tap, comes] : taps)
        for (const bool strikes : {true, false}) {
            Armory armory;
            armory.Busy(kRocket, strikes);
            BGEvent.SendEvent(tap);
            EXPECT_TRUE(armory.fight.RunUntil([&] { return armory.player.IsInState(comes); }, 1))
                << static_cast<int>(comes) << strikes;
        }
    // A skill button must be remembered during a pick-up as well, even though it is pressed and
    // released with no fight time between.
    Armory armory;
    armory.player.GetAI().SendStateMessage(CS::CS_PICKUP);
    Press(1003);
    Press(1003, false);
    EXPECT_TRUE(armory.fight.RunUntil([&] { return armory.player.IsInState(CS::CS_SKILL); }, 1));
}

TEST(Weapons, LetTheNewestOfSuchTapsCome) {
    using CS = CHARACTER_STATE;
    for (const bool strikes : {true, false}) {
        Armory armory;
        armory.Busy(kPipe, strikes);
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE);
        armory.fight.Run(0.25);
        Press(1003);
        Press(1003, false);
        // The cooldown proves that this very skill was cast. The state CS_SKILL would not, since a
        // blow with the weapon puts him in it too.
        const Ptr<Skill> rush = armory.player.GetSkills()->GetSkill(1003);
        EXPECT_TRUE(armory.fight.RunUntil([&] { return rush->IsInCD(); }, 1)) << strikes;
    }
    // The same rule with the kinds changed: the jump is asked for first, the dodge 0.1 later, and
    // the dodge must win.
    Armory armory;
    armory.player.GetAI().SendStateMessage(CS::CS_PICKUP);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    armory.fight.Run(0.1);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE);
    EXPECT_TRUE(armory.fight.RunUntil([&] { return armory.player.IsInState(CS::CS_Dodge); }, 1));
}

TEST(Weapons, LetAJumpComeBetweenTheirBlowsInAutoBattleToo) {
    using CS = CHARACTER_STATE;
    Armory armory;
    armory.PickUp(kHammer, 9);
    armory.fight.Spawn(2101, CampType::Enemy, {1.8f, 0, 0});
    armory.fight.LetThemAct();
    // The state alone does not tell his own skills from the weapon's, so the current skill is
    // asked as well, after a check that there is one.
    const auto swings = [&] {
        const Ptr<Skill> skill = armory.player.GetSkills()->GetCurrentSkill();
        return armory.player.IsInState(CS::CS_SKILL) && skill && skill->IsOfPickedUpWeapon();
    };
    ASSERT_TRUE(armory.fight.RunUntil(swings));
    // No button is pressed in this test, so the blow that was waited for is one he began by
    // himself.
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERJUMP);
    EXPECT_TRUE(armory.fight.RunUntil([&] { return armory.player.IsInState(CS::CS_JUMPUP); }, 1));
}

TEST(Weapons, WhomTheHookDrawsStopsBeforeTheShooter) {
    for (const int32_t foe : {2001, 2201}) {
        Armory armory;
        armory.PickUp(kBow, 5);
        armory.fight.Spawn(foe, CampType::Enemy, {1.2f, 0, 0});
        Press(-1);
        armory.fight.Run(0.05);
        Press(-1, false);
        armory.fight.Run(1);
        // The shooter starts at x 0 and the foe at 1.2. What is measured is whether the shooter
        // was pushed back: -0.05 would pass, -0.2 would not.
        EXPECT_GT(armory.player.GetPosition().x, -0.1f) << foe;
    }
}

TEST(Weapons, FlashWithTheirLastShotToo) {
    Armory armory;
    armory.PickUp(kRocket, 1);
    Press(-1);
    // With a single use the weapon vanishes through the shot itself, so the flash has to outlive
    // the thing it belongs to.
    ASSERT_TRUE(armory.fight.RunUntil([&] { return !armory.player.GetWeapon(); }, 1));
    armory.fight.Run(0.1);
    EXPECT_TRUE(std::ranges::any_of(armory.fight.GetWorld().All<CommonEffect>(), [](CommonEffect* effect) {
        return effect->GetObject().GetName().ends_with("Effect_Weapon_Fire.template");
    }));
}

TEST(Weapons, AreHeldLevelWhileTheyBurn) {
    constexpr float kAhead = 0.8f, kHigh = 0.95f;  // where the flame begins, seen from his feet
    for (const int32_t profession : {1, 2}) {
        // Armory spawns its player without naming a profession, so the fight is set up by hand
        // here.
        Fight fight;
        const CharacterPlayer& player = fight.SpawnPlayer({}, profession);
        fight.Spawn(2001, CampType::Enemy, {2, 0, 0});
        GameEntry::Weapon->AddPickUpWeapon(1, *DataConfigSceneUnitInfoList::Singleton().GetInfoById(kPipe),
                                           5);
        fight.Run(0.3);
        // Made just before the press, because the loop below counts its attacks from one.
        const Attacks attacks;
        Press(-1);
        for (size_t burns = 1; burns <= 3; ++burns) {
            ASSERT_TRUE(fight.RunUntil([&] { return attacks.m_All.size() == burns; }, 1));
            // Taken relative to his feet, so that a step he makes does not count. With the
            // tolerances, x may lie from 0.65 to 0.95 and y from 0.85 to 1.05.
            const Vec3 muzzle = player.GetWeapon()->GetPoint()->GetPosition() - player.GetPosition();
            EXPECT_NEAR(muzzle.x, kAhead, 0.15f) << profession;
            EXPECT_NEAR(muzzle.y, kHigh, 0.1f) << profession;
        }
    }
}

TEST(Weapons, AreDroppedWithWhatIsLeftOfThem) {
    Armory armory;
    armory.PickUp(kHammer, 5);
    armory.Use(1);
    armory.weapons.RemoveWeapon(1, true);
    const std::vector<SceneUnit_Pickup*> dropped = armory.FindDropped();
    ASSERT_EQ(dropped.size(), 1u);
    EXPECT_EQ(dynamic_cast<SceneUnit_PickupData&>(*dropped[0]->GetData()).Durability, 4);
    // The first hammer still lies there. Taking the glaive makes him drop the second one, which
    // gives two.
    armory.PickUp(kHammer, 5);
    armory.PickUp(kGlaive, 3);
    EXPECT_EQ(armory.FindDropped().size(), 2u) << "one hand holds one weapon";
}

// The fist takes the newest thing that lies there: what he has just laid down.
TEST(Weapons, AreTakenBackWhenHeAsksAgain) {
    Armory armory;
    // Returns the unit he took up, or 0 if he struck instead. The state is read soon after the
    // press, while a pick-up still shows, but the weapon only after 1.5, when it is in his hand.
    const auto punch = [&] {
        Press(-1);
        armory.fight.Run(0.05);
        Press(-1, false);
        const bool takes = armory.player.IsInState(CHARACTER_STATE::CS_PICKUP);
        armory.fight.Run(1.5);
        return takes ? armory.property.WeaponData->SceneUnitInfo->ID : 0;
    };
    armory.PickUp(kHammer, 5);
    for (const int32_t unit : {kGlaive, kRocket})
        GameEntry::SceneData->SpawnSceneUnit_Pickup(
            PlaceAt({0.3f, 0, 0}), *DataConfigSceneUnitInfoList::Singleton().GetInfoById(unit), false, 3, 0,
            0);
    armory.fight.Run(0.5);
    // Both things lie at the same place, so either may come first. Taking it lays down the hammer,
    // which is then the newest; taking the hammer lays down the first again, and the third punch
    // gets that.
    const int32_t first = punch();
    EXPECT_TRUE(first == kGlaive || first == kRocket) << first;
    EXPECT_EQ(punch(), kHammer);
    EXPECT_EQ(punch(), first);
    // Two weapons still lie within reach at this point, yet the crate must draw the blow.
    GameEntry::SceneData->SpawnSceneUnit(1, PlaceAt({1, 0, 0}), 5, false, 0);
    armory.fight.Run(0.5);
    EXPECT_EQ(punch(), 0) << "he strikes the crate";
}

// Dou has a cannon of his own in the hand, and his own skills are for that one.
TEST(Weapons, MakeWayForHisOwnWhileHeUsesIt) {
    constexpr int32_t kSword = 106, kPistol = 5001;
    Fight fight;
    CharacterPlayer& dou = fight.SpawnPlayer({}, 2, std::to_string(kPistol));
    GameEntry::Weapon->AddPickUpServerWeapon(kSword, *dou.GetCharacterData());
    fight.Run(0.3);
    const Object& cannon = *dou.GetHitPoint(HitPoint::Point_R_Weapon)->GetChild(0);
    const Renderer& sword = *dou.GetWeapon()->GetObject().GetBelow<Renderer>();
    // One of the two shows at a time. The cannon is switched as a whole object, the sword only
    // through its renderer.
    const auto expect = [&](bool usesOwn) {
        EXPECT_EQ(cannon.IsActive(), usesOwn);
        EXPECT_EQ(sword.IsEnabled(), !usesOwn);
    };
    expect(false);
    dou.GetSkills()->ReleaseSkill(dou.GetSkills()->GetSkill(kPistol));
    fight.Run(0.1);
    expect(true);
    ASSERT_TRUE(fight.RunUntil([&] { return !dou.IsInState(CHARACTER_STATE::CS_SKILL); }));
    expect(false);
}

// However early in a blow, and whatever the fist's button does.
TEST(Weapons, FireBetweenTwoBlows) {
    Armory armory;
    armory.Carry(5102);
    const auto setFire = [](bool isDown) {
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL,
                          {.isPress = isDown, .skillId = 1102, .IsWeapon = true});
    };
    const auto fires = [&] {
        const Ptr<Skill> skill = armory.player.GetSkills()->GetCurrentSkill();
        return armory.player.IsInState(CHARACTER_STATE::CS_SKILL) && skill && skill->GetSkillID() == 1102;
    };
    for (const double early : {0.25, 0.45, 0.7}) {
        // Each round starts from the same place with ammunition in stock, since an empty weapon
        // may not fire.
        armory.player.GetObject().SetPosition({});
        armory.property.SetCurAmmu(60);
        Press(-1);
        armory.fight.Run(early);
        setFire(true);
        armory.fight.Run(0.05);
        setFire(false);
        EXPECT_TRUE(armory.fight.RunUntil(fires, 0.6)) << early;
        // The fist's button is held until the shot has come, so the shot must find its way in
        // between blows that are still being asked for.
        Press(-1, false);
        armory.fight.Run(3);
        EXPECT_TRUE(armory.player.IsInState(CHARACTER_STATE::CS_IDLE));
    }
}

TEST(Weapons, OfOneKindStrikeEachAsStrongAsItIs) {
    constexpr int32_t kSword = 5101, kTaught = 1701;  // which it gives from three stars on, too
    Armory armory;
    const Ptr<CharacterData> data = armory.player.GetCharacterData();
    const Shared<WeaponInfos> slots = new WeaponInfos;
    slots->SetMainWeaponInfo(1, kSword, 5, 1, 0);
    slots->SetMainWeaponInfo(2, kSword, 2, 1, 0);
    slots->MainWeaponInfos[1]->SetCoreSkill(kTaught, 2);
    data->SetWeaponInfos(slots.Get());
    armory.weapons.AddWeapon(1);
    // Slot 1 is asked again after slot 2, which would show if the weaker sword had overwritten the
    // level of the stronger.
    for (const auto& [slot, level] : {std::pair(1, 5), {2, 2}, {1, 5}}) {
        const int32_t skill = data->GetHaveWeaponDataFitByPos(slot)->GetSkillId();
        EXPECT_EQ(armory.player.GetSkills()->GetSkill(skill)->GetSkillLevel(), level);
    }
    std::vector<int32_t> levels;
    for (const SkillData& skill : data->GetHaveWeaponDataFitByPos(1)->UpgradeSkillIDs)
        if (skill.nSkillID == kTaught) levels.push_back(skill.nSkillLevel);
    // The 2 is what SetCoreSkill taught, the 1 is what the sword gives by itself; both entries are
    // kept side by side.
    EXPECT_EQ(levels, (std::vector{1, 2}));
}

TEST(Weapons, AreCarriedWhateverTheirRowLacks) {
    Armory armory;
    ConfigModel::WeaponInfoInfo& row = *DataConfigWeaponInfoInfoList::Singleton().GetInfoById(101);
    // The row belongs to a table shared by all tests, so a copy is kept and written back at the
    // end.
    const ConfigModel::WeaponInfoInfo before = row;
    row.Weapon_Scale = row.Weapon_Scale2 = "0.5;|2";
    row.Weapon_Position = "";
    armory.Carry(5101);
    ASSERT_TRUE(armory.player.ServerWeapon);
    const Object& sword = armory.player.ServerWeapon->GetObject();
    EXPECT_EQ(sword.GetParent(), armory.player.GetHitPoint(before.Weapon_Point2));
    // A scale that is only half readable counts as none: x stays 1 and does not become 0.5.
    EXPECT_EQ(sword.GetScale().x, 1);
    row = before;
}

TEST(Weapons, OfTwoSlotsChange) {
    // Throws away what was logged earlier, so that the check at the end speaks for this test
    // alone.
    TakeLog();
    Armory armory;
    const Shared<CharacterData> data = static_cast<CharacterData*>(armory.player.GetCharacterData());
    const Shared<WeaponInfos> slots = new WeaponInfos;
    slots->SetMainWeaponInfo(1, 5101, 1, 1, 0);
    slots->SetMainWeaponInfo(2, 5102, 1, 1, 0);
    slots->MainWeaponInfos[1]->SetCoreSkill(1202, 1);
    slots->MainWeaponInfos[2]->SetCoreSkill(1205, 1);
    slots->CurrentUsingPos = 1;
    data->SetWeaponInfos(slots.Get());
    armory.weapons.AddWeapon(1);
    armory.fight.Run(0.2);
    ASSERT_EQ(data->MainWeaponInfo.size(), 2u);
    const auto inUse = [&] { return armory.player.ServerWeapon->GetServerWeaponData(); };
    // Only the one in use lends what it has been taught.
    const auto lent = [&] {
        const PassiveSkillManager& passives = *armory.player.GetSkills()->GetPassiveSkillManager();
        return std::pair(bool(passives.GetSkill(1202)), bool(passives.GetSkill(1205)));
    };
    EXPECT_EQ(inUse()->GetSkillId(), 1101);
    EXPECT_EQ(lent(), std::pair(true, false));
    EXPECT_TRUE(armory.player.GetSkills()->GetMianWeapon2CanFire());
    data->GetHaveWeaponDataFitByPos(2)->OnChange();
    EXPECT_EQ(inUse()->GetSkillId(), 1102);
    EXPECT_NEAR(armory.property.LastUseWeaponTime, armory.fight.Now(), 0.01);
    EXPECT_EQ(lent(), std::pair(false, true));
    // Position 0 puts neither slot in use, so both loans must end.
    data->SetCurrUseMainWeapon(0);
    EXPECT_EQ(lent(), std::pair(false, false));
    PassiveSkillManager& passives = *armory.player.GetSkills()->GetPassiveSkillManager();
    // Both skills are now there for other reasons than a loan. Using slot 2 and leaving it again
    // would take 1205 away if loans were told apart by number only; comparing pointers also
    // catches a skill that was removed and made anew.
    const Ptr<PassiveSkill> own = passives.AddPassiveSkill(1205, 1, PassiveSkillType::Common);
    const Ptr<PassiveSkill> glove = passives.AddPassiveSkill(1202, 1, PassiveSkillType::Weapon);
    data->SetCurrUseMainWeapon(2);
    data->SetCurrUseMainWeapon(0);
    EXPECT_EQ(passives.GetSkill(1205), own) << "his own is no loan";
    EXPECT_EQ(passives.GetSkill(1202), glove) << "gloves lend theirs all the time";
    passives.RemoveSkill(1205);
    passives.RemoveSkill(1202);
    data->SetCurrUseMainWeapon(2);
    armory.property.SetCurAmmu(0);
    EXPECT_FALSE(armory.player.GetSkills()->GetBulletIsCanFire());
    // Taking the first away leaves the second as it is.
    armory.weapons.ChangeWeaponSkinAndItemId(1, 1, 0, 0, 0);
    armory.fight.Run(0.2);
    EXPECT_EQ(data->MainWeaponInfo.size(), 1u);
    // Looks through the whole world, so a first weapon that was merely hidden would be counted.
    EXPECT_EQ(armory.fight.GetWorld().All<ServerWeapon>().size(), 1u);
    EXPECT_EQ(inUse()->GetSkillId(), 1102);
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
