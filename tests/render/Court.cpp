#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/model/Classes.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Classes.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Classes.h"
#include "render/Offscreen.h"
#include "render/Painter.h"

namespace game {
namespace {

std::vector<const ClassInfo*> ListClasses() {
    std::vector<const ClassInfo*> classes;
    for (const auto& some : {PictureClasses(), PhysicsClasses(), ModelClasses()})
        classes.insert(classes.end(), some.begin(), some.end());
    return classes;
}

// The court as the game shows it, with the hero in its middle. PICTURE=file saves what it looks like.
TEST(Court, StandsWholeAndShowsTheHero) {
    constexpr int kWidth = 640, kHeight = 360;
    const std::vector<const ClassInfo*> classes = ListClasses();
    World world(classes, Content(std::vector<std::filesystem::path>{GAME_CONTENT, MADE_CONTENT}));
    world.Get<Picture>().SetSize({kWidth, kHeight});
    TakeLog();
    world.Spawn("Scenes/Court.scene");
    world.Spawn("Scenes/BattleCamera.template");
    EXPECT_EQ(TakeLog(), "");
    EXPECT_NEAR(world.Get<Physics>().Cast({0, 3, 0}, {0, -1, 0}).m_Point.y, 0, 1e-3);

    const Offscreen context;
    Painter painter;
    const auto draw = [&] {
        world.Step(0.02f);
        painter.Draw(world, kWidth, kHeight, 2);
        return painter.Read();
    };
    const std::vector<uint8_t> empty = draw();
    Object& hero = *world.Spawn("Figures/hero.glb");
    hero.SetTreeLayer(layers::Player);
    hero.SetEuler({0, 120, 0});
    hero.Get<Animation>()->Play("idle");
    const std::vector<uint8_t> full = draw();
    EXPECT_EQ(TakeLog(), "");
    if (const char* file = std::getenv("PICTURE")) painter.Save(file);

    // What he changes stands where the camera sees him; his shadow falls to the right and away.
    const Camera& camera = *world.Get<Picture>().GetMainCamera();
    const Vec3 foot = camera.WorldToScreen({0, 0, 0}), head = camera.WorldToScreen({0, 1.9f, 0});
    int left = kWidth, right = 0, top = kHeight, bottom = 0;
    for (size_t i = 0; i < full.size(); i += 4) {
        if (std::abs(full[i] - empty[i]) < 24) continue;
        const int x = static_cast<int>(i / 4) % kWidth, y = static_cast<int>(i / 4) / kWidth;
        left = std::min(left, x), right = std::max(right, x);
        top = std::min(top, y), bottom = std::max(bottom, y);
    }
    EXPECT_NEAR(static_cast<float>(top), kHeight - head.y, 12);
    EXPECT_NEAR(static_cast<float>(bottom), kHeight - foot.y, 12);
    EXPECT_GT(static_cast<float>(left), foot.x - 50);
    EXPECT_GT(static_cast<float>(right), foot.x + 30);
    EXPECT_LT(static_cast<float>(right), foot.x + 90);
}

}  // namespace
}  // namespace game
