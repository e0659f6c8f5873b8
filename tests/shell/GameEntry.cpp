/*
 * Checks when the static pointers of GameEntry change: copying the template into the world leaves
 * them empty, the first step fills them, and the end of the world empties them again.
 */
#include "common/GameEntry.h"

#include <gtest/gtest.h>

#include "framework/BaseModule.h"
#include "scene/SceneDataManager.h"
#include "shell/Classes.h"

namespace game {
namespace {

TEST(GameEntry, BindsWhatTheSceneHoldsWhenAllOfItStands) {
    const std::vector<const ClassInfo*> classes = JoinClasses({GameClasses(), FrameworkClasses()});
    {
        World world(classes);
        world
            .ReadTemplate(
                "components: [GameEntry: {gobjInitForm: Screen}, SceneDataManager]\n"
                "children: [{name: Screen, active: false}, {name: Base, components: [BaseModule]}]",
                "main")
            ->Copy(world.GetRoot());
        EXPECT_TRUE(world.Find("Screen"));
        EXPECT_FALSE(GameEntry::Base);
        world.Step(0);
        EXPECT_TRUE(GameEntry::Base);
        EXPECT_TRUE(GameEntry::SceneData);
        // The template has no camera component, so this one stays empty after the step.
        EXPECT_FALSE(GameEntry::Camera);
        EXPECT_FALSE(GameEntry::IsShutdown());
    }
    // The inner block has closed, so the world is already destroyed here.
    EXPECT_TRUE(GameEntry::IsShutdown());
    EXPECT_FALSE(GameEntry::Base);
}

}  // namespace
}  // namespace game
