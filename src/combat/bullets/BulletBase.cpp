/*
 * Carries a shot from its birth to its end: showing places it by its BulletData, updates run its
 * clock and throw further shots when due, and hiding shows the last effect and may throw one more.
 * Contacts reach OnContact directly or through an agent on a child box; derived kinds give them
 * meaning and use the filters and hit methods here. Hits are counted in the shared BulletData, and
 * the next update ends a bullet that has reached its limit. A hit can end the bullet in the midst
 * of a method, so what is needed afterwards must be held locally or asked for again.
 */
#include "combat/bullets/BulletBase.h"

#include "ai/Camps.h"
#include "base/Log.h"
#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/BattleHelper.h"
#include "combat/BulletComponent.h"
#include "combat/RowNumbers.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/Layers.h"
#include "engine/picture/Renderer.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "scene/UnitQueries.h"
#include "scene/units/Crush.h"
#include "schema/ConfigModel/ProjectileInfoInfo.h"

namespace game {

// These names are the keys under which the fields are registered, so they have to stay in step
// with whoever looks them up by name.
const ClassOf<BulletData> BulletData::s_Class{
    "BulletData",
    Field("m_BulletIndex", &BulletData::m_BulletIndex),
    Field("Owner", &BulletData::Owner),
    Field("Skill", &BulletData::Skill),
    Field("SkillStageInfo", &BulletData::SkillStageInfo),
    Field("ProjectileInfo", &BulletData::ProjectileInfo),
    Field("SkillDamageInfo", &BulletData::SkillDamageInfo),
    Field("MaxHitCount", &BulletData::MaxHitCount),
    Field("HitCount", &BulletData::HitCount),
};
const ClassOf<BulletBase, Entity> BulletBase::s_Class{
    "BulletBase",
    Property("BulletData", &BulletBase::GetBulletData),
};
const ClassOf<BulletTriggerAgent, Component> BulletTriggerAgent::s_Class{"BulletTriggerAgent"};
const ClassOf<DestroyBullet, Component> DestroyBullet::s_Class{"DestroyBullet"};

// ---- life ----

bool BulletData::IsArea() const {
    return ProjectileInfo->LAUNCH_MOVE_TYPE == static_cast<int32_t>(BulletType::AreaDuration);
}

bool BulletData::HitsAgain() const {
    // A value of 0 or 1 in the data overrules the row; only a negative one lets IS_MULITPLE
    // decide.
    return (IsMultiple < 0 ? ProjectileInfo->IS_MULITPLE : IsMultiple) == 1;
}

float BulletData::GetRowLife() const {
    // Each charge adds a share of the row's time: 2 seconds with a share of 0.5 and 3 charges give
    // 2 * (1.5 + 1) = 5. Without charges the factor is 1.
    const bool isCharged = SkillDamageInfo && SkillDamageInfo->ChargeCount > 0;
    const float longer =
        isCharged ? SkillDamageInfo->SkillChargeProjectile * static_cast<float>(SkillDamageInfo->ChargeCount)
                  : 0;
    return ProjectileInfo->EFFECT_DESTORY_TIME * (longer + 1);
}

void BulletBase::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    m_BulletData = userData.Find<game::BulletData>();
    if (!m_BulletData || !m_BulletData->Owner || !m_BulletData->Owner->IsAvailable()) {
        // This must come before HideSelf, because OnHide takes missing data as the sign to show no
        // effect and throw nothing.
        m_BulletData = nullptr;  // its end is not shown either
        return HideSelf();
    }
    Owner = m_BulletData->Owner;
    GetObject().SetTreeLayer(layers::Bullet);
    // Has to follow SetTreeLayer, which would otherwise put the renderers back on the bullet
    // layer.
    if (Owner->IsMainPlayer() && GameEntry::Camera && GameEntry::Camera->IsInCloseUP()) ShowInCloseUp();
    // The place must be set before FindBoxes, which notes where each box is; else the first
    // physics step would stretch the boxes from wherever the object stood before.
    GetObject().SetPosition(m_BulletData->Position);
    GetObject().SetRotation(LookAlong(m_BulletData->MoveDir));
    GetObject().SetScale({1, 1, 1});
    m_Life = m_BulletData->GetRowLife();
    m_SoundTime = GetRow().SOUND_BORN_DELAY;
    if (m_SoundTime <= 0) PlayBornSound();
    // Each child is a time and a projectile: "0.5&12|1&13" throws 12 after half a second and 13
    // after one. Incomplete pairs are skipped. Another player's bullet throws nothing by itself,
    // so it gets no list.
    if (!IsNetOwner())
        for (const std::vector<std::string>& child :
             OtherTool::SplitToStringArrayList(GetRow().CREAT_PROJECTILE, "|", "&"))
            if (child.size() >= 2)
                m_Children.push_back({StringUtil::ToFloat(child[0]), StringUtil::ToInt(child[1])});
    FindBoxes();
    Hear(EVENT_CREATENEWPROJECTILE, &BulletBase::OnNewProjectile);
}

