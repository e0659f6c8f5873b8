/*
 * Describes shots and has them shown. A shot comes from a cast of this game, from a message about
 * another's shot, or from a script; each way fills a BulletData and ends in ShowBullet, which
 * gives it an id, puts it on m_AllBulletData and asks for its entity. The first two let the row
 * choose the class, while scripts name it themselves. The list is what later calls search by index
 * and owner, until the shot is hidden.
 */
#include "combat/BulletComponent.h"

#include "base/Random.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/SyncState.h"
#include "character/kinds/Kinds.h"
#include "combat/BattleHelper.h"
#include "combat/BattleManager.h"
#include "combat/RowNumbers.h"
#include "combat/SkillController.h"
#include "combat/bullets/Bullets.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "config/UnknownKind.h"
#include "config/tables/SkillTables.h"
#include "core/PlainMembers.h"
#include "effect/GroundMarks.h"
#include "framework/EventModule.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

// A row with another value gets neither place nor direction from FindBirth, apart from what
// AimAtPlace and BORN_RADIUS do.
enum Born { kAtShooter = 0, kAtTarget = 1 };  // BORN_POSTION
constexpr int32_t kPriority = 95;

// One that hits once ends there; one that hits more often flies on.
const ClassInfo* FindKind(const BulletData& data) {
    // MaxHitCount has to be set before this is asked, as it chooses between the two straight
    // kinds.
    switch (static_cast<BulletType>(data.ProjectileInfo->LAUNCH_MOVE_TYPE)) {
        case BulletType::HoriBullet:
            if (data.MaxHitCount == 1) return &HoriOnceBullet::s_Class;
            return &HoriThroughBullet::s_Class;
        case BulletType::Follow: return &FollowBullet::s_Class;
        case BulletType::AreaDuration: return &AreaDurationBullet::s_Class;
        case BulletType::MoveBomb: return &MoveBombBullet::s_Class;
        case BulletType::Grasp: return &GraspBullet::s_Class;
        case BulletType::Bounce: return &BounceBullet::s_Class;
    }
    // Reached by numbers that no case names. The caller then shows nothing and returns 0.
    LogUnknownKind("ProjectileInfo", data.ProjectileInfo->ID, "LAUNCH_MOVE_TYPE",
                   data.ProjectileInfo->LAUNCH_MOVE_TYPE);
    return nullptr;
}

// A bomb comes down on the mark that its thrower has set.
bool IsLobbed(const ProjectileRow& row) {
    return row.IS_GRAVITY == 1 && static_cast<BulletType>(row.LAUNCH_MOVE_TYPE) == BulletType::MoveBomb;
}

// Only x and z are used; the height of the point that is passed in does not matter.
Vec3 GetGround(Vec3 point) { return std::get<1>(OtherTool::GetPointOnGround(point.x, point.z)); }

// The player's own shots, and those of his pet.
bool IsReported(Character& shooter) {
    const auto* pet = dynamic_cast<CharacterPet*>(&shooter);
    return IsOnline() &&
           (shooter.BelongsToPlayer() || (pet && pet->m_Master && pet->m_Master->BelongsToPlayer()));
}

// Scripts hand in copies, which are gone before it hits.
const SkillStageRow* FindKept(const SkillStageRow& stage) {
    // The data keeps a pointer to the row for longer than the call, so it has to be the table's
    // own row, found again by its two ids.
    const auto* kept = DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(
        stage.SKILL_GROUP, stage.SKILL_STAGE_ID);
    if (kept) return kept;
    throw std::invalid_argument("skill " + std::to_string(stage.SKILL_GROUP) + " has no stage " +
                                std::to_string(stage.SKILL_STAGE_ID));
}

// Scripts choose the kind of a shot themselves, each by a function of its own. Their row may be a copy: the
// table's stays.
Shared<BulletData> Describe(Character& character, Skill& skill, const SkillStageRow& stage,
                            const ProjectileRow& row, Vec3 position, Vec3 direction,
                            const Shared<SkillDamageInfo>& cast, int32_t index, float life) {
    const Shared<BulletData> data = new BulletData;
    // An index of 0 is replaced by the entity id in ShowBullet.
    data->m_BulletIndex = index;
    data->Owner = &character;
    data->Skill = &skill;
    data->SkillStageInfo = FindKept(stage);
    data->ProjectileInfo = DataConfigProjectileInfoInfoList::Singleton().GetInfoById(row.ID);
    // A script that names an unknown shot gets an exception, whereas a cast with an unknown id
    // just throws nothing.
    if (!data->ProjectileInfo) throw std::invalid_argument("there is no shot " + std::to_string(row.ID));
    data->SkillDamageInfo = cast;
    data->Position = position;
    data->MoveDir = direction;
    // One hit unless the function that called this sets another number afterwards.
    data->MaxHitCount = 1;
    data->DestoryTime = life;
    return data;
}

