/*
 * Lets the Lua module Roles make characters from a profession, a level and a number of wins, and
 * checks what they can do, wear and carry. Roles.Fill just fills in a request, which can be read
 * at once. Roles.Enter brings the character into the scene, so the scene's data is set up before
 * it, and the main player is there only some frames later. Tests that compare the log at their end
 * count on nothing having been written to it on the way.
 */
#include "action/State.h"
#include "base/Temporarily.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "config/tables/CharacterTables.h"
#include "engine/model/MeshRenderer.h"
#include "fight/Fight.h"
#include "framework/SettingModule.h"
#include "hud/controls/SkillInfo.h"

namespace game {
namespace {

// A button whose skill is still to come keeps its place: the finisher is always the fifth.
TEST(Roles, GrowWithTheLevelsThatAreWon) {
    Fight fight;
    // Takes away what was logged while the fight was made, so that the check at the end tells of
    // this test alone.
    TakeLog();
    // The script writes into the request through a bare pointer, while the Shared here keeps it
    // alive during the call and for the caller.
    const auto make = [&fight](int profession, int level, int won) {
        const Shared<CreateCharacterData> request = new CreateCharacterData;
        fight.GetWorld().Get<Scripts>().Open().Call("Roles.Fill", {request.Get(), profession, level, won});
        return request;
    };
    // Reads the first seven base skills in their order. A 0 is kept as an empty button, and so
    // 1009 stands at the same place for a beginner and for one who has won everything here.
    const auto buttons = [](const CreateCharacterData& request) {
        std::vector<int32_t> ids;
        for (const SkillData& skill : request.GetSkillDatas())
            if (skill.nSkillDataType == SkillDataType::BaseSkill && ids.size() < 7)
                ids.push_back(skill.nSkillID);
        return ids;
    };
    const Shared<CreateCharacterData> first = make(1, 1, 0), last = make(1, 10, 6);
    EXPECT_EQ(buttons(*first), (std::vector<int32_t>{1001, 1003, 0, 0, 0, 1009, 0}));
    EXPECT_EQ(buttons(*last), (std::vector<int32_t>{1001, 1003, 1004, 1002, 1006, 1009, 1010}));
    {
        // The character's own list goes before level and wins. With the same 10 and 6 as above,
        // nothing but 1001 and 1003 is left, and even the finisher's place is empty.
        const Temporarily fewer(DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(1001)->SKILL,
                                LastingText("1001|1003"));
        EXPECT_EQ(buttons(*make(1, 10, 6)), (std::vector<int32_t>{1001, 1003, 0, 0, 0, 0, 0}));
    }
    EXPECT_EQ(first->GetAttribData(static_cast<int32_t>(AttrType_t::HPMax)), 2900);
    EXPECT_GT(last->GetAttribData(static_cast<int32_t>(AttrType_t::Atk)), 500);

    // Enter needs a scene to put him in, so both calls come before it.
    GameEntry::SceneData->InitData(1001);
    GameEntry::SceneData->InitSceneData(1001);
    fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, 0});
    EXPECT_TRUE(fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1));
    EXPECT_NEAR(GameEntry::Character->GetMainPlayer()->GetPosition().x, -9.5f, 0.01f)
        << "the level's first place";
    EXPECT_EQ(TakeLog(), "");
}

// The koi comes after the duel, with what it needs to live and to heal.
TEST(Roles, BringTheirPets) {
    // Three wins are one too few for the pet and four are enough, so the two runs stand on both
    // sides of that border.
    for (const int won : {3, 4}) {
        Fight fight;
        TakeLog();
        GameEntry::SceneData->InitData(1001);
        GameEntry::SceneData->InitSceneData(1001);
        fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, won});
        const auto hasPet = [] {
            const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
            return player && player->GetPet();
        };
        // With three wins this waits out the whole second to be sure that no pet comes. With four
        // it stops as soon as there is one.
        ASSERT_EQ(fight.RunUntil(hasPet, 1), won == 4);
        if (won < 4) continue;
        fight.LetThemAct();
        GameEntry::SceneData->AutoFight = false;
        Character& player = *GameEntry::Character->GetMainPlayer();
        // A Ref turns empty when its object is gone, so the koi can be asked for later even if it
        // did not live that long.
        const Ref<CharacterPet> koi = player.GetPet();
        const double hurt = player.GetProperty().GetMaxHP() * 0.5;
        player.GetProperty().SetCurHP(hurt);
        // His life is halved and nobody presses a button, so what he gains here comes from the
        // koi's own doing.
        EXPECT_TRUE(fight.RunUntil([&] { return player.GetProperty().GetCurHP() > hurt; }, 8));
        fight.Run(5);
        EXPECT_TRUE(koi && koi->IsAvailable() && !koi->IsInState(CHARACTER_STATE::CS_DIE));

        const double before = player.GetProperty().GetCurHP();
        // With the cooldown cleared the skill could be cast at once. If the key got through, the
        // skill would be in cooldown below.
        koi->GetSkills()->ResetAllSkillCD();
        World& world = fight.GetWorld();
        world.SetSpeed(0);
        // The key goes down and up within two steps at speed 0, so the whole tap lies in the
        // pause.
        world.GetInput().Press(Key::V);
        world.Step(0.02f);
        world.GetInput().Release(Key::V);
        world.Step(0.02f);
        world.SetSpeed(1);
        EXPECT_FALSE(koi->GetSkills()->GetSkill(4101)->IsInCD()) << "a pause keeps the keys";
        // The same skill is now asked for by the event of its button, with the data that the koi
        // itself holds for it.
        BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL,
                          {.isPress = true,
                           .skillId = 4101,
                           .skillType = SkillBtnType::PetSkill,
                           .petSkillData = *koi->GetPetData().GetManualSkill()});
        EXPECT_TRUE(fight.RunUntil([&] { return player.GetProperty().GetCurHP() > before; }, 2)) << "by hand";
        fight.Run(2);
        // Cleared once more, so that a skill that does not come is held back by the hiding and not
        // by its cooldown.
        koi->GetSkills()->ResetAllSkillCD();
        koi->HideSelf(true);
        koi->PressManualSkill(true);
        EXPECT_FALSE(koi->IsInState(CHARACTER_STATE::CS_SKILL)) << "nobody sees it";
        EXPECT_EQ(TakeLog(), "");
    }
}

