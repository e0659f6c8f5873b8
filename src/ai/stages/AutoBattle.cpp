#include <algorithm>
#include <limits>
#include <utility>

#include "action/State.h"
#include "action/appears/Move.h"
#include "action/states/Air.h"
#include "ai/Camps.h"
#include "ai/stages/Players.h"
#include "ai/stages/Stages.h"
#include "combat/BattleHelper.h"
#include "combat/RowNumbers.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "combat/weapons/Weapon.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/AITables.h"
#include "engine/Layers.h"
#include "engine/physics/Physics.h"
#include "scene/SceneDataManager.h"
#include "scene/units/Occupy.h"
#include "scene/units/Pickup.h"
#include "schema/ConfigModel/ActionConfigInfo.h"
#include "schema/ConfigModel/SceneData.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

// Plays for the player who lets go, and for the other players' fighters in a level without a server.

namespace game {
namespace {

using CS = CHARACTER_STATE;
namespace SkillType = Constant::SkillType;

class AttackPlayerStage final : public AIFSMState {
    static constexpr float kThere = 0.5f;        // metres; so near it has arrived
    static constexpr float kWaitsForWay = 0.5f;  // seconds

    void ReadRow(int32_t id) override {
        m_Own = DataConfigAIStageAttackPlayerInfoList::Singleton().GetInfoById(id);
        if (m_Own) m_Types = OtherTool::SplitToInt(m_Own->SKILL, "|");
    }

    // It enters with its fighter's show, when nobody has allowed it to do anything yet: the first frame that
    // may looks around.
    void OnEnter() override {
        AIFSMState::OnEnter();
        m_Skill = nullptr;
        m_Charge.Begin(GetOwner());
    }

    void OnLeave() override {
        m_Skill = nullptr;
        AIFSMState::OnLeave();
        m_Charge.End();
    }

    void OnUpdate(float seconds) override {
        m_SearchTime += seconds;
        if (m_SearchTime > kWaitsForWay) {
            m_SearchTime = 0;
            m_IsSearching = false;
        }
        m_Charge.Update(seconds);
        if (!m_Own || !IsEntered()) return;
        if (LeaveMark()) return;
        GetPastBodies(seconds);
        if (GetDown()) return;
        m_IsBlocked = m_IsBlocked && BreakSomething();
        if (m_IsBlocked) return;
        if (!GetTarget()) FindAndChangeCurrentTarget(seconds);
        if (FindSceneUnitInteractive() || FindFood() || FindWeapon()) return;
        if (GetOwner().IsInVehicle) return Drive();
        if (const Ptr<Character> target = GetTarget()) TryAutoAttackBySkill(*target);
        else FindScenePoint();
    }

    // Who gets up is left alone until he stands, and so is whom nothing hurts, such as a sleeping lion.
    Ptr<Character> GetTarget() override {
        const Ptr<Character> target = AIFSMState::GetTarget();
        if (!target) return nullptr;
        if (!target->GetAI().IsInAnyState({CS::CS_LAND, CS::CS_STANDUP}) &&
            !target->GetProperty().ImmunityHitDamage_AI)
            return target;
        GetOwner().SetMyCurrentTarget(nullptr);
        return nullptr;
    }

    // ---- which skill ----

    bool CanUseSkill() {
        if (IsIn({CS::CS_SKILL})) return GetOwner().IsCanCombo;
        if (m_Skill && !m_Skill->IsCurSkillWeapon() && ChooseOrFollowUp(*m_Skill)) return true;
        m_Skill = nullptr;
        const Ptr<SkillController> skills = GetOwner().GetSkills();
        if (!skills) return false;
        for (const int32_t type : m_Types)
            for (const Shared<Skill>& skill : skills->GetSkillsOfType(type))
                if (ChooseOrFollowUp(*skill, true)) return true;
        return false;
    }

