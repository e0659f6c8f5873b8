/*
 * Each show fills or receives a data object and ends in ShowEffect, which files the data under an
 * id in m_EffectDatas and asks the entity module for an entity of the wanted class. Hiding goes
 * the other way: the broader hides search that map for ids and hand them to HideEffect, which
 * ignores ids that are not in it. Hit effects are also kept in m_PendingHits, whose size
 * m_beHitEffectCount follows. Apart from this, templates for layouts are loaded through an object
 * pool that OnStart creates, and are held per root object until OnUpdate finds the root gone.
 */
#include "effect/EffectManager.h"

#include <algorithm>

#include "character/Character.h"
#include "character/look/HangingEffects.h"
#include "combat/Skill.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetObject.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "core/PlainMembers.h"
#include "effect/CombatEffects.h"
#include "effect/CommonEffect.h"
#include "effect/DropRewardEffect.h"
#include "effect/GroundMarks.h"
#include "effect/LineEffect.h"
#include "effect/WeaponFireEffect.h"
#include "framework/ResourceModule.h"
#include "schema/ConfigModel/BuffConfigInfo.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"
#include "schema/ConfigModel/WeaponInfoInfo.h"

namespace game {

using AssetUtility::Effect::GetEffectPrefabPath;

// What scripts can reach, by name. ShowWeaponFireEffect goes through a lambda because a member
// pointer does not carry the default argument for wear, so scripts get a wear of 1.
// ShowDropRewardEffect is entered twice, and Overload picks which of the two forms is meant.
// LoadAutoReleaseUIEffectAssetAsync leads to LoadAssetForScript, which turns the script function
// into a callback first.
const ClassOf<EffectManager, Module> EffectManager::s_Class{
    "EffectManager",
    Field("m_beHitEffectCount", &EffectManager::m_beHitEffectCount),
    Method("ShowCommonEffect", &EffectManager::ShowCommonEffect),
    Method("ShowCommonFollowEffect", &EffectManager::ShowCommonFollowEffect),
    Method("ShowSpeicalFollowEffect", &EffectManager::ShowSpeicalFollowEffect),
    Method("ShowArmorEffect", &EffectManager::ShowArmorEffect),
    Method("ShowRoleRingEffect", &EffectManager::ShowRoleRingEffect),
    Method("ShowDashEffect", &EffectManager::ShowDashEffect),
    Method("ShowRollingEffect", &EffectManager::ShowRollingEffect),
    Method("ShowDieEffect", &EffectManager::ShowDieEffect),
    Method("ShowBeHitEffect", &EffectManager::ShowBeHitEffect),
    Method("ShowSkillStageEffect", &EffectManager::ShowSkillStageEffect),
    Method("ShowBuffEffect", &EffectManager::ShowBuffEffect),
    Method("ShowAnimationEffect", &EffectManager::ShowAnimationEffect),
    Method("ShowAIAnimationEffect", &EffectManager::ShowAIAnimationEffect),
    Method("ShowLineEffect", &EffectManager::ShowLineEffect),
    Method("ShowConnetTargetLineEffect", &EffectManager::ShowConnetTargetLineEffect),
    Method("ShowLightingEffect", &EffectManager::ShowLightingEffect),
    Method("ShowSkillWarningEffect", &EffectManager::ShowSkillWarningEffect),
    Method("ShowIndicatorEffect", &EffectManager::ShowIndicatorEffect),
    Method("ShowWallEffect", &EffectManager::ShowWallEffect),
    Method(
        "ShowWeaponFireEffect",
        +[](EffectManager& self, Ptr<Weapon> weapon) { self.ShowWeaponFireEffect(weapon); }),
    Method("ShowMainWeaponFireEffect", &EffectManager::ShowMainWeaponFireEffect),
    Method("ShowDropRewardEffect",
           Overload<Vec3, Character&, const std::string&, const std::string&, const std::string&,
                    const std::string&>(&EffectManager::ShowDropRewardEffect)),
    Method("ShowDropRewardEffect", Overload<const std::string&, const Shared<DropRewardEffectData>&>(
                                       &EffectManager::ShowDropRewardEffect)),
    Method("HideEffect", &EffectManager::HideEffect),
    Method("HideEffectDelay", &EffectManager::HideEffectDelay),
    Method("HideAllEffect", &EffectManager::HideAllEffect),
    Method("HideBeHitEffect", &EffectManager::HideBeHitEffect),
    Method("HideBuffEffect", &EffectManager::HideBuffEffect),
    Method("ResetBuffEffectElapseSeconds", &EffectManager::ResetBuffEffectElapseSeconds),
    Method("LoadAutoReleaseUIEffectAssetAsync", &EffectManager::LoadAssetForScript),
    Method("LoadUIEffectAssetAsync", &EffectManager::LoadUIEffectAssetAsync),
};

// ---- all shows end here ----

// False when the owner hides his effects.
bool EffectManager::ShowEffect(int32_t id, const ClassInfo& kind, const std::string& asset,
                               const Shared<EffectData>& data) {
    // Only an owner who is a fighter and has his data can refuse. With no owner, or with one that
    // is no fighter, the effect goes through.
    const Ptr<Character> owner = data->GetCharacter();
    if (owner && owner->GetCharacterData() && !owner->GetCharacterData()->CanShowEffect) return false;
    // Filed before the entity is asked for, so that HideEffect already knows the id while the
    // effect loads. A second show with the same id replaces the data of the first.
    m_EffectDatas[id] = data;
    GameEntry::Entity->Show(id, kind, asset, "Effect", 60, false, data);
    return true;
}

// The result of ShowEffect is dropped, so the id comes back even after a refusal. That id is not
// in the map, and hiding it does nothing. Who must know of a refusal calls ShowEffect directly, as
// ShowLine and ShowBeHitEffect do.
int32_t EffectManager::Show(const ClassInfo& kind, const std::string& asset, const Shared<EffectData>& data) {
    const int32_t id = EntityExtension::GenerateSerialId();
    ShowEffect(id, kind, asset, data);
    return id;
}

// The owner may be null; then nobody is asked whether effects may be shown.
int32_t EffectManager::ShowCommonEffect(const std::string& asset, float duration, Vec3 position,
                                        Vec3 rotation, Vec3 scale, bool setAlpha, bool isHideInDie,
                                        Ptr<Entity> owner) {
    const Shared<CommonEffectData> data = new CommonEffectData;
    data->Owner = owner;
    data->Duration = duration;
    data->Position = position;
    data->Rotation = rotation;
    data->Scale = scale;
    data->SetAlpha = setAlpha;
    data->IsHideInDie = isHideInDie;
    return Show(CommonEffect::s_Class, asset, data);
}

int32_t EffectManager::ShowCommonFollowEffect(const std::string& asset, Entity& owner, float duration,
                                              Ptr<Object> parent, int32_t label, bool isHideInDie,
                                              bool isInGround) {
    const Shared<CommonFollowEffectData> data = new CommonFollowEffectData;
    data->Owner = &owner;
    data->Duration = duration;
    data->Parent = parent;
    data->Label = label;
    data->IsHideInDie = isHideInDie;
    data->IsInGround = isInGround;
    return Show(CommonFollowEffect::s_Class, asset, data);
}

// Takes a height in place of a duration; the duration stays as the data's constructor leaves it.
int32_t EffectManager::ShowSpeicalFollowEffect(const std::string& asset, Entity& owner, float height,
                                               Ptr<Object> parent, int32_t label) {
    const Shared<SpeicalFollowEffectData> data = new SpeicalFollowEffectData;
    data->Owner = &owner;
    data->Height = height;
    data->Parent = parent;
    data->Label = label;
    return Show(SpeicalFollowEffect::s_Class, asset, data);
}

// Uses the same data class as ShowCommonFollowEffect, but another entity class reads it. The flag
// for the owner's death is fixed here and not left to the caller.
int32_t EffectManager::ShowArmorEffect(const std::string& asset, Entity& owner, float duration,
                                       Ptr<Object> parent) {
    const Shared<CommonFollowEffectData> data = new CommonFollowEffectData;
    data->Owner = &owner;
    data->Duration = duration;
    data->Parent = parent;
    data->IsHideInDie = true;
    return Show(ArmorEffect::s_Class, asset, data);
}

// ---- what a fighter's own row names ----

void EffectManager::ShowRoleRingEffect(Character& character) {
    // The -1 makes the ring endless, 0 is its label, and the two flags are isHideInDie and
    // isInGround.
    ShowCommonFollowEffect(GetEffectPrefabPath("CommonEffect/Effect_Comon_PlayerRing01"), character, -1,
                           character.GetHitPoint(HitPoint::Point_Bottom), 0, true, true);
}

// The text has a name and, as that part, the seconds. It goes with who dies only if he has the point.
void EffectManager::ShowOwnEffect(Character& character, std::string_view text, size_t partWithSeconds,
                                  int32_t point) {
    // With partWithSeconds 1, "Fx/Dash&0.5" shows Fx/Dash for half a second. With 2,
    // "Fx/Roll&x&0.8" lasts 0.8 seconds and the middle part is passed over. A text with too few
    // parts shows nothing.
    const std::vector<std::string> parts = OtherTool::SplitToString(text, "&");
    if (parts.size() <= partWithSeconds) return;
    // The parent stays null: the hit point is only looked up to set isHideInDie, and the effect is
    // not hung on it.
    ShowCommonFollowEffect(GetEffectPrefabPath(parts[0]), character,
                           StringUtil::ToFloat(parts[partWithSeconds]), nullptr, 0,
                           character.GetHitPoint(point) != nullptr);
}

void EffectManager::ShowDashEffect(Ptr<Character> character) {
    if (character)
        ShowOwnEffect(*character, character->GetRow().DASH_EFFECT, 1,
                      static_cast<int32_t>(HitPoint::Point_Bottom));
}

// Unlike the dash, the seconds are the third part of the text, and the row itself says which hit
// point to look for.
void EffectManager::ShowRollingEffect(Ptr<Character> character) {
    if (character)
        ShowOwnEffect(*character, character->GetRow().EVADE_EFFECT, 2,
                      character->GetRow().EVADE_EFFECT_POINT);
}

void EffectManager::ShowDieEffect(Ptr<Character> character) {
    // An empty name in the row means that this fighter has no such effect.
    if (!character || character->GetRow().DIE_EFFECT.empty()) return;
    const ConfigModel::CharacterInfoInfo& row = character->GetRow();
    const Shared<DieEffectData> data = new DieEffectData;
    data->Owner = &*character;
    data->Duration = row.DIE_EFFECT_TIME;
    data->Point = row.DIE_EFFECT_POSTION;
    Show(DieEffect::s_Class, GetEffectPrefabPath(row.DIE_EFFECT), data);
}

// ---- of blows, skills, buffs and clips ----

void EffectManager::ShowBeHitEffect(const std::string& asset, const Shared<BeHitEffectData>& data) {
    // The id is entered and counted before the show, so that an end which comes during the call
    // still finds it. The count and the set must change together. If the owner refuses,
    // EndPendingHit takes the id out again: a count of 4 goes to 5 and back to 4.
    const int32_t id = EntityExtension::GenerateSerialId();
    m_PendingHits.insert(id);
    ++m_beHitEffectCount;
    if (!ShowEffect(id, BeHitEffect::s_Class, asset, data)) EndPendingHit(id);
}

// The caller brings the id and so can hide the effect later without a return value. It must not be
// in use by another effect, or that one's entry in the map is overwritten.
void EffectManager::ShowSkillStageEffect(int32_t id, const std::string& asset,
                                         const Shared<SkillEffectData>& data) {
    ShowEffect(id, SkillEffect::s_Class, asset, data);
}

void EffectManager::ShowBuffEffect(const std::string& asset, const Shared<BuffEffectData>& data) {
    const int32_t id = EntityExtension::GenerateSerialId();
    // FollowType 0 with a Duration of 2 is left behind and not listed with the bearer. FollowType
    // 0 with -1, or FollowType 1 with 2, is listed with him.
    const bool isLeftBehind = data->FollowType == 0 && data->Duration > 0;  // it outlives him
    // The bearer lists the id before the show and whatever its outcome. If the show is refused, he
    // holds an id unknown to the map, which HideEffect passes over.
    if (const Ptr<Character> bearer = data->GetCharacter(); bearer && !isLeftBehind)
        bearer->GetEffects().AddBuffEffect(id);
    ShowEffect(id, BuffEffect::s_Class, asset, data);
}

void EffectManager::ShowAnimationEffect(const std::string& asset, const Shared<AnimationEffectData>& data) {
    Show(AnimationEffect::s_Class, asset, data);
}

int32_t EffectManager::ShowAIAnimationEffect(const std::string& asset,
                                             const Shared<AIAnimationEffectData>& data) {
    return Show(AIAnimationEffect::s_Class, asset, data);
}

// ---- between two fighters ----

// Gives 0 when the owner hides his effects, so that nobody lists what is not there.
int32_t EffectManager::ShowLine(const ClassInfo& kind, const Shared<LineEffectData>& data,
                                const std::string& asset, Character& owner, Character& target,
                                int32_t ownerPoint, int32_t targetPoint) {
    // Fills in both ends; the duration and the other settings must already be in the data. The 0
    // for a refusal counts as false in the conditions of the callers.
    data->Owner = &owner;
    data->Target = &target;
    data->OwnerPoint = ownerPoint;
    data->TargetPoint = targetPoint;
    const int32_t id = EntityExtension::GenerateSerialId();
    return ShowEffect(id, kind, asset, data) ? id : 0;
}

// Both kinds of lasting line use the LineEffect class with a duration of -1; IsListed is what
// tells them apart.
static Shared<LineEffectData> MakeEndlessLine(bool isListed) {
    const Shared<LineEffectData> data = new LineEffectData;
    data->Duration = -1;
    data->IsListed = isListed;
    return data;
}

void EffectManager::ShowLineEffect(const std::string& asset, Character& owner, Character& target,
                                   int32_t ownerPoint, int32_t targetPoint) {
    // The list is kept by the owner under the target's id, so a second call for the same pair does
    // nothing, even with another asset or other points. A line in the opposite direction is listed
    // with the other fighter and is not blocked by this one.
    if (owner.GetEffects().HaveLineEffect(target.GetId())) return;
    // Listed only if something is shown. Otherwise the check above would turn away later calls for
    // a line that does not exist.
    if (const int32_t id = ShowLine(LineEffect::s_Class, MakeEndlessLine(true), asset, owner, target,
                                    ownerPoint, targetPoint))
        owner.GetEffects().AddLineEffect(target.GetId(), id);
}

void EffectManager::ShowConnetTargetLineEffect(const std::string& asset, Character& owner, Character& target,
                                               int32_t ownerPoint, int32_t targetPoint) {
    // This list is separate from that of ShowLineEffect, so the same pair can have one line of
    // each kind at once.
    if (owner.GetEffects().HaveConnetLineEffect(target.GetId())) return;
    if (const int32_t id = ShowLine(LineEffect::s_Class, MakeEndlessLine(false), asset, owner, target,
                                    ownerPoint, targetPoint))
        owner.GetEffects().AddConnetTargetLineEffect(target.GetId(), id);
}

void EffectManager::ShowLightingEffect(const std::string& asset, Ptr<Character> owner, Ptr<Character> target,
                                       int32_t ownerPoint, int32_t targetPoint) {
    // The flash ends after half a second, so it is not listed anywhere, and repeated calls for the
    // same pair are not held back.
    constexpr float kFlash = 0.5f;
    if (asset.empty() || !owner || !target) return;
    const Shared<LightingEffectData> data = new LightingEffectData;
    data->Duration = kFlash;
    ShowLine(LightingEffect::s_Class, data, asset, *owner, *target, ownerPoint, targetPoint);
}

// ---- on the ground ----

int32_t EffectManager::ShowSkillWarningEffect(const ConfigModel::SkillStageInfoInfo& stage, Character& owner,
                                              float duration) {
    // Only 1 to 3 have a warning; the number also ends the asset's name below, so 2 gives
    // CommonEffect/Effect_Area_Warning02.
    if (stage.AREA_WARNING < 1 || stage.AREA_WARNING > 3) return 0;
    // "3&1.5" gives Form1 3 and Form2 1.5; "3" alone gives 3 and 0, and missing numbers count as
    // 0.
    const std::vector<float> form = OtherTool::SplitToFloat(stage.AREA_WARNING_FORM, "&");
    // Every direction other than Left counts as right. With an AREA_WARNING_POSITION of 4, an
    // owner at x 10 gets his warning at x 6 when he faces left and at x 14 otherwise. His place
    // and direction are read once, at the time of the call.
    const float side = owner.GetCharacterDirection() == CharacterDirection::Left ? -1.0f : 1.0f;
    const Shared<SkillWarningEffectData> data = new SkillWarningEffectData;
    data->Owner = &owner;
    data->Duration = duration;
    data->Type = stage.AREA_WARNING;
    data->Form1 = form.empty() ? 0 : form[0];
    data->Form2 = form.size() < 2 ? 0 : form[1];
    data->SetPosition(owner.GetPosition() + Vec3{side * stage.AREA_WARNING_POSITION, 0, 0});
    return Show(SkillWarningEffect::s_Class,
                GetEffectPrefabPath("CommonEffect/Effect_Area_Warning0" + std::to_string(stage.AREA_WARNING)),
                data);
}

// The asset is a whole key here, while ShowWallEffect below takes a short name and makes the key
// itself.
int32_t EffectManager::ShowIndicatorEffect(const std::string& asset, Entity& owner, int32_t type,
                                           Ptr<Skill> skill) {
    const Shared<IndicatorEffectData> data = new IndicatorEffectData;
    data->Owner = &owner;
    data->Duration = -1;
    data->Type = type;
    data->skill = skill;
    return Show(IndicatorEffect::s_Class, asset, data);
}

// A wall effect is given no owner and its id is not returned.
void EffectManager::ShowWallEffect(int32_t wall, const std::string& effectName, bool isGreen) {
    const Shared<WallEffectData> data = new WallEffectData;
    data->WallId = wall;
    data->IsGreen = isGreen;
    Show(WallEffect::s_Class, GetEffectPrefabPath(effectName), data);
}

// ---- at the muzzles of weapons ----

// Of "name&seconds|name&seconds".
static std::vector<std::pair<std::string, float>> ReadFires(std::string_view effects) {
    // "Fx/A&0.2|Fx/B&0.5" gives two fires, of 0.2 and 0.5 seconds. An entry without seconds is
    // skipped and the others still count.
    std::vector<std::pair<std::string, float>> fires;
    for (const std::string& effect : OtherTool::SplitToStringList(effects))
        if (const std::vector<std::string> parts = StringUtil::Split(effect, "&"); parts.size() > 1)
            fires.emplace_back(GetEffectPrefabPath(parts[0]), StringUtil::ToFloat(parts[1]));
    return fires;
}

// One of the two weapons is null: ShowWeaponFireEffect passes the first, ShowMainWeaponFireEffect
// the second. Each fire in the text becomes an effect of its own.
void EffectManager::ShowFire(std::string_view effects, Ptr<Weapon> weapon, Ptr<ServerWeapon> mainWeapon) {
    for (const auto& [asset, seconds] : ReadFires(effects)) {
        const Shared<WeaponFireEffectData> data = new WeaponFireEffectData;
        data->Duration = seconds;
        data->Weapon = weapon;
        data->ServerWeapon = mainWeapon;
        Show(WeaponFireEffect::s_Class, asset, data);
    }
}

void EffectManager::ShowWeaponFireEffect(Ptr<Weapon> weapon, int32_t wear) {
    // The order of the checks matters, as each one goes through what the one before it has tested.
    if (!weapon || !weapon->IsAvailable() || !weapon->GetWeaponData()->WeaponInfoInfo) return;
    const WeaponData& data = *weapon->GetWeaponData();
    const std::string_view effects = data.WeaponInfoInfo->Effect;
    // A weapon that survives the shot carries its flash. With a wear of 1, a durability of 5 takes
    // this way, but a durability of 1 does not, since 1 is not greater than 1. A wear of 0 or less
    // never counts as the last use.
    if (wear <= 0 || data.Durability > wear) return ShowFire(effects, weapon, nullptr);
    // With its last use it leaves the hand before the flash comes, which stands where the muzzle was.
    const Object& place = weapon->GetPoint() ? *weapon->GetPoint() : weapon->GetObject();
    // A negative duration would make a common effect endless, and its id is dropped here, so -1
    // becomes 0.
    for (const auto& [asset, seconds] : ReadFires(effects))
        ShowCommonEffect(asset, std::max(seconds, 0.0f), place.GetPosition(), place.GetEuler(), {1, 1, 1});
}

void EffectManager::ShowMainWeaponFireEffect(Character& character, Skill& skill) {
    const auto& weapons = character.GetCharacterData()->MainWeaponInfo;
    // The first slot whose weapon has this skill decides. The loop ends there even if that
    // weapon's entity is not found or is of another class, and then no flash is shown.
    for (const int32_t slot : {1, 2}) {
        const auto found = weapons.find(slot);
        if (found == weapons.end() || found->second->GetSkillId() != skill.GetSkillID()) continue;
        if (const auto weapon = GameEntry::Entity->Find(found->second->EntityId).As<ServerWeapon>())
            ShowFire(found->second->FireEffect, nullptr, weapon);
        return;
    }
}

// ---- loot ----

void EffectManager::ShowDropRewardEffect(Vec3 position, Character& owner, const std::string& effectName,
                                         const std::string& hudAssetName, const std::string& hudInfo,
                                         const std::string& color) {
    // The name is passed on as it is, because the other form makes the key from it; doing so here
    // too would apply GetEffectPrefabPath twice.
    ShowDropRewardEffect(effectName, new DropRewardEffectData(position, owner, hudAssetName, hudInfo, color,
                                                              "", "Effect_Drop_Fly", 3));
}

void EffectManager::ShowDropRewardEffect(const std::string& effectName,
                                         const Shared<DropRewardEffectData>& data) {
    Show(DropRewardEffect::s_Class, GetEffectPrefabPath(effectName), data);
}

// ---- hiding ----

void EffectManager::Forget(int32_t id) {
    // Clears the manager's records only; the entity itself is not touched. For ids that are not
    // pending hits the second step changes nothing, because erase gives 0.
    m_EffectDatas.erase(id);
    EndPendingHit(id);
}

void EffectManager::HideEffect(int32_t id) {
    if (!m_EffectDatas.count(id)) return;
    // Forgotten first, so that if hiding the entity leads back here with the same id, the check
    // above ends it.
    Forget(id);
    EntityExtension::TryHideEntity(id);
}

// Zero or a negative time hides at once, within the call.
void EffectManager::HideEffectDelay(int32_t id, float seconds) {
    if (seconds > 0) StartRoutine(HideLater(id, seconds));
    else HideEffect(id);
}

// The parameters are taken by value, so the routine keeps its own copies while it waits. If the
// effect has been hidden in the meantime, HideEffect no longer knows the id and does nothing.
Routine EffectManager::HideLater(int32_t id, float seconds) {
    co_await Seconds(seconds);
    HideEffect(id);
}

// Gives a copy of the ids instead of acting during the search, since HideEffect erases from
// m_EffectDatas and would invalidate the iterator of this loop.
template <class F>
std::vector<int32_t> EffectManager::FindAll(const F& isWanted) const {
    std::vector<int32_t> ids;
    for (const auto& [id, data] : m_EffectDatas)
        if (isWanted(*data)) ids.push_back(id);
    return ids;
}

// A hide may bring further ones with it.
void EffectManager::HideAllEffect() {
    // Works on the ids found at the start: those that went along with an earlier one are passed
    // over by HideEffect, and effects shown during the loop stay.
    for (const int32_t id : FindAll([](const EffectData&) { return true; })) HideEffect(id);
}

// The map also holds effects that are still loading, so these are hidden too. For those still
// pending, HideEffect lowers the count of hits as well.
void EffectManager::HideBeHitEffect(Character& character) {
    const auto isOfHim = [&](const EffectData& data) {
        return data.Owner == &character && dynamic_cast<const BeHitEffectData*>(&data);
    };
    for (const int32_t id : FindAll(isOfHim)) HideEffect(id);
}

// The test keeps a reference to the character, so it must be used while he exists; both callers
// use it at once. Data without a BuffConfigInfo never match, and if a buff has several effects on
// him, all of them do.
static auto IsOfBuff(const Character& character, int32_t buff) {
    return [&character, buff](const EffectData& data) {
        const auto* own = dynamic_cast<const BuffEffectData*>(&data);
        return own && own->Owner == &character && own->BuffConfigInfo && own->BuffConfigInfo->Buff_ID == buff;
    };
}

void EffectManager::HideBuffEffect(Character& character, int32_t buff) {
    for (const int32_t id : FindAll(IsOfBuff(character, buff))) HideEffect(id);
}

void EffectManager::ResetBuffEffectElapseSeconds(Character& character, int32_t buff) {
    // Ids for which no entity is found, or one that is not a DurationEffect, are skipped.
    for (const int32_t id : FindAll(IsOfBuff(character, buff)))
        if (const auto effect = GameEntry::Entity->Find(id).As<DurationEffect>())
            effect->ResetEffectElapseSeconds();
}

// ---- effects of layouts ----

void EffectManager::LoadAutoReleaseUIEffectAssetAsync(const std::string& asset, Ptr<Object> root,
                                                      const Value& userData, const AssetDone& done) {
    if (!root) return;
    const AssetRequest request{root, userData, done};
    // If the pool has the asset, the callback runs before this function returns; otherwise it runs
    // when loading is done. Callers must be ready for both. Each Spawn is a use that has to be
    // given back by an Unspawn.
    if (const Ptr<PooledObject> loaded = m_AssetPool->Spawn(asset)) return Deliver(*loaded, request);
    GameEntry::Resource->Load<Object>(asset, 0, {On(&EffectManager::OnAssetLoaded, this)}, request);
}

void EffectManager::OnAssetLoaded(const std::string& key, Object& asset, float, const AssetRequest& request) {
    // The asset enters the pool even if the root has gone while it loaded. In that case its use is
    // given back at once and the callback is not called.
    const Ptr<PooledObject> entry = AssetObject::Keep(*m_AssetPool, key, &asset);
    if (request.m_Root) Deliver(*entry, request);
    else m_AssetPool->Unspawn(entry);
}

void EffectManager::Deliver(PooledObject& asset, const AssetRequest& request) {
    // There is one holder for each root; the first asset delivered for a root creates it.
    auto holder = std::ranges::find_if(
        m_AssetHolders, [&](const AssetHolder& known) { return known.m_Root.Is(request.m_Root); });
    if (holder == m_AssetHolders.end()) holder = m_AssetHolders.insert(holder, {request.m_Root, {}});
    // If the same root asks twice for one asset, the pool counts two uses but the map keeps one
    // entry. The second use is given back, because ReleaseAssets returns exactly one for each
    // entry.
    const bool isNew = holder->m_Assets.emplace(asset.GetName(), &asset).second;
    if (!isNew) m_AssetPool->Unspawn(&asset);  // one use for each object is enough
    // Called last, when the holder is complete. The callback may ask for further assets and so
    // make m_AssetHolders grow, after which the iterator above would no longer be valid.
    request.m_Done(asset.GetTarget(), asset.GetName(), request.m_UserData);
}

// Goes past the pool and has no root, so ReleaseAssets takes no part in what is loaded here.
void EffectManager::LoadUIEffectAssetAsync(const std::string& asset, const ScriptRef& done) {
    GameEntry::Resource->Load<Object>(asset, 0, {On(&EffectManager::OnUIAssetLoaded, this)}, done);
}

void EffectManager::OnUIAssetLoaded(const std::string& key, Object& asset, float seconds,
                                    const ScriptRef& done) {
    // If the script function has gone by now, nobody would receive the asset, so it is unloaded.
    if (!done) return GameEntry::Resource->Unload(&asset);
    Callback<Value, std::string_view, float, Value>(On(done))(&asset, key, seconds, {});
}

void EffectManager::ReleaseAssets() {
    // The condition does the work as well: for a holder whose root has gone it gives back the uses
    // and then has it removed. erase_if asks once for each element, so no use is given back twice.
    std::erase_if(m_AssetHolders, [this](const AssetHolder& holder) {
        if (holder.m_Root) return false;
        for (const auto& [key, asset] : holder.m_Assets) m_AssetPool->Unspawn(asset.Get());
        return true;
    });
}

void EffectManager::OnStart() {
    // The loads for layouts go through this pool, so they need OnStart to have run.
    m_AssetPool = &GameEntry::ObjectPool->Create("UIEffect Asset Pool", {10, 64, 5, 0});
}

void EffectManager::OnUpdate() {
    constexpr float kBetweenReleases = 5;
    const EntityModule& entities = *GameEntry::Entity;
    // Walks a copy, because Forget erases from m_PendingHits. An id that neither loads nor has an
    // entity will never be seen; if it stayed, the count would remain too high and hold back new
    // hit effects. There is no entity to hide, so Forget is enough.
    for (const int32_t id : std::set(m_PendingHits))  // whose template is missing
        if (!entities.IsLoading(id) && !entities.Find(id)) Forget(id);
    // Unscaled time goes on while the game is slowed or paused. The rest over five seconds is
    // dropped, so 5.01 starts again from 0. Assets of a root that has gone can therefore stay in
    // use for about five seconds more.
    m_LastRelease += GetWorld().GetClock().m_UnscaledFrameTime;
    if (m_LastRelease <= kBetweenReleases) return;
    m_LastRelease = 0;
    ReleaseAssets();
}

}  // namespace game
