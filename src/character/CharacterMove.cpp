#include "action/appears/Move.h"
#include "action/states/Acts.h"
#include "buff/BuffBase.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "engine/physics/Physics.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

using CS = CHARACTER_STATE;
using Side = CharacterDirection;

void Character::Move(Vec3 direction, float speed) {
    if (direction == Vec3{}) return;
    const Vec3 way = Normalized(direction) * speed;
    m_Velocity = way + Vec3{0, GetCCManager().CharacterGravitySpeed, 0};
    GetCCManager().Move(way * GetWorld().GetClock().m_FrameTime);
}

bool Character::IsReadyState() const {
    return GetAI().IsInAnyState({CS::CS_IDLE, CS::CS_STOPMOVE, CS::CS_MOVE, CS::CS_LAND, CS::CS_INTERACTION});
}

bool Character::CanJump() const {
    if (IsHeld() || GetCCManager().IsHanging() || !GetCCManager().IsGround()) return false;
    const Ptr<Skill> skill =
        IsInState(CS::CS_SKILL) && GetSkills() ? GetSkills()->GetCurrentSkill() : nullptr;
    return (skill && skill->IsCurSkillCommon()) || IsReadyState();
}

bool Character::IsInAir() const {
    return !GetCCManager().IsGround() ||
           GetAI().IsInAnyState(
               {CS::CS_KNOCKDOWN, CS::CS_KNOCKFLY, CS::CS_BeHitToWallDown, CS::CS_JUMPUP, CS::CS_FALLDOWN});
}

float Character::Distance(const Character& target) const {
    const float gap = game::Distance(GetPosition(), target.GetPosition());
    return std::max(0.0f, gap - GetProperty().Radius - target.GetProperty().Radius);
}

void Character::SetCharacterDirection(Side side) {
    if (UseFaceType == SceneCharacterFace::Right) side = Side::Right;
    if (UseFaceType == SceneCharacterFace::Left) side = Side::Left;
    m_CharacterData->Direction = side;
}

// A figure that looks left is mirrored, so it shows the viewer the same side.
void Character::SetToDir(Vec3 direction) {
    GetObject().SetForward(direction);
    if (!m_CharacterModel) return;
    const ConfigModel::CharacterInfoInfo* row = m_CharacterData->CharacterInfo;
    float mirror = row && row->IS_MIRROR == 1 ? -1.0f : 1.0f;
    if (IsLockedToSides() && direction.x < 0) mirror = -mirror;
    const Vec3 scale = m_CharacterModel->GetScale();
    m_CharacterModel->SetScale({std::abs(scale.x) * mirror, scale.y, scale.z});
}

void Character::ForceSetToDir(Vec3 direction) {
    if (m_CharacterData->SummonedBind != 1) SetToDir(direction);
}

void Character::SetFaceDir(Vec3 direction) {
    if (direction == Vec3{}) return;
    if (IsLockedToSides()) return ForceSetToDir(GetCharacterDirection());
    const Vec3 flat{direction.x, 0, direction.z};
    if (Length(flat) <= 0.001f) return;
    const float seconds = GetWorld().GetClock().m_FrameTime;
    GetObject().SetRotation(
        Slerp(GetObject().GetRotation(), LookAlong(flat), seconds * GetProperty().TurningSpeed));
    if (!dynamic_cast<CharacterMount*>(this)) return;
    if (const RayHit ground = GetWorld().Get<Physics>().Cast(GetPosition(), {0, -1, 0})) {
        const Quat level = FromTo(GetObject().GetUp(), ground.m_Normal) * GetObject().GetRotation();
        GetObject().SetRotation(Slerp(GetObject().GetRotation(), level, seconds * 5));
    }
}

void Character::UpdateDirection(Vec3 point, bool forceSetToDir) {
    const Side side = point.x < GetPosition().x ? Side::Left : Side::Right;
    if (side == GetCharacterDirection()) return;
    SetCharacterDirection(side);
    if (forceSetToDir) ForceSetToDir(GetCharacterDirection());
}

void Character::UpdateDirection(float /*seconds*/) {
    if (GetAI().IsInAnyState({CS::CS_IDLE, CS::CS_MOVE, CS::CS_JUMPUP, CS::CS_FALLDOWN, CS::CS_SKILL}))
        return;
    if (IsLockedToSides()) SetFaceDir(GetCharacterDirection());
}