    bool ChooseOrFollowUp(Skill& skill, bool isNew = false) {
        SkillController& skills = *GetOwner().GetSkills();
        if (skill.IsPointEnough() && skills.CheckSkillCastState(skill.GetSkillID())) {
            if (isNew && !IsUsable(skill)) return false;
            m_Skill = &skill;
            return true;
        }
        const Ptr<Skill> next = skill.IsInCombo() ? skill.Combo_Skill.Get() : nullptr;
        if (!next || !next->IsPointEnough() || !skills.CheckSkillCastState(next->GetSkillID())) return false;
        m_Skill = next;
        return true;
    }

    bool IsUsable(const Skill& skill) const {
        const Character& owner = GetOwner();
        if (IsSpared(skill)) return false;
        if (skill.m_SkillConfigInfo->CASTING_POWER > owner.GetProperty().GetAmmuRatio()) return false;
        const auto& weapons = owner.GetCharacterData()->MainWeaponInfo;
        switch (skill.GetType()) {
            case SkillType::PickedUpWeapon: {
                const Ptr<Weapon> weapon = owner.GetWeapon();
                return weapon && weapon->IsAvailable() && weapon->GetWeaponData() &&
                       weapon->GetWeaponData()->GetWeaponSkillId() == skill.GetSkillID();
            }
            case SkillType::MainWeapon:  // for which he would drop what he has picked up
                return !owner.GetWeapon() && GetMainWeaponSkill(owner) == skill.GetSkillID();
            case SkillType::Item:
                return (weapons.find(5) != weapons.end() || weapons.find(6) != weapons.end()) &&
                       skill.IsPointEnough();
            default: return true;
        }
    }

    // Cheaper skills would always spend what the dear ones need: with somewhat more than the next cheaper one
    // costs he keeps it for them.
    bool IsSpared(const Skill& skill) const {
        constexpr float kMore = 1.25f;
        const double energy = GetOwner().GetProperty().GetCurMP();
        const auto& all = GetOwner().GetSkills()->GetAllSkills();
        const auto costOf = [](const Skill& one) { return one.m_SkillConfigInfo->Power; };
        return costOf(skill) > 0 && std::ranges::any_of(all, [&](const auto& entry) {
                   const Skill& dear = *entry.second;
                   if (costOf(dear) <= costOf(skill) || dear.IsInCD() || dear.m_IsInSleepBuff) return false;
                   int32_t next = 0;
                   for (const auto& [id, other] : all)
                       if (costOf(*other) < costOf(dear)) next = std::max(next, costOf(*other));
                   return energy >= static_cast<float>(next) * kMore;
               });
    }

    // ---- to strike ----

    void TryAutoAttackBySkill(const Character& before) {
        if (!CanUseSkill() || !m_Skill) return;
        const Ptr<Character> found =
            GetOwner().GetMyCurrentTarget();  // the choice may have found a nearer one
        const Character& target = found ? *found : before;
        const Vec3 way = target.GetPosition() - GetOwner().GetPosition();
        const float bodies = GetRadius() + target.GetProperty().Radius;
        const float gap = std::max(Length({way.x, 0, way.z}) - bodies, 0.0f);
        if (gap < m_Skill->GetCastDisMin()) return;
        if (gap <= m_Skill->GetCastDis() && std::abs(way.z) <= m_Skill->GetCastDisZ()) return Cast();
        TryMoveToTarget(false);
    }

    void Cast() {
        const Shared<Skill> skill = m_Skill.Get();
        Character& owner = GetOwner();
        SkillController& skills = *owner.GetSkills();
        m_Skill = nullptr;
        skill->m_IsIndicator = false;  // the player may have aimed it, and thought better of it
        skill->SetSkillTarget(nullptr);
        switch (skill->GetType()) {
            case SkillType::Common: {
                const bool goesOn = skill->GetSkillStage() != skill->GetSkillStageCount();
                skills.ReleaseSkill(skill.Get());
                if (goesOn && IsEntered()) m_Skill = skill.Get();
                return;
            }
            case SkillType::MainWeapon:
                if (GetMainWeaponSkill(owner) != skill->GetSkillID()) return;
                skills.ReleaseSkill(skill.Get());
                if (!IsEntered()) return;
                PlaceMainWeapons(owner, *skill);
                if (owner.GetProperty().GetAmmuRatio() >= skill->m_SkillConfigInfo->CASTING_POWER)
                    m_Skill = skill.Get();
                return;
            case SkillType::Vehicle:
                if (!owner.IsInVehicle) return;
                break;
            case SkillType::Pet:
                if (skill->GetSkillCDTime() > 0) return;
                break;
            default: break;
        }
        skills.ReleaseSkill(skill.Get());
    }

