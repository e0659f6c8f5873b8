/*
 * Turns a moment of a fighter's skill into blows, shots, lightning and summoned helpers.
 * OnSkillAniCallback is the way in: it looks up the stage, pays the ammunition and picks the way
 * to strike. Area blows and lightning end in HitBackHitFlyHitBroken, which sends the attack out as
 * an event. m_LastSkillStageInfo and m_AttackDamageCount belong together and tell how often the
 * present stage has struck each victim. A blow can end the striker too, so IsAvailable is asked
 * again after it. Pauses, stage effects, the combo and the damage totals are handled here as well.
 */
#include "action/Appear.h"
#include "base/Log.h"
#include "base/Random.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "character/kinds/Kinds.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleHelper.h"
#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "effect/CombatEffects.h"
#include "effect/EffectManager.h"
#include "engine/motion/Animation.h"
#include "engine/path/Paths.h"
#include "engine/physics/Physics.h"
#include "scene/CameraComponent.h"
#include "scene/UnitQueries.h"
#include "scene/units/Crush.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "ui/UITipManager.h"

// What this fighter's skill stages do to others.

namespace game {
namespace {

using CS = CHARACTER_STATE;
using Targets = std::vector<Ref<Character>>;

// GO_INTO_EFFECT: how a stage meets its victims.
enum Way { kArea = 1, kBullet = 3, kAreaWithLines = 4, kLightning = 5 };
// SLOW_TIME: who stands still for a moment.
enum Stop { kVictim = 1, kAttacker = 2, kBoth = 3 };

constexpr int32_t kLastForcedShake = 4;  // these come even when a blow misses
// Goes into each area of AreaDetetion as a general bound; the stage's own Damage_Number_Limit is
// applied later, once the victims are in order.
constexpr size_t kMost = 99;

// "2|15": what a stage costs, when (1 at the moment of damage, 2 when it hits), and how much.
struct Cost {
    int32_t m_When = 0, m_Amount = 0;
};
// The first piece must be taken before the second, since TakePiece moves `rest` on. "2|15" gives 2
// and 15; a text with one piece gives an amount of 0.
Cost ReadCost(std::string_view text) {
    std::optional<std::string_view> rest = text;
    const int32_t when = StringUtil::ToInt(StringUtil::TakePiece(rest, "|"));
    return {when, rest ? StringUtil::ToInt(StringUtil::TakePiece(rest, "|")) : 0};
}

// Two hit points of a row; both are `otherwise` when it names none.
std::pair<int32_t, int32_t> ReadPoints(std::string_view text, int32_t otherwise) {
    // With `otherwise` 1, "3|5" gives 3 and 5, "3" gives 3 and 1, and an empty list gives 1 and 1.
    const std::vector<int32_t> points = OtherTool::SplitToInt(text, "|");
    if (points.empty()) return {otherwise, otherwise};
    return {points[0], points.size() > 1 ? points[1] : otherwise};
}

}  // namespace

// Where a stage strikes: a sector, a rectangle ahead, or a circle. The width of a sector is its angle.
struct Character::StageArea {
    int32_t m_Type = 0;
    CharacterManager::Area m_Common;
    // For a circle the length is the radius, and the width is not used.
    float m_Length = 0, m_Width = 0;
};

// Called with the ids of a skill and one of its stages. An unknown skill or stage ends it at once,
// before anything is paid or counted.
void Character::OnSkillAniCallback(int32_t skillId, int32_t stageId, const Shared<SkillDamageInfo>& cast) {
    const Shared<Skill> skill =
        m_SkillController ? static_cast<Skill*>(m_SkillController->GetSkill(skillId)) : nullptr;
    const SkillStageRow* stage = skill ? skill->GetSkillStageData(stageId) : nullptr;
    if (!stage) return;
    // A stage without a shake lets the one that runs go on.
    if (const int32_t shake = stage->CAMERA_ANIMATION_TYPE; shake > 0 && shake <= kLastForcedShake)
        BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, static_cast<CameraAnimationType>(shake));
    // One that strikes at once may come in the midst of a blow, whose count then goes on.
    const bool isBetween = skill->StrikesAtOnce();
    // Kept so that the interrupted blow can be put back at the end.
    const SkillStageRow* const before = m_LastSkillStageInfo;
    const std::map<int64_t, int32_t> counted = isBetween ? m_AttackDamageCount : std::map<int64_t, int32_t>();
    // Counts are cleared only when the stage changes. Several moments of damage in one stage thus
    // add up, which is what Damage_Count in AreaDetetion is compared with.
    if (m_LastSkillStageInfo != stage) {
        m_LastSkillStageInfo = stage;
        m_AttackDamageCount.clear();
    }
    if (cast) cast->SkillChargeProjectile = stage->Skill_Charge_Projectile;
    // Paid before the strike, because a short stock can lower the charge in `cast`, and the strike
    // reads that charge.
    const int32_t paid = PayAmmunition(*skill, *stage, cast.Get());
    if (IsWeaponDamage(stage->DAMAGE_TYPE) && !IsInVehicle) ShowWeaponLight();

