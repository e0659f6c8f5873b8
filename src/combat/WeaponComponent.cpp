/*
 * Gives a character two kinds of weapon: one picked-up weapon kept in its CharacterProperty, and
 * main weapons kept in MainWeaponInfo by slot. Either way a row or an info becomes a data object
 * with a fresh EntityId under which its model is shown; hand slots change the character's skin
 * instead. WeaponInfos says what should be worn and MainWeaponInfo what is worn, so a change reads
 * or edits the first, clears the slot and shows it anew. Clearing must come before showing, since
 * it needs the old data to hide the old model and to take back its passive skills.
 */
#include "combat/WeaponComponent.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SceneTables.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

// These are keys of MainWeaponInfos, not a dense range. A slot outside the four is shown like a
// main weapon and counts as in use.
enum Slot { kMain1 = 1, kMain2 = 2, kLeftHand = 3, kRightHand = 7 };
constexpr int32_t kPickUpPriority = 80;
constexpr float kDropHeight = 0.08f;  // with what the ground's own lift gives: 0.1

bool IsHand(int32_t slot) { return slot == kLeftHand || slot == kRightHand; }

// Of the two main weapons only the one in use lends its passive skills.
bool IsInUse(const CharacterData& character, int32_t slot) {
    // With slot 2 in use, slot 1 gives false, while 2, 3 and 7 give true: hands lend their skills
    // whichever main weapon is out.
    return (slot != kMain1 && slot != kMain2) || slot == character.GetCurrUseMainWeapon();
}

Ptr<CharacterData> FindData(int64_t character) {
    return GameEntry::Character->GetCharacterDataByCharacterID(character);
}

// The ground below; over a hole, the place itself.
ConfigModel::SceneTransform GetDropPlace(const Character& character) {
    const Vec3 here = character.GetPosition();
    const auto [isGround, ground] = OtherTool::GetPointOnGround(here.x, here.z);
    return PlaceAt(isGround ? ground + Vec3{0, kDropHeight, 0} : here);
}

// A slot as its rows say, or none.
Shared<MainWeaponInfo> Resolve(const CharacterData& character, int32_t slot) {
    // Null stands for no infos, no entry, an empty entry or an info that AddWeaponInfo turns down,
    // so callers need only one test.
    const Ptr<WeaponInfos> infos = character.GetWeaponInfos();
    if (!infos) return nullptr;
    const auto found = infos->MainWeaponInfos.find(slot);
    const bool isKnown = found != infos->MainWeaponInfos.end() && found->second;
    return isKnown ? infos->AddWeaponInfo(*found->second) : nullptr;
}

}  // namespace

// The two AddWeapon overloads share one registered name; Overload picks each by its parameter
// type, as the bare member pointer would be ambiguous.
const ClassOf<WeaponComponent, Module> WeaponComponent::s_Class{
    "WeaponComponent",
    Method("AddPickUpWeapon", &WeaponComponent::AddPickUpWeapon),
    Method("AddPickUpServerWeapon", &WeaponComponent::AddPickUpServerWeapon),
    Method("RemoveWeapon", &WeaponComponent::RemoveWeapon),
    Method("AddWeapon", Overload<int64_t>(&WeaponComponent::AddWeapon)),
    Method("AddWeapon", Overload<Ptr<CharacterData>>(&WeaponComponent::AddWeapon)),
    Method("SetWeaponData", &WeaponComponent::SetWeaponData),
    Method("SetGlovesAsset", &WeaponComponent::SetGlovesAsset),
    Method("ChangeWeapon", &WeaponComponent::ChangeWeapon),
    Method("ChangeWeaponSkin", &WeaponComponent::ChangeWeaponSkin),
    Method("ChangeWeaponSkinAndItemId", &WeaponComponent::ChangeWeaponSkinAndItemId),
    Method("ChangeWeaponForTest", &WeaponComponent::ChangeWeaponForTest),
};

// ---- picked up ----

void WeaponComponent::AddPickUpWeapon(int64_t character, const SceneUnitRow& unit, int32_t durability) {
    const auto* row = DataConfigWeaponInfoInfoList::Singleton().GetInfoById(unit.WEAPON_ID);
    // The weapon holds on to this row long after the call, so it must be the table's own and not
    // the caller's copy.
    const auto* kept =
        DataConfigSceneUnitInfoList::Singleton().GetInfoById(unit.ID);  // scripts hand in copies
    const Ptr<CharacterData> data = FindData(character);
    if (!row || !kept || !data) return;
    const Shared<WeaponData> weapon = new WeaponData;
    weapon->WeaponInfoInfo = row;
    weapon->SceneUnitInfo = kept;
    weapon->Durability = durability;
    // The row gives a share of the owner's greatest health: 0.25 of 2000 makes 500. A share of 0
    // leaves HavePersistence false.
    weapon->Persistence = static_cast<float>(data->m_CharacterProperty->GetMaxHP()) * unit.Persistence;
    weapon->HavePersistence = unit.Persistence != 0;
    GiveWeapon(*data, weapon);
}

