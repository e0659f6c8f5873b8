#include <GLES3/gl3.h>

#include "Folders.h"
#include "Plain.h"
#include "Rows.h"
#include "app/Classes.h"
#include "engine/motion/Animation.h"
#include "render/Offscreen.h"

using namespace game;

namespace {

constexpr int kWidth = 960, kHeight = 540;

// A hero, a boss and ten imps, all running.
void AddFighters(World& world) {
    for (int i = 0; i < 12; ++i) {
        const std::string figure = i == 0 ? "hero" : i == 1 ? "boss" : "imp";
        Object& fighter = *world.Spawn("Figures/" + figure + ".glb");
        fighter.SetTreeLayer(i == 0 ? layers::Player : layers::Monster);
        const float column = static_cast<float>(i % 6), row = static_cast<float>(i / 6);
        fighter.SetPosition(i == 1 ? Vec3{3, 0, 1.6f} : Vec3{column * 1.4f - 4, 0, row * 2.2f - 1});
        fighter.SetEuler({0, column < 3 ? 110.0f : 240.0f, 0});
        fighter.Get<Animation>()->Play(i == 1 ? "walk" : "run");
    }
}

}  // namespace

void BenchCourt(Rows& rows) {
    World world(AllClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT}));
    world.Get<Picture>().SetSize({kWidth, kHeight});
    world.ReadTemplate("components: [GameEntry, SettingModule]", "options")->Copy(world.GetRoot());
    world.Step(0.01f);  // places ask for options as soon as they come
    world.Spawn("Scenes/Court.scene");
    world.Spawn("Scenes/BattleCamera.template");
    world.Spawn("UI/UIPrefab/UIHUD/UIMainBattlePanel.template");
    AddFighters(world);

    const Offscreen context;
    Painter painter;
    const auto draw = [&] {
        world.Step(1 / 60.0f);
        painter.Draw(world, kWidth, kHeight);
        glFinish();
    };
    for (int i = 0; i < 3; ++i) draw();
    Plain plain(world, painter, kWidth, kHeight);
    const auto drawPlain = [&] {
        plain.Draw();
        glFinish();
    };
    drawPlain();
    if (const char* file = std::getenv("PICTURE")) painter.Save(file);
    rows.push_back({"the court with 12 figures and HUD, to a plain program's list of calls",
                    Ratio(60, drawPlain, draw), "times as fast", 0.85});
}