    switch (stage->GO_INTO_EFFECT) {
        case kArea: AreaDetetion(*skill, *stage, cast, nullptr, paid); break;
        case kBullet: Shoot(*skill, *stage, cast, paid); break;
        case kAreaWithLines: StrikeWithLines(*skill, *stage, cast, paid); break;
        case kLightning: ChainLightning(*skill, *stage, cast, paid); break;
        default: break;
    }
    // Last: with its last use a weapon leaves the hand.
    if (const Cost wear = ReadCost(stage->COST_WEAPON_TYPE); wear.m_When == 1 && IsAvailable())
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CASTWEAPON, {skill.Get(), wear.m_Amount});
    // Online no helper is summoned from here.
    if (IsAvailable() && !IsOnline()) Summon(*skill, *stage);
    if (!isBetween || m_LastSkillStageInfo != stage) return;  // that blow has ended meanwhile
    // Pointer and counts go back together; with only one of them restored, the counts would belong
    // to the wrong stage.
    m_LastSkillStageInfo = before;
    m_AttackDamageCount = counted;
}

// What the present moment of damage costs. Who is short of ammunition strikes with the steps that he can pay.
int32_t Character::PayAmmunition(Skill& skill, const SkillStageRow& stage, Ptr<SkillDamageInfo> cast) {
    // Take an amount of 30, a charge of 3 out of 3, no savings and a stock of 20. The full price
    // of 30 is too much, one step costs 30 / 3 = 10, so 2 steps can be paid, and 20 is taken. A
    // stock of 5 pays for 0 steps and costs nothing.
    if (stage.COST_POWER.empty()) return 0;
    const SkillStageRow* playing = skill.GetCurrSkillStageData();
    // The price comes from the stage that is playing, if there is one, and not from the stage that
    // strikes.
    const Cost cost = ReadCost(playing ? playing->COST_POWER : stage.COST_POWER);
    // A price due on hitting is not taken here but at the end of AreaDetetion.
    if (cost.m_When != 1) return 0;
    int32_t paid = GetAmmuCost(cost.m_Amount, stage, cast);
    const double stock = GetProperty().GetCurAmmu();
    if (stock < paid && cast && cast->MaxChargeCount > 0) {
        const int32_t each = std::max(cost.m_Amount / cast->MaxChargeCount, 1);
        const int32_t steps = std::min(Truncate(stock / each), cast->ChargeCount);
        // Both are set to the same number, so that GetAmmuCost scales by one whole on the next
        // call and does not cut the price a second time.
        cast->ChargeCount = cast->MaxChargeCount = steps;
        paid = GetAmmuCost(steps * each, stage, cast);
    }
    // Online the stock is left alone here, yet the price is still returned for the strike to pass
    // on.
    if (!IsOnline()) GetProperty().SetCurAmmu(stock - paid);
    return paid;
}

// Scales by the charge, then applies the lasting saving and the drawn one. A price of 20 at charge
// 2 of 4 is 10; with an AmmuCost of 0.1 and a drawn saving of 0.5 it is 0.9 * 10 * 0.5 = 4.5, cut
// to 4. Each call draws anew, so equal calls can give different prices.
int32_t Character::GetAmmuCost(int32_t cost, const SkillStageRow& stage, Ptr<SkillDamageInfo> cast) {
    if (cast && cast->MaxChargeCount > 0) {
        // A charge of 0 counts as one step, and this is written back into the cast.
        cast->ChargeCount = std::max(cast->ChargeCount, 1);
        cost = Truncate(static_cast<float>(cost) * static_cast<float>(cast->ChargeCount) /
                        static_cast<float>(cast->MaxChargeCount));
    }
    SkillAmmuCostReduce saving = GetModifiers().GetSkillAmmuCostReduceChange(stage);
    const std::vector<float> own = OtherTool::SplitToFloat(stage.COST_POWER_REDUCE, "|");
    // The stage's own chance and saving are added to those of the modifiers; a list with fewer
    // than two numbers is passed over.
    if (own.size() > 1) saving = {saving.m_Probability + own[0], saving.m_Reduce + own[1]};
    const int32_t draw = GameRandom.Int(0, 100);
    // A probability of 0.25 gives 25, so draws from 0 to 24 save and those from 25 up do not.
    const double reduce = saving.m_Probability * 100 <= static_cast<float>(draw) ? 0 : saving.m_Reduce;
    return Truncate((1 - GetProperty().GetBaseBatAttr(AttrType_t::AmmuCost, true)) * cost * (1 - reduce));
}