    // ---- to walk ----

    // A cart rams whoever stands in its way, so it goes for them. It may have a bell.
    void Drive() {
        const Ptr<Character> foe = FindFoe();
        if (!foe) return FindScenePoint();
        if (CanUseSkill() && m_Skill && GetGap(*foe) <= m_Skill->GetCastDis()) return Cast();
        m_Skill = nullptr;
        if (!m_IsSearching) Search(foe->GetPosition());
    }

    void TryMoveToTarget(bool otherSide) override {
        constexpr float kSlack = 0.2f;  // metres: foes stand at the picture's edge, too
        const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
        if (!target || m_IsSearching || !IsFree()) return;
        m_Left = otherSide ? !m_Left : GetOwner().GetPosition().x < target->GetPosition().x;
        const Vec3 place = GetPlaceBeside(*target, m_Skill->m_SkillConfigInfo->ATTACK_FOLLOW_POINT);
        const Vec3 slack{kSlack, 0, 0};
        if (!GetPosNotCanMove(place + slack) || !GetPosNotCanMove(place - slack)) return Search(place);
        if (!otherSide) TryMoveToTarget(true);
    }

    // Who winds up a blow that is marked on the floor is rolled past, as soon as a player could see it. A low
    // ring is too wide for that: he jumps as it comes. Until then he begins nothing, and a charge can wait.
    bool LeaveMark() {
        constexpr float kSees = 0.25f, kRises = 0.25f;  // seconds
        Character& owner = GetOwner();
        const bool isInAir = IsIn({CS::CS_JUMPUP, CS::CS_FALLDOWN}), isCharging = IsCharging();
        if (!isInAir && !isCharging && !IsFree() && !(IsIn({CS::CS_SKILL}) && owner.IsCanCombo)) return false;
        for (const Ref<Character>& foe : GameEntry::Character->GetAllMonsters()) {
            const Ptr<SkillAppear> blow = FindMarkedBlow(*foe);
            if (!blow || !IsRival(*foe)) continue;
            const SkillStageRow& stage = *blow->GetSkillStageConfig();
            const std::vector<float> strikes = OtherTool::SplitToFloat(stage.Damage_Time, "|");
            const bool isLow = IsLow(stage);
            if (strikes.empty() || blow->GetTime() > strikes.back() || !IsMarkNear(*foe, stage)) continue;
            if (isInAir && isLow) return true;
            const bool isTime = blow->GetTime() >= (isLow ? strikes.front() - kRises : kSees);
            if (isCharging && isTime) owner.GetSkills()->ForceToStopSkill();
            if (!(isLow ? owner.CanJump() : owner.CanDodge())) continue;
            if (!isTime) return true;
            if (isLow) StartJump(owner, {owner.GetCharacterDirection(), false});
            else owner.Dodge({foe->GetPosition().x < owner.GetPosition().x ? -1.0f : 1.0f, 0, 0});
            return true;
        }
        return false;
    }
    bool IsCharging() const {
        const auto own = GetOwner().GetCurAppear().As<SkillAppear>();
        const SkillStageRow* stage = own && own->IsActive() ? own->GetSkillStageConfig() : nullptr;
        return stage && stage->SKILL_CANCLE == 1;
    }
    static bool IsLow(const SkillStageRow& stage) {
        constexpr float kLow = 1;  // metres
        return ReadNumbers<4>(stage.AREA_FORM)[2] < kLow;
    }
    bool IsMarkNear(const Character& foe, const SkillStageRow& stage) const {
        constexpr float kNear = 2.2f;
        const Vec3 way = foe.GetPosition() - GetOwner().GetPosition();
        const float reach = IsLow(stage) ? ReadNumbers<4>(stage.AREA_FORM)[0] + GetRadius() : kNear;
        return Length({way.x, 0, way.z}) <= reach + foe.GetProperty().Radius;
    }
    bool IsRival(const Character& other) const {
        return AIUtility::CheckCamp(*GetOwner().GetCharacterData(), *other.GetCharacterData(),
                                    RelationType::Hostile);
    }

