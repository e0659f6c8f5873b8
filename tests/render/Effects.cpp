#include <gtest/gtest.h>

#include <filesystem>

#include "CourtScene.h"
#include "engine/picture/Line.h"
#include "render/Offscreen.h"
#include "render/Painter.h"

namespace game {
namespace {

// Every effect of the game before a hero in the court. PICTURE=folder/ saves them.
TEST(Effects, AreAllSeenAndEnd) {
    constexpr int kWidth = 320, kHeight = 240;
    CourtScene court(kWidth, kHeight);
    World& world = court.m_World;
    court.m_Rig->GetBelow<Camera>()->SetFieldOfView(18);
    court.SpawnHero();
    const Offscreen context;
    Painter painter;
    world.Step(0.02f);
    painter.Draw(world, kWidth, kHeight);
    const std::vector<uint8_t> before = painter.Read();

    const std::string folder = "Prefabs/EffectPrefab/";
    const std::vector<std::string> files = world.GetAssets().GetContent().List(folder);
    EXPECT_GE(files.size(), 20u);
    for (const std::string& file : files) {
        const Ptr<Object> effect = world.Spawn(file);
        ASSERT_TRUE(effect) << file;
        const bool isAir = file.find("_Hit") != file.npos || file.find("_Crit") != file.npos ||
                           file.find("_Slash") != file.npos || file.find("_Charge") != file.npos ||
                           file.find("_Shot") != file.npos;
        effect->SetPosition({0, isAir ? 1 : file.find("Stun") != file.npos ? 2.1f : 0.0f, isAir ? -0.3f : 0});
        if (file.find("Warning") != file.npos || file.find("Indicate") != file.npos) {
            effect->SetScale({2, 2, 2});
            effect->SetEuler({0, -90, 0});
        }
        if (const Ptr<Line> line = effect->Get<Line>()) line->SetPosition(1, {0.5f, 1.5f, -0.5f});
        for (int i = 0; i < 5; ++i) world.Step(0.02f);
        painter.Draw(world, kWidth, kHeight, {2});
        const std::vector<uint8_t> pixels = painter.Read();
        int changed = 0;
        for (size_t i = 0; i < pixels.size(); i += 4) changed += std::abs(pixels[i + 1] - before[i + 1]) > 30;
        EXPECT_GT(changed, 200) << file;
        if (const char* place = std::getenv("PICTURE"))
            painter.Save(place + std::filesystem::path(file).stem().string() + ".png");
        effect->Destroy();
        world.Step(0.02f);
    }
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