// No SceneUnitInfo is set here, and RemoveWeapon drops only weapons that have one, so such a
// weapon vanishes without leaving anything on the ground.
void WeaponComponent::AddPickUpServerWeapon(int32_t weaponId, CharacterData& character) {
    const auto* row = DataConfigWeaponInfoInfoList::Singleton().GetInfoById(weaponId);
    if (!row) return;
    const Shared<WeaponData> weapon = new WeaponData;
    weapon->WeaponInfoInfo = row;
    GiveWeapon(character, weapon);
}

// Expects WeaponInfoInfo to be set, as the model's name is read from it. The owner's fields and
// the id are filled in before Show, which hands the data to the new entity.
void WeaponComponent::GiveWeapon(CharacterData& character, const Shared<WeaponData>& weapon) {
    weapon->OwnerId = character.EntityId;
    weapon->OwnerJob = character.m_CharacterProperty->JobId;
    weapon->EntityId = EntityExtension::GenerateSerialId();
    // The old weapon has to go before the new one is stored, because RemoveWeapon works on
    // whatever the property holds and would take away the new one. Passing false means that an old
    // weapon with no durability left counts as spent.
    if (character.m_CharacterProperty->WeaponData) RemoveWeapon(character.CharacterID, false);
    character.m_CharacterProperty->WeaponData = weapon;
    GameEntry::Entity->Show(
        weapon->EntityId, Weapon::s_Class,
        AssetUtility::Weapon::GetWeaponAsset(weapon->WeaponInfoInfo->Weapon_Model, character.IsOwner),
        "Weapon", kPickUpPriority, false, weapon);
}

void WeaponComponent::RemoveWeapon(int64_t characterId, bool beHit) {
    const Ptr<CharacterData> data = FindData(characterId);
    // This share keeps the data alive to the end of the method, although the property lets go of
    // it below.
    const Shared<WeaponData> weapon = data ? data->m_CharacterProperty->WeaponData : nullptr;
    if (!weapon) return;
    // Without the character there is no place to drop the weapon and no skill to break off, so
    // only its entity is hidden.
    const Ptr<Character> character = GameEntry::Character->GetCharacterByCharacterID(characterId);
    if (!character) return EntityExtension::TryHideEntity(weapon->EntityId);
    // Taken away in the midst of a throw, it must not fly all the same.
    const Ptr<Skill> skill = character->GetSkills() ? character->GetSkills()->GetCurrentSkill() : nullptr;
    // Only the weapon's own skill is broken off, and only while durability is left. At 0 the skill
    // that used it up may run to its end.
    if (weapon->Durability > 0 && skill && character->IsInState(CHARACTER_STATE::CS_SKILL) &&
        skill->GetSkillID() == weapon->GetWeaponSkillId())
        character->GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
    if (weapon->SceneUnitInfo) DropWeapon(*character, *weapon, beHit);
    EntityExtension::TryHideEntity(weapon->EntityId);
    data->m_CharacterProperty->WeaponData = nullptr;
    character->SetWeapon(nullptr);
}

// What is left of it lies on the ground, for somebody else to take.
void WeaponComponent::DropWeapon(const Character& character, const WeaponData& weapon, bool beHit) {
    // The caller has made sure that there is a SceneUnitInfo. The branches below exclude each
    // other: the first that fits decides what lies there, and if none fits, nothing does.
    const SceneUnitRow& unit = *weapon.SceneUnitInfo;
    const ConfigModel::SceneTransform place = GetDropPlace(character);
    SceneDataManager& scene = *GameEntry::SceneData;
    const bool isOnline = IsOnline();
    // A blow overrules an empty durability: at 0 with beHit the weapon can still be dropped as a
    // pickup, at 0 without it cannot.
    const bool isSpent = weapon.Durability <= 0 && !beHit;
    // The pickup keeps what durability is left, so a weapon dropped with 3 is taken up again with
    // 3. Online no pickup is spawned from here; only the breaking animation can still show.
    if (!isSpent && unit.DROP_DESTROY == 0 && !isOnline) {
        scene.SpawnSceneUnit_Pickup(place, unit, true, weapon.Durability, 0, 0);
    } else if (unit.IS_DESTROY_ANIMATION == 1) {
        scene.SpawnSceneUnit_DropAndDestory(place, unit, 0);
    } else if (const auto* next = DataConfigSceneUnitInfoList::Singleton().GetInfoById(unit.WEAPON_ID_NEW);
               next && !isOnline) {
        scene.SpawnSceneUnit_Pickup(place, *next, true, 0, 0, 0);  // as its row says
    }
}

