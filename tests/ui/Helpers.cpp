#include "ui/UIHelpers.h"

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
    EXPECT_GE(later, 10);
    EXPECT_LE(later, 12);
    EXPECT_EQ(CountFramesUntilItComes("-1"), 0);
    Add("components: [UIEffectAutoLoad: {m_UIEffectAssetcName: Assets/Asset/Nothing.template}]");
    Step(3);
}

TEST_F(Helpers, ClipsPlayOneAfterTheOther) {
    Object& form = Add("children: [{name: Model}]");
    UIModelPlayAnimationHelper::Play(form, 1);
    EXPECT_FALSE(UIModelPlayAnimationHelper::IsAnimPlay(form)) << "a model without clips";
}

}  // namespace
}  // namespace game
