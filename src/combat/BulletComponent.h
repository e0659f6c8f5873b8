#pragma once

#include <map>
#include <optional>

#include "combat/bullets/BulletBase.h"
#include "framework/Events.h"
#include "framework/Module.h"

// clang-format off
#define BULLET_TYPES(X) X(HoriBullet, 1) X(Follow, 2) X(AreaDuration, 3) X(MoveBomb, 4) X(Grasp, 5) X(Bounce, 6)
// clang-format on

namespace game {

struct BGGSFSMBaseData;

NAMED_ENUM(BulletType, BULLET_TYPES)

// Where a shot throws another one.
struct ProjectSpawnInfo {
    static const ClassOf<ProjectSpawnInfo> s_Class;
    Vec3 Position, Direction;
    int32_t ProjectId = 0;
};

// Makes everything that flies and hits, from the rows of ProjectileInfo, and knows it while it flies.
class BulletComponent final : public Module {
public:
    static const ClassOf<BulletComponent, Module> s_Class;

    // For a stage of a skill, or for another shot, which says where. `cost`: the ammunition that it has
    // taken.
    void SpawnBullet(Character& character, Skill& skill, const SkillStageRow& stage,
                     const Shared<SkillDamageInfo>& cast, std::optional<ProjectSpawnInfo> place,
                     int32_t cost);
    void SpawnBullet(const BGGSFSMBaseData& bullet);  // another player's, as the server tells
    // By its row's kind; gives the entity's id, 0 when there is nothing to show.
    int32_t SpawnBullet(const Shared<BulletData>& data);
    int32_t ShowBullet(const ClassInfo& kind, const Shared<BulletData>& data);  // whatever its row says
    void HideBullet(int32_t entityId);
    void Forget(int32_t entityId);  // it has ended

    // The server has counted a hit; and: what such a hit may throw.
    void SetBulletHitCount(int32_t index, Ptr<Character> owner);
    void SetBullectInfo(int32_t index, Ptr<Character> owner);

    // For scripts: when a character's shot was told of, in real time.
    void SetNetBulletPos(int64_t character);
    void ClearNetBulletPos(int64_t character) { m_NetBulletPos.erase(character); }

private:
    void OnStart() override;
    void OnShowFailed(const EntityShowFailed& failure) { Forget(failure.m_Id); }
    static void AimAtPlace(BulletData& data);
    static void FindBirth(Character& character, const std::optional<ProjectSpawnInfo>& place,
                          BulletData& data);
    static int32_t DrawHitCount(const ProjectileRow& row);
    static void Report(Character& character, const BulletData& data, int32_t cost);

    std::vector<Shared<BulletData>> m_AllBulletData;  // of those that fly
    std::map<int64_t, double> m_NetBulletPos;
};

}  // namespace game
