#include <GLES3/gl3.h>

#include "Plain.h"
#include "Rows.h"
#include "engine/model/Classes.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"
#include "render/Offscreen.h"
#include "widget/Classes.h"

using namespace game;

namespace {

constexpr int kWidth = 960, kHeight = 540;

std::vector<const ClassInfo*> ListClasses() {
    return JoinClasses({PictureClasses(), PhysicsClasses(), ModelClasses(), WidgetClasses()});
}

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
    const std::vector<const ClassInfo*> classes = ListClasses();
    World world(classes, Content(std::vector<std::filesystem::path>{GAME_CONTENT, MADE_CONTENT}));
    world.Get<Picture>().SetSize({kWidth, kHeight});
    world.Spawn("Scenes/Court.scene");
    world.Spawn("Scenes/BattleCamera.template");
    world.Spawn("UI/UIPrefab/UIHUD/UIBattlePanel.template");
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
    std::vector<double> ratios, times;
    for (int i = 0; i < 60; ++i) {
        times.push_back(Seconds(draw));
        ratios.push_back(Seconds(drawPlain) / times.back());
    }
    std::printf("the court with 12 figures and HUD: %.1f ms a frame\n", Median(times) * 1000);
    rows.push_back({"the court with 12 figures and HUD, to a plain program's list of calls", Median(ratios),
                    "times as fast", 0.85});
}