void Character::OnWallDataChange() {
    m_AllWallTags = GameEntry::SceneData->GetAllWallTags().value_or(std::vector<Ref<TriggerTag>>());
    m_HasWallTags = true;
}

// Walls that hold only who comes from one side. It is let through until it is clear of them.
void Character::CheckCollisionIgnore() {
    if (!m_HasWallTags) OnWallDataChange();
    const Ptr<CharacterController> body = GetCCManager().GetController();
    if (!body || m_AllWallTags.empty()) return;
    const Vec3 here = GetPosition();
    for (const Ref<TriggerTag>& tag : m_AllWallTags) {
        const Ptr<Collider> collider = tag ? tag->GetObject().Get<Collider>() : nullptr;
        if (!collider || (!tag->CheckCollisionOnLeft && !tag->CheckCollisionOnRight)) continue;
        const Object& wall = tag->GetObject();
        const Vec3 way = Vec3{here.x, wall.GetPosition().y, here.z} - wall.GetPosition();
        const bool isBefore = Cross(wall.GetForward(), way).y > 0;
        const float half = GetProperty().Radius + wall.GetScale().x * 0.5f;
        const bool isHeld = tag->CheckCollisionOnLeft ? isBefore : !isBefore;
        const bool isClear = tag->CheckCollisionOnLeft ? -way.x < -half : -way.x > half;
        if (!isHeld) body->SetIgnored(*collider, true);
        else if (isClear) body->SetIgnored(*collider, false);
    }
}

// Bosses: nobody pushes them, and they take their time to turn.
static bool IsHeavy(const Character& one) { return one.GetRow().CHARACTER_MASS >= 3; }

static bool CanBePushed(const Character& one) {
    return one.IsVisible() && !one.IsNetCharacter() && !one.IsSummonedBind() && !one.IsInVehicle &&
           !one.IsInAir() &&
           !one.GetAI().IsInAnyState({CS::CS_DIE, CS::CS_Dodge, CS::CS_DASH, CS::CS_BORN}) &&
           !dynamic_cast<const CharacterPet*>(&one) && !dynamic_cast<const CharacterNpc*>(&one);
}

// Nobody stands in a boss who has fallen.
static bool IsFallenBoss(const Character& one) {
    return IsHeavy(one) && one.IsInState(CS::CS_DIE) && one.IsVisible() && one.GetCCManager().IsGround();
}

// Nothing wakes him until the level does.
static bool IsAsleep(const Character& one) {
    const CharacterProperty& property = one.GetProperty();
    return (property.IsInvincible_AI || property.ImmunityHitDamage_AI) &&
           one.m_PlayAnimationAppear->IsActive() &&
           static_cast<const PlayAnimationAppear&>(*one.m_PlayAnimationAppear).GoesRoundAndRound();
}

static bool IsPerson(const Character& one) { return dynamic_cast<const CharacterNpc*>(&one); }

// His helpers make way for the player, and foes do not wait behind one who sleeps.
static bool MustYield(const Character& one, const Character& other) {
    if (IsHeavy(one) && !IsHeavy(other)) return false;
    if (IsPerson(other))  // they push nobody who stands, and others than the player fight beside them
        return other.IsVisible() &&
               (one.IsInState(CS::CS_MOVE) || (one.IsMainPlayer() && !other.IsInState(CS::CS_MOVE)));
    const bool isHelper = dynamic_cast<const CharacterSummoner*>(&other) &&
                          other.GetCharacterData()->CampType == one.GetCharacterData()->CampType;
    if (one.IsMainPlayer() ? isHelper : IsAsleep(other)) return false;
    return CanBePushed(other) || IsFallenBoss(other);
}

// Buffs make giants.
static float GetRoom(const Character& one) {
    const Ptr<Object> model = one.GetModel();
    const float grown = model ? model->GetScale().y / one.m_OwnSize : 1;
    return one.GetRow().MODEL_RADIUS * grown;
}

// What leaves him no room to pass the other one on this side.
static RayHit FindWall(const Character& one, const Character& other, Vec3 way, float apart) {
    return one.GetWorld().Get<Physics>().Cast(other.GetPosition() + Vec3{0, 1, 0}, way,
                                              apart + one.GetProperty().Radius, layers::kWalls);
}

