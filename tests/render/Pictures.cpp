#include <GLES3/gl3.h>
#include <gtest/gtest.h>

#include "Folders.h"
#include "base/Log.h"
#include "engine/picture/Classes.h"
#include "engine/picture/ImageStep.h"
#include "engine/picture/Plane.h"
#include "engine/picture/SceneLook.h"
#include "render/Offscreen.h"
#include "render/Painter.h"
#include "widget/Root.h"
#include "widget/Sprite.h"

namespace game {
namespace {

// A block whose front is red on its left and green on its right as one looks at it; its back is blue.
class Block final : public Renderer {
public:
    static const ClassOf<Block, Renderer> s_Class;
    Ptr<const Mesh> GetMesh() const override { return m_Mesh.Get(); }

    Block() {
        const auto add = [&](Vec3 a, Vec3 b, Vec3 c, Vec3 d, std::array<uint8_t, 3> color) {  // clockwise
            const uint32_t first = static_cast<uint32_t>(m_Mesh->m_Vertices.size());
            for (const Vec3 corner : {a, b, c, d}) {
                Mesh::Vertex vertex;
                vertex.m_Position = corner;
                std::copy_n(color.data(), 3, vertex.m_Color);
                m_Mesh->m_Vertices.push_back(vertex);
            }
            for (const uint32_t i : {0, 1, 2, 0, 2, 3}) m_Mesh->m_Indices.push_back(first + i);
        };
        add({-1, -1, -1}, {-1, 1, -1}, {0, 1, -1}, {0, -1, -1}, {255, 0, 0});
        add({0, -1, -1}, {0, 1, -1}, {1, 1, -1}, {1, -1, -1}, {0, 255, 0});
        add({1, -1, 1}, {1, 1, 1}, {-1, 1, 1}, {-1, -1, 1}, {0, 0, 255});
        m_Mesh->m_Parts = {{0, static_cast<uint32_t>(m_Mesh->m_Indices.size())}};
        m_Mesh->m_Low = {-1, -1, -1};
        m_Mesh->m_High = {1, 1, 1};
    }

private:
    Shared<Mesh> m_Mesh{new Mesh};
};
const ClassOf<Block, Renderer> Block::s_Class{"Block"};

// Shifts the colours, by way of an image of half the size.
class Shift final : public ImageStep {
public:
    static const ClassOf<Shift, ImageStep> s_Class;
    enum { Nothing, Once, Damaged } m_What = Nothing;

    void OnImage(ImageCanvas& canvas) override {
        Texture& small = canvas.Take(canvas.GetSource().m_Width / 2, canvas.GetSource().m_Height / 2);
        canvas.Draw(canvas.GetSource(), small);
        const Shared<Material> material = GetWorld().GetAssets().Load<Material>("Image.mat");
        if (m_What == Once) canvas.Draw(small, canvas.GetDestination(), material.Get(), 0);
        if (m_What == Damaged) canvas.Draw(small, canvas.GetDestination(), material.Get(), 3);
    }
};
const ClassOf<Shift, ImageStep> Shift::s_Class{"Shift"};

struct Pictures : testing::Test {
    static constexpr int kSize = 60;
    Offscreen m_Context;
    World m_World{PictureClasses(), CONTENT};
    Painter m_Painter;
    Object& m_Eye = m_World.GetRoot().AddChild("Eye");
    Camera& m_Camera = m_Eye.Add<Camera>();