// The parameters that the script functions have in common. DESCRIBE uses them by name, so a name
// changed here must be changed there too.
#define SHOT                                                                                         \
    BulletComponent &self, Character &character, Skill &skill, const SkillStageRow &stage,           \
        const ProjectileRow &row, Vec3 position, Vec3 direction, const Shared<SkillDamageInfo>&cast, \
        int32_t index, float life
#define DESCRIBE Describe(character, skill, stage, row, position, direction, cast, index, life)

int32_t SpawnHoriOnceBullet(SHOT, float delay) {
    const Shared<BulletData> data = DESCRIBE;
    data->DelayTime = delay;
    return self.ShowBullet(HoriOnceBullet::s_Class, data);
}

// Scripts call ShowBullet directly, so this stays a piercing shot even when `hits` is 1; FindKind
// would make it one that ends at its first hit.
int32_t SpawnHoriThroughBullet(SHOT, int32_t isMultiple, float delay, int32_t hits) {
    const Shared<BulletData> data = DESCRIBE;
    data->IsMultiple = isMultiple;
    data->DelayTime = delay;
    data->MaxHitCount = hits;
    return self.ShowBullet(HoriThroughBullet::s_Class, data);
}

int32_t SpawnAreaDurationBullet(SHOT, int32_t hits, int32_t isMultiple) {
    const Shared<BulletData> data = DESCRIBE;
    data->IsMultiple = isMultiple;
    data->MaxHitCount = hits;
    return self.ShowBullet(AreaDurationBullet::s_Class, data);
}

// For the kinds that take a target; null stands for none.
template <class Kind>
int32_t SpawnTo(SHOT, int32_t hits, Ptr<Character> target) {
    const Shared<BulletData> data = DESCRIBE;
    data->MaxHitCount = hits;
    data->Target = target;
    return self.ShowBullet(Kind::s_Class, data);
}

// Leaves the target out of what scripts have to pass, for kinds that take none from them.
template <class Kind>
int32_t Spawn(SHOT, int32_t hits) {
    return SpawnTo<Kind>(self, character, skill, stage, row, position, direction, cast, index, life, hits,
                         nullptr);
}

#undef SHOT
#undef DESCRIBE

}  // namespace

const ClassOf<ProjectSpawnInfo> ProjectSpawnInfo::s_Class{
    "ProjectSpawnInfo",
    Field("Position", &ProjectSpawnInfo::Position),
    Field("Direction", &ProjectSpawnInfo::Direction),
    Field("ProjectId", &ProjectSpawnInfo::ProjectId),
};
// SpawnBullet is listed twice under one name, told apart by the parameters. The functions for
// single kinds are no members, and take the component as their first argument.
const ClassOf<BulletComponent, Module> BulletComponent::s_Class{
    "BulletComponent",
    Method("SpawnBullet", Overload<Character&, Skill&, const SkillStageRow&, const Shared<SkillDamageInfo>&,
                                   std::optional<ProjectSpawnInfo>, int32_t>(&BulletComponent::SpawnBullet)),
    Method("SpawnBullet", Overload<const BGGSFSMBaseData&>(&BulletComponent::SpawnBullet)),
    Method("SpawnHoriOnceBullet", &SpawnHoriOnceBullet),
    Method("SpawnHoriThroughBullet", &SpawnHoriThroughBullet),
    Method("SpawnFollowBullet", &SpawnTo<FollowBullet>),
    Method("SpawnAreaDurationBullet", &SpawnAreaDurationBullet),
    Method("SpawnMoveBombBullet", &Spawn<MoveBombBullet>),
    Method("SpawnGraspBullet", &Spawn<GraspBullet>),
    Method("SpawnBounceBullet", &SpawnTo<BounceBullet>),
    Method("HideBullet", &BulletComponent::HideBullet),
    Method("SetBulletHitCount", &BulletComponent::SetBulletHitCount),
    Method("SetBullectInfo", &BulletComponent::SetBullectInfo),
    Method("SetNetBulletPos", &BulletComponent::SetNetBulletPos),
    Method("ClearNetBulletPos", &BulletComponent::ClearNetBulletPos),
};

