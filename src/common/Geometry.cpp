#include "common/Geometry.h"

#include <algorithm>
#include <cmath>

#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "schema/ConfigModel/SceneTransform.h"

namespace game::OtherTool {
namespace {

constexpr float kSky = 1000;    // rays to the ground start here
constexpr float kLift = 0.02f;  // keeps feet and shadows from flickering in the ground
constexpr float kStandingStill = 0.01f;

World& GetWorld() { return GameEntry::Base->GetWorld(); }

RayHit FindGround(float x, float z) {
    return GetWorld().Get<Physics>().Cast({x, kSky, z}, {0, -1, 0}, Physics::kUnlimited,
                                          layers::Mask(layers::Ground));
}

float TurnOf(Vec3 a, Vec3 b) { return Cross(a, b).y; }  // above 0: from a to b angles grow

double ToInches(float pixels) { return Round(pixels / GetWorld().Get<Picture>().GetDensity(), 2); }

}  // namespace

std::tuple<bool, Vec3> GetPointOnGround(float x, float z) {
    const RayHit hit = FindGround(x, z);
    if (!hit) return {false, {x, 0, z}};
    return {true, hit.m_Point + Vec3{0, kLift, 0}};
}

float GetPointOnGround_Y(float x, float z) {
    const RayHit hit = FindGround(x, z);
    return hit ? hit.m_Point.y + kLift : 0;
}

Vec3 StopBeforeWall(Vec3 from, Vec3 way, float room) {
    const RayHit wall = GetWorld().Get<Physics>().Cast(from, way, Length(way) + room, layers::kWalls);
    return wall ? Normalized(way) * std::max(wall.m_Distance - room, 0.0f) : way;
}

int32_t GetObstacleMask() { return layers::MaskOf(layers::Obstacle, layers::Scene); }

float GetAngle(Vec3 a, Vec3 b) {
    const float angle = Angle(a, b);
    return TurnOf(a, b) > 0 ? angle : -angle;
}

float GetPositiveAngle(Vec3 a, Vec3 b) {
    const float angle = Angle(a, b);
    return TurnOf(a, b) > 0 ? angle : 360 - angle;
}

float GetAngleByTwoVecter3(Vec3 from, Vec3 to) {
    const float angle = Angle(from, to);
    return TurnOf(from, to) >= 0 ? angle : -angle;
}

Vec3 RotateVector3(Vec3 vector, float angle) { return ConvertVector3To2(GetVecter2DRotate(vector, angle)); }

Vec3 GetVecter2DRotate(Vec3 vector, float angle) { return Turn({0, 1, 0}, angle) * vector; }

Vec3 GetDirByAngle(float angle, Vec3 forward) { return Normalized(GetVecter2DRotate(forward, angle)); }

Vec3 CalculateAlivePoint(Vec3 from, Vec3 to, float radius) { return to + Normalized(from - to) * radius; }

Vec3 WorldToUI(const Camera& interface, Vec3 point) {
    const Ptr<Camera> view = GetWorld().Get<Picture>().GetMainCamera();
    const Vec3 place = interface.ScreenToWorld(view->WorldToScreen(point));
    return {place.x, place.y, 0};
}

bool CheckIsReachDestPos(Vec3 position, Vec3 goal, Vec3 direction) {
    if (Length(direction) <= kStandingStill) return true;
    return Angle(direction, goal - position) >= 90;
}

double ScreenGeometryWidth() { return ToInches(GetWorld().Get<Picture>().GetSize().x); }
double ScreenGeometryHeight() { return ToInches(GetWorld().Get<Picture>().GetSize().y); }
double ScreenGeometryDiagonal() { return std::hypot(ScreenGeometryWidth(), ScreenGeometryHeight()); }

std::tuple<Vec3, Vec3, Vec3> GetPosAndRotationAndScale(const ConfigModel::SceneTransform& place) {
    return {{place.Postion_X, place.Postion_Y, place.Postion_Z},
            {place.Rotation_X, place.Rotation_Y, place.Rotation_Z},
            {place.Scale_X, place.Scale_Y, place.Scale_Z}};
}

}  // namespace game::OtherTool