void Character::Shoot(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                      int32_t cost) {
    // The price travels with the bullet, because it is only known later whom the bullet meets.
    GameEntry::Bullet->SpawnBullet(*this, skill, stage, cast, {}, cost);
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACKBULLET, &skill);
    const Cost wear = ReadCost(stage.COST_WEAPON_TYPE);
    // Wear that is due on hitting is shown as 0 at the muzzle, since nothing has been hit yet.
    if (m_Weapon)
        GameEntry::Effect->ShowWeaponFireEffect(m_Weapon.Get(), wear.m_When == 1 ? wear.m_Amount : 0);
    if (skill.m_SkillConfigInfo && skill.IsOfMainWeapon())
        GameEntry::Effect->ShowMainWeaponFireEffect(*this, skill);
}

// Lines join the fighter and whom the stage holds at present.
void Character::StrikeWithLines(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                                int32_t cost) {
    // Remembered to notice whether the blow below has put another action in place of this one.
    const Ref<Appear> shown = m_CurAppear;
    const Targets targets = AreaDetetion(skill, stage, cast, nullptr, cost);
    if (m_CurAppear != shown) return;  // a blow that came back has ended his
    const auto isHeld = [&](const Ref<Character>& one) {
        return std::ranges::any_of(targets, [&](const Ref<Character>& other) { return other.Is(one); });
    };
    // The new victims are stored while the old ones are walked through, so only those who are no
    // longer held lose their line.
    for (const Ref<Character>& old : std::exchange(skill.HitTargets, targets))
        if (old && !isHeld(old)) GetEffects().ClearLineEffect(old->GetId(), true);
    for (const Ref<Character>& target : targets)
        if (target) ShowStageLine(stage, *target);
}

void Character::ShowStageLine(const SkillStageRow& stage, Character& target) {
    if (stage.LINEEFFECT_ID.empty()) return;
    const auto [from, to] = ReadPoints(stage.LINEEFFECT_POINT, 0);
    GameEntry::Effect->ShowLineEffect(AssetUtility::Effect::GetEffectPrefabPath(stage.LINEEFFECT_ID), *this,
                                      target, from, to);
}

// Builds the whole chain first, from the fighter to his nearest rival and on from link to link,
// and only then strikes along it.
void Character::ChainLightning(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                               int32_t cost) {
    const std::vector<float> form = OtherTool::SplitToFloat(stage.AREA_FORM, "|");
    const auto limit = static_cast<size_t>(std::max(stage.Damage_Number_Limit, 0));
    if (form.empty() || limit == 0) return;
    CharacterManager::Alert near{true, form[0], form.size() > 1 ? form[1] : 0, 3};
    CharacterManager& characters = *GameEntry::Character;
    Ref<Character> link = characters.GetNearestRivalCampCharacterInAlert(*this, near);
    // The fighter himself is the first link. With a limit of 3 the loop therefore stops at 4
    // links, which is he and three victims.
    Targets chain{this};
    near.m_Relation = RelationType::Friendly;  // to the link before it
    while (link && chain.size() <= limit) {
        chain.push_back(link);
        link = characters.GetNearestRivalCampCharacterInAlert(*link, near, chain);
    }
    // One more than the stage's limit, again because the fighter stands in the list.
    BattleHelper::SetDamageNumberLimit(*this, chain, stage, stage.Damage_Number_Limit + 1);
    // Only the fighter is left, so there is no one to strike.
    if (chain.size() < 2) return;
    AddDamageCount(chain);
    skill.HitTargets = chain;

    const auto [from, to] = ReadPoints(stage.LINEEFFECT_POINT, 1);
    const std::string asset = AssetUtility::Effect::GetEffectPrefabPath(stage.LINEEFFECT_ID);
    // The line to the next link is drawn before the blow on this one. A blow may end the fighter,
    // and then the rest of the chain is left out.
    for (size_t i = 0; i < chain.size() && IsAvailable(); ++i) {
        if (i + 1 < chain.size() && !stage.LINEEFFECT_ID.empty())
            GameEntry::Effect->ShowLightingEffect(asset, chain[i].Get(), chain[i + 1].Get(), from, to);
        if (i == 0 || !chain[i]) continue;
        const bool isNet = chain[i]->IsNetCharacter();
        // A net character is struck from here only as the first victim; further along the chain he
        // just gets the line.
        if (isNet && i > 1) continue;
        HitBackHitFlyHitBroken({chain[i]}, skill, stage, cast, 1, nullptr, cost, 0,
                               static_cast<int32_t>(i) + 1);
    }
}