// Its dark room hides all other shots.
void BulletBase::ShowInCloseUp() {
    // Objects that carry a collider stay on the bullet layer; only those that are merely drawn are
    // moved.
    for (const Renderer* renderer : GetObject().GetAllBelow<Renderer>(false))
        if (!renderer->GetObject().Get<Collider>()) renderer->GetObject().SetLayer(layers::CameraEffect);
}

void BulletBase::OnUpdate(float seconds, float unscaledSeconds) {
    // Asked first, so that a bullet whose hits were used up since the last update neither moves
    // nor throws again.
    if (IsOver()) return HideSelf();
    Entity::OnUpdate(seconds, unscaledSeconds);
    m_BulletElapseSeconds += seconds;
    ThrowDue();
    if (m_SoundTime > 0 && m_SoundTime <= m_BulletElapseSeconds) PlayBornSound();
    // The base's step or a throw may have ended the bullet, and then its data must not be read.
    if (!IsAvailable() || !m_BulletData) return;
    const float end = m_BulletData->DestoryTime;
    // With -1 the row's life counts. Any other value is the end itself, so a DestoryTime of 0 ends
    // the bullet at its first update.
    if (end == -1 ? m_BulletElapseSeconds > m_Life : m_BulletElapseSeconds >= end) HideSelf();
}

bool BulletBase::IsOver() const {
    return m_BulletData && m_BulletData->MaxHitCount != 0 &&
           m_BulletData->HitCount >= m_BulletData->MaxHitCount;
}

void BulletBase::HideSelf() { GameEntry::Bullet->HideBullet(GetId()); }

void BulletBase::OnHide(bool isShutdown, const Value& userData) {
    Entity::OnHide(isShutdown, userData);
    // GameEntry::Bullet may already be gone at a shutdown, hence the check.
    if (GameEntry::Bullet) GameEntry::Bullet->Forget(GetId());
    m_Children.clear();
    if (m_Sound != 0) GameEntry::Sound->StopSound(m_Sound);
    // While the game shuts down or the scene is being cleared, nothing new may be put into it, so
    // the last effect and the last shot are left out.
    if (isShutdown || !m_BulletData || GameEntry::SceneData->IsClearing()) return;
    ShowEnd();
    CreateNewProjectile(GetRow().NEW_PROJECTILE);
}

void BulletBase::PlayBornSound() {
    // Set back first, so that OnUpdate does not play the sound a second time.
    m_SoundTime = 0;
    if (GetRow().SOUND_BORN != 0)
        m_Sound =
            SoundExtension::PlaySound(*GameEntry::Sound, GetRow().SOUND_BORN, GetObject().GetPosition());
}

void BulletBase::ShowEnd() const {
    const Vec3 here = GetObject().GetPosition();
    // Needs both a name and a number; with fewer than two pieces no effect shows, but the sound
    // below still can.
    if (const std::vector<std::string> effect = OtherTool::SplitToString(GetRow().EFFECT_DESTORY_NEW, "|");
        effect.size() >= 2)
        GameEntry::Effect->ShowCommonEffect(AssetUtility::Effect::GetEffectPrefabPath(effect[0]),
                                            StringUtil::ToFloat(effect[1]), here, GetObject().GetEuler(),
                                            {1, 1, 1});
    if (GetRow().SOUND_DESTORY != 0)
        SoundExtension::PlaySound(*GameEntry::Sound, GetRow().SOUND_DESTORY, here);
}