// ---- main weapons ----

void WeaponComponent::AddWeapon(int64_t character) { AddWeapon(FindData(character)); }

// Puts on everything anew from WeaponInfos. A null character or missing infos change nothing.
void WeaponComponent::AddWeapon(Ptr<CharacterData> character) {
    const Ptr<WeaponInfos> infos = character ? character->GetWeaponInfos() : nullptr;
    if (!infos) return;
    // This has to be a copy, since ClearSlot erases from the very map that is walked. The old
    // weapons are cleared while the former main weapon still counts as in use, and only then does
    // CurrentUsingPos take over, so that the new ones are judged by it.
    const OrderedMap<int32_t, Shared<ServerWeaponData>> old = character->MainWeaponInfo;
    for (const auto& [slot, weapon] : old) ClearSlot(*character, slot);
    character->SetCurrUseMainWeapon(infos->CurrentUsingPos);
    OrderedMap<int32_t, Shared<ServerWeaponData>> weapons;
    // The result is stored under the map's key, but the weapon is shown for the nPos of its
    // resolved info. Infos that do not resolve are left out.
    for (const auto& [slot, info] : infos->MainWeaponInfos)
        if (const Shared<MainWeaponInfo> resolved = info ? infos->AddWeaponInfo(*info) : nullptr)
            weapons[slot] = SetWeaponData(*character, resolved->nPos, *resolved);
    character->MainWeaponInfo = weapons;
}

// Builds the data for one slot and makes it visible, but does not store it: the caller must put
// the result into MainWeaponInfo, or ClearSlot will not find it later.
Shared<ServerWeaponData> WeaponComponent::SetWeaponData(CharacterData& character, int32_t slot,
                                                        MainWeaponInfo& weapon) {
    const Shared<ServerWeaponData> data = new ServerWeaponData(&weapon);
    const CharacterProperty& property = *character.m_CharacterProperty;
    data->OwnerId = character.EntityId;
    data->EntityId = EntityExtension::GenerateSerialId();
    data->OwnerJob = property.JobId;
    data->MainWeaponIndex = slot;
    if (IsHand(slot)) SetGlovesAsset(slot, weapon.WeaponId, property.ProfressionId, character, weapon.nStar);
    else
        GameEntry::Entity->Show(data->EntityId, ServerWeapon::s_Class,
                                AssetUtility::Weapon::GetWeaponAsset(data->Weapon_Model, character.IsOwner),
                                "Weapon", Constant::AssetPriority::Weapon, false, data);
    // The counterpart is in ClearSlot, which asks the same question before it takes the skills
    // back.
    if (IsInUse(character, slot)) data->LendPassiveSkills(true);
    return data;
}

// A glove fits only the profession named in its row; a Weapon_Character of 0 fits nobody, and then
// the hand stays as it is.
void WeaponComponent::SetGlovesAsset(int32_t slot, int32_t weapon, int32_t profession,
                                     CharacterData& character, int32_t stars) {
    const auto& table = DataConfigWeaponInfoInfoList::Singleton();
    const auto* row = table.GetInfoById(weapon);
    if (!row || row->Weapon_Character == 0 || row->Weapon_Character != profession) return;
    const std::string side = slot == kRightHand ? "R" : slot == kLeftHand ? "L" : "";
    // For the left hand, a Change_Point "hand" becomes "hand_L" and a Hide_Point "a|b" becomes
    // "b_L|a_L|": each point is put in front, so the order turns round and a separator stays at
    // the end. For other slots nothing is added and nothing hidden.
    std::string change(row->Change_Point), hidden;
    if (!side.empty()) {
        change += "_" + side;
        for (const std::string& point : OtherTool::SplitToString(row->Hide_Point, "|"))
            hidden = point + "_" + side + "|" + hidden;
    }
    GameEntry::Character->ChangeHandSkin(change, hidden, table.GetWeaponModelByStar(weapon, stars) + side,
                                         character, table.GetWeaponPointEffect(weapon));
}

// Its passive skills go with it.
void WeaponComponent::ClearSlot(CharacterData& character, int32_t slot) {
    // A hand's skin is cleaned even if no data is stored for the slot; all that follows needs the
    // old data.
    if (IsHand(slot)) GameEntry::Character->CleanHandSkin(slot, ChangeHandSkinData{character.EntityId});
    const Shared<ServerWeaponData> old = character.GetHaveWeaponDataFitByPos(slot);
    if (!old) return;
    if (!IsHand(slot)) EntityExtension::TryHideEntity(old->EntityId);
    if (IsInUse(character, slot)) old->LendPassiveSkills(false);
    character.MainWeaponInfo.erase(slot);
}

