/*
 * Throws shots at foes who cannot be pushed away or killed and counts who is hit, and how often.
 * Range holds the fight, a player at the origin and the record of blows. Its foes are spawned
 * first, because each spawning lets time pass; then Throw hands a shot straight to the bullet
 * component without a cast, and Find lets it appear and tells of which type it is. Other tests
 * change a shot's row, cast the whole skill or step the world themselves, to choose how long a
 * frame is.
 */
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "combat/bullets/Bullets.h"
#include "config/tables/SkillTables.h"
#include "fight/Attacks.h"

namespace game {
namespace {

// The order of the members matters: the player is spawned in the fight, so the fight has to be
// made first.
struct Range {
    Fight fight;
    CharacterPlayer& player = fight.SpawnPlayer({0, 0, 0});
    Attacks attacks;

    Character& SpawnFoe(float x, float z = 0) {
        Character& foe = fight.Spawn(2001, CampType::Enemy, {x, 0, z});
        foe.GetProperty().SetMass(1000);  // he stays where he is, and alive
        foe.GetCharacterData()->SetLockHP(true, 0.1f);
        // The fight goes on for 0.2 s with each foe. A shot that was already in the air would fly
        // on meanwhile, so the throw comes after the last of them.
        fight.Run(0.2);
        return foe;
    }
    // The stage of a skill throws what its row names.
    void Throw(int32_t skillId, int32_t stage = 1) {
        Skill& skill = *player.GetSkills()->GetSkill(skillId);
        const Shared<SkillDamageInfo> cast = new SkillDamageInfo(&skill);
        GameEntry::Bullet->SpawnBullet(player, skill, *skill.GetSkillStageData(stage), cast, {}, 0);
    }
    // Another one, from somewhere.
    void Throw(int32_t skillId, int32_t stage, const ProjectileRow& row, Vec3 place) {
        // Here the skill gives just the stage and the damage, while the row and the place come
        // from the caller. The shot flies along x and may hit once.
        Skill& skill = *player.GetSkills()->GetSkill(skillId);
        const Shared<BulletData> data = new BulletData;
        data->Owner = &player;
        data->Skill = &skill;
        data->SkillStageInfo = skill.GetSkillStageData(stage);
        data->ProjectileInfo = &row;
        data->SkillDamageInfo = new SkillDamageInfo(&skill);
        data->MaxHitCount = 1;
        data->MoveDir = {1, 0, 0};
        data->Position = place;
        GameEntry::Bullet->SpawnBullet(data);
    }
    // The copy belongs to the test, so changing it leaves the table as it is for the others.
    static ProjectileRow CopyRow(int32_t id) {
        return *DataConfigProjectileInfoInfoList::Singleton().GetInfoById(id);
    }
    template <class T>
    Ptr<T> Find() {
        // Time passes before the search, so a shot that was just thrown is there to be found. If
        // there are several of the type, the first is taken; if there is none, the result is null.
        fight.Run(0.05);
        const std::vector<T*> all = fight.GetWorld().All<T>();
        return all.empty() ? nullptr : all[0];
    }
};

TEST(Shots, FlyThroughThoseInTheirWay) {
    Range range;
    // The first two stand one behind the other in the line of flight. The third is 2.5 to its side
    // and shows that the shot is not too wide.
    Character &first = range.SpawnFoe(2), &second = range.SpawnFoe(4), &aside = range.SpawnFoe(3, 2.5f);
    range.Throw(1002, 2);
    ASSERT_TRUE(range.Find<HoriThroughBullet>());
    range.fight.Run(1);
    EXPECT_EQ(range.attacks.CountHits(first), 1);
    EXPECT_EQ(range.attacks.CountHits(second), 1);
    EXPECT_EQ(range.attacks.CountHits(aside), 0);
    EXPECT_FALSE(range.Find<HoriThroughBullet>()) << "its life is over";
}

TEST(Shots, OfAGlaiveFlyPointFirst) {
    Range range;
    range.Throw(1105);
    const Ptr<HoriThroughBullet> glaive = range.Find<HoriThroughBullet>();
    ASSERT_TRUE(glaive);
    Object& object = glaive->GetObject();
    // The glaive flies along x, so its tip must lie more than 1 ahead of its middle. Turned round
    // or across, it would fail this.
    EXPECT_GT(object.Find("Point_F_Weapon")->GetPosition().x - object.GetPosition().x, 1);
}

TEST(Shots, AreThrownByScripts) {
    Range range;
    Character& foe = range.SpawnFoe(3);
    Lua& lua = range.fight.GetWorld().Get<Scripts>().Open();
    // The script gets the same objects that Throw uses, so both ways of throwing can be compared
    // by their hits.
    lua.Set("player", &range.player);
    lua.Set("bullets", GameEntry::Bullet);
    lua.Set("skill", range.player.GetSkills()->GetSkill(1102));
    lua.Run(
        "bullets:SpawnBullet(player, skill, skill:GetSkillStageData(1), SkillDamageInfo{m_Skill = skill}, "
        "nil, 0)",
        "test");
    range.fight.Run(1);
    EXPECT_EQ(range.attacks.CountHits(foe), 2) << "by the ball and by what bursts there";
    // One that a script has written is gone before the shot hits.
    lua.Set("row", *DataConfigProjectileInfoInfoList::Singleton().GetInfoById(1102));
    lua.Set("place", Vec3{1, 0.8f, 0});
    lua.Set("way", Vec3{1, 0, 0});
    // The stage is made inside the call, and nothing in the script holds it afterwards. The shot
    // still has to hit with it a moment later.
    const auto throwWith = [&](const std::string& stage) {
        lua.Run(
            "bullets:SpawnHoriOnceBullet(player, skill, pb.new('ConfigModel.SkillStageInfoInfo', "
            "{SKILL_GROUP = 1102, SKILL_STAGE_ID = " +
                stage + "}), row, place, way, SkillDamageInfo{m_Skill = skill}, 0, -1, 0)",
            "test");
    };
    range.fight.Run(3);  // he gets up
    throwWith("1");
    range.fight.Run(1);
    // Two hits from the first throw and two more from this one.
    EXPECT_EQ(range.attacks.CountHits(foe), 4);
    // A stage with this number does not exist, and the error must come out of the script as an
    // exception instead of a shot without a stage.
    EXPECT_THROW(throwWith("77"), std::runtime_error);
}

TEST(Shots, ThatThrowThemselvesEnd) {
    constexpr int32_t kSkill = 1102;
    // The table's own row is changed here, not a copy: the shots that follow are looked up by
    // their id and would not see a copy. It is put back at the end, for the next change and for
    // other tests.
    const auto throwWith = [](const auto& change) {
        Range range;
        const int32_t shot = range.player.GetSkills()->GetSkill(kSkill)->GetSkillStageData(1)->PROJECTILEINFO;
        ProjectileRow& row = *DataConfigProjectileInfoInfoList::Singleton().GetInfoById(shot);
        const ProjectileRow before = row;
        change(row);
        // Emptied after the Range is made and before the throw, so that what is read below comes
        // from the shots.
        TakeLog();
        range.Throw(kSkill);
        range.fight.Run(0.2);
        EXPECT_LE(range.fight.GetWorld().All<BulletBase>().size(), 301u);
        range.fight.Run(7);
        EXPECT_TRUE(range.fight.GetWorld().All<BulletBase>().empty());
        // However many shots were thrown, the warning stands in the log once.
        EXPECT_EQ(TakeLog(), "shot " + std::to_string(shot) + " throws others again and again\n");
        row = before;
    };
    // The shot names itself as the one that comes after it, so its end would be the beginning of
    // the next.
    throwWith([](ProjectileRow& row) {
        row.NEW_PROJECTILE = row.ID;
        row.EFFECT_DESTORY_TIME = 0;
    });
    // The shot names itself twice, so without a limit their number would double: 1, 2, 4, 8 and so
    // on.
    throwWith([](ProjectileRow& row) {
        const std::string again = "0&" + std::to_string(row.ID);
        row.CREAT_PROJECTILE = again + "|" + again;
    });
}

TEST(Shots, BurstWhereTheyHit) {
    Range range;
    // The ball stops at the first foe. The one beside him is out of its way but within the burst,
    // and so gets one hit instead of two; the one behind is out of reach of both.
    Character &first = range.SpawnFoe(3), &beside = range.SpawnFoe(3.4f, 0.9f), &behind = range.SpawnFoe(6);
    range.Throw(1102);
    ASSERT_TRUE(range.Find<HoriOnceBullet>());
    range.fight.Run(1);
    EXPECT_EQ(range.attacks.CountHits(first), 2) << "by the ball and by what bursts there";
    EXPECT_EQ(range.attacks.CountHits(beside), 1);
    EXPECT_EQ(range.attacks.CountHits(behind), 0);
}

TEST(Shots, OfBombsExplodeOnTheGround) {
    Range range;
    Character &near = range.SpawnFoe(3.5f, 1), &far = range.SpawnFoe(8);
    range.Throw(1104);
    // A Ref, because the bomb is destroyed while the test still watches it, and that is how its
    // end is noticed.
    const Ref<MoveBombBullet> bomb = range.Find<MoveBombBullet>();
    ASSERT_TRUE(bomb);
    float highest = 0;
    EXPECT_TRUE(range.fight.RunUntil(
        [&] {
            // Asked in each frame, so the height is that of the top of the arc and not of where it
            // began or landed.
            if (bomb) highest = std::max(highest, bomb->GetObject().GetPosition().y);
            return !bomb;
        },
        3));
    EXPECT_GT(highest, 1.25f) << "it flies in an arc";
    EXPECT_EQ(range.attacks.CountHits(near), 1);
    EXPECT_EQ(range.attacks.CountHits(far), 0);
}

// Its birth place lies in the wall of the court, right above the mark, or it flies off askew.
TEST(Shots, OfKegsComeDownOnTheirMarkBesideAWall) {
    // The player comes nearer and nearer to a wall along x, and the last case has him at another
    // one along z. The first tuple is written out so that the type of the others is known.
    for (const auto& [x, z, mark] : {std::tuple(6.0f, 0.0f, Vec3{8, 0, 0}),
                                     {8.5f, 0.0f, {8.8f, 0, 0}},
                                     {8.7f, 0.0f, {8.8f, 0, 0}},
                                     {8.95f, 0.0f, {8.8f, 0, 0}},
                                     {0.0f, -2.75f, {2, 0, -1}}}) {
        Range range;
        range.player.GetObject().SetPosition({x, 0, z});
        range.fight.Run(0.1);
        // Aims the skill at the mark. The throw that follows reads this, so it has to come first.
        range.player.GetSkills()->GetSkill(5003)->RefreshCastInfo(true, {}, mark);
        range.Throw(5003);
        const Ref<MoveBombBullet> keg = range.Find<MoveBombBullet>();
        ASSERT_TRUE(keg) << x << ' ' << z;
        Vec3 last;
        const auto hasBurst = [&] {
            // Once the keg is gone it cannot be asked any more, so its place is noted in each
            // frame before. What is left is the last one before the burst: low, and close to the
            // mark.
            if (keg) last = keg->GetObject().GetPosition();
            return !keg;
        };
        EXPECT_TRUE(range.fight.RunUntil(hasBurst, 3));
        EXPECT_LT(last.y, 0.5f) << x << ' ' << z;
        EXPECT_NEAR(last.x, mark.x, 0.25f) << x << ' ' << z;
    }
}

TEST(Shots, FollowWhoStepsAside) {
    Range range;
    Character& foe = range.SpawnFoe(4, 2);
    range.Throw(2006);
    ASSERT_TRUE(range.Find<FollowBullet>());
    range.fight.Run(2.5);
    EXPECT_GE(range.attacks.CountHits(foe), 1);
}

TEST(Shots, StayWhereTheyAreWithNobodyToFollow) {
    Range range;
    range.Throw(2006);
    const Ptr<FollowBullet> star = range.Find<FollowBullet>();
    ASSERT_TRUE(star);
    const Vec3 from = star->GetObject().GetPosition();
    range.fight.Run(1);
    // Compared exactly: without a foe it may not drift even a little.
    EXPECT_EQ(star->GetObject().GetPosition(), from);
}

TEST(Shots, HaveNoSpeedFromOneNumberAlone) {
    Range range;
    // There is somebody to follow, so a star that stays where it is has no speed, not merely no
    // target.
    range.SpawnFoe(4);
    ProjectileRow row = Range::CopyRow(2006);
    // Both texts lack a number, and what is there may not be taken for the whole. The star starts
    // at x = 0 and must still be there after a second.
    row.LAUNCH_MOVE_PARAM = "2";
    row.TRACK_SPEED = "0|2";
    range.Throw(2006, 1, row, {0, 1, 0});
    const Ptr<FollowBullet> star = range.Find<FollowBullet>();
    ASSERT_TRUE(star);
    range.fight.Run(1);
    EXPECT_EQ(star->GetObject().GetPosition().x, 0);
}

TEST(Shots, JumpOnAndGrowWeaker) {
    Range range;
    Character* foes[] = {&range.SpawnFoe(2), &range.SpawnFoe(3.5f, 1), &range.SpawnFoe(4, -1)};
    range.Throw(5005);
    ASSERT_TRUE(range.Find<BounceBullet>());
    range.fight.Run(3);
    // Three blows in all and at least one for each of three foes means exactly one for each. The
    // loop also needs this many to read from.
    ASSERT_EQ(range.attacks.m_All.size(), 3u);
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_GE(range.attacks.CountHits(*foes[i]), 1);
        // Each jump keeps 0.8 of the strength before it: 1, then 0.8, then 0.64.
        EXPECT_NEAR(range.attacks.m_All[i].m_Radio, std::pow(0.8f, i), 0.01f);
    }
}

TEST(Shots, OfAHandGrabOnlyOne) {
    Range range;
    Character &first = range.SpawnFoe(1.8f), &second = range.SpawnFoe(3.2f);
    range.Throw(5004);
    const Ref<GraspBullet> hand = range.Find<GraspBullet>();
    ASSERT_TRUE(hand);
    // Set to false by hand, so that the hand's return is what makes it true again.
    range.player.IsCanCombo = false;
    range.fight.Run(1);
    EXPECT_EQ(range.attacks.CountHits(first), 1);
    EXPECT_EQ(range.attacks.CountHits(second), 0);
    EXPECT_TRUE(range.player.IsCanCombo) << "it is back: the next blow may follow";
    EXPECT_FALSE(hand);
}

// Its clip moves it, and a slow phone shows few places of that.
TEST(Shots, OfAHandGrabWhoStandsNearAtAnyFrameRate) {
    for (const float rate : {60.0f, 15.0f, 12.0f, 10.0f})
        for (const float way : {0.8f, 1.0f, 1.3f, 2.0f}) {
            Range range;
            const Character& foe = range.SpawnFoe(way);
            range.Throw(5004);
            // The world is stepped directly, so that a frame is as long as the rate says: at 10 a
            // second the clip is seen just every 0.1 s.
            for (float time = 0; time < 1; time += 1 / rate) range.fight.GetWorld().Step(1 / rate);
            EXPECT_EQ(range.attacks.CountHits(foe), 1) << rate << ", " << way;
        }
}

TEST(Shots, FlyAheadUnlessTheyAreAimed) {
    for (const bool isAimed : {false, true}) {
        Range range;
        Character &ahead = range.SpawnFoe(3), &aside = range.SpawnFoe(2.6f, -2);
        // He is the target in both runs. That alone may not turn the shot; whether it is aimed has
        // to decide.
        range.player.SetMyCurrentTarget(&aside);
        // A direction of length 1, about (0.79, 0, -0.61). It is passed on with z in the second
        // place.
        const Vec3 way = Normalized(aside.GetPosition());
        range.player.GetSkills()->GetSkill(5004)->RefreshCastInfo(isAimed, {way.x, way.z, 0}, Vec3{});
        range.Throw(5004);
        range.fight.Run(1);
        EXPECT_EQ(range.attacks.CountHits(aside), isAimed);
        EXPECT_EQ(range.attacks.CountHits(ahead), !isAimed);
    }
}

TEST(Shots, BurnWhereTheyLie) {
    Range range;
    Character &near = range.SpawnFoe(1), &far = range.SpawnFoe(4);
    range.Throw(1006, 3);
    ASSERT_TRUE(range.Find<AreaDurationBullet>());
    // Longer than the fire burns, so that a seventh hit would be counted too.
    range.fight.Run(4);
    EXPECT_EQ(range.attacks.CountHits(near), 6) << "every half second for three seconds";
    EXPECT_EQ(range.attacks.CountHits(far), 0);
}

TEST(Shots, StrikeAsOftenAtFewPictures) {
    const auto countHits = [](float frame) {
        Range range;
        Character& foe = range.SpawnFoe(2.5f);
        foe.GetBuffs().AddBuff(6043, nullptr, nullptr);  // no blow moves him
        // The whole skill is cast here, not one shot thrown, so its stages have to run at each
        // frame length as well.
        range.player.GetSkills()->ReleaseSkill(range.player.GetSkills()->GetSkill(5007));
        for (float time = 0; time < 5; time += frame) range.fight.GetWorld().Step(frame);
        return range.attacks.CountHits(foe);
    };
    // The same five seconds are cut into about 300, 100 or 50 steps, and the foe must get at least
    // ten hits in each.
    for (const float frame : {1 / 60.0f, 0.05f, 0.1f}) EXPECT_GE(countHits(frame), 10) << frame;
}

TEST(Shots, OfMagesMissWhoRollsInTime) {
    // He stands still and is hit, or rolls away from the mage or to the side and is not.
    for (const auto& [way, hits] : {std::pair{Vec3{}, 1}, {{-1, 0, 0}, 0}, {{0, 0, 1}, 0}}) {
        Fight fight;
        CharacterPlayer& lan = fight.SpawnPlayer({0, 0, 0});
        Character& mage = fight.Spawn(2006, CampType::Enemy, {5, 0, 0});
        const Attacks attacks;
        mage.SetCharacterDirection(CharacterDirection::Left);
        mage.ForceSetToDir(CharacterDirection::Left);
        mage.GetSkills()->ReleaseSkill(mage.GetSkills()->GetSkill(2006));
        const auto isNear = [&] {
            const std::vector<FollowBullet*> stars = fight.GetWorld().All<FollowBullet>();
            // Waits until the star is almost upon him, since a roll that begins too soon would be
            // over when it arrives.
            return !stars.empty() && stars.front()->GetObject().GetPosition().x < 1.3f;
        };
        ASSERT_TRUE(fight.RunUntil(isNear, 4));
        lan.m_IsRockerControl = true;
        // The stick is set before the roll is sent, so that the roll has a direction to go in.
        // With no direction no roll is sent at all.
        lan.m_JoyStickDirection = way;
        if (way != Vec3{}) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_PLAYERDODGE);
        fight.Run(4);
        EXPECT_EQ(attacks.CountHits(lan), hits) << way.x << ", " << way.z;
    }
}

