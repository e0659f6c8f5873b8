#include "engine/Layers.h"

#include <array>
#include <iterator>

namespace game::layers {
namespace {

constexpr std::string_view kNames[] = {
    "Default",
    "Ground",
    "Wall",
    "Obstacle",
    "Scene",
    "UI",
    "Player",
    "Monster",
    "Monster2",
    "NoShadowMonster",
    "Npc",
    "IgnoreAirWall",
    "SceneUnit",
    "Bullet",
    "Trigger",
    "CameraEffect",
    "NodeLockAll",
    "NodeLockPlayer",
    "",
    "NodeLockPlayer2",
    "NodeLockMonster",
    "Camera_0",
    "Camera_1",
    "Camera_2",
    "Camera_3",
    "Camera_4",
    "Camera_5",
    "Camera_6",
    "Camera_7",
    "Camera_8",
    "Camera_9",
    "",
};
static_assert(std::size(kNames) == 32);

constexpr uint32_t kScenery = MaskOf(Default, Ground, Wall, Obstacle, Scene, SceneUnit);
constexpr struct {
    uint32_t m_These, m_Those;
} kMeeting[] = {
    {Mask(Player), kScenery | MaskOf(NodeLockAll, NodeLockPlayer, NodeLockPlayer2, Trigger, Bullet)},
    {MaskOf(Monster, Monster2, NoShadowMonster),
     kScenery | MaskOf(NodeLockAll, NodeLockMonster, Trigger, Bullet)},
    {Mask(Npc), kScenery | MaskOf(NodeLockAll, Trigger, Bullet)},
    {Mask(IgnoreAirWall), kScenery | MaskOf(Trigger, Bullet)},
    {Mask(Bullet),
     MaskOf(Ground, Wall, SceneUnit, NodeLockAll, NodeLockPlayer, NodeLockPlayer2, NodeLockMonster)},
};

constexpr std::array<uint32_t, 32> kMatrix = [] {
    std::array<uint32_t, 32> matrix{};
    for (const auto& [these, those] : kMeeting)
        for (int i = 0; i < 32; ++i) {
            if (these & Mask(i)) matrix[i] |= those;
            if (those & Mask(i)) matrix[i] |= these;
        }
    return matrix;
}();

}  // namespace

uint32_t Meeting(int layer) { return kMatrix[layer & 31]; }

int Find(std::string_view name) {
    for (int i = 0; i < 32; ++i)
        if (!name.empty() && kNames[i] == name) return i;
    return -1;
}

std::string_view NameOf(int layer) { return layer >= 0 && layer < 32 ? kNames[layer] : std::string_view(); }

}  // namespace game::layers