    // Ways lead through fighters and things, and large ones don't give way: he rolls past them. Whom that
    // does not help stands before a crate.
    void GetPastBodies(float seconds) {
        constexpr float kHeldSpeed = 0.5f, kPatience = 0.4f;
        const Vec3 here = GetOwner().GetPosition();
        const bool isWalking = IsIn({CS::CS_MOVE});
        m_WalkTime = isWalking ? m_WalkTime + seconds : 0;
        if (isWalking && m_WalkTime < kPatience) return;
        const bool isHeld = isWalking && Distance(here, m_Place) < kHeldSpeed * m_WalkTime;
        m_Place = here;
        m_WalkTime = 0;
        if (isWalking) m_IsBlocked = std::exchange(m_WasHeld, isHeld) && isHeld;
        if (!isHeld || m_IsBlocked) return;
        const Vec3 way = m_Goal - here;
        GetOwner().Dodge(Normalized({way.x, 0, way.z}));
    }

    // From the top of a thing, where he may have landed, nobody reaches those below. He rolls off it; where a
    // wall stops him, to the other side next time, since rolling turns him.
    bool GetDown() {
        Character& owner = GetOwner();
        if (!IsIn({CS::CS_IDLE}) || BattleHelper::GetDistanceFromCharacterAndGround(&owner)) return false;
        owner.Dodge(-owner.GetObject().GetForward());
        return true;
    }

    void Search(Vec3 place) {
        m_IsSearching = true;
        m_SearchTime = 0;
        WalkTo(m_IsBarred ? StopAtWall(place) : place);
    }

    // There may be no way because a road is closed: he can strike through it.
    Vec3 StopAtWall(Vec3 place) const {
        const Vec3 here = GetOwner().GetPosition(), way{place.x - here.x, 0, place.z - here.z};
        const RayHit wall = FindWall(place);
        return wall ? here + Normalized(way) * std::max(wall.m_Distance - GetRoom(), 0.0f) : place;
    }
    RayHit FindWall(Vec3 place) const {  // between him and there
        const Vec3 here = GetOwner().GetPosition(), way{place.x - here.x, 0, place.z - here.z};
        return GetOwner().GetWorld().Get<Physics>().Cast(here + Vec3{0, 1, 0}, way, Length(way) + GetRoom(),
                                                         layers::kWalls);
    }
    float GetRoom() const { return GetRadius() + 0.2f; }

    void OnWay(bool isFound, Vec3 end) override {
        m_IsSearching = false;
        m_IsBarred = !isFound && !m_IsBarred;
        if (!IsEntered() || !isFound || !IsFree()) return;
        GetOwner().m_MoveAppear->SetMoveMode(MoveMode::ForwardRun);
        WalkAlong(end);
    }

    // A lever or chest. Who stands at it only has to wait: it knows what to do with him.
    bool FindSceneUnitInteractive() {
        enum Priority { kWithoutTarget = 1, kAlways };
        Character& owner = GetOwner();
        const SceneUnit_Interactive* nearest = nullptr;
        float distance = 0;
        for (const SceneUnit_Interactive* unit :
             GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Interactive>()) {
            const auto* row = unit->GetActionConfigInfo();
            if (!row || !unit->IsCanInteraction(&owner)) continue;
            if (row->Priority != kAlways && (row->Priority != kWithoutTarget || owner.GetMyCurrentTarget()))
                continue;
            const float its = Distance(owner.GetPosition(), unit->GetObject().GetPosition());
            if (nearest && its >= distance) continue;
            nearest = unit;
            distance = its;
        }
        if (!nearest) return false;
        if (distance <= kThere) return true;
        owner.SetMyCurrentTarget(nullptr);
        if (!m_IsSearching) Search(nearest->GetObject().GetPosition());
        return true;
    }

