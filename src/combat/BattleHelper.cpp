/*
 * Answers the questions of geometry that combat asks: who stands inside an attack's area, how fast
 * a thrown body must fly to land on a spot, whether a path meets a wall. The area tests take an
 * AreaOrigin and a Body and check the ground plan and the height apart from each other. Other
 * functions start dodges, jumps and attacks in the air, or convert values for scripts. Nothing is
 * remembered between calls; what varies comes from the arguments, the world's physics, the camera
 * and GameRandom.
 */
#include "combat/BattleHelper.h"

#include "action/states/Air.h"
#include "action/states/Ground.h"
#include "base/Random.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "engine/Settings.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Camera.h"
#include "scene/CameraComponent.h"

namespace game::BattleHelper {
namespace {

// Both enums are compared with plain integers that come from outside, so their values must stay as
// they are.
enum Model { kRound = 1, kWall = 2 };
enum Evasion { kDodge = 1, kJump = 2, kJumpAttack = 3, kFalldownAttack = 4 };

constexpr float kRayFromAbove = 2, kNearGround = 0.2f;
constexpr float kFarWall = 1000;
constexpr float kLiftOnGround = 0.02f, kLiftOnWall = 0.25f;
constexpr int kStraightJumps = 30;  // of a hundred

Vec3 Flat(Vec3 vector) { return {vector.x, 0, vector.z}; }

// The area reaches half its height up and down from its position. Comparisons are strict, so
// touching is a miss: an area 2 high around height 1 spans 0 to 2 and misses a target that begins
// at 2.
bool IsHigh(const AreaOrigin& from, const Body& target) {
    const float top = from.m_Position.y + from.m_High * 0.5f, low = top - from.m_High;
    return target.m_Low < top && low < target.m_Top && top != target.m_Top;
}

// Two spans meet when the lower of their tops lies within the other span, which gives the two
// cases here. The ends count: an area from 0 to 2 does reach a target that begins at 2.
bool IsHighOrTouches(const AreaOrigin& from, const Body& target) {
    const float top = from.m_Position.y + from.m_High * 0.5f, low = top - from.m_High;
    return (target.m_Low <= top && top <= target.m_Top) || (low <= target.m_Top && target.m_Top <= top);
}

// From middle to middle; a wall is near wherever one stands before it.
float GetModelDistance(const CharacterProperty* target, Vec3 from, Vec3 to) {
    if (!target) return Distance(from, to);
    // Before a wall only the depth counts: with radius 3, a point 2 aside and 1 in front is 1
    // away, not 2.24.
    if (target->ModelType == kWall && target->Radius >= std::abs(to.x - from.x))
        return std::abs(to.z - from.z);
    // Models of other kinds are at distance 0 from everywhere.
    return target->ModelType == kWall || target->ModelType == kRound ? Distance(from, to) : 0;
}

// Measures to the target's edge and ignores height: a target of radius 1 whose middle is 3.5 away
// is within 3, as 2.5 is left.
bool IsWithin(const AreaOrigin& from, const Body& target, float radius) {
    return GetModelDistance(target.m_Property, Flat(from.m_Position), Flat(target.m_Position)) -
               target.m_Radius <
           radius;
}

RayHit CastDown(const Object& from, Vec3 start, float length) {
    return from.GetWorld().Get<Physics>().Cast(start, {0, -1, 0}, length, layers::Mask(layers::Ground));
}

}  // namespace

// The offset is added along the world's axes and does not turn with the object; Mirrored prepares
// it for one who faces left. The forward direction is flattened before it is normalized, so
// looking up or down does not shorten it.
AreaOrigin::AreaOrigin(const Object& from, Vec3 offset, float high, float offsetAngle)
    : m_Position(from.GetPosition() + offset),
      m_Forward(Turn({0, 1, 0}, offsetAngle) * Normalized(Flat(from.GetForward()))),
      m_High(high) {}

bool IsInSector(const AreaOrigin& from, const Body& target, float radius, float angle) {
    const Vec3 way = target.m_Position - from.m_Position;
    // On the very spot there is no direction to measure an angle from, so the target counts as
    // hit.
    if (IsNear(way, {})) return true;
    // The angle is the whole opening, so 90 reaches 45 degrees to either side.
    return IsWithin(from, target, radius) && Angle(Flat(way), from.m_Forward) <= angle * 0.5f &&
           IsHigh(from, target);
}

bool IsInRect(const AreaOrigin& from, const Body& target, float halfWidth, float length) {
    const Vec3 way = target.m_Position - from.m_Position;
    if (IsNear(way, {})) return true;
    // Forward turned by a quarter: (0, 0, 1) gives (1, 0, 0). Its product with the way tells how
    // far aside the target's middle is; the target's radius plays no part.
    const Vec3 right{from.m_Forward.z, 0, -from.m_Forward.x};
    const float ahead = Dot(from.m_Forward, Flat(way));
    return ahead >= 0 && ahead <= length && std::abs(Dot(right, Flat(way))) < halfWidth &&
           IsHighOrTouches(from, target);
}

bool IsInCircle(const AreaOrigin& from, const Body& target, float radius) {
    return IsWithin(from, target, radius) && IsHigh(from, target);
}

float GetCharactersDistance(const CharacterProperty& owner, const CharacterProperty* target, Vec3 ownerPos,
                            Vec3 targetPos, bool isReduce) {
    const float distance = GetModelDistance(target, ownerPos, targetPos);
    if (!target || !isReduce) return distance;
    const bool isMeasured = target->ModelType == kRound || target->ModelType == kWall;
    // Both sizes come off, so 5 between the middles with radii 1 and 0.5 leaves 3.5. The result is
    // negative when the two overlap.
    return distance - (isMeasured ? target->Radius : 0) -
           (owner.ModelType == kRound ? owner.Radius : owner.ModelWidth);
}

Vec3 GetAreaPosition(std::string_view areaPosition, int32_t job, std::string_view professionPosition) {
    Vec3 position = OtherTool::SplitToVector3(areaPosition, "|");
    if (job < 1 || professionPosition.empty()) return position;
    const std::vector<std::string> heights = OtherTool::SplitToStringList(professionPosition);
    // Jobs count from 1, so job 2 takes the second height. It is added to the area's own; a job
    // past the end of the list changes nothing.
    if (const auto index = static_cast<size_t>(job); index <= heights.size())
        position.y += StringUtil::ToFloat(heights[index - 1]);
    return position;
}

// Facing left is half a turn about the vertical axis, so x and z both change sign: (1, 2, 3)
// becomes (-1, 2, -3).
Vec3 Mirrored(Vec3 offset, const Character& owner) {
    return owner.GetCharacterDirection() == CharacterDirection::Left ? Vec3{-offset.x, offset.y, -offset.z}
                                                                     : offset;
}

int32_t GetDamageNumberLimit(const Character& owner, const SkillStageRow& stage, int32_t limit) {
    return limit + owner.GetModifiers().GetSkillDamageNumberLimitChange(stage);
}

void SetDamageNumberLimit(const Character& owner, std::vector<Ref<Character>>& targets,
                          const SkillStageRow& stage, int32_t limit) {
    // Kept at 0 or more before the cast, as a negative number would become a huge size and let
    // everyone through. The first targets stay, so their order decides who is hit.
    const auto most = static_cast<size_t>(std::max(GetDamageNumberLimit(owner, stage, limit), 0));
    if (targets.size() > most) targets.resize(most);
}

bool PlayerAIMoveAppear(int32_t type, Ptr<Character> player, Vec3 direction) {
    if (!player || !player->IsAvailable()) return false;
    if (type == kDodge) {
        if (!player->CanDodge()) return false;
        player->Dodge({direction.x, direction.y, 0});
        return true;
    }
    // The two attacks from the air begin as a plain jump, too; AttackInJumpState does the rest
    // once he is rising.
    if (type < kJump || type > kFalldownAttack || !player->CanJump()) return false;
    const bool isRunning = player->IsInState(CHARACTER_STATE::CS_MOVE) && player->m_MoveAppear &&
                           player->m_MoveAppear->GetMoveMode() == MoveMode::ForwardRun;
    const CharacterDirection side = direction.x < 0 ? CharacterDirection::Left : CharacterDirection::Right;
    // Only a draw above the limit passes the direction on; otherwise the jump knows just the side
    // and whether he ran.
    if (GameRandom.Int(0, 100) > kStraightJumps) StartJump(*player, {side, isRunning, direction});
    else StartJump(*player, {side, isRunning});
    return true;
}

bool AttackInJumpState(int32_t type, Character& owner) {
    const Ptr<SkillController> skills = owner.GetSkills();
    if (!skills || !owner.IsInState(CHARACTER_STATE::CS_JUMPUP)) return false;
    int32_t id = 0;
    if (type == kJumpAttack) id = owner.JumpAttackSkillId;
    // Ground found within FalldownAttackHigh below him leaves the id at 0, since this attack needs
    // room to fall.
    if (type == kFalldownAttack &&
        !CastDown(owner.GetObject(), owner.GetPosition(), owner.GetProperty().FalldownAttackHigh))
        id = owner.FalldownAttackSkillId;
    const Ptr<Skill> skill = skills->GetSkill(id);
    if (!skill || !skills->CheckSkillCastState(id)) return false;
    skills->ReleaseSkill(skill);
    return true;
}

Vec3 GetCharacterMoveDir(const Character& owner, uint32_t layers, float distance) {
    Vec3 way{owner.GetCharacterDirection() == CharacterDirection::Left ? -1.0f : 1.0f, 0, 0};
    Physics& physics = owner.GetWorld().Get<Physics>();
    // The ray begins in his middle, so his radius is added to the distance. The way back is not
    // tested.
    if (physics.Cast(owner.GetPosition(), way, owner.GetProperty().Radius + distance, layers)) way = -way;
    // With x at 1 or -1 this slants the way by 45 degrees at most; normalizing keeps the slanted
    // way from being longer.
    way.z = static_cast<float>(GameRandom.Int(-1, 1));
    return Normalized(way);
}

// True when the stick points away from where he faces, so that he has to turn. A stick straight up
// or down is at 90 degrees and turns nobody.
bool GetCharacterDirectionByRockerControl(Vec3 stick, CharacterDirection direction) {
    const float angle = Angle({1, 0, 0}, stick);
    if (angle < 90) return direction != CharacterDirection::Right;
    return angle > 90 && direction != CharacterDirection::Left;
}

float GetFlyHoriSpeed(float gravitySpeed, float gravity, Vec3 end, Vec3 current) {
    const float drop = current.y - OtherTool::GetPointOnGround_Y(end.x, end.z);
    // Not positive when the ground at the end lies above the peak, and the speed is then 0. Rising
    // at 10 against a gravity of 20 over level ground gives 100, thus (10 + 10) / 20 = 1 second in
    // the air.
    const float landing = gravitySpeed * gravitySpeed + 2 * gravity * drop;  // the square of his speed down
    const float seconds = landing > 0 ? (gravitySpeed + std::sqrt(landing)) / gravity : 0;
    return seconds > 0 ? Length(Flat(end - current)) / seconds : 0;
}

// Like GetFlyHoriSpeed, but counts the fall in whole physics steps, as a body moved step by step
// lands at another moment than the smooth curve says.
float GetKnockFlyHoriSpeed(float gravitySpeed, float gravity, Vec3 end, Vec3 current) {
    constexpr float kStep = settings::kPhysicsStep;
    float height = current.y, rise = 0;
    if (gravitySpeed > 0) {
        const float steps = std::floor(gravitySpeed / (kStep * gravity));
        // The sum of all rising steps, each slower by kStep * gravity. A start of 2.5 such units
        // has steps = 2 and climbs 2.5 + 1.5 + 0.5 = 4.5 units of kStep * kStep * gravity.
        height += kStep * (steps + 1) * gravitySpeed - 0.5f * kStep * kStep * (steps + 1) * gravity * steps;
        rise = gravitySpeed / gravity;
        // The fall then begins from rest; a body that was already sinking skips this block and
        // keeps its speed for push.
        gravitySpeed = 0;
    }
    const float pull = kStep * kStep * gravity, push = 2 * kStep * gravitySpeed, d = pull - push;
    const float drop = std::abs(height - OtherTool::GetPointOnGround_Y(end.x, end.z));
    // Solves for the number of steps whose growing falls add up to drop. From rest with drop = 6 *
    // pull, the root is 7 * pull, which gives (7 - 1) / 2 = 3 steps: 1 + 2 + 3 = 6.
    const float steps = std::floor((std::sqrt(d * d + 8 * pull * drop) - d) / (2 * pull));
    const float seconds = rise + kStep * steps;
    return seconds > 0 ? Length(Flat(end - current)) / seconds : 0;
}

bool GetHitWallPoint(Vec3 start, Vec3 direction, float& height) {
    const RayHit hit = GameEntry::Camera->GetWorld().Get<Physics>().Cast(
        start, direction, kFarWall, layers::kWalls | layers::Mask(layers::Ground));
    const bool isGround = hit && hit.GetLayer() == layers::Ground;
    // Set for ground as well, though only a wall returns true: a hit at height 1 gives 1.02 on
    // ground and 1.25 on a wall. Without a hit it is 0.
    height = hit ? hit.m_Point.y + (isGround ? kLiftOnGround : kLiftOnWall) : 0;
    return hit && !isGround;
}

bool JudgeIsHitWall(Vec3 start, float wallX, Vec3 end, float& time) {
    // Starting on the wall counts, ending on it does not. Start and end therefore differ in x
    // whenever this holds, and the division below cannot be by zero.
    const bool isCrossed = (start.x <= wallX && wallX < end.x) || (start.x >= wallX && wallX > end.x);
    // Cut to the moment of crossing: from 0 to 8 with the wall at 2, a time of 4 becomes 1.
    if (isCrossed) time *= std::abs((wallX - start.x) / (end.x - start.x));
    return isCrossed;
}

// Tells whether there is ground up to 0.2 below him. The ray starts 2 above, so feet that have
// sunk in a little still find it.
bool GetDistanceFromCharacterAndGround(const Character* character) {
    return character && CastDown(character->GetObject(), character->GetPosition() + Vec3{0, kRayFromAbove, 0},
                                 kRayFromAbove + kNearGround);
}

ClipPlanePoints ClipPlaneAtNear(Vec3 position) {
    const Ptr<Camera> camera = GameEntry::Camera ? GameEntry::Camera->GetMainCamera() : nullptr;
    if (!camera) return {};
    const std::vector<Vec3> corners = GameEntry::Camera->GetCorners(camera->GetNear());
    // Moves the corners as if the camera stood at the given position, with its rotation unchanged.
    const Vec3 way = position - camera->GetObject().GetPosition();
    return {corners[0] + way, corners[1] + way, corners[2] + way, corners[3] + way};
}

// Between two opposite edges the point is on different sides of them, so the product is negative,
// or 0 on an edge. The corners have to be given in order around the shape; height is ignored.
bool IsInQuad(Vec3 target, Vec3 v0, Vec3 v1, Vec3 v2, Vec3 v3) {
    const auto side = [&](Vec3 a, Vec3 b) { return Multiply(target.x, target.z, a.x, a.z, b.x, b.z); };
    return side(v0, v1) * side(v3, v2) <= 0 && side(v3, v0) * side(v2, v1) <= 0;
}

// The near side's middle is at the owner. The corners come as near left, near right, far left, far
// right, so the last two must be swapped for IsInQuad.
std::vector<Vec3> GetRectBorder(const Object& owner, float width, float length, float angle) {
    const Quat turn = owner.GetRotation() * Turn({0, 1, 0}, angle);
    const Vec3 side = turn * Vec3{width * 0.5f, 0, 0}, ahead = turn * Vec3{0, 0, length};
    const Vec3 left = owner.GetPosition() - side, right = owner.GetPosition() + side;
    return {left, right, left + ahead, right + ahead};
}

// Degrees run from the x axis towards z: 0 is at +x and 90 at +z.
Vec3 GetPointInCircle(Vec3 center, float radius, float angle) {
    const float turn = angle * 0.0174532925f;
    return center + Vec3{radius * std::cos(turn), 0, radius * std::sin(turn)};
}

// Each angle is a random step past the one before: for 4 angles, steps lie between 60 and 120.
// They are not brought back below 360. A count of 1 never reaches the division, and 0 or less
// gives an empty list.
std::vector<float> GetAngle(int32_t count) {
    if (count > 360) throw std::invalid_argument("so many angles cannot be apart");
    std::vector<float> angles;
    for (int32_t i = 0; i < count; ++i)
        angles.push_back(i == 0 ? GameRandom.Float(0, 360)
                                : angles.back() + static_cast<float>(
                                                      GameRandom.Int(180 / (count - 1), 360 / (count - 1))));
    return angles;
}

float ClampAngle(float angle, float low, float high) {
    if (std::abs(angle) > 360) {
        const float rest = std::fmod(angle, 360.0f);
        // The remainder keeps its sign, so -450 becomes -90. Full turns stay at 360 or -360 rather
        // than 0, so 720 is clamped as 360.
        angle = rest == 0 ? std::copysign(360.0f, angle) : rest;
    }
    return Clamp(angle, low, high);
}

int32_t ValueInverting(std::string_view value, bool percent) {
    const double number = StringUtil::Find<double>(value).value_or(0);
    constexpr double kExact = 1e6;  // 0.0003 is no whole 3 else
    // With percent, the number becomes ten-thousandths: 0.25 gives 2500. Text that is no number
    // counts as 0.
    return Truncate(percent ? std::round(number * 10000 * kExact) / kExact : number);
}

bool isFloat(std::string_view text) { return StringUtil::Find<float>(text).has_value(); }

// The cross product of the ways from p0 to p1 and to p2; its sign tells the side and 0 means one
// line. Around the origin, (1, 0) and (0, 1) give 1, and swapped -1.
float Multiply(float p1x, float p1y, float p2x, float p2y, float p0x, float p0y) {
    return (p1x - p0x) * (p2y - p0y) - (p2x - p0x) * (p1y - p0y);
}

}  // namespace game::BattleHelper