void BulletBase::Beat::Start(std::string_view interval) {
    // "0.5|1" means the first strike after half a second and then one a second later, and so on.
    std::tie(m_Left, m_Interval) = std::tuple_cat(ReadNumbers<2>(interval));
}

bool BulletBase::Beat::IsDue(float seconds) {
    // The order of the two tests matters: in a pause the countdown is not even touched, so a
    // strike cannot fall due.
    if (seconds <= 0 || (m_Left -= seconds) > 0) return false;
    // The new wait starts from this call and not from the exact moment: with an interval of 0.1
    // and steps of 0.04, strikes come at 0.12 and 0.24. One call gives at most one strike.
    m_Left = m_Interval;
    return true;
}

// ---- further shots ----

void BulletBase::ThrowDue() {
    // Due shots are first taken off the list and thrown only afterwards, so that nothing a throw
    // sets off can change m_Children while erase_if walks it.
    std::vector<int32_t> due;
    std::erase_if(m_Children, [&](const Child& child) {
        if (child.m_Time > m_BulletElapseSeconds) return false;
        due.push_back(child.m_Projectile);
        return true;
    });
    for (const int32_t projectile : due) CreateNewProjectile(projectile);
}

void BulletBase::CreateNewProjectile(int32_t projectile) {
    // A projectile of 0 means none. For another player's bullet nothing is thrown from here.
    if (projectile == 0 || !HasOwner() || IsNetOwner()) return;
    constexpr int32_t kMost = 300;  // those that throw each other would never end
    SkillDamageInfo* cast = m_BulletData->SkillDamageInfo.Get();
    // The count sits in the cast's SkillDamageInfo, which is handed on to each thrown shot, so the
    // whole chain shares it. Shots 1 to 300 pass, the 301st is refused with a log entry, and later
    // ones are refused silently.
    if (cast && ++cast->m_ThrownByShots > kMost) {
        if (cast->m_ThrownByShots == kMost + 1)
            LogError("shot " + std::to_string(GetRow().ID) + " throws others again and again");
        return;
    }
    // The new shot starts where this one is and takes over its direction, stage and skill.
    const ProjectSpawnInfo place{GetObject().GetPosition(), GetObject().GetForward(), projectile};
    GameEntry::Bullet->SpawnBullet(*Owner, *m_BulletData->Skill, GetStage(), m_BulletData->SkillDamageInfo,
                                   place, 0);
}

// "bullet|projectile": one of its hits throws another one.
void BulletBase::OnNewProjectile(std::string_view request) {
    // TakePiece cuts off the bullet's number and leaves the projectile in rest. If there is no
    // separator, rest is empty and the request is ignored.
    std::optional<std::string_view> rest = request;
    const int32_t bullet = StringUtil::ToInt(StringUtil::TakePiece(rest, "|"));
    // Online the number has to mean the same in each player's game, which a local entity id does
    // not.
    const int32_t own = IsOnline() ? m_BulletData->m_BulletIndex : GetId();
    if (m_IsTriggerHurt || bullet != own || !rest) return;
    // An area can hit many at once, yet throws only one shot until the flag is set back. For other
    // bullets it stays false, and each request throws.
    m_IsTriggerHurt = m_BulletData->IsArea();
    CreateNewProjectile(StringUtil::ToInt(*rest));
}

// ---- contacts ----

void BulletBase::FindBoxes() {
    for (BoxCollider* box : GetObject().GetAllBelow<BoxCollider>()) {
        // Size and centre are noted unstretched, since each physics step reckons from them; taking
        // the collider's present size would let the box grow without end.
        m_Boxes.push_back({box, box->GetSize(), box->GetCentre(), box->GetObject().GetPosition()});
        // Contacts of the bullet's own object reach it directly, so only boxes on child objects
        // need an agent.
        if (&box->GetObject() != &GetObject())
            box->GetObject().GetOrAdd<BulletTriggerAgent>().m_Bullet = this;
    }
}