void Character::Summon(Skill& skill, const SkillStageRow& stage) {
    const std::vector<float> place = OtherTool::SplitToFloat(stage.Summoned_PosProp, "|");
    // Summoned_PosProp needs four numbers: the offset in x, y and z, and the radius within which
    // the helpers are scattered.
    if (stage.Summoned_ID < 1 || stage.Summoned_Num < 1 || place.size() < 4) return;
    int32_t id = stage.Summoned_ID;
    if (GetRow().Summon_ID != 0 && stage.Summoned_ID_Master == 1)  // 10 of the master 7 is 107
        id = StringUtil::ToInt(std::to_string(id) + std::to_string(GetRow().Summon_ID));
    CharacterManager& characters = *GameEntry::Character;
    // Where repeating is off, the helpers from before are hidden first, so they do not add up.
    if (stage.Sumooned_Repeat == 0)
        for (const int64_t old : characters.GetIsHaveSummoner(GetId())) characters.HideCharacter(old);

    const auto side = static_cast<float>(GetCharacterDirection());
    // The x offset is multiplied by the direction he faces, so the place turns round with him; y
    // and z stay as they are.
    const Vec3 center = GetPosition() + Vec3{place[0] * side, place[1], place[2]};
    const auto& levels = DataConfigMonsterLevelPropertyInfoList::Singleton();
    for (int32_t i = 0; i < stage.Summoned_Num; ++i) {
        const Shared<CreateCharacterData> request = new CreateCharacterData;
        request->nConfigId = id;
        request->campType = m_CharacterData->CampType;
        request->nAIInitState = 1;
        request->destoryTime = stage.Summoned_DestroyTime;
        request->bornEffect = stage.Summoned_Effect;
        request->bornAnimation = stage.Summoned_Animation;
        request->owner = this;
        request->nLevel = stage.Summoned_Level == 1 ? m_CharacterData->Level : levels.GetMonsterLevel(id);
        request->fFaceDir = VectorOf(GetCharacterDirection());
        request->SummonedBind = stage.Summoned_Bind;
        request->SummonedDeathBind = stage.Summoned_Death;
        const std::vector<int32_t> growth = OtherTool::SplitToInt(stage.Summoned_Growth, "|");
        // Whole-number division: with "5|2" a skill of level 12 adds 12 / 5 = 2 times 2, so 4
        // levels. A first number of 0 is left out, as it would divide by zero.
        if (growth.size() > 1 && growth[0] != 0)
            request->nLevel += skill.GetSkillLevel() / growth[0] * growth[1];

        // Drawn anew for each helper, so several of them do not all get one point.
        const Vec3 at = ScatterBeforeWalls(center, place[3]);
        ConfigModel::SceneTransform& spot = request->sceneTransform.emplace();
        spot.Postion_X = at.x;
        spot.Postion_Y = at.y;
        spot.Postion_Z = at.z;
        // Only a Summoned_Level of 2 hands over the master's data; any other value passes null.
        levels.SetSingleMonsterAttr(*request, false,
                                    stage.Summoned_Level == 2 ? m_CharacterData.Get() : nullptr);
        characters.SpawnSummoner(*request);
    }
}