// His glove changes while he runs, and the weapon beside it stays.
TEST(Roles, WearWhatTheyHaveWon) {
    Fight fight;
    GameEntry::SceneData->InitData(1001);
    GameEntry::SceneData->InitSceneData(1001);
    fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, 2});
    ASSERT_TRUE(fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1));
    fight.Run(0.2);
    Character& lan = *GameEntry::Character->GetMainPlayer();
    const Object& glove = *lan.GetObject().FindChild("Model/Glove_R");
    ASSERT_TRUE(glove.IsActive());
    // Three indices make a triangle, so the glove must have more than a thousand of them.
    const auto& finest = *lan.GetObject().FindChild("Model/Glove_R")->Get<SkinnedRenderer>()->GetMesh();
    EXPECT_GT(finest.m_Indices.size(), 3 * 1000u);
    // Taken before the gloves change and compared at the end: it must be the very same data, not
    // another of the same kind.
    const Ptr<ServerWeaponData> cannon = lan.GetCharacterData()->GetHaveWeaponDataFitByPos(1);
    ASSERT_TRUE(cannon);
    constexpr int32_t kRight = 7;
    // The glove is gone at once, without a frame between. Putting one on is given 0.2 s below.
    GameEntry::Character->CleanHandSkin(kRight, {lan.GetCharacterData()->EntityId});
    EXPECT_FALSE(glove.IsActive());
    const std::string smoke = AssetUtility::Weapon::GetWeaponEffectAsset("CommonEffect/Effect_Buff_Fuse");
    // The last text names a point on the body and an effect to hang there. That is why the hand's
    // point must have one child afterwards.
    GameEntry::Character->ChangeHandSkin("Glove_R", "", "EmberR", "0@Point_R_Hand&" + smoke + "|");
    fight.Run(0.2);
    EXPECT_TRUE(glove.IsActive());
    EXPECT_EQ(lan.GetHitPoint(HitPoint::Point_R_Hand)->GetChildCount(), 1u) << "what it brings";
    // A second part that the model did not have, so that the next change has somewhere else to go.
    // Putting it on must also turn off the part that was worn before.
    const Object& other = lan.GetModel()->AddChild("Other_R");
    GameEntry::Character->ChangeHandSkin("Other_R", "", "MittenR", "");
    fight.Run(0.2);
    EXPECT_TRUE(other.IsActive());
    EXPECT_FALSE(glove.IsActive()) << "the next one takes another part";
    EXPECT_EQ(lan.GetCharacterData()->GetHaveWeaponDataFitByPos(1), cannon);
}

// Weapons have points of the same names as he has, and so has each coat.
TEST(Roles, CarryTheSameInAnyCoat) {
    Fight fight;
    GameEntry::SceneData->InitData(1001);
    GameEntry::SceneData->InitSceneData(1001);
    fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, 4});
    ASSERT_TRUE(fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1));
    Character& lan = *GameEntry::Character->GetMainPlayer();
    // The buff is added before the things are listed, so whatever it hangs on him has to outlast
    // the coats as well.
    lan.GetBuffs().AddBuff(2011, lan.GetCharacterData(), lan.GetCharacterData());
    fight.Run(0.3);
    // Writes each thing as the name of its place and of the entity that place belongs to. It is a
    // multiset, so two things at one place count as two, and one that is lost or doubled shows.
    const auto listThings = [&] {
        std::multiset<std::string> things;
        for (const EntityLogic* thing : lan.GetObject().GetAllBelow<EntityLogic>()) {
            // He is an EntityLogic himself and not a thing he carries, so he is left out.
            const Ptr<Object> place = thing == &lan ? nullptr : thing->GetObject().GetParent();
            if (place)
                things.insert(place->GetName() + " of " +
                              place->GetAbove<EntityLogic>()->GetObject().GetName());
        }
        return things;
    };
    const std::multiset<std::string> things = listThings();
    EXPECT_GE(things.size(), 2u);
    // On and off twice over, since what is lost when a coat is taken off may show only with the
    // next one.
    for (const bool isFestive : {true, false, true, false}) {
        if (isFestive) GameEntry::Character->ChangeSkin("HeroFestive", {lan.GetId()}, true);
        else GameEntry::Character->CleanSkin({lan.GetId()});
        fight.Run(0.1);
        EXPECT_EQ(listThings(), things) << isFestive;
        // Looked up again after each change instead of being kept from before.
        EXPECT_TRUE(lan.GetObject().FindChild("Model/Glove_R")->IsActive());
    }
}