void BulletBase::OnPhysicsStep() {
    for (Box& box : m_Boxes) {
        if (!box.m_Collider) continue;
        const Object& object = box.m_Collider->GetObject();
        // The exchange yields the place at the last step and stores the present one for the next.
        const Vec3 way = object.GetPosition() - std::exchange(box.m_LastStep, object.GetPosition());
        // Along its own axes: how far back the box began.
        const Vec3 back = object.ToLocal(object.GetPosition() - way);
        // A box 1 long that has flown 3 forwards has back.z = -3: it becomes 4 long and its centre
        // moves back by 1.5, so it reaches from 3.5 behind to 0.5 ahead. A box at rest regains its
        // own size.
        const Vec3 size = box.m_Size + Vec3{std::abs(back.x), std::abs(back.y), std::abs(back.z)};
        if (size == box.m_Collider->GetSize()) continue;
        box.m_Collider->SetSize(size);
        box.m_Collider->SetCentre(box.m_Centre + back * 0.5f);
    }
}

void BulletTriggerAgent::OnTriggerEnter(Collider& other) {
    if (m_Bullet) m_Bullet->OnContact(other);
}

void DestroyBullet::OnTriggerEnter(Collider& other) {
    // The collider that entered may be a child box, so the bullet is looked for upwards. Ending it
    // through HideBullet is the same way that HideSelf takes.
    if (const Ptr<BulletBase> bullet = other.GetObject().GetAbove<BulletBase>())
        GameEntry::Bullet->HideBullet(bullet->GetId());
}

bool BulletBase::HasOwner() const { return Owner && Owner->IsAvailable(); }
bool BulletBase::IsNetOwner() const { return Owner && Owner->IsNetCharacter(); }

Ptr<Character> BulletBase::FindVictim(const Collider& other, Dead spared) const {
    const Ptr<Character> victim = other.GetObject().Get<Character>();
    if (!victim || victim == Owner.Get() || victim->GetIsNotCanBeHit(GetStage())) return nullptr;
    // The milder choice spares only the dead; the stricter one asks the owner, who must therefore
    // be there. Camps are not compared here: that is left to IsRival.
    const bool isInvalid = spared == Dead::AndInvalidAreSpared
                               ? Owner->IsTargetInInvalid(victim, false, RelationType::Hostile)
                               : victim->IsInState(CHARACTER_STATE::CS_DIE);
    return isInvalid ? nullptr : victim;
}

bool BulletBase::IsRival(const Character& other, RelationType relation) const {
    return AIUtility::CheckCamp(*Owner->GetCharacterData(), *other.GetCharacterData(), relation);
}

Ptr<SceneUnit_Crush> BulletBase::FindUnit(const Collider& other) const {
    const Ptr<SceneUnit_Crush> unit = other.GetObject().Get<SceneUnit_Crush>();
    // A unit without data, one that is not active or one that does not answer to this owner counts
    // as not touched.
    const bool isOpen =
        unit && unit->GetData() && unit->GetData()->IsActive && unit->IsTargetCanActive(Owner.Get());
    return isOpen ? unit : nullptr;
}

// ---- hits ----

void BulletBase::Hit(const Targets& targets, float hitRadio, int32_t state) {
    // The bullet passes itself along with its cast. It may have ended when this returns.
    Owner->HitBackHitFlyHitBroken(targets, *m_BulletData->Skill, GetStage(), m_BulletData->SkillDamageInfo,
                                  hitRadio, this, 0, state, 0);
}

int32_t BulletBase::GetDamageNumberLimit() const {
    return BattleHelper::GetDamageNumberLimit(*Owner, GetStage(), GetStage().Damage_Number_Limit);
}