// Straight aside from the way of whoever walks, to the side to which `flat` leads.
static Vec3 GetAside(const Character& walker, const Vec3& flat) {
    const Vec3 ahead = Normalized(walker.m_MoveAppear->m_MoveDir), across{ahead.z, 0, -ahead.x};
    return Dot(flat, across) < 0 ? -across : across;
}

// A person pushes whoever comes by straight aside from his way, to the side on which he is, or he would run
// on the spot; beside a wall he passes on the side away from it.
static Vec3 GetWayAside(const Character& one, const Character& other, const Vec3& flat, float apart) {
    const Vec3 aside = GetAside(one, flat);
    for (const Vec3 side : {aside, -aside})
        if (const RayHit wall = FindWall(one, other, side, apart)) return wall.m_Normal;
    return aside;
}

static bool IsLed(const Character& one) { return one.GetAI().IsStopAI && !one.m_IsRockerControl; }

// Whom a level leads passes others, too, a boss before his feet, but stops before who stands at his goal.
static Vec3 GetWayOfLed(const Character& one, const Character& other, const Vec3& flat, float apart) {
    const Vec3 way = one.m_MoveAppear->m_MovePoint - other.GetPosition();
    if (std::hypot(way.x, way.z) <= apart) return flat;
    return GetWayAside(one, other, IsHeavy(other) ? Vec3{0, 0, -1} : flat, apart);
}

// Nobody is pushed behind a boss, where one would not see him. Who walks against one slips past before him,
// unless a wall leaves no room there; another boss does so when he has fallen. Of two small ones who stands
// yields out of the other's way, or he would be pushed along before him. The player slips past a heavier one,
// too, and so does who has no target, past a friend: others would pass whom they strike at.
static Vec3 GetWayOut(const Character& one, const Character& other, const Vec3& flat, float apart) {
    const bool walks = one.IsInState(CS::CS_MOVE), isSmall = !IsHeavy(other) && !IsPerson(other);
    if (IsHeavy(one) && !(walks && IsFallenBoss(other))) return flat;
    if (walks && IsLed(one)) return GetWayOfLed(one, other, flat, apart);
    const bool isOnRound =
        !one.GetMyCurrentTarget() && one.GetCharacterData()->CampType == other.GetCharacterData()->CampType;
    const bool slips = isSmall && (one.IsMainPlayer() || isOnRound) &&
                       other.GetRow().CHARACTER_MASS > one.GetRow().CHARACTER_MASS;
    if (walks && (IsPerson(other) || slips)) return GetWayAside(one, other, flat, apart);
    if (isSmall) return !walks && other.IsInState(CS::CS_MOVE) ? flat + GetAside(other, flat) * apart : flat;
    const float slip = one.IsMainPlayer() ? 0.5f : 1.2f;  // the ways of others may lead behind him
    const float aside = walks ? slip * std::abs(flat.x) : 0;
    const RayHit wall = FindWall(one, other, {0, 0, -1}, apart);
    const Vec3 out = Normalized(Vec3{flat.x, 0, wall ? std::max(flat.z, aside) : std::min(flat.z, -aside)});
    if (!walks || !one.IsMainPlayer() || Dot(out, Normalized(one.m_MoveAppear->m_MoveDir)) > -0.95f)
        return out;
    return out + GetAside(one, out) * 0.5f;  // or he would run on the spot
}

// Two who stand in each other drift apart; the heavier one yields less, and who stands still not at all to
// lighter ones who come by, nor who strikes to whom a blow draws against him. Only another boss moves a boss.
void Character::KeepDistance(float seconds) {
    constexpr float kGap = 0.15f, kFastest = 6;
    if (!CanBePushed(*this) || IsAsleep(*this)) return;
    const float room = GetRoom(*this);
    for (const Ref<Character>& other : GameEntry::Character->GetAllCharacters()) {
        if (!other || other.Get() == this) continue;
        const Vec3 way = GetPosition() - other->GetPosition(), flat{way.x, 0, way.z};
        const float apart = room + GetRoom(*other) + kGap, deep = apart - Length(flat);
        if (deep <= 0 || !MustYield(*this, *other)) continue;
        const float mine = GetRow().CHARACTER_MASS, its = other->GetRow().CHARACTER_MASS;
        const auto passes = [deep](const Character& light, const Character& heavy) {
            if (light.IsInState(CS::CS_BE_HIT) && heavy.IsInState(CS::CS_SKILL))
                return deep < kGap && !IsHeavy(light);  // deeper, with a wall behind him, both yield
            return light.GetRow().CHARACTER_MASS < heavy.GetRow().CHARACTER_MASS &&
                   light.IsInState(CS::CS_MOVE) && heavy.IsInState(CS::CS_IDLE);
        };
        if (passes(*other, *this)) continue;
        const bool isHeavier = IsHeavy(*other) && !IsHeavy(*this);
        const bool yieldsAll = isHeavier || !CanBePushed(*other) || mine + its <= 0 || passes(*this, *other);
        const float share = yieldsAll ? 1 : its / (mine + its);
        const Vec3 out = GetWayOut(*this, *other, flat, apart);
        const Vec3 side =
            out == Vec3{} ? Vec3{GetId() < other->GetId() ? -1.0f : 1.0f, 0, 0} : Normalized(out);
        GetCCManager().Move(side * (std::min(deep, kFastest * seconds) * share));
    }
}