// ShowBullet lists a shot before its entity is there, so a failure to show one is only learnt from
// this event.
void BulletComponent::OnStart() {
    if (const Ptr<EventModule> events = GetModule<EventModule>())
        events->Subscribe(kEntityShowFailed, On(&BulletComponent::OnShowFailed, this));
}

void BulletComponent::SpawnBullet(Character& character, Skill& skill, const SkillStageRow& stage,
                                  const Shared<SkillDamageInfo>& cast, std::optional<ProjectSpawnInfo> place,
                                  int32_t cost) {
    // A given place brings its own shot along; otherwise passive skills may have a say in which
    // one the stage throws.
    const int32_t id = place ? place->ProjectId : character.GetModifiers().GetProjectileID(stage);
    const auto* row = DataConfigProjectileInfoInfoList::Singleton().GetInfoById(id);
    if (!row) return;
    const Shared<BulletData> data = new BulletData;
    data->Owner = &character;
    data->Skill = &skill;
    data->SkillStageInfo = FindKept(stage);
    data->ProjectileInfo = row;
    data->SkillDamageInfo = cast;
    // Drawn before the shot is shown, since the class depends on it, and told to the others in
    // Report, so that they do not draw for themselves.
    data->MaxHitCount = DrawHitCount(*row);
    FindBirth(character, place, *data);
    SpawnBullet(data);
    // Must come after SpawnBullet, because the entity id that is reported is only given in
    // ShowBullet.
    if (IsReported(character)) Report(character, *data, cost);
}

void BulletComponent::FindBirth(Character& character, const std::optional<ProjectSpawnInfo>& place,
                                BulletData& data) {
    const SkillStageRow& stage = *data.SkillStageInfo;
    const ProjectileRow& row = *data.ProjectileInfo;
    const bool looksLeft = character.GetCharacterDirection() == CharacterDirection::Left;
    const Vec3 offset = BattleHelper::Mirrored(
        BattleHelper::GetAreaPosition(stage.AREA_POSITION, character.GetProperty().JobId,
                                      stage.PROFRESSION_POSITION),
        character);
    const Ptr<Character> target = character.GetMyCurrentTarget();
    if (row.BORN_POSTION == kAtShooter || row.BORN_POSTION == kAtTarget) {
        // Without a given place the shot flies to the side that the shooter looks to, turned by
        // the aim angle around the vertical axis. At an angle of 0 that is (1, 0, 0), or (-1, 0,
        // 0) for one who looks left.
        data.MoveDir =
            place ? place->Direction
                  : Turn({0, 1, 0}, data.Skill->GetAimAngle()) * Vec3{looksLeft ? -1.0f : 1.0f, 0, 0};
        // Meant for the target, but with neither place nor target it starts at the shooter like
        // the others.
        if (row.BORN_POSTION == kAtTarget && (place || target))
            data.Position = GetGround(place ? place->Position : target->GetPosition() + offset);
        else data.Position = place ? place->Position : character.GetPosition() + offset;
    }
    // A given place already says where and in which direction, so aiming would overwrite it.
    if (!place) AimAtPlace(data);
    if (const float radius = row.BORN_RADIUS; radius != 0) {
        // Scatters over a square, not a circle: a radius of 2 allows up to 2 metres along x and
        // along z. It comes after aiming, so the speed still suits the place from before the
        // shift.
        const float x = GameRandom.Float(-radius, radius), z = GameRandom.Float(-radius, radius);
        data.Position = OtherTool::GetPointOnCameraArea(data.Position + Vec3{x, 0, z});
    }
    // Nothing to turn for a shot that has no direction.
    if (data.MoveDir == Vec3{}) return;
    // Half the spread goes to either side of the yaw: a spread of 30 and a yaw of 10 turn it by -5
    // to 25 degrees.
    const auto [spread, yaw] = ReadNumbers<2>(row.ANGLE);
    data.MoveDir = Turn({0, 1, 0}, GameRandom.Float(-spread / 2, spread / 2) + yaw) * data.MoveDir;
}