BulletBase::Found BulletBase::FindAround() const {
    const SkillStageRow& stage = GetStage();
    const SkillModifiers& modifiers = Owner->GetModifiers();
    const SkillStageRange change = modifiers.GetSkillStageRangeChange(stage);
    auto [length, width, high, offsetAngle] = ReadNumbers<4>(stage.AREA_FORM);
    const std::vector<int32_t> types = OtherTool::SplitToInt(stage.Target_Type, "&");
    const Ptr<SkillDamageInfo> cast = m_BulletData->SkillDamageInfo.Get();
    // Only a full charge widens the area: a stage value of 0.5 and a modifier of 0.2 give a factor
    // of 1.7, anything less than full gives 1.
    const float charge = cast && cast->IsMaxChargeCount
                             ? 1 + stage.Skill_Charge_Area + modifiers.GetSkillChargeChange(stage).ChargeArea
                             : 1;
    CharacterManager::Area area;
    area.m_Relation = GetRelation();
    area.m_Types = types.empty() ? nullptr : &types;
    area.m_High = high + change.m_Form3;
    area.m_OffsetAngle = offsetAngle + change.m_Form4;
    // Modifiers are added before the charge multiplies: length 4 with a change of 1 and a charge
    // of 1.5 makes 7.5. The width is scaled only for a rectangle, where it is passed on below.
    length = (length + change.m_Form1) * charge;
    width += change.m_Form2;

    Found found;
    const CharacterManager& characters = *GameEntry::Character;
    // A modifier can replace the shape, with -1 for no change. Any shape but sector and rectangle
    // finds nobody.
    const int32_t type = change.m_AreaType != -1 ? change.m_AreaType : stage.AREA_DETECTION_TYPE;
    const UnitQuery units{*Owner, &stage, {}, area.m_High, area.m_OffsetAngle};
    if (type == Constant::AreaType::Sector) {
        found.m_Characters = characters.GetCharacterInSectorArea(area, *Owner, GetObject(), length, width);
        found.m_Units = units.InSector(GetObject(), length, width);
    } else if (type == Constant::AreaType::Rectangle) {
        found.m_Characters =
            characters.GetCharacterInRectArea(area, *Owner, GetObject(), width * charge, length);
        found.m_Units = units.InRect(width * charge, length, &GetObject());
    }
    // The same test as in FindVictim, so that area and contact agree on whom the stage can hit.
    std::erase_if(found.m_Characters,
                  [&](const Ref<Character>& one) { return !one || one->GetIsNotCanBeHit(stage); });
    return found;
}

void BulletBase::AreaDetetion(Targets* hurt) {
    // A limit already at 0 or below stops the whole pass, crushable units included.
    if (!HasOwner() || IsNetOwner() || GetDamageNumberLimit() <= 0) return;
    const Ref<Character> owner = Owner;
    const Shared<game::BulletData> data = m_BulletData;  // a hit may end the bullet
    auto [targets, units] = FindAround();
    if (hurt)
        std::erase_if(targets, [&](const Ref<Character>& one) {
            return std::ranges::any_of(*hurt, [&](const Ref<Character>& old) { return old.Is(one); });
        });
    if (!targets.empty()) {
        const Ref<Character> favourite = owner->GetMyCurrentTarget();
        // The owner's present target moves to the front before the limit is applied to the list;
        // the others keep their order.
        std::ranges::stable_partition(targets, [&](const Ref<Character>& one) { return one.Is(favourite); });
        BattleHelper::SetDamageNumberLimit(*owner, targets, GetStage(), GetStage().Damage_Number_Limit);
        // Noted before the hit goes out, so that a further pass with the same list already leaves
        // them out.
        if (hurt) hurt->insert(hurt->end(), targets.begin(), targets.end());
        Hit(targets);
    }
    for (const Ref<SceneUnit_Crush>& unit : units)
        if (unit) unit->BeAttack(*this);
    // Sent once for a pass, however many were found. The skill comes from the local share, as the
    // bullet may have let go of its own by now.
    if (!targets.empty() || !units.empty())
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACKTARGET, data->Skill.Get());
}

}  // namespace game