// Nobody is jumped over, however few pictures are shown.
TEST(Shots, HitWhatLiesBetweenTwoPictures) {
    Range range;
    Character& foe = range.SpawnFoe(5);
    ProjectileRow row = Range::CopyRow(1102);
    row.LAUNCH_MOVE_PARAM = "60|60";
    // Nothing may burst at the end of these shots, or its hits would be added to the ten.
    row.NEW_PROJECTILE = 0;
    for (int i = 0; i < 10; ++i) {
        // The starting places lie 0.17 apart, from 0 to 1.53. So the pictures of the ten flights
        // fall at different distances from the foe, and some would show the shot before him and
        // then behind him.
        range.Throw(1002, 2, row, {0.17f * static_cast<float>(i), 1, 0});
        for (int frame = 0; frame < 20; ++frame) range.fight.GetWorld().Step(0.05f);
    }
    EXPECT_EQ(range.attacks.CountHits(foe), 10);
}

// Something else may have taken his last life a moment before.
TEST(Shots, WithoutStrengthFellWhoHasNoLifeLeft) {
    Range range;
    Character& foe = range.SpawnFoe(2);
    // SpawnFoe has locked his life, so the lock is taken off before it is set to 0.
    foe.GetCharacterData()->SetLockHP(false, 0);
    foe.GetProperty().SetCurHP(0);
    ProjectileRow row = Range::CopyRow(1102);
    // The blow itself takes nothing, so he must fall because a hit finds him without life, not
    // because of its damage.
    row.ATTACK_BASE = 0;
    row.NEW_PROJECTILE = 0;
    range.Throw(1002, 2, row, {1, 1, 0});
    range.fight.Run(0.5);
    EXPECT_EQ(range.attacks.CountHits(foe), 1);
    EXPECT_TRUE(foe.IsInState(CHARACTER_STATE::CS_DIE));
}

}  // namespace
}  // namespace game