// The figure half faces the viewer. When it looks to the other side it turns there past him.
void Character::TurnFigure(float seconds) {
    constexpr float kAcross = 90;
    if (!m_FigureTurn) return;
    const float whole = IsHeavy(*this) ? 0.3f : 0.12f;
    const bool looksLeft = m_CharacterModel->GetScale().x < 0;
    if (std::exchange(m_LooksLeft, looksLeft) != looksLeft) m_FlipTime = whole;
    else if (m_FlipTime <= 0) return;
    m_FlipTime = std::max(m_FlipTime - seconds, 0.0f);
    m_FigureTurn->SetLocalEuler({0, Lerp(m_FigureYaw, kAcross, m_FlipTime / whole), 0});
}

// Only for who has something lying there.
void Character::UpdateShadowYValue() {
    constexpr int32_t kOnGround = 3;
    const bool hasShadow = m_StaticShadow && m_StaticShadow->IsActive();
    if (!hasShadow && std::ranges::none_of(GetBuffs().GetAllBuffs(), [](const Shared<BuffBase>& buff) {
            return buff->GetBuffInfo().Effect_Follow_Type == kOnGround;
        }))
        return;
    const RayHit ground = GetWorld().Get<Physics>().Cast(GetPosition() + Vec3{0, 10, 0}, {0, -1, 0},
                                                         Physics::kUnlimited, layers::Mask(layers::Ground));
    if (!ground) return;
    RayHitPos = ground.m_Point + Vec3{0, 0.1f, 0};
    if (hasShadow) m_StaticShadow->SetPosition(RayHitPos);
}

void Character::MoveToPoint(Vec3 to, const Callback<bool, Vec3>& found, bool ignoreWall) {
    if (IsInFinding) return;
    if (!ignoreWall) {
        const float edge = 0.7f + GetProperty().Radius;
        to.x = Clamp(to.x, GameEntry::Camera->GetMaxLeft() + edge, GameEntry::Camera->GetMaxRight() - edge);
    }
    const Vec3 here = GetPosition();
    Paths& paths = GetWorld().Get<Paths>();
    if (game::Distance(here, to) < 0.2f || !paths.CanSearch()) return found(false, here);
    IsInFinding = true;
    m_PathFound = found;
    m_PathGoal = to;
    paths.Search(GetObject(), here, to, On(&Character::OnPath, this));
}

// For whoever develops: the way lies there for a while.
static void MarkPath(World& world, const Path& path) {
    constexpr float kSize = 0.5f, kHeight = 1;
    for (const Vec3 point : path.m_Points) {
        const Ptr<Object> mark = world.Spawn("Figures/Cube.template");
        if (!mark) return;
        mark->SetPosition({point.x, kHeight, point.z});
        mark->SetScale({kSize, kSize, kSize});
        mark->SetTreeLayer(layers::PathMarks);
        mark->DestroyAfter(10);
    }
}

void Character::OnPath(const Path& path) {
    IsInFinding = false;
    const Callback<bool, Vec3> found = std::exchange(m_PathFound, {});
    if (path.m_Error) {
        AStartPath.reset();
        return found(false, m_PathGoal);
    }
    AStartPath = path;
    if (GlobalCacheValueManager::IsAStarCheck && BelongsToPlayer()) MarkPath(GetWorld(), path);
    found(true, path.m_End);
}

}  // namespace game