    // Fruit, if it does him good: it comes to him as soon as he is near.
    bool FindFood() {
        constexpr float kAround = 6, kHungry = 0.7f;  // metres, share of his life
        Character& owner = GetOwner();
        const SceneUnit_AutoPickup* food = nullptr;
        for (const SceneUnit_AutoPickup* unit :
             GameEntry::SceneData->GetUnits().GetAll<SceneUnit_AutoPickup>()) {
            const SceneUnitRow& row = unit->GetData()->SceneUnitInfo;
            if (row.BuffID == 0 || !unit->GetData()->IsActive || !unit->IsTargetCanActive(&owner)) continue;
            const bool isNear = Distance(owner.GetPosition(), unit->GetObject().GetPosition()) < kAround;
            const bool isHealing = unit->IsHealing();
            if (isHealing ? isNear && owner.GetProperty().GetHPRatio() < kHungry
                          : isNear || row.DestroyTime == 0)
                food = unit;
        }
        return food && GoTo(*food);
    }

    // One that lies at his feet, if his hands are free.
    bool FindWeapon() {
        constexpr float kAround = 2;
        Character& owner = GetOwner();
        if (owner.GetWeapon() || owner.IsInVehicle || !IsFree()) return false;
        if (owner.IsCanSceneUnitPickUp()) {
            owner.GetAI().SendStateMessage(CS::CS_PICKUP);
            return true;
        }
        for (const SceneUnit_Pickup* unit : GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Pickup>())
            if (unit->GetData()->SceneUnitInfo.WEAPON_ID != 0 && unit->GetData()->IsActive &&
                Distance(owner.GetPosition(), unit->GetObject().GetPosition()) < kAround)
                return GoTo(*unit);
        return false;
    }

    // False: he is there already, or finds no way.
    bool GoTo(const SceneUnit& unit) {
        const Vec3 place = unit.GetObject().GetPosition();
        if (m_IsBarred || Distance(GetOwner().GetPosition(), place) <= kThere) return false;
        if (!m_IsSearching && IsFree()) Search(place);
        return true;
    }

    void FindScenePoint() {
        const SceneDataManager& scene = *GameEntry::SceneData;
        const auto* map = scene.GetCurrentSceneData();
        const bool isThere = scene.AutoFindPoint == 0 || scene.AutoFindPoint == m_Reached;
        if (isThere && (BreakSomething() || StandInRing() || SeekFoe())) return;
        if (m_IsSearching || !IsFree() || scene.AutoFindPoint == 0 || !map) return;
        for (const ConfigModel::SceneTransform& point : map->PathFindPos) {
            if (StringUtil::ToInt(point.ID) != scene.AutoFindPoint) continue;
            const Vec3 place{point.Postion_X, point.Postion_Y, point.Postion_Z};
            if (Distance(GetOwner().GetPosition(), place) > kThere) Search(place);
            else m_Reached = scene.AutoFindPoint;
            return;
        }
    }

    // A ring that is taken by standing in it.
    bool StandInRing() {
        const SceneUnit_Occupy* ring = FindNearest<SceneUnit_Occupy>();
        if (!ring) return false;
        const Vec3 place = ring->GetObject().GetPosition();
        if (!m_IsSearching && IsFree() && Distance(GetOwner().GetPosition(), place) > kThere) Search(place);
        return true;
    }

    // Some wait out of sight, and would never come.
    bool SeekFoe() {
        const Ptr<Character> foe = FindFoe();
        if (foe && !m_IsSearching && IsFree()) Search(foe->GetPosition());
        return foe;
    }

    Ptr<Character> FindFoe() const {
        return GameEntry::Character->GetNearestRivalCampCharacterInAlert(GetOwner(),
                                                                         {.m_UseAlertDistance = false});
    }

