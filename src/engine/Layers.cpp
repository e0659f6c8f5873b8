#include "engine/Layers.h"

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

}  // namespace

int Find(std::string_view name) {
    for (int i = 0; i < 32; ++i)
        if (!name.empty() && kNames[i] == name) return i;
    return -1;
}

std::string_view NameOf(int layer) { return layer >= 0 && layer < 32 ? kNames[layer] : std::string_view(); }

}  // namespace game::layers
