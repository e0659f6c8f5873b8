/*
 * Tests two helpers of the user interface: a component that loads an effect below its object after
 * a delay, and functions that play a model's clips by number. Both are watched over a run of
 * frames.
 */
#include "Folders.h"
#include "ui/UIHelpers.h"

#include "config/tables/CharacterTables.h"
#include "ui/UiTest.h"

namespace game {
namespace {

struct Helpers : UiTest {
    // Seconds until something lies below the object.
    int CountFramesUntilItComes(const std::string& delay) {
        Object& holder =
            Add("components: [UIEffectAutoLoad: {m_UIEffectAssetcName:"
                " Assets/Asset/UI/UIPrefab/UILoading/WideButton.template, m_delayTime: " +
                delay + "}]");
        // The result is a number of frames, with 1 for the first Step. It is 0 if nothing came
        // within 39 frames.
        for (int frame = 1; frame < 40; ++frame) {
            Step();
            if (holder.FindChild("WideButton")) return frame;
        }
        return 0;
    }
};

TEST_F(Helpers, EffectsComeByThemselves) {
    EXPECT_EQ(CountFramesUntilItComes("0"), 1);
    const int later = CountFramesUntilItComes("0.5");
    // Half a second has to take 10 to 12 frames, so one Step is worth about .05 s.
    EXPECT_GE(later, 10);
    EXPECT_LE(later, 12);
    // With a negative delay the effect must not come at all.
    EXPECT_EQ(CountFramesUntilItComes("-1"), 0);
    Add("components: [UIEffectAutoLoad: {m_UIEffectAssetcName: Assets/Asset/Nothing.template}]");
    Step(3);
    EXPECT_EQ(TakeLog(), "UIEffectAutoLoad: there is no Assets/Asset/Nothing.template\n");
}

TEST_F(Helpers, ClipsPlayOneAfterTheOther) {
    constexpr int32_t kBorn = 10001, kIdle = 10101;
    IConfig::SetFolder(MADE_CONTENT);
    DataConfigCharacterAnimationInfoList::Singleton().LoadConfig();
    Object& form = Add("children: [{name: Model, from: Figures/hero.glb}]");
    const Animation& player = *form.FindChild("Model")->Get<Animation>();
    // The numbers become the clips born and idle through the table loaded above, so LoadConfig has
    // to come first.
    UIModelPlayAnimationHelper::PlayBoth(form, kBorn, kIdle);
    Step();
    EXPECT_TRUE(player.IsPlaying("born") && UIModelPlayAnimationHelper::IsAnimPlay(form));
    Step(100);
    EXPECT_TRUE(player.IsPlaying("idle"));
    // The idle clip is running by now, yet IsAnimPlay no longer reports a clip.
    EXPECT_FALSE(player.IsPlaying("born") || UIModelPlayAnimationHelper::IsAnimPlay(form));

    Object& without = Add("children: [{name: Model}]");
    // This model has no Animation, and the call must simply pass it over.
    UIModelPlayAnimationHelper::Play(without, kIdle);
    EXPECT_FALSE(UIModelPlayAnimationHelper::IsAnimPlay(without));
}

}  // namespace
}  // namespace game