    // A crate that bars the road, a chain that holds: who has nobody left to fight and nowhere to go strikes
    // it. Whether there is one.
    bool BreakSomething() {
        Character& owner = GetOwner();
        const Ptr<SkillController> skills = owner.GetSkills();
        const SkillController::Skills fists =
            skills ? skills->GetSkillsWithButtons(SkillType::Common) : SkillController::Skills();
        const SceneUnit_Crush* thing = FindNearest<SceneUnit_Crush>();
        if (!thing || fists.empty()) return false;
        const Shared<Skill> fist = fists.front();
        const Vec3 place = thing->GetObject().GetPosition(), way = place - owner.GetPosition();
        const float bodies = GetRadius() + thing->GetCrushData().Radius;
        const float depth = std::min(fist->GetCastDisZ(), GetDepth(*fist));
        // Shots begin before him: where he stands in the thing, they may hit whoever is next to him.
        const bool isPast = IsShot(*fist) && std::abs(way.x) < bodies * 0.5f;
        if (!isPast && std::abs(way.x) <= bodies + fist->GetCastDis() && std::abs(way.z) <= depth) {
            const bool isReady = IsIn({CS::CS_SKILL}) ? owner.IsCanCombo : IsFree();
            if (IsFree()) {
                owner.SetCharacterDirection(way.x < 0 ? CharacterDirection::Left : CharacterDirection::Right);
                owner.SetFaceDir(owner.GetCharacterDirection());
            }
            if (isReady && skills->CheckSkillCastState(fist->GetSkillID())) skills->ReleaseSkill(fist.Get());
        } else if (!m_IsSearching && IsFree()) {
            // Who shoots from afar does not step back for it: there may be a wall.
            const float follow = fist->m_SkillConfigInfo->ATTACK_FOLLOW_POINT;
            const float gap = std::clamp(std::abs(way.x), bodies, bodies + follow);
            const Vec3 side{way.x > 0 ? -gap : gap, 0, 0};
            const bool isFree = !IsTaken(place + side) && !FindWall(place + side);
            Search(isFree ? place + side : place - side);
        }
        return true;
    }

    static bool IsShot(const Skill& fist) {
        const SkillStageRow* stage = fist.GetSkillStageData(1);
        return !stage || stage->PROJECTILEINFO != 0;
    }

    // How far aside its first blow reaches: he turns only left and right.
    static float GetDepth(const Skill& fist) {
        constexpr float kShot = 0.4f, kSlack = 0.04f;
        return IsShot(fist) ? kShot : ReadNumbers<2>(fist.GetSkillStageData(1)->AREA_FORM)[1] * 0.5f - kSlack;
    }

    // Somebody stands there, who may not give way.
    bool IsTaken(Vec3 place) const {
        return std::ranges::any_of(GameEntry::Character->GetAllMonsters(), [&](const Ref<Character>& one) {
            const Vec3 way = one->GetPosition() - place;
            return Length({way.x, 0, way.z}) < GetRadius() + one->GetProperty().Radius;
        });
    }

    // The nearest thing of a kind; where the level wants him to be, or one bars his way, only one that stands
    // around.
    template <class Unit>
    const Unit* FindNearest() const {
        constexpr float kAround = 3;
        SceneDataManager& scene = *GameEntry::SceneData;
        const Unit* nearest = nullptr;
        const bool isNear = scene.AutoFindPoint != 0 || m_IsBlocked;
        float least = isNear ? kAround : std::numeric_limits<float>::max();
        for (const Unit* unit : scene.GetUnits().GetAll<Unit>()) {
            const float distance = Distance(GetOwner().GetPosition(), unit->GetObject().GetPosition());
            if (!unit->GetData()->IsActive || !unit->IsTargetCanActive(&GetOwner()) || distance >= least)
                continue;
            nearest = unit;
            least = distance;
        }
        return nearest;
    }

    const ConfigModel::AIStageAttackPlayerInfo* m_Own = nullptr;
    std::vector<int32_t> m_Types;  // of skills, the first that is ready is used
    Ref<Skill> m_Skill;
    ChargeRelease m_Charge;
    bool m_IsSearching = false, m_IsBarred = false;  // the last search found no way
    float m_SearchTime = 0;
    Vec3 m_Place;          // where he was when he last looked
    float m_WalkTime = 0;  // seconds since then
    bool m_WasHeld = false, m_IsBlocked = false;
    int32_t m_Reached = 0;  // the last of the level's points that he came to
};

}  // namespace

Shared<AIFSMState> MakeAttackPlayerStage() { return new AttackPlayerStage; }

}  // namespace game