// Somewhere around a place, but never behind a wall, in it or among crates: neither the place nor the point.
Vec3 Character::ScatterBeforeWalls(Vec3 center, float radius) const {
    constexpr float kRoom = 0.5f;  // for who shall stand there
    Physics& physics = GetWorld().Get<Physics>();
    const auto go = [](Vec3 from, Vec3 to) {
        // Walls are looked for on the level only, and the height is taken from the goal.
        const Vec3 before = from + OtherTool::StopBeforeWall(from, {to.x - from.x, 0, to.z - from.z}, kRoom);
        return Vec3{before.x, to.y, before.z};
    };
    // Two legs: first from the fighter to the centre, then from there to a random point. A centre
    // behind a wall is thus pulled back before anything is scattered round it.
    center = go(GetPosition(), center);
    Vec3 place =
        go(center, center + Vec3{GameRandom.Float(-radius, radius), 0, GameRandom.Float(-radius, radius)});
    // Moves the point away from walls that are too close on the four sides: one at 0.2 pushes it
    // back by 0.3, which makes the room of 0.5.
    for (const Vec3 side : {Vec3{1, 0, 0}, Vec3{-1, 0, 0}, Vec3{0, 0, 1}, Vec3{0, 0, -1}})
        if (const RayHit wall = physics.Cast(place, side, kRoom, layers::kWalls))
            place = place - side * (kRoom - wall.m_Distance);
    // The nearest free place gives x and z, while the height stays that of the centre. Without
    // such a place the point is used as it is.
    const Vec3 free = GetWorld().Get<Paths>().FindNearest(place).value_or(place);
    return {free.x, place.y, free.z};
}

// Finds the victims of a stage, strikes them and returns them. The list is empty for a net
// character and for a miss, so StrikeWithLines then lets go of its lines.
std::vector<Ref<Character>> Character::AreaDetetion(Skill& skill, const SkillStageRow& stage,
                                                    const Shared<SkillDamageInfo>& cast,
                                                    Ptr<BulletBase> bullet, int32_t bulletCost) {
    if (IsNetCharacter()) return {};  // the server tells whom it hits
    const SkillModifiers& modifiers = GetModifiers();
    const SkillStageRange change = modifiers.GetSkillStageRangeChange(stage);
    std::vector<float> form = OtherTool::SplitToFloat(stage.AREA_FORM, "|");
    // Missing numbers become 0, so the four places can be read below whatever the row holds.
    form.resize(4);
    const std::vector<int32_t> types = OtherTool::SplitToInt(stage.Target_Type, "&");
    // Only a full charge widens the area. With 0.5 from the stage and 0.25 from the modifiers the
    // factor is 1.75, and a length of 4 becomes 7.
    const float charge = cast && cast->IsMaxChargeCount
                             ? 1 + stage.Skill_Charge_Area + modifiers.GetSkillChargeChange(stage).ChargeArea
                             : 1;

    StageArea area;
    // -1 means that no modifier changes the shape.
    area.m_Type = change.m_AreaType == -1 ? stage.AREA_DETECTION_TYPE : change.m_AreaType;
    // Holds a pointer to the local `types`, so the area must not outlive this call.
    area.m_Common = {
        static_cast<RelationType>(stage.Target),
        types.empty() ? nullptr : &types,
        BattleHelper::GetAreaPosition(stage.AREA_POSITION, GetProperty().JobId, stage.PROFRESSION_POSITION),
        form[2] + change.m_Form3,
        form[3] + change.m_Form4 + skill.GetAimAngle(),
        kMost};
    const bool isCircle = area.m_Type == Constant::AreaType::Circle;
    // A circle grows by the skill's own radius change, the other shapes by m_Form1; then the
    // charge multiplies the sum.
    area.m_Length = charge * (form[0] + (isCircle ? skill.GetCircleRadiusChange() : change.m_Form1));
    area.m_Width = form[1] + change.m_Form2;
    // For a sector the width is an angle, and a charge makes it longer but not wider.
    if (area.m_Type == Constant::AreaType::Rectangle) area.m_Width *= charge;

    Targets targets = FindTargets(area, GetStrikePlace(skill));
    const std::vector<Ref<SceneUnit_Crush>> units = FindUnits(area, stage);
    // Leaves out whoever cannot be hit now and whoever this stage has already struck Damage_Count
    // times. Friendly stages skip the first test, so one who is invincible can still be reached by
    // them.
    std::erase_if(targets, [&](const Ref<Character>& target) {
        const auto count = m_AttackDamageCount.find(target->GetCharacterData()->CharacterID);
        return (area.m_Common.m_Relation != RelationType::Friendly && target->GetIsNotCanBeHit(stage)) ||
               (count != m_AttackDamageCount.end() && count->second >= stage.Damage_Count);
    });
    GameEntry::Battle->ProgressBuff(stage, *this);

    if (!targets.empty()) {
        // Whom it looks at comes first, in case not all can be hit.
        const Ref<Character> favourite = GetMyCurrentTarget();
        std::ranges::stable_partition(targets, [&](const Ref<Character>& one) { return one.Is(favourite); });
        // The order matters: first the favourite is moved to the front, then the limit is applied,
        // and only those who remain are counted.
        BattleHelper::SetDamageNumberLimit(*this, targets, stage, stage.Damage_Number_Limit);
        AddDamageCount(targets);
        HitBackHitFlyHitBroken(targets, skill, stage, cast, 1, nullptr, bulletCost, 0, 0);
    } else if (bulletCost > 0 && cast) {
        // A miss that has cost ammunition is still reported, with an empty list, so that the price
        // is not lost.
        OnSkillHitCharacters({}, *cast, GetPosition(), bullet, bulletCost, 0);
    }
    for (const Ref<SceneUnit_Crush>& unit : units)
        if (unit && IsAvailable()) unit->BeAttack(*this);
    if ((targets.empty() && units.empty()) || !IsAvailable()) return targets;

    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACKTARGET, &skill);
    if (const Cost wear = ReadCost(stage.COST_WEAPON_TYPE); wear.m_When == 2)
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CASTWEAPON, {&skill, wear.m_Amount});
    // The price due on hitting is paid once per strike, however many were hit, and crushed units
    // count as a hit too.
    if (const Cost cost = ReadCost(stage.COST_POWER); cost.m_When == 2 && IsAvailable())
        GetProperty().SetCurAmmu(GetProperty().GetCurAmmu() - GetAmmuCost(cost.m_Amount, stage, cast.Get()));
    return targets;
}