void BulletComponent::AimAtPlace(BulletData& data) {
    const ProjectileRow& row = *data.ProjectileInfo;
    const Skill& skill = *data.Skill;
    if (!skill.m_IsIndicator || skill.m_SkillConfigInfo->INDICATE_TYPE != IndicatorEffectData::Point ||
        !IsLobbed(row))
        return;
    // What is born in a wall would burst there: whoever stands at one throws from before it.
    const Vec3 here = data.Owner->GetPosition(), from{here.x, data.Position.y, here.z};
    data.Position = from + OtherTool::StopBeforeWall(from, data.Position - from, 0.35f);
    // The way is flat; the difference in height only enters the time of flight.
    const Vec3 goal = skill.GetLastCastPosition(), way{goal.x - data.Position.x, 0, goal.z - data.Position.z};
    const auto gravity = static_cast<float>(GlobalConst::Gravity);
    // A goal above the place of birth counts as level with it, which keeps the root below from
    // going negative.
    const float height = std::max(data.Position.y - goal.y, 0.0f);
    // The time until a body thrown upwards at MOVE_FLY has come down by `height`. With MOVE_FLY 5,
    // a gravity of 10 and a height of 10 it is (5 + 15) / 10 = 2 seconds, so a goal 6 metres away
    // needs a speed of 3.
    const float seconds =
        (row.MOVE_FLY + std::sqrt(row.MOVE_FLY * row.MOVE_FLY + 2 * gravity * height)) / gravity;
    // No upward speed and no height give no time to divide by; direction and speed then stay as
    // they were.
    if (seconds <= 0) return;
    // Thrown at its own place it has no way to take a direction from, and keeps the one it had.
    if (way != Vec3{}) data.MoveDir = Normalized(way);
    data.Speed = std::max(Length(way) / seconds, 0.01f);  // 0 would be that of its row
}

// A shot that may hit several ends after each with a certain probability.
int32_t BulletComponent::DrawHitCount(const ProjectileRow& row) {
    const int32_t most = row.HIT_DESTROY;
    // Without a probability the number in the row holds as it stands.
    if (most == 1 || row.HIT_DESTROY_PROBABILITY == 0) return most;
    // The first hit is certain, and each draw above the probability in percent grants another, up
    // to `most`. With 0.25, a draw of 26 lets it fly on and 25 ends it.
    int32_t count = 1;
    while (count < most && GameRandom.Int(0, 100) > Truncate(row.HIT_DESTROY_PROBABILITY * 100)) ++count;
    return count;
}

// Of one that has a speed of its own, the direction is as long as that.
void BulletComponent::Report(Character& character, const BulletData& data, int32_t cost) {
    // With a speed of 6 the direction (1, 0, 0) is sent as (6, 0, 0); without one it keeps the
    // length 1, by which the receiver knows that the row's speed holds.
    character.OnSpawnBullet(data.EntityId, data.ProjectileInfo->ID, data.Skill->GetSkillID(),
                            data.Skill->GetLastSkillStage(),
                            data.SkillDamageInfo ? data.SkillDamageInfo->nDamageIndex : 0,
                            data.MoveDir * (data.Speed > 0 ? data.Speed : 1), data.Position, data.MaxHitCount,
                            cost, data.GetRowLife());
}