// Expects a cleared slot, as it overwrites the entry without hiding the old entity. Returns false,
// with nothing shown, if the slot does not resolve.
bool WeaponComponent::ShowSlot(CharacterData& character, int32_t slot) {
    const Shared<MainWeaponInfo> weapon = Resolve(character, slot);
    if (weapon) character.MainWeaponInfo[slot] = SetWeaponData(character, slot, *weapon);
    return weapon;
}

void WeaponComponent::ChangeWeapon(int64_t characterId, int32_t slot, int32_t /*weapon*/) {
    const Ptr<CharacterData> character = FindData(characterId);
    const Ptr<WeaponInfos> infos = character ? character->GetWeaponInfos() : nullptr;
    if (!infos) return;
    character->SetCurrUseMainWeapon(infos->CurrentUsingPos);
    // A slot unknown to the infos keeps what it wears. One that is known but does not resolve is
    // cleared and stays empty.
    if (infos->MainWeaponInfos.find(slot) == infos->MainWeaponInfos.end()) return;
    ClearSlot(*character, slot);
    ShowSlot(*character, slot);
}

void WeaponComponent::ChangeWeaponSkin(int64_t characterId, int32_t slot, int32_t cloth) {
    const Ptr<CharacterData> character = FindData(characterId);
    const Ptr<WeaponInfos> infos = character ? character->GetWeaponInfos() : nullptr;
    if (!infos) return;
    character->SetCurrUseMainWeapon(infos->CurrentUsingPos);
    const auto info = infos->MainWeaponInfos.find(slot);
    if (info == infos->MainWeaponInfos.end() || !info->second) return;
    // The cloth is noted even if the slot wears nothing at present, so that it is there the next
    // time the slot is shown.
    info->second->nWeaponClothId = cloth;
    // Resolving is tried before clearing, so a cloth that does not resolve leaves the present
    // weapon in place.
    if (!character->GetHaveWeaponDataFitByPos(slot) || !Resolve(*character, slot)) return;
    ClearSlot(*character, slot);
    ShowSlot(*character, slot);
}

void WeaponComponent::ChangeWeaponSkinAndItemId(int64_t characterId, int32_t slot, int32_t cloth,
                                                int32_t item, int32_t state) {
    const Ptr<CharacterData> character = FindData(characterId);
    const Ptr<WeaponInfos> infos = character ? character->GetWeaponInfos() : nullptr;
    if (!infos) return;
    // Any state but 0 puts the item on, 0 takes the slot's weapon off.
    if (state != 0) {
        ClearSlot(*character, slot);
        character->SetCurrUseMainWeapon(kMain1);
        infos->SetWeaponIdAndClothId(slot, item, cloth);
        ShowSlot(*character, slot);
        const bool hasFirst = infos->MainWeaponInfos.find(kMain1) != infos->MainWeaponInfos.end();
        // Slot 1 was made the one in use above. If it has an entry that does not resolve, a weapon
        // just put into slot 2 is used instead.
        if (slot == kMain2 && hasFirst && !Resolve(*character, kMain1))
            character->SetCurrUseMainWeapon(kMain2);
        return;
    }
    if (!character->GetHaveWeaponDataFitByPos(slot)) return;
    ClearSlot(*character, slot);
    if (slot != kMain1) return;
    // The item is forgotten in the infos too, or the next AddWeapon would put it on again. This is
    // done for slot 1 only.
    if (infos->GetWeaponFitId(kMain1) != 0) infos->MainWeaponInfos[kMain1]->nItemConfigId = 0;
    character->SetCurrUseMainWeapon(kMain2);  // which looks again what is seen
}

void WeaponComponent::ChangeWeaponForTest(int32_t slot, int32_t item, int32_t stars) {
    const Ptr<CharacterData> player = GameEntry::Character->GetMainPlayerData();
    const Ptr<WeaponInfos> infos = player ? player->GetWeaponInfos() : nullptr;
    if (!infos) return;
    ClearSlot(*player, slot);
    // The trial info is filled by hand and not entered in MainWeaponInfos here, so that a later
    // ChangeWeapon of the slot goes by the player's own entry.
    const Shared<MainWeaponInfo> tried = new MainWeaponInfo;  // his own stays known
    tried->nPos = slot;
    tried->nItemConfigId = item;
    tried->nStar = stars;
    tried->nEnhanceLevel = 1;
    if (const Shared<MainWeaponInfo> weapon = infos->AddWeaponInfo(*tried))
        player->MainWeaponInfo[slot] = SetWeaponData(*player, slot, *weapon);
    // Sent even if the item did not resolve, since the slot has been cleared by then in either
    // case.
    BGEvent.SendEvent(EVENT_WEAPON_CHANGE_TEMP, slot);
}

}  // namespace game
