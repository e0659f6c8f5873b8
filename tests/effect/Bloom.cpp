#include "EffectTest.h"
#include "base/Log.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Picture.h"
#include "render/Offscreen.h"
#include "render/Painter.h"

namespace game {
namespace {

TEST_F(EffectTest, BloomGlowsAroundWhatIsBright) {
    constexpr int kSize = 64;
    const Offscreen context;
    Painter painter;
    m_World.Get<Picture>().SetSize({kSize, kSize});
    Object& eye = m_World
                      .ReadTemplate(
                          "position: [0, 0, -10]\n"
                          "components: [Camera, MobileBloom: {downSample: 0, samplerScale: 2, "
                          "colorThreshold: '#000000', bloomFactor: 1}]\n"
                          "children: [{position: [0, 0, 10], components: [ParticleSystem: "
                          "{Sprite: orb, Lifetime: 0, StartSize: 3}]}]",
                          "eye")
                      ->Copy(m_World.GetRoot());
    const auto measureLight = [&] {
        Step();
        painter.Draw(m_World, kSize, kSize);
        const std::vector<uint8_t> pixels = painter.Read();
        int sum = 0;
        for (size_t i = 0; i < pixels.size(); i += 4) sum += pixels[i];
        return sum;
    };
    const int without = measureLight();
    Component& bloom = *eye.GetNamed("MobileBloom");
    bloom.GetClass()->Find("material")->Set(&bloom, m_World.GetAssets().Load<Material>("Effects/Bloom.mat"));
    EXPECT_GT(measureLight(), without * 11 / 10);
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
