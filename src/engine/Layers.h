#pragma once

#include <cstdint>
#include <string_view>

// Each object lies on one layer, for drawing and for collisions alike.

namespace game::layers {

enum Layer : int {
    Default,
    Ground,  // floors
    Wall,    // solid walls of maps
    Obstacle,
    Scene,
    Interface,  // free for scripts
    Player,
    Monster,
    Monster2,
    NoShadowMonster,
    Npc,
    IgnoreAirWall,  // pets, and remote fighters that a gate lets through
    SceneUnit,
    Bullet,
    Trigger,
    CameraEffect,  // effects of a skill's close-up
    NodeLockAll,   // air walls, by whom they stop
    NodeLockPlayer,
    PathMarks,        // drawn only
    NodeLockPlayer2,  // not seen by rays
    NodeLockMonster,
    Camera_0,  // the interface's cameras
    Hud = Camera_0 + 8,
    Tips = Camera_0 + 9,
    Unused = 31,  // what a missing layer masks to
};

constexpr uint32_t Mask(int layer) { return uint32_t{1} << (layer & 31); }
template <class... L>
constexpr uint32_t MaskOf(L... layers) {
    return (Mask(layers) | ... | 0u);
}

constexpr uint32_t kWalls = MaskOf(Wall, NodeLockAll, NodeLockPlayer);  // for who is thrown or rolls
constexpr uint32_t kCameras = 0xffe00000;                               // flat things, which never collide
// What rays find when they are not told.
constexpr uint32_t kRays = ~(kCameras | MaskOf(Interface, PathMarks, NodeLockPlayer2));

// The layers whose things stop those of this one, and set off triggers with them.
uint32_t Meeting(int layer);

int Find(std::string_view name);     // -1 when there is none; "UI" and "Camera_3" are names too
std::string_view NameOf(int layer);  // empty for a layer without a name

}  // namespace game::layers
