#pragma once

#include <vector>

#include "character/CharacterProperty.h"
#include "combat/Attack.h"
#include "engine/Object.h"

// The geometry of the fight, and small helpers that skills, bullets and the AI share. Lengths are in metres,
// angles in degrees around the vertical axis.
namespace game::BattleHelper {

// Who or what may lie in an area: a place, a body around it, and what it reaches from and up to.
struct Body {
    Vec3 m_Position;
    float m_Radius = 0;
    float m_Low = 0, m_Top = 0;
    const CharacterProperty* m_Property = nullptr;  // tells how wide its model is; none for things
};

// Where an area is measured from, the way ahead, and its height, half of which lies below that place.
struct AreaOrigin {
    AreaOrigin(const Object& from, Vec3 offset, float high, float offsetAngle = 0);
    AreaOrigin(Vec3 position, float high) : m_Position(position), m_High(high) {}

    Vec3 m_Position;
    Vec3 m_Forward{0, 0, 1};  // flat, of length 1
    float m_High;
};

// The area queries of fighters and scene units ask these of each candidate.
bool IsInSector(const AreaOrigin& from, const Body& target, float radius, float angle);
bool IsInRect(const AreaOrigin& from, const Body& target, float halfWidth, float length);
bool IsInCircle(const AreaOrigin& from, const Body& target, float radius);

// Round models are measured from their middle, walls from their face; `isReduce` takes off both bodies.
float GetCharactersDistance(const CharacterProperty& owner, const CharacterProperty* target, Vec3 ownerPos,
                            Vec3 targetPos, bool isReduce);

// Where a stage strikes or shows itself, seen from its fighter; some professions are taller.
Vec3 GetAreaPosition(std::string_view areaPosition, int32_t job, std::string_view professionPosition);
Vec3 Mirrored(Vec3 offset, const Character& owner);  // as it is for who looks left, or not

// How many a stage may hit, with what passive skills add; and the list without the others.
int32_t GetDamageNumberLimit(const Character& owner, const SkillStageRow& stage, int32_t limit);
void SetDamageNumberLimit(const Character& owner, std::vector<Ref<Character>>& targets,
                          const SkillStageRow& stage, int32_t limit);

// Fighters that play by themselves: 1 dodges, 2 to 4 jump; in the air 3 strikes, 4 falls on somebody.
bool PlayerAIMoveAppear(int32_t type, Ptr<Character> player, Vec3 direction);
bool AttackInJumpState(int32_t type, Character& owner);
Vec3 GetCharacterMoveDir(const Character& owner, uint32_t layers, float distance);  // sideways, off walls

// Whether a stick pointing there turns who looks to that side.
bool GetCharacterDirectionByRockerControl(Vec3 stick, CharacterDirection direction);

// How fast a body must move along the ground to land there; 0 when it would not fly.
float GetFlyHoriSpeed(float gravitySpeed, float gravity, Vec3 end, Vec3 current);
float GetKnockFlyHoriSpeed(float gravitySpeed, float gravity, Vec3 end, Vec3 current);  // in physics steps

// Whether a wall is hit that way, and the height there; 0 when nothing is.
bool GetHitWallPoint(Vec3 start, Vec3 direction, float& height);
// Whether the way crosses that x; the time is then cut to what leads there.
bool JudgeIsHitWall(Vec3 start, float wallX, Vec3 end, float& time);
bool GetDistanceFromCharacterAndGround(const Character* character);  // it stands on the ground, nearly

struct ClipPlanePoints {
    static const ClassOf<ClipPlanePoints> s_Class;
    Vec3 UpperLeft, UpperRight, LowerLeft, LowerRight;
};
ClipPlanePoints ClipPlaneAtNear(Vec3 position);  // the main camera's near plane, seen from there

bool IsInQuad(Vec3 target, Vec3 v0, Vec3 v1, Vec3 v2, Vec3 v3);  // a quadrilateral on the ground
std::vector<Vec3> GetRectBorder(const Object& owner, float width, float length, float angle = 0);
Vec3 GetPointInCircle(Vec3 center, float radius, float angle);
std::vector<float> GetAngle(int32_t count);  // random ones, well apart
float ClampAngle(float angle, float low, float high);
int32_t ValueInverting(std::string_view value, bool percent);
bool isFloat(std::string_view text);
float Multiply(float p1x, float p1y, float p2x, float p2y, float p0x, float p0y);

}  // namespace game::BattleHelper

namespace game {
extern const ClassInfo kBattleHelper;  // for scripts
}  // namespace game