namespace game {

const ClassOf<BattleHelper::ClipPlanePoints> BattleHelper::ClipPlanePoints::s_Class{
    "ClipPlanePoints",
    Field("UpperLeft", &ClipPlanePoints::UpperLeft),
    Field("UpperRight", &ClipPlanePoints::UpperRight),
    Field("LowerLeft", &ClipPlanePoints::LowerLeft),
    Field("LowerRight", &ClipPlanePoints::LowerRight),
};

// Scripts get IsInQuad under the name IsInRect; the area test called IsInRect here is not offered
// to them.
const ClassInfo kBattleHelper{
    "BattleHelper",
    nullptr,
    {
        Function("GetAreaPosition", &BattleHelper::GetAreaPosition),
        Function("PlayerAIMoveAppear", &BattleHelper::PlayerAIMoveAppear),
        Function("AttackInJumpState", &BattleHelper::AttackInJumpState),
        Function("GetCharacterDirectionByRockerControl", &BattleHelper::GetCharacterDirectionByRockerControl),
        Function("GetFlyHoriSpeed", &BattleHelper::GetFlyHoriSpeed),
        Function("GetKnockFlyHoriSpeed", &BattleHelper::GetKnockFlyHoriSpeed),
        Function("ClipPlaneAtNear", &BattleHelper::ClipPlaneAtNear),
        Function("IsInRect", &BattleHelper::IsInQuad),
        Function("GetPointInCircle", &BattleHelper::GetPointInCircle),
        Function("GetAngle", &BattleHelper::GetAngle),
        Function("ClampAngle", &BattleHelper::ClampAngle),
        Function(
            "ValueInverting",
            +[](std::optional<std::string> value, bool percent) {
                return BattleHelper::ValueInverting(value.value_or(""), percent);
            }),
        Function(
            "isFloat",
            +[](std::optional<std::string> text) { return BattleHelper::isFloat(text.value_or("")); }),
        Function("Multiply", &BattleHelper::Multiply),
    },
};

}  // namespace game
