#include <gtest/gtest.h>

#include <functional>

#include "CourtScene.h"
#include "Folders.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Classes.h"
#include "engine/picture/Plane.h"
#include "engine/picture/ScreenFilter.h"
#include "render/Offscreen.h"
#include "render/Painter.h"

namespace game {
namespace {

// The court as the game shows it, with the hero in its middle. PICTURE=file saves what it looks like.
TEST(Court, StandsWholeAndShowsTheHero) {
    constexpr int kWidth = 640, kHeight = 360;
    CourtScene court(kWidth, kHeight);
    World& world = court.m_World;
    EXPECT_EQ(TakeLog(), "");
    EXPECT_NEAR(world.Get<Physics>().Cast({0, 3, 0}, {0, -1, 0}).m_Point.y, 0, 1e-3);

    const Offscreen context;
    Painter painter;
    const auto draw = [&] {
        world.Step(0.02f);
        painter.Draw(world, kWidth, kHeight, {2});
        return painter.Read();
    };
    const std::vector<uint8_t> empty = draw();
    court.SpawnHero();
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

// Puts nonsense into every number below a class's table, one after another, and looks each time.
void Spoil(void* owner, const ClassInfo& itsClass, const std::function<void()>& look) {
    for (const Member& member : itsClass.m_Members) {
        if (!member.IsWritable()) continue;
        const Type& type = *member.m_Type;
        const Value before = member.Get(owner);
        for (const float nonsense : {std::nanf(""), 1e30f, -INFINITY}) {
            if (type.m_Kind == Kind::Float || type.m_Kind == Kind::Signed) member.Set(owner, nonsense);
            else if (type.m_Kind != Kind::Vector) break;
            else if (type.m_Size == sizeof(Vec2)) member.Set(owner, Vec2{nonsense, nonsense});
            else if (type.m_Size == sizeof(Vec3)) member.Set(owner, Vec3{nonsense, nonsense, nonsense});
            else member.Set(owner, Color{nonsense, nonsense, nonsense, nonsense});
            look();
        }
        if (type.m_Kind == Kind::Record) {
            Value record = member.Get(owner);
            Spoil(const_cast<void*>(record.ToRecord(type)), *type.m_Class, [&] {
                member.Set(owner, record);
                look();
            });
        }
        member.Set(owner, before);
    }
}

Component* FindAny(const Object& object, const ClassInfo& kind) {  // depth first
    if (Component* own = object.Get(kind)) return own;
    for (size_t i = 0; i < object.GetChildCount(); ++i)
        if (Component* found = FindAny(*object.GetChild(i), kind)) return found;
    return nullptr;
}

// Before a level begins, all that is loaded is drawn once. The pictures after it must not show that.
TEST(Rehearsal, LeavesNoTrace) {
    CourtScene court(160, 90);
    World& world = court.m_World;
    court.SpawnHero();
    world.LoadTemplate("Figures/imp.glb");  // nobody sees it yet
    const Offscreen context;
    Painter painter;
    const auto draw = [&] {
        painter.Draw(world, 160, 90);
        return painter.Read();
    };
    world.Step(0.02f);
    const std::vector<uint8_t> before = draw();
    const std::vector<Shared<Asset>> shaders{
        world.GetAssets().Load<Shader>("Shader/CharacterShader/MatCapAddAlpha.shader").Get()};
    painter.Rehearse(world, shaders, 160, 90);
    EXPECT_NE(painter.Read(), before) << "it draws what is hidden too";
    EXPECT_EQ(draw(), before);
    EXPECT_EQ(TakeLog(), "");
}

// A scene of next to nothing, since each of the many pictures costs its triangles.
TEST(Nonsense, DoesNoHarm) {
    World world(PictureClasses(), Content(std::vector<std::string>{GAME_CONTENT, MADE_CONTENT}));
    world.Get<Picture>().SetSize({32, 18});
    const char text[] = R"(
components:
  - SceneLook: {Sun: {Size: 5}, Hills: {Colors: ["#d694a6", "#b07cae", "#8a66a6"], Feet: ["#f4b49c", "#d69cb0", "#b088b8"]}}
  - Light
  - Plane: {Materials: [Floors/EveningStones.mat]}
children: [{from: Figures/Cube.template}, {from: Scenes/BattleCamera.template}]
)";
    world.ReadTemplate(text, "small")->Copy(world.GetRoot());
    ScreenFilter& filter = *world.GetRoot().GetBelow<ScreenFilter>();
    filter.SetEnabled(true);
    filter.m_Blur = filter.m_Bloom = true;
    filter.m_BlurAmount = 8;  // needs the fewest pixels
    const Offscreen context;
    Painter painter;
    const auto look = [&] { painter.Draw(world, 32, 18); };
    look();
    const std::vector<uint8_t> before = painter.Read();
    const ClassInfo* const kinds[] = {&Camera::s_Class, &ScreenFilter::s_Class, &SceneLook::s_Class,
                                      &Light::s_Class, &Plane::s_Class};
    for (const ClassInfo* kind : kinds) Spoil(FindAny(world.GetRoot(), *kind), *kind, look);
    Object& eye = filter.GetObject();
    Spoil(&eye, Object::s_Class, look);
    look();
    EXPECT_EQ(painter.Read(), before);
}

}  // namespace
}  // namespace game
