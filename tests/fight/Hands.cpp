/*
 * Checks how long a press on a button counts. Hands is told of presses and releases with their
 * times, and Update moves its clock on, so the tests choose the moments freely. A short tap
 * outlives its release until something ends it, while a hold lasts as long as the finger stays or
 * until it is ignored.
 */
#include "character/kinds/Hands.h"

#include <gtest/gtest.h>

namespace game {
namespace {

constexpr int32_t kFist = 1, kSkill = 2;

// Pressed and released at the same moment, so it is as short as a tap can be.
void Tap(Hands& hands, int32_t button, double now) {
    hands.Press(button, now);
    hands.Release(button, now);
}

TEST(Hands, ATapCountsUntilSomethingHasComeOfItOrItsMomentIsOver) {
    for (const bool isAnswered : {true, false}) {
        Hands hands;
        Tap(hands, kFist, 0);
        hands.Update(0.1);
        EXPECT_TRUE(hands.IsHeld(kFist) && hands.IsWaiting(kFist));
        EXPECT_FALSE(hands.HasFinger(kFist));
        // Either one ends the tap: an answer, or the clock reaching kTapLasts exactly.
        if (isAnswered) hands.Answer(kFist);
        else hands.Update(Hands::kTapLasts);
        EXPECT_FALSE(hands.IsHeld(kFist)) << isAnswered;
    }
}

TEST(Hands, TheNextPressEndsATapButNoHold) {
    Hands hands;
    Tap(hands, kFist, 0);
    hands.Press(kSkill, 0.1);
    EXPECT_FALSE(hands.IsHeld(kFist));
    // The skill's button is still down here, and a press of another one does not end a hold.
    Tap(hands, kFist, 0.15);
    EXPECT_TRUE(hands.IsHeld(kFist) && hands.IsHeld(kSkill));
    // Held for 0.1 s, but the fist was pressed at 0.15, after it. So this release leaves no tap
    // behind.
    hands.Release(kSkill, 0.2);
    EXPECT_TRUE(hands.IsHeld(kFist));
    EXPECT_FALSE(hands.IsHeld(kSkill)) << "its press is no more the newest";
}

TEST(Hands, AHoldCountsUntilItIsLetGoOrIgnored) {
    Hands hands;
    hands.Press(kFist, 0);
    hands.Update(5);
    EXPECT_TRUE(hands.IsHeld(kFist) && hands.IsWaiting(kFist));
    // An answer uses up a tap but not a hold; Ignore ends the hold though the finger is still
    // down.
    hands.Answer(kFist);
    EXPECT_TRUE(hands.IsHeld(kFist));
    hands.Ignore(kFist);
    EXPECT_FALSE(hands.IsHeld(kFist));
    // A new press counts again after Ignore. Held for a whole second, it leaves nothing once it is
    // released.
    hands.Press(kFist, 6);
    hands.Release(kFist, 7);
    EXPECT_FALSE(hands.IsHeld(kFist)) << "that was no tap";
}

}  // namespace
}  // namespace game
