/*
 * Checks materials, cameras and the picture's settings without drawing anything. The size that a
 * window would give is set on the world's Picture by hand, and cameras take their aspect from it,
 * so the expected points can be worked out on paper. Material tests load real files and compare
 * values before and after a change of shader.
 */
#include <gtest/gtest.h>

#include "Folders.h"
#include "base/Log.h"
#include "engine/World.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Classes.h"
#include "engine/picture/Material.h"
#include "engine/picture/Picture.h"

namespace game {
namespace {

void ExpectNear(Vec3 a, Vec3 b) { EXPECT_LT(Length(a - b), 1e-3f) << a.x << ' ' << a.y << ' ' << a.z; }

TEST(Material, KeepsItsValuesThroughOtherShaders) {
    World world(PictureClasses(), CONTENT);
    Assets& assets = world.GetAssets();
    TakeLog();
    // A value that the shader does not know costs a line in the log, but the material still loads.
    const Shared<Material> material = assets.Load<Material>("Red.mat");
    ASSERT_TRUE(material);
    EXPECT_NE(TakeLog().find("Red.mat: line 4: the shader has no _Unknown"), std::string::npos);

    const Shared<Material> copy = material->Clone();
    copy->SetNumber("_HitRim", 1);
    copy->SetNumber("_AlphaScale", 0.5f);  // unknown to this shader
    // The original keeps its 2, so the clone has values of its own.
    EXPECT_EQ(material->GetNumber("_HitRim"), 2);

    const Shared<Shader> before(copy->GetShader()), alpha = assets.Load<Shader>("Alpha.shader");
    copy->SetShader(alpha.Get());
    // Null is ignored: the shader set just before stays, as the next line checks.
    copy->SetShader(nullptr);
    EXPECT_EQ(copy->GetShader()->GetShaderName(), "Test/Alpha");
    EXPECT_FALSE(copy->HasProperty("_Color"));
    EXPECT_EQ(copy->GetNumber("_HitRim"), 1);
    // The 0.5 given while the shader did not know the name was dropped, so it does not turn up
    // now.
    EXPECT_EQ(copy->GetNumber("_AlphaScale"), 1);
    copy->SetShader(before.Get());
    // The colour was out of reach under the other shader, yet comes back with the first one.
    EXPECT_EQ(copy->GetColor("_Color"), (Color{1, 0, 0, 1}));
}

TEST(Camera, FindsPointsInThePictureAndBack) {
    World world(PictureClasses());
    world.Get<Picture>().SetSize({200, 100});
    Object& rig = world.GetRoot().AddChild("Rig");
    Camera& camera = rig.AddChild("Camera").Add<Camera>();
    camera.SetFieldOfView(90);
    camera.GetObject().SetLocalPosition({0, 0, -10});
    ExpectNear(camera.WorldToScreen({0, 0, 0}), {100, 50, 10});
    // At distance 10 an angle of 90 degrees shows 10 up and, with the picture twice as wide as
    // high, 20 to the side. So 10 to the right is 100 + 100 * 10 / 20 = 150, and 10 up is the edge
    // at 100. The third number is the distance from the camera.
    ExpectNear(camera.WorldToScreen({10, 10, 0}), {150, 100, 10});
    // A negative depth is how a caller recognises a point behind the camera.
    EXPECT_LT(camera.WorldToScreen({0, 0, -20}).z, 0);
    ExpectNear(camera.ScreenToWorld({150, 100, 10}), {10, 10, 0});
    ExpectNear(camera.GetScreenRay({100, 50}), {0, 0, 1});

    // A mirrored rig moves the camera to the other side; right stays right.
    camera.GetObject().SetLocalPosition({3, 0, -10});
    rig.SetScale({-1, 1, 1});
    // The mirrored 3 puts the camera at x = -3, so this point lies in the middle.
    ExpectNear(camera.WorldToScreen({-3, 0, 0}), {100, 50, 10});
    EXPECT_GT(camera.WorldToScreen({0, 0, 0}).x, 100);

    camera.SetHeight(5);
    // The height counts from the middle to the edge, so 5 up is the top, 1, at whatever distance;
    // the depth is 30 + 10 = 40.
    ExpectNear(camera.WorldToViewport({-3, 5, 30}), {0.5f, 1, 40});
}

TEST(Picture, AsksForAWindowOnce) {
    World world;
    Picture& picture = world.Get<Picture>();
    // A width of 0 is no size for a window, so no wish arises.
    picture.SetResolution({0, 720}, false);
    EXPECT_FALSE(picture.TakeWindowWish());
    picture.SetResolution({1650, 750}, false);
    EXPECT_EQ(picture.TakeWindowWish()->m_Size, (Vec2{1650, 750}));
    // Taking the wish uses it up.
    EXPECT_FALSE(picture.TakeWindowWish());
}

TEST(Camera, ACopyFollowsTheWindowToo) {
    World world(PictureClasses());
    Object& eye = world.GetRoot().AddChild("Camera");
    eye.Add<Camera>();
    // Copied before the size is set, so the right aspect shows that the copy itself hears of the
    // change.
    const Ptr<Camera> copy = eye.Copy(world.GetRoot()).Get<Camera>();
    world.Get<Picture>().SetSize({400, 300});
    EXPECT_FLOAT_EQ(copy->GetAspect(), 4 / 3.0f);
}

TEST(Camera, MainIsTheFirstActiveOneMarkedSo) {
    World world(PictureClasses());
    Picture& picture = world.Get<Picture>();
    EXPECT_FALSE(picture.GetMainCamera());
    const char text[] = "{components: [Camera: {Main: true, Layers: [Player, Camera_3]}]}";
    Object& first = world.ReadTemplate(text, "first")->Copy(world.GetRoot());
    Object& second = world.ReadTemplate(text, "second")->Copy(world.GetRoot());
    EXPECT_EQ(picture.GetMainCamera()->GetLayers(), layers::MaskOf(layers::Player, layers::Camera_0 + 3));
    EXPECT_EQ(&picture.GetMainCamera()->GetObject(), &first);
    // An inactive camera gives way to the next one marked as main; once that is destroyed there is
    // none, though the first still exists.
    first.SetActive(false);
    EXPECT_EQ(&picture.GetMainCamera()->GetObject(), &second);
    second.Destroy();
    EXPECT_FALSE(picture.GetMainCamera());
}

}  // namespace
}  // namespace game