std::vector<Ref<Character>> Character::FindTargets(const StageArea& area, const Object& from) const {
    const CharacterManager& characters = *GameEntry::Character;
    switch (area.m_Type) {
        case Constant::AreaType::Sector:
            return characters.GetCharacterInSectorArea(area.m_Common, *this, from, area.m_Length,
                                                       area.m_Width);
        // Mind the order: the rectangle takes width before length, the sector length before width.
        case Constant::AreaType::Rectangle:
            return characters.GetCharacterInRectArea(area.m_Common, *this, from, area.m_Width, area.m_Length);
        case Constant::AreaType::Circle:
            return characters.GetCharacterInCircleArea(area.m_Common, *this, from.GetPosition(),
                                                       area.m_Length);
        default: return {};
    }
}

std::vector<Ref<SceneUnit_Crush>> Character::FindUnits(const StageArea& area,
                                                       const SkillStageRow& stage) const {
    // Offsets and angle are those used for the characters, but the units are sought from the
    // fighter's own place and not from his master's.
    const CharacterManager::Area& common = area.m_Common;
    const UnitQuery query{*this, &stage, common.m_Offset, common.m_High, common.m_OffsetAngle};
    switch (area.m_Type) {
        case Constant::AreaType::Sector: return query.InSector(GetObject(), area.m_Length, area.m_Width);
        case Constant::AreaType::Rectangle: return query.InRect(area.m_Width, area.m_Length);
        case Constant::AreaType::Circle: return query.InCircle(GetPosition(), area.m_Length);
        default: return {};
    }
}

// A summoned one may strike from its master's place.
Object& Character::GetStrikePlace(const Skill& skill) const {
    // The master's place counts only if there is a master, a stage is playing, and that stage asks
    // for it with Summon_Point 1. Otherwise it is his own.
    const auto* data = dynamic_cast<CharacterSummonerData*>(m_CharacterData.Get());
    const SkillStageRow* playing = skill.GetCurrSkillStageData();
    return data && data->m_Owner && playing && playing->Summon_Point == 1 ? data->m_Owner->GetObject()
                                                                          : GetObject();
}

// True means that the target is not to be used. The null test comes first because all the others
// read the target. Invincibility does not matter to friendly skills, and the camps are compared
// only on request.
bool Character::IsTargetInInvalid(Ptr<Character> target, bool checkCamp, RelationType relation) const {
    if (!target || !target->IsAvailable() || target.As<CharacterNpc>()) return true;
    if (target->IsInState(CS::CS_DIE) || !target->GetObject().IsActive()) return true;
    if (relation != RelationType::Friendly && target->GetProperty().IsInvincible()) return true;
    return checkCamp && !AIUtility::CheckCamp(*m_CharacterData, *target->m_CharacterData, relation);
}

bool Character::GetIsNotCanBeHit(const SkillStageRow& stage) const {
    const CharacterProperty& property = GetProperty();
    return property.IsInvincible() || property.IsDodgeInvincible || GetIsNotCanBeHitInFallDown(stage) ||
           IsInState(CS::CS_BeHitToWall);
}

// With 0 no one is hit who is knocked down, lies below a wall or is getting up; with 2 all of
// these can be hit; any other value spares only the one getting up.
bool Character::GetIsNotCanBeHitInFallDown(const SkillStageRow& stage) const {
    switch (stage.FALL_DOWN_HIT) {
        case 0: return GetAI().IsInAnyState({CS::CS_KNOCKDOWN, CS::CS_STANDUP, CS::CS_BeHitToWallDown});
        case 2: return false;
        default: return IsInState(CS::CS_STANDUP);
    }
}