void BulletComponent::SpawnBullet(const BGGSFSMBaseData& bullet) {
    const auto* row = DataConfigProjectileInfoInfoList::Singleton().GetInfoById(bullet.nProjectileID);
    const auto* stage = DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(
        bullet.nSkillID, bullet.nSkillStageID);
    const Ptr<Character> shooter = GameEntry::Character->GetCharacterByCharacterID(bullet.nIndexID);
    const Ptr<SkillController> skills = shooter ? shooter->GetSkills() : nullptr;
    const Ptr<Skill> skill = skills ? skills->GetSkill(bullet.nSkillID) : nullptr;
    // Nothing is shown unless the shooter is here and has the skill, as the data needs both.
    if (bullet.nProjectileID == 0 || !row || !stage || !skill) return;
    const Shared<BulletData> data = new BulletData;
    // The shooter's index is kept, so that later calls which name it find this shot, though its
    // entity id here is another.
    data->m_BulletIndex = bullet.nBulletIndex;
    data->Owner = shooter;
    data->Skill = skill;
    data->SkillStageInfo = stage;
    data->ProjectileInfo = row;
    data->SkillDamageInfo = new SkillDamageInfo(skill);
    data->Position = bullet.GetPosition();
    data->MoveDir = Normalized(bullet.GetFaceDir());
    // Takes apart what Report has joined: a length of 6 means a speed of 6, while a length of 1,
    // give or take rounding, leaves the speed to the row. Only lobbed bombs are read this way.
    if (const float speed = Length(bullet.GetFaceDir()); IsLobbed(*row) && std::abs(speed - 1) > 0.001f)
        data->Speed = speed;
    // The sender has drawn the number of hits already; it is taken over, not drawn again.
    data->MaxHitCount = bullet.nDestroyCount;
    if (row->LAUNCH_MOVE_TYPE == static_cast<int32_t>(BulletType::HoriBullet))
        data->DelayTime = shooter->GetSpwanBulletTime();
    data->DestoryTime = bullet.nDestroyTime;
    data->Target = bullet.AttackTarget;
    SpawnBullet(data);
}

int32_t BulletComponent::SpawnBullet(const Shared<BulletData>& data) {
    const ClassInfo* kind = FindKind(*data);
    if (!kind) return 0;
    // A bouncing shot of a monster is shown only for the camps Player and Enemy; for another camp
    // there is none, and 0 is returned.
    if (kind == &BounceBullet::s_Class && dynamic_cast<CharacterMonster*>(data->Owner.Get())) {
        const CampType camp = data->Owner->GetCharacterData()->CampType;
        if (camp != CampType::Player && camp != CampType::Enemy) return 0;
        data->DestoryTime = -1;
    }
    return ShowBullet(*kind, data);
}

int32_t BulletComponent::ShowBullet(const ClassInfo& kind, const Shared<BulletData>& data) {
    data->EntityId = EntityExtension::GenerateSerialId();
    // A shot of one's own has its entity id as index, one from a message keeps the index it came
    // with. Searches therefore go by index, and hiding goes by entity id.
    if (data->m_BulletIndex == 0) data->m_BulletIndex = data->EntityId;
    // Listed before the entity is asked for, so the shot can be found as soon as it appears.
    m_AllBulletData.push_back(data);
    GameEntry::Entity->Show(data->EntityId, kind,
                            AssetUtility::Weapon::GetBullletAsset(data->ProjectileInfo->PROJECTILE), "Bullet",
                            kPriority, false, data);
    return data->EntityId;
}

void BulletComponent::HideBullet(int32_t entityId) {
    // Off the list first, so that nothing finds a shot that is being hidden. An id that is not
    // listed does no harm here.
    Forget(entityId);
    EntityExtension::TryHideEntity(entityId);
}

void BulletComponent::Forget(int32_t entityId) {
    std::erase_if(m_AllBulletData,
                  [&](const Shared<BulletData>& data) { return data->EntityId == entityId; });
}

// Both have to match, as shots of different shooters may bear the same index. The count is the one
// that BattleManager weakens later hits by; its handler returns before counting when online.
void BulletComponent::SetBulletHitCount(int32_t index, Ptr<Character> owner) {
    for (const Shared<BulletData>& data : m_AllBulletData)
        if (data->m_BulletIndex == index && data->Owner == owner) ++data->HitCount;
}

// Throws what the shot's row lists for a hit, drawn by BattleManager. That raises an event while
// the loop runs, and a shot added then could move the list's storage, so the loop walks a copy.
void BulletComponent::SetBullectInfo(int32_t index, Ptr<Character> owner) {
    const std::vector<Shared<BulletData>> all = m_AllBulletData;  // new ones may join
    for (const Shared<BulletData>& data : all)
        if (data->m_BulletIndex == index && data->Owner == owner)
            GameEntry::Battle->IsCanCreateNewProjectilt(data->ProjectileInfo->HIT_PROJECTILE, index);
}

// What is kept is the time of the last call for that character, not a place; a new call overwrites
// the one before.
void BulletComponent::SetNetBulletPos(int64_t character) {
    m_NetBulletPos[character] = GetWorld().GetClock().m_RealTime;
}

}  // namespace game
