#include <algorithm>
#include <limits>
#include <optional>

#include "action/State.h"
#include "action/appears/Move.h"
#include "action/states/Air.h"
#include "ai/Camps.h"
#include "ai/stages/Players.h"
#include "ai/stages/Stages.h"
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
        if (!GetTarget()) FindAndChangeCurrentTarget(seconds);
        if (FindSceneUnitInteractive()) return;
        if (GetOwner().IsInVehicle) return Drive();
        if (const Ptr<Character> target = GetTarget()) TryAutoAttackBySkill(*target);
        else FindScenePoint();
    }

    // Who gets up is left alone until he stands, and so is whom nothing hurts, such as a sleeping lion.
    Ptr<Character> GetTarget() override {
        const Ptr<Character> target = AIFSMState::GetTarget();
        if (!target) return nullptr;
        const CharacterProperty& property = target->GetProperty();
        if (!target->GetAI().IsInAnyState({CS::CS_LAND, CS::CS_STANDUP}) && property.GetBeAttack() &&
            !property.ImmunityHitDamage_AI)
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
            for (const Shared<Skill>& skill : skills->GetSkillsWithButtons(type))
                if (ChooseOrFollowUp(*skill, true)) return true;
        return false;
    }

    bool CanCast(const Skill& skill) const {
        return skill.IsPointEnough() && GetOwner().GetSkills()->CheckSkillCastState(skill.GetSkillID());
    }

    bool ChooseOrFollowUp(Skill& skill, bool isNew = false) {
        if (CanCast(skill)) {
            if (isNew && !IsUsable(skill)) return false;
            m_Skill = &skill;
            return true;
        }
        const Ptr<Skill> next = skill.IsInCombo() ? skill.Combo_Skill.Get() : nullptr;
        if (!next || !CanCast(*next)) return false;
        m_Skill = next;
        return true;
    }

    bool IsUsable(const Skill& skill) const {
        const Character& owner = GetOwner();
        if (skill.m_SkillConfigInfo->CASTING_POWER > owner.GetProperty().GetAmmuRatio()) return false;
        const auto& weapons = owner.GetCharacterData()->MainWeaponInfo;
        switch (skill.GetType()) {
            case SkillType::PickedUpWeapon: {
                const Ptr<Weapon> weapon = owner.GetWeapon();
                return weapon && weapon->IsAvailable() && weapon->GetWeaponData() &&
                       weapon->GetWeaponData()->GetWeaponSkillId() == skill.GetSkillID();
            }
            case SkillType::MainWeapon: return GetMainWeaponSkill(owner) == skill.GetSkillID();
            case SkillType::Item: return weapons.find(5) != weapons.end() || weapons.find(6) != weapons.end();
            default: return true;
        }
    }

    // ---- to strike ----

    void TryAutoAttackBySkill(Character& before) {
        if (!CanUseSkill() || !m_Skill) return;
        const Ptr<Character> found =
            GetOwner().GetMyCurrentTarget();  // the choice may have found a nearer one
        Character& target = found ? *found : before;
        const float gap = GetFlatGap(target), depth = target.GetPosition().z - GetOwner().GetPosition().z;
        if (gap < m_Skill->GetCastDisMin()) return;
        if (gap <= m_Skill->GetCastDis() && std::abs(depth) <= m_Skill->GetCastDisZ()) return Cast(target);
        TryMoveToTarget(false);
    }

    float GetFlatGap(const Character& target) const {  // between their edges, seen from above
        const Vec3 way = target.GetPosition() - GetOwner().GetPosition();
        return std::max(Length({way.x, 0, way.z}) - GetRadius() - target.GetProperty().Radius, 0.0f);
    }

    void Cast(Character& target) {
        const Shared<Skill> skill = m_Skill.Get();
        Character& owner = GetOwner();
        SkillController& skills = *owner.GetSkills();
        m_Skill = nullptr;
        // As a thumb would; of other skills, an aim is only what the player has left behind.
        const bool isAimed = skill->m_SkillConfigInfo->INDICATE_TYPE != 0;
        const Vec3 place = target.GetPosition(), way = Normalized(place - owner.GetPosition());
        skill->RefreshCastInfo(isAimed, {way.x, way.z, 0}, place);
        skill->SetSkillTarget(isAimed ? &target : nullptr);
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
        if (CanUseSkill() && m_Skill && GetGap(*foe) <= m_Skill->GetCastDis()) return Cast(*foe);
        m_Skill = nullptr;
        if (!m_IsSearching) Search(foe->GetPosition());
    }

    void TryMoveToTarget(bool otherSide) override {
        constexpr float kSlack = 0.2f;  // metres: foes stand at the picture's edge, too
        const Ptr<Character> target = GetOwner().GetMyCurrentTarget();
        if (!target || m_IsSearching || !IsFree() || GetFlatGap(*target) <= m_Own->DISTANC_MIN) return;
        m_Left = otherSide ? !m_Left : GetOwner().GetPosition().x < target->GetPosition().x;
        const Vec3 place = GetPlaceBeside(*target, m_Skill->m_SkillConfigInfo->ATTACK_FOLLOW_POINT);
        const Vec3 slack{kSlack, 0, 0};
        const bool isInPicture = !GetPosNotCanMove(place + slack) || !GetPosNotCanMove(place - slack);
        const bool isBarred = !otherSide && FindWall(place);  // a large foe leaves no room before a wall
        if (isInPicture && !isBarred) return Search(place);
        if (!otherSide) TryMoveToTarget(true);
    }

    // Who winds up a blow that is marked on the floor is rolled past, as soon as a player could see it. A low
    // ring is too wide for that: he jumps as it comes. Until then he begins nothing, and a charge can wait.
    bool LeaveMark() {
        constexpr float kSees = 0.25f, kRises = 0.25f;  // seconds
        Character& owner = GetOwner();
        const bool isInAir = IsIn({CS::CS_JUMPUP, CS::CS_FALLDOWN}), isCharging = IsCharging();
        if (!isInAir && !isCharging && !IsFree() && !(IsIn({CS::CS_SKILL}) && owner.IsCanCombo)) return false;
        const std::optional<Mark> mark = FindMark();
        if (!mark) return false;
        if (isInAir && mark->m_IsLow) return true;
        const bool isTime = mark->m_Time >= (mark->m_IsLow ? mark->m_Strikes - kRises : kSees);
        if (isCharging && isTime) owner.GetSkills()->ForceToStopSkill();
        if (!(mark->m_IsLow ? owner.CanJump() : owner.CanDodge())) return false;
        if (!isTime) return true;
        if (mark->m_IsLow) StartJump(owner, {owner.GetCharacterDirection(), false});
        else owner.Dodge({mark->m_Centre.x < owner.GetPosition().x ? -1.0f : 1.0f, 0, 0});
        return true;
    }

    struct Mark {
        Vec3 m_Centre;            // where he stands who strikes
        float m_Time, m_Strikes;  // seconds since he began, and when it first hurts
        bool m_IsLow;
    };
    std::optional<Mark> FindMark() const {  // one that he stands in
        for (const Ref<Character>& foe : GameEntry::Character->GetAllMonsters()) {
            const Ptr<SkillAppear> blow = GetBlow(*foe);
            if (!blow || blow->GetSkillStageConfig()->AREA_WARNING == 0 || !IsRival(*foe)) continue;
            const SkillStageRow& stage = *blow->GetSkillStageConfig();
            const std::vector<float> strikes = OtherTool::SplitToFloat(stage.Damage_Time, "|");
            if (!strikes.empty() && blow->GetTime() <= strikes.back() && IsMarkNear(*foe, stage))
                return Mark{foe->GetPosition(), blow->GetTime(), strikes.front(), IsLow(stage)};
        }
        return std::nullopt;
    }
    bool IsCharging() const {
        const Ptr<SkillAppear> own = GetBlow(GetOwner());
        return own && own->GetSkillStageConfig()->SKILL_CANCLE == 1;
    }
    static Ptr<SkillAppear> GetBlow(const Character& fighter) {  // which he winds up or strikes
        const auto blow = fighter.GetCurAppear().As<SkillAppear>();
        return blow && blow->IsActive() && blow->GetSkillStageConfig() ? blow : nullptr;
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

    void Search(Vec3 place) {
        m_IsSearching = true;
        m_SearchTime = 0;
        WalkTo(place);
    }

    RayHit FindWall(Vec3 place) const {  // between him and there
        const Vec3 here = GetOwner().GetPosition(), way{place.x - here.x, 0, place.z - here.z};
        return GetOwner().GetWorld().Get<Physics>().Cast(here + Vec3{0, 1, 0}, way, Length(way) + GetRoom(),
                                                         layers::kWalls);
    }
    float GetRoom() const { return GetRadius() + 0.2f; }

    void OnWay(bool isFound, Vec3 end) override {
        m_IsSearching = false;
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
        if (std::abs(way.x) <= bodies + fist->GetCastDis() && std::abs(way.z) <= depth) {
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

    // The nearest thing of a kind; while the level wants him to be somewhere, only one that stands around.
    template <class Unit>
    const Unit* FindNearest() const {
        constexpr float kAround = 3;
        SceneDataManager& scene = *GameEntry::SceneData;
        const Unit* nearest = nullptr;
        float least = scene.AutoFindPoint != 0 ? kAround : std::numeric_limits<float>::max();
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
    bool m_IsSearching = false;
    float m_SearchTime = 0;
    int32_t m_Reached = 0;  // the last of the level's points that he came to
};

}  // namespace

Shared<AIFSMState> MakeAttackPlayerStage() { return new AttackPlayerStage; }

}  // namespace game