    Pictures() {
        TakeLog();
        m_World.Get<Picture>().SetSize({kSize, kSize});
        m_Eye.SetPosition({0, 0, -10});
        KeepSquare(m_Camera);
    }
    // One that takes its shape from a narrow window would show more.
    static void KeepSquare(Camera& camera) { camera.GetClass()->Find("Aspect")->Set(&camera, 1.0f); }
    Block& AddBlock(const std::string& material, Vec3 at = {}) {
        Object& object = m_World.GetRoot().AddChild("Block");
        object.SetPosition(at);
        Block& block = object.Add<Block>();
        block.SetMaterials({m_World.GetAssets().Load<Material>(material)});
        return block;
    }
    // The strongest colour at a place of the picture, from -1 -1 to 1 1: r, g, b, or . for none.
    char At(float x, float y) {
        m_Painter.Draw(m_World, kSize, kSize);
        const int column = static_cast<int>((x + 1) / 2 * kSize), row = static_cast<int>((1 - y) / 2 * kSize);
        const uint8_t* pixel = &m_Painter.Read()[static_cast<size_t>(row * kSize + column) * 4];
        const uint8_t* most = std::max_element(pixel, pixel + 3);
        return *most < 60 ? '.' : "rgb"[most - pixel];
    }
};

TEST_F(Pictures, MirroredThingsShowTheirFront) {
    Object& block = AddBlock("Flat.mat").GetObject();
    EXPECT_EQ(At(-0.2f, 0), 'r');
    EXPECT_EQ(At(0.2f, 0), 'g');
    EXPECT_EQ(At(0.9f, 0), '.');
    block.SetScale({-1, 1, 1});
    EXPECT_EQ(At(-0.2f, 0), 'g');
    EXPECT_EQ(At(0.2f, 0), 'r');
    block.SetEuler({0, 180, 0});
    EXPECT_EQ(At(0.2f, 0), 'b');
}

TEST_F(Pictures, CamerasShowTheirLayersOverThoseBefore) {
    AddBlock("Flat.mat");
    Object& effect = AddBlock("Flat.mat", {0, 0, 4}).GetObject();
    effect.SetEuler({0, 180, 0});  // blue, and behind the other
    effect.SetLayer(layers::CameraEffect);
    EXPECT_EQ(At(-0.2f, 0), 'r');

    Object& second = m_Eye.AddChild("Second");
    Camera& camera = second.Add<Camera>();
    KeepSquare(camera);
    camera.SetDepth(1);
    camera.SetLayers(layers::Mask(layers::CameraEffect));
    EXPECT_EQ(At(-0.2f, 0), 'b');
    camera.SetDepth(-1);
    EXPECT_EQ(At(-0.2f, 0), 'r');
    camera.SetDepth(1);
    second.SetActive(false);
    EXPECT_EQ(At(-0.2f, 0), 'r');
}

TEST_F(Pictures, CamerasFillTextures) {
    AddBlock("Flat.mat", {100, 0, 0});
    Object& second = m_World.GetRoot().AddChild("Second");
    second.SetPosition({100, 0.9f, -10});  // the block stands in the lower half
    const Shared<Texture> texture = new Texture;
    texture->m_Width = texture->m_Height = 32;
    Camera& camera = second.Add<Camera>();
    camera.SetTarget(texture.Get());
    camera.SetFieldOfView(12);

    Object& screen = m_World.GetRoot().AddChild("Screen");
    screen.SetEuler({-90, 0, 0});  // stands up and faces the main camera
    Plane& plane = screen.Add<Plane>();
    plane.SetSize({4, 4});
    plane.SetTile(0);
    const Shared<Material> material = m_World.GetAssets().Load<Material>("Flat.mat")->Clone();
    material->SetTexture("_MainTex", texture.Get());
    plane.SetMaterials({material});
    std::string rows;
    for (const float y : {0.5f, -0.3f}) rows += At(-0.2f, y), rows += At(0.2f, y);
    EXPECT_EQ(rows, "..rg");
}

TEST_F(Pictures, ImageStepsChangeWhatTheCameraShows) {
    AddBlock("Flat.mat");
    Shift& shift = m_Eye.Add<Shift>();
    EXPECT_EQ(At(-0.2f, 0), 'r');
    shift.m_What = Shift::Once;
    EXPECT_EQ(At(-0.2f, 0), 'b');
    EXPECT_EQ(At(0.2f, 0), 'r');
    m_Eye.Add<Shift>().m_What = Shift::Once;
    EXPECT_EQ(At(-0.2f, 0), 'g');
    shift.m_What = Shift::Damaged;
    EXPECT_EQ(TakeLog(), "");
    EXPECT_EQ(At(-0.2f, 0), 'b');
    EXPECT_EQ(TakeLog(), "Shift::OnImage: the material has no pass 3\n");
}

TEST_F(Pictures, LightmapsLightWhatNamesThem) {
    const Shared<Texture> light = new Texture;
    light->m_Width = 2;
    light->m_Height = 1;
    light->m_Filter = Texture::Filter::Sharp;
    light->m_Pixels = {255, 0, 0, 255, 0, 255, 0, 255};
    SceneLook& look = m_World.GetRoot().Add<SceneLook>();
    look.m_Sky = {{0, 0, 0, 1}, {0, 0, 0, 1}, {0, 0, 0, 1}};
    look.m_Light = {0, 0, 1, 1};
    look.m_Lightmaps = {{light, nullptr, nullptr}};
    Object& floor = m_World.GetRoot().AddChild("Floor");
    floor.SetEuler({-90, 0, 0});
    Plane& plane = floor.Add<Plane>();
    plane.SetSize({4, 4});
    plane.SetTile(0);
    plane.SetMaterials({m_World.GetAssets().Load<Material>("Lit.mat")});
    EXPECT_EQ(At(-0.3f, 0), 'b');
    plane.m_LightmapIndex = 0;
    EXPECT_EQ(At(-0.3f, 0), 'r');
    EXPECT_EQ(At(0.3f, 0), 'g');
    plane.m_LightmapScaleOffset = {0.5f, 1, 0.5f, 0};
    EXPECT_EQ(At(-0.3f, 0), 'g');
    plane.m_LightmapIndex = 7;
    EXPECT_EQ(At(-0.3f, 0), 'b');
}

TEST_F(Pictures, ModelsHangAmongWidgets) {
    Object& screen = m_World.GetRoot().AddChild("Screen");
    screen.SetLayer(layers::Camera_0);
    screen.Add<WidgetRoot>();
    screen.Add<WidgetCamera>();
    const Shared<Texture> white = new Texture;
    white->m_Width = white->m_Height = 1;
    white->m_Pixels.assign(4, 255);
    const auto add = [&](int depth, Color color, float x) -> Object& {
        Object& object = screen.AddChild("Widget");
        object.SetLayer(layers::Camera_0);
        object.SetLocalPosition({x, 0, 0});
        TextureView& view = object.Add<TextureView>();
        view.SetTexture(white.Get());
        view.SetSize({720, 720});
        view.SetColor(color);
        view.SetDepth(depth);
        return object;
    };
    Object& holder = add(1, {0, 0, 1, 1}, 0);
    add(2, {0, 0, 1, 1}, 440);  // over the right side
    Object& model = AddBlock("Flat.mat").GetObject();
    model.SetParent(holder, Object::Keep::Nothing);
    model.SetScale({200, 200, 200});
    EXPECT_EQ(At(-0.2f, 0), 'r');
    EXPECT_EQ(At(0.1f, 0), 'g');
    EXPECT_EQ(At(0.4f, 0), 'b');
    EXPECT_EQ(At(-0.6f, 0), 'b');
    EXPECT_EQ(m_Painter.Read()[3], 255);
    holder.SetActive(false);
    EXPECT_EQ(At(-0.2f, 0), '.');
}

TEST_F(Pictures, ThingsOnALayerOfTheInterfaceNeedNoWidget) {
    Object& screen = m_World.GetRoot().AddChild("Screen");
    screen.SetLayer(layers::Camera_0);
    screen.Add<WidgetRoot>();
    screen.Add<WidgetCamera>();
    Sprite& cover = screen.AddChild("Cover").Add<Sprite>();
    cover.GetObject().SetLayer(layers::Camera_0);
    cover.SetSize({720, 720});
    Object& model = AddBlock("Flat.mat").GetObject();
    model.SetScale({0.3f, 0.3f, 0.3f});
    model.SetLayer(layers::Camera_0);
    EXPECT_EQ(At(-0.1f, 0), 'r');
    EXPECT_EQ(At(0.1f, 0), 'g');
    model.SetLayer(layers::Camera_0 + 1);  // no camera shows it
    EXPECT_EQ(At(-0.1f, 0), '.');
}

TEST_F(Pictures, ADamagedShaderIsNamedOnceAndTheRestIsDrawn) {
    AddBlock("Broken.mat", {0, 0, -2});
    AddBlock("Flat.mat");
    EXPECT_EQ(At(-0.2f, 0), 'r');
    const std::string log = TakeLog();
    EXPECT_NE(log.find("Broken.shader:8: `missing' undeclared"), std::string::npos) << log;
    At(0, 0);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Pictures, WhatIsGoneLeavesNothingOnTheCard) {
    const auto count = [] {
        int all = 0;
        for (GLuint name = 1; name < 1000; ++name)
            all += glIsProgram(name) + glIsTexture(name) + glIsBuffer(name);
        return all;
    };
    int before = 0;
    for (const bool isFirst : {true, false, false}) {
        Block& block = AddBlock("Flat.mat");
        EXPECT_EQ(At(-0.2f, 0), 'r');
        block.GetObject().Destroy();
        m_World.Step(0.02f);
        m_World.GetAssets().Release();
        EXPECT_EQ(At(-0.2f, 0), '.');
        if (isFirst) before = count();
        EXPECT_EQ(count(), before);
    }
}

TEST_F(Pictures, DeveloperWindowsAnswerTheMouse) {
    constexpr int kWidth = 1280, kHeight = 720;
    World world(PictureClasses(), MADE_CONTENT);
    world.Get<Picture>().SetSize({kWidth, kHeight});
    DeveloperWindows windows(world);
    DeveloperGui& gui = windows;
    int clicks = 0;
    const auto draw = [&] {
        world.Step(0.02f);
        gui.BeginWindow("<b>Debugger</b>");
        gui.BeginRow();
        gui.Button("Other");
        if (gui.Button("Custom", {120, 60, true})) ++clicks;
        gui.EndRow();
        gui.BeginBox();
        gui.Label("Speed <b>1.5</b> 游戏速度");
        gui.TextField("120");
        gui.EndBox();
        gui.EndWindow();
        m_Painter.Draw(world, kWidth, kHeight);
        m_Painter.Draw(windows);
        return m_Painter.Read();
    };
    const std::vector<uint8_t> pixels = draw();
    size_t yellow = 0;  // the active button's first pixel
    while (yellow < pixels.size() && !(pixels[yellow] > 240 && pixels[yellow + 2] < 120)) yellow += 4;
    ASSERT_LT(yellow, pixels.size());
    const size_t column = yellow / 4 % kWidth + 20, row = yellow / 4 / kWidth + 20;
    const Vec2 at{static_cast<float>(column), static_cast<float>(kHeight - row)};
    for (const Touch::Change change : {Touch::Change::Move, Touch::Change::Down, Touch::Change::Up}) {
        EXPECT_EQ(clicks, 0);
        world.GetInput().Add({change, 0, at});
        draw();
        EXPECT_TRUE(change == Touch::Change::Move || world.GetInput().GetTouches().empty());
    }
    EXPECT_EQ(clicks, 1);
    world.GetInput().Add({Touch::Change::Down, 0, {kWidth - 5, 5}});  // beside the window
    draw();
    EXPECT_EQ(world.GetInput().GetTouches().size(), 1u);
    if (const char* file = std::getenv("PICTURE")) m_Painter.Save(file);
}

}  // namespace
}  // namespace game