// A coat takes the place of all parts, and its bones go on moving.
TEST(Roles, ChangeTheirCoats) {
    Fight fight;
    GameEntry::SceneData->InitData(1001);
    GameEntry::SceneData->InitSceneData(1001);
    // The coat is chosen in the settings before he enters, so he must come in wearing it, without
    // a call to ChangeSkin.
    GameEntry::Setting->SetInt("Progress.Coat1", 2);
    fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {1, 1, 4});
    ASSERT_TRUE(fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1));
    fight.Run(0.2);
    const Character& lan = *GameEntry::Character->GetMainPlayer();
    Object& model = *lan.GetObject().FindChild("Model");
    EXPECT_TRUE(model.FindChild("hero-festive.near"));
    EXPECT_FALSE(model.FindChild("hero.near"));
    EXPECT_TRUE(model.FindChild("Glove_R")->IsActive());
    const Object& hand = *model.Find("HandR");
    // A coat whose bones did not follow the animation would stand still. Within 0.3 s the hand
    // must move by more than a thousandth.
    const Vec3 before = hand.GetPosition();
    fight.Run(0.3);
    EXPECT_GT(Distance(hand.GetPosition(), before), 0.001f);
    // The old body is back within this call, as the next line looks for it without a step between.
    GameEntry::Character->CleanSkin({lan.GetCharacterData()->EntityId});
    EXPECT_TRUE(model.FindChild("hero.near"));
    EXPECT_EQ(TakeLog(), "");
}

// Online one number tells of it; what it may name that is not here is left out.
TEST(Roles, TellOthersWhatTheyWearAndCarry) {
    Fight fight;
    for (const auto& [key, value] : std::initializer_list<std::pair<const char*, int>>{
             {"Progress.Coat1", 2}, {"Progress.Glove1", 3}, {"Progress.Hand1.1", 5103}})
        GameEntry::Setting->SetInt(key, value);
    Lua& lua = fight.GetWorld().Get<Scripts>().Open();
    // The number is a piece of Lua that is put into the call of Outfit.Read as it stands, so it
    // may be a plain number or a whole expression. What Read makes of it is handed to Fill as its
    // last argument.
    const auto make = [&lua](const std::string& number) {
        const Shared<CreateCharacterData> request = new CreateCharacterData;
        lua.Call("Roles.Fill", {request.Get(), 1, 1, 5,
                                lua.Run("return require('Outfit').Read(1, " + number + ")", "test")});
        // The slot must be filled, since what find returns is used without asking.
        const auto item = [&](int slot) {
            return request->weaponInfos->MainWeaponInfos.find(slot)->second->nItemConfigId;
        };
        return std::tuple(request->strSkinAsset, item(7), item(1), item(2));
    };
    // There and back: Write makes one number of the outfit that is set above, and Read must get
    // the same coat, glove and weapons out of it.
    EXPECT_EQ(make("require('Outfit').Write(1, require('Outfit').Get(1, 6))"),
              std::tuple("HeroFestive", 5108, 5103, 5102));
    // The settings still name the coat and the better things, yet the plain ones come out. So Fill
    // goes by the number it is given and not by what this player has chosen for himself.
    for (const char* number : {"0", "-1", "99999", "12"})
        EXPECT_EQ(make(number), std::tuple("", 5107, 5102, 5101)) << number;
}

TEST(Roles, TheirSignsStandAboveTheirHeads) {
    for (const int profession : {1, 2}) {
        Fight fight;
        GameEntry::SceneData->InitData(1001);
        GameEntry::SceneData->InitSceneData(1001);
        fight.GetWorld().Get<Scripts>().Open().Call("Roles.Enter", {profession, 1, 0});
        ASSERT_TRUE(fight.RunUntil([] { return GameEntry::Character->GetMainPlayer(); }, 1));
        const Character& fighter = *GameEntry::Character->GetMainPlayer();
        // Weapons have points of the same names, so a search could end at one of theirs. Both
        // professions are tried, as they hold different things.
        EXPECT_GT(fighter.GetHitPoint(HitPoint::Point_Top)->GetPosition().y, 1.3f)
            << "and not above what " << profession << " holds";
    }
}

}  // namespace
}  // namespace game