// The common end of each blow. The event goes out even when there are no targets, while effects,
// the pause and the report of the hit need at least one.
void Character::HitBackHitFlyHitBroken(const std::vector<Ref<Character>>& targets, Skill& skill,
                                       const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                                       float hitRadio, Ptr<BulletBase> bullet, int32_t bulletCost,
                                       int32_t bulletState, int32_t lightningIndex) {
    if (!targets.empty()) {
        if (stage.HIT_EFFECT_TARGET == 1) ShowHitEffect(stage, CharacterDirection::None);
        if (stage.SLOW_TIME == kAttacker) PauseFram(stage.SLOW_TIME_DURATION, stage.SLOW_TIME_RETURN);
        if (cast) OnSkillHitCharacters(targets, *cast, GetPosition(), bullet, bulletCost, bulletState);
    }
    const AttackInfo attack{this, bullet, targets, &skill, &stage, hitRadio, lightningIndex, cast};
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, attack);
    // Asked after the event, since its listeners may have ended the fighter or his action.
    if (IsAvailable() && m_CurAppear) m_CurAppear->m_IsHit = true;
}

void Character::PauseFram(float seconds, int32_t returnFrames) {
    // A pause that still runs must end first. Otherwise the new one would read the slowed speed as
    // the normal one, and the clip would stay slow for good.
    EndPause();
    m_Pause = StartRoutine(PauseFrames(seconds, returnFrames));
}

void Character::EndPause() {
    // Once the routine has run out it has restored the speed itself, so there is nothing to undo.
    if (!m_Pause.IsRunning()) return;
    m_Pause.Stop();
    SetAnimationSpeed(m_PausedClip, m_PausedSpeed);
    PauseFrameAniPercent = 1;
    m_IsPauseFram = false;
}

// Nearly still, then back to speed within some frames, of which a second has 60 on every screen.
Routine Character::PauseFrames(float seconds, int32_t returnFrames) {
    constexpr float kStill = 0.01f;
    m_IsPauseFram = true;
    if (!IsPauseFram()) co_return;  // online nobody stands still
    const Ptr<ClipState> clip = m_CurAppear && m_CharacterAnimation
                                    ? m_CharacterAnimation->GetClip(m_CurAppear->animationName)
                                    : nullptr;
    // Name and speed are kept in members because EndPause has to restore them after it has stopped
    // this routine.
    m_PausedClip = clip ? clip->GetName() : "";
    m_PausedSpeed = clip ? clip->GetSpeed() : 1;
    const auto slowTo = [&](float part) {
        PauseFrameAniPercent = part;
        SetAnimationSpeed(m_PausedClip, m_PausedSpeed * part);
    };
    slowTo(kStill);
    co_await Seconds(seconds);
    const float whole = static_cast<float>(returnFrames);
    // With 4 frames at 60 a second, the speed goes through 0.2575, 0.505 and 0.7525 and then to 1.
    // At 30 a second `frame` grows by 2, so the same time takes fewer steps. The 0.01 keeps a
    // rounding error from adding one more step, and 0 or 1 frames go straight to full speed.
    for (float frame = 1; frame < whole - 0.01f; frame += GetWorld().GetClock().m_FrameTime * 60) {
        slowTo(Lerp(kStill, 1.0f, frame / whole));
        co_await NextFrame();
    }
    slowTo(1);
    m_IsPauseFram = false;
}

bool Character::IsPauseFram() const { return m_IsPauseFram && !IsOnline(); }

void Character::AddDamageCount(const Targets& targets) {
    // A victim who is not in the map yet starts at 0, so the first blow makes it 1.
    for (const Ref<Character>& target : targets)
        if (target) ++m_AttackDamageCount[target->GetCharacterData()->CharacterID];
}

// Looks the entity up without adding it, so asking about one who was never hit leaves the map as
// it was.
int32_t Character::GetHitTargetDamageCount(int32_t entity) const {
    const auto found = m_HitTargetDamageCount.find(entity);
    return found == m_HitTargetDamageCount.end() ? 0 : found->second;
}

