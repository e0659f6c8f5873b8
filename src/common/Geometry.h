#pragma once

#include <tuple>

#include "engine/picture/Camera.h"

namespace ConfigModel {
struct SceneTransform;
}

// Where the ground is, and which way angles turn. Angles are degrees around the vertical axis; a positive one
// turns +z toward +x.
namespace game::OtherTool {

// The ground under a place, a little lifted. Over a hole: false, and height 0.
//     const auto [isGround, point] = OtherTool::GetPointOnGround(x, z);
std::tuple<bool, Vec3> GetPointOnGround(float x, float z);
float GetPointOnGround_Y(float x, float z);
int32_t GetObstacleMask();

float GetAngle(Vec3 a, Vec3 b);                  // from -180, for opposite ones, to below 180
float GetPositiveAngle(Vec3 a, Vec3 b);          // above 0, up to 360 for equal ones
float GetAngleByTwoVecter3(Vec3 from, Vec3 to);  // above -180, up to 180 for opposite ones
inline float TrueAngle(float angle) { return angle; }
Vec3 RotateVector3(Vec3 vector, float angle);  // laid flat
Vec3 GetVecter2DRotate(Vec3 vector, float angle);
Vec3 GetDirByAngle(float angle, Vec3 forward);  // of length 1
inline Vec3 ConvertVector3To2(Vec3 vector) { return {vector.x, 0, vector.z}; }
Vec3 CalculateAlivePoint(Vec3 from, Vec3 to, float radius);  // beside `to`, on the side of `from`
Vec3 WorldToUI(const Camera& interface, Vec3 point);  // where the interface lies over a point of the world
// The way, or as much of it as leaves room before a wall.
Vec3 StopBeforeWall(Vec3 from, Vec3 way, float room);
// Also when the goal has been passed, and for who does not move.
bool CheckIsReachDestPos(Vec3 position, Vec3 goal, Vec3 direction);

// The window's size in inches.
double ScreenGeometryWidth();
double ScreenGeometryHeight();
double ScreenGeometryDiagonal();

// Position, turn in degrees, and scale.
std::tuple<Vec3, Vec3, Vec3> GetPosAndRotationAndScale(const ConfigModel::SceneTransform& place);

}  // namespace game::OtherTool
