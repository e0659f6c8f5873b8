/*
 * Checks the plain arithmetic of fights against numbers worked out by hand: which bodies an attack
 * area touches, how text becomes whole shares, how far apart two characters count as, when a stick
 * turns somebody and how fast a flight has to go sideways. The tests hand their values straight to
 * BattleHelper and compare what it returns. The area tests need an object in a world for its place
 * and forward direction. No test here lets time pass.
 */
#include "combat/BattleHelper.h"
#include "fight/Fight.h"

namespace game {
namespace {

using BattleHelper::AreaOrigin;
using BattleHelper::Body;

TEST(Areas, HoldWhoStandsInThem) {
    World world;
    Object& striker = world.GetRoot().AddChild("striker");
    striker.SetForward({1, 0, 0});
    const AreaOrigin from(striker, {}, 2);  // from 1 below to 1 above his feet
    // A body with its feet at the given place and its head 1.8 m above them. The heights decide as
    // much as the place does: the area reaches from -1 to 1, so feet at 0.9 are still in it, feet
    // at 1.2 are not, and a head at -1.2 is below it.
    const auto man = [](Vec3 place, float radius = 0.5f) {
        return Body{place, radius, place.y, place.y + 1.8f};
    };
    // One body and the answer that each of the three areas has to give for it.
    struct Case {
        const char* m_Where;
        Body m_Body;
        bool m_Sector, m_Rectangle, m_Circle;
    };
    // A sector of 2 m and 90 degrees, a rectangle of 2 m by 1, a circle of 2 m.
    const Case cases[] = {
        {"ahead", man({1.5f, 0, 0}), true, true, true},
        {"at his own place", man({0, 0, 0}), true, true, true},
        {"behind", man({-1, 0, 0}), false, false, true},
        {"only his edge is near", man({2.4f, 0, 0}), true, false, true},
        {"too far", man({2.6f, 0, 0}), false, false, false},
        {"beside", man({0.5f, 0, 0.6f}), false, false, true},
        {"in the corner of the rectangle", man({0.3f, 0, 0.4f}), false, true, true},
        {"high above", man({1, 1.2f, 0}), false, false, false},
        {"a little above", man({1, 0.9f, 0}), true, true, true},
        {"in a pit", man({1, -3, 0}), false, false, false},
        {"just as tall as the area", Body{{1, 0, 0}, 0.5f, 0, 1}, false, true, false},
    };
    // Sector and circle reckon with the body's radius, the rectangle with its centre: at 2.4 m the
    // edge is at 1.9 and the first two hold him, at 2.6 it is at 2.1 and none does. The sector's
    // angle goes by the centre again: {0.5, 0.6} lies about 50 degrees aside, more than the 45
    // that half of 90 allows.
    for (const Case& one : cases) {
        EXPECT_EQ(IsInSector(from, one.m_Body, 2, 90), one.m_Sector) << one.m_Where;
        // The width is given as its half: 0.5 to either side, so 0.4 aside is within and 0.6 is
        // not.
        EXPECT_EQ(IsInRect(from, one.m_Body, 0.5f, 2), one.m_Rectangle) << one.m_Where;
        EXPECT_EQ(IsInCircle(from, one.m_Body, 2), one.m_Circle) << one.m_Where;
    }
    // The last number of the origin turns the area by degrees, so what lay behind him is now
    // ahead.
    EXPECT_TRUE(IsInSector(AreaOrigin(striker, {}, 2, 180), man({-1, 0, 0}), 2, 90)) << "turned round";
}

TEST(Areas, ReadSharesAsTenThousandths) {
    // What is finer than a ten-thousandth is cut off, not rounded: 0.00035 is 3.5 of them and
    // gives 3. Yet 0.0003 has no exact binary form, and a careless cut of a product just below 3
    // would give 2.
    for (const auto& [text, whole] :
         {std::pair{"0.0003", 3}, {"0.00019", 1}, {"0.00035", 3}, {"1.5", 15000}, {"-0.0007", -7}, {"", 0}})
        EXPECT_EQ(BattleHelper::ValueInverting(text, true), whole) << text;
}

TEST(Areas, MeasureBigModelsFromTheirFace) {
    const Shared<CharacterProperty> owner = new CharacterProperty, target = new CharacterProperty;
    owner->ModelType = 1;
    owner->Radius = 0.4f;
    target->Radius = 3;
    // The model type is the target's; it decides how the way from the owner at the origin is
    // measured.
    const auto distance = [&](int32_t model, Vec3 place, bool isReduce) {
        target->ModelType = model;
        return BattleHelper::GetCharactersDistance(*owner, target.Get(), {}, place, isReduce);
    };
    EXPECT_FLOAT_EQ(distance(1, {3, 0, 4}, false), 5);
    // The straight way is 5; reduced by both radii it is 5 - 0.4 - 3 = 1.6.
    EXPECT_FLOAT_EQ(distance(1, {3, 0, 4}, true), 1.6f);
    // A target of type 2 is measured like a wall along x. At x = 3 the owner is still within its
    // radius of 3, so the depth of 4 alone counts; at x = 4 he is past its end and the straight
    // way of 5 counts.
    EXPECT_FLOAT_EQ(distance(2, {3, 0, 4}, false), 4) << "before the wall";
    EXPECT_FLOAT_EQ(distance(2, {4, 0, 3}, false), 5) << "beside the wall";
    EXPECT_FLOAT_EQ(distance(0, {3, 0, 4}, false), 0);
}

TEST(Areas, TellWhenAStickTurnsSomebody) {
    using Side = CharacterDirection;
    const auto turns = &BattleHelper::GetCharacterDirectionByRockerControl;
    // He turns if the stick's x points against the side he faces. A stick without any x turns
    // nobody, whichever side that is.
    EXPECT_TRUE(turns({-1, 0, 0.5f}, Side::Right));
    EXPECT_FALSE(turns({1, 0, 0.5f}, Side::Right));
    EXPECT_TRUE(turns({1, 0, 0}, Side::Left));
    EXPECT_FALSE(turns({0, 0, 1}, Side::Left));
    EXPECT_FALSE(turns({0, 0, 1}, Side::Right));
}

TEST(Flight, NeedsTime) {
    Fight fight;
    // Up at 10 m/s under 20 m/s2: half a second up and one second down.
    EXPECT_NEAR(BattleHelper::GetFlyHoriSpeed(10, 20, {3, 0, 0}, {0, 0, 0}), 3, 0.05f);
    // A fall from 0.02 m takes about 0.045 s, and 3 m in that time would be some 67 m/s. So near
    // the ground the answer is 0 instead.
    EXPECT_EQ(BattleHelper::GetKnockFlyHoriSpeed(0, 20, {3, 0, 0}, {0, 0.02f, 0}), 0) << "it lies already";
    EXPECT_GT(BattleHelper::GetKnockFlyHoriSpeed(8, 20, {3, 0, 0}, {0, 0, 0}), 2);
    // 10 m under 20 m/s2 take one second, hence 3 m/s for 3 m.
    EXPECT_NEAR(BattleHelper::GetKnockFlyHoriSpeed(0, 20, {3, 0, 0}, {0, 10, 0}), 3, 0.1f) << "a second down";
}

}  // namespace
}  // namespace game