void Character::PlaySkillEffect(Skill& skill, int32_t stageId) {
    const SkillStageRow* stage = skill.GetSkillStageData(stageId);
    if (!stage) return;
    const SkillStageEffect change = GetModifiers().GetSkillStageEffectChange(*stage);
    // A path from the modifiers replaces the stage's whole list, but the points still come from
    // the stage.
    const std::string list =
        change.m_EffectPath.empty() ? std::string(stage->EFFECT_ID) : change.m_EffectPath;
    if (list.empty()) return;
    const std::vector<int32_t> points = OtherTool::SplitToInt(stage->EFFECT_POINT, "|");
    // Without any point there would be no first one to fall back on below.
    if (points.empty())
        return LogError(std::to_string(stage->SKILL_GROUP) + "特效挂载点配置错误" +
                        std::string(stage->EFFECT_POINT));
    size_t index = 0;
    for (const std::string& item : OtherTool::SplitToStringList(list)) {
        // Of the pieces between "&", the first is the effect and the third its duration; without a
        // third the duration is 0.
        const std::vector<std::string> parts = OtherTool::SplitToString(item, "&");
        if (!parts.empty())
            ShowStageEffect(*stage, parts[0], parts.size() > 2 ? StringUtil::ToFloat(parts[2]) : 0,
                            points[index < points.size() ? index : 0]);
        // Moves on for an empty item too, so later effects keep their points. With points "4|7"
        // three effects get 4, 7 and again 4.
        ++index;
    }
}

void Character::ShowStageEffect(const SkillStageRow& stage, const std::string& effect, float duration,
                                int32_t point) {
    const Shared<SkillEffectData> data = new SkillEffectData;
    data->SkillStageInfo = &stage;
    data->Duration = duration;
    data->Owner = this;
    data->EffectPoint = point;
    // The id is made here so that the effect can be listed among the fighter's own, with its
    // Effect_Destory, before it is shown.
    const int32_t id = EntityExtension::GenerateSerialId();
    GetEffects().AddEffect(id, stage.Effect_Destory);
    GameEntry::Effect->ShowSkillStageEffect(id, AssetUtility::Effect::GetEffectPrefabPath(effect), data);
}

// ---- the combo that the player sees ----

int32_t Character::GetComboCount() const {
    // No timer ends a combo: it counts as 0 as soon as the last hit is longer ago than
    // kComboSeconds, while m_ComboCount keeps its old value.
    const double seconds = GetWorld().GetClock().m_GameTime - m_LastHitTime;
    return seconds > UITipManager::kComboSeconds ? 0 : m_ComboCount;
}

void Character::AddComboCount(int32_t hits) {
    // Must be read before m_LastHitTime is renewed. After a lapsed combo of 12, three hits give 3;
    // the other way round they would give 15.
    m_ComboCount = GetComboCount() + hits;
    m_MaxComboCount = std::max(m_MaxComboCount, m_ComboCount);
    m_LastHitTime = GetWorld().GetClock().m_GameTime;
    if (const Ptr<UITipManager> tips = IsMainPlayer() ? UITipManager::Singleton() : nullptr)
        tips->PlayComboAnimation(m_ComboCount);
}

// Adds damage to the total and to the kinds it belongs to. 50 from a main weapon of the machine
// gun kind counts in m_Total, m_Gun and m_MachineGun, so the parts must not be summed up to a
// total.
void DamageDone::Add(Skill& skill, int32_t damage) {
    namespace SkillType = Constant::SkillType;
    namespace DamageType = Constant::DamageType;
    if (!skill.m_SkillConfigInfo) return;
    m_Total += damage;
    const int32_t type = skill.m_SkillConfigInfo->Skill_Type;
    // Takes in each type numbered from Common to Finisher, so the numbering of these constants
    // decides what counts here.
    if (type >= SkillType::Common && type <= SkillType::Finisher) m_Body += damage;
    if (type == SkillType::Item) m_Item += damage;
    if (type == SkillType::PickedUpWeapon || type == SkillType::Vehicle) m_Gun += damage;
    const SkillStageRow* stage = type == SkillType::MainWeapon ? skill.GetCurrSkillStageData() : nullptr;
    // Main weapon damage with no stage playing goes into the total alone.
    if (!stage) return;
    m_Gun += damage;
    switch (stage->DAMAGE_TYPE) {
        case DamageType::MachineGun: m_MachineGun += damage; break;
        case DamageType::Treatment: m_Treatment += damage; break;
        case DamageType::Artillery: m_Artillery += damage; break;
        case DamageType::Jet: m_Jet += damage; break;
        case DamageType::Bow: m_BowAndArrow += damage; break;
        case DamageType::Sniper: m_Snipe += damage; break;
        default: break;
    }
}

}  // namespace game
