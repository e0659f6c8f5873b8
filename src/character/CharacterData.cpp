/*
 * Fills a character's properties from configuration rows, keeps the state that changes in play,
 * and offers both to scripts through the class tables at the end. InitCharacterProperty makes the
 * buff manager and the property object, so it has to run before InitBatAttr and before the life
 * lock, which write into that object. The player, monster, pet and NPC versions call the base
 * first and then overwrite or add values of their own. Several setters do more than store: they
 * send events or move passive skills, and script properties go through the same setters. The life
 * lock merges the level's floor and the buffs' floor into one pair of property fields.
 */
#include "character/CharacterData.h"

#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "config/UILanguage.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SmallTables.h"
#include "core/PlainMembers.h"
#include "framework/SettingModule.h"
#include "hud/HUDInfo.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/SceneData.h"

namespace game {
namespace {

const auto& Constants() { return DataConfigSystemConstantInfoList::Singleton(); }

// Two numbers of a row, such as "0.6|0.2"; a missing one is 0.
std::pair<float, float> ReadPair(std::string_view text) {
    const std::vector<float> parts = OtherTool::SplitToFloat(text, "|");
    // "0.6" gives {0.6, 0}; parts after the second are ignored.
    return {parts.empty() ? 0 : parts[0], parts.size() < 2 ? 0 : parts[1]};
}

// A range of whole seconds; without an end it is its start.
std::pair<int32_t, int32_t> ReadRange(std::string_view text) {
    const std::vector<int32_t> parts = OtherTool::SplitToInt(text, "|");
    if (parts.empty()) return {0, 0};
    // "5|9" gives {5, 9} and "5" gives {5, 5}, so a range without an end is a fixed time.
    return {parts[0], parts.size() < 2 ? parts[0] : parts[1]};
}

int32_t JobOf(int32_t profession) {
    // A profession without a row gives 0, which the monster's setup takes as "no robot".
    const auto* row = DataConfigCharacterProfressionInfoInfoList::Singleton().GetInfoById(profession);
    return row ? row->PROFRESSION_TYPE : 0;
}

}  // namespace

CharacterData::CharacterData(const ClassInfo* itsClass) : Counted(itsClass) {}
CharacterData::~CharacterData() = default;

// A second call makes a new buff manager and a new property object, so values set on the earlier
// ones do not carry over.
void CharacterData::InitCharacterProperty() {
    // The namespace is spelled out because the member of the same name hides the class here.
    BuffManager = new game::BuffManager(*this);
    // The property object reports its changes through this callback, which turns them into events
    // for this entity.
    m_CharacterProperty = new CharacterProperty(On(&CharacterData::OnCharacterPropertyChange, this));
    CharacterProperty& property = *m_CharacterProperty;
    // Going through Ptr makes a missing row throw here, as in SetCharacterInfo, before anything is
    // read from it.
    const ConfigModel::CharacterInfoInfo& row = *Ptr(CharacterInfo);
    CharacterType = row.CHARACTER_TYPE;
    // The address of the row is kept, so the row has to outlive the property object.
    property.CharacterConfigInfo = &row;
    property.CharacterID = CharacterID;
    property.Level = Level;
    property.CharacterName = CharacterName;
    property.PortraitId = PortraitId;
    // Comes from the row's OCCUPATION, not from the ProfressionId member of this object.
    property.ProfressionId = row.OCCUPATION;
    // The id of the row; CharacterID above is the id of this one character, and the two need not
    // agree.
    property.RealID = row.CHARACTER_ID;
    property.ModelID = std::string(row.MODEL_ID);
    property.ModelType = row.MODEL_TYPE;
    property.ModelWidth = row.MODEL_WIDTH;
    property.BeAttack = row.BE_ATTACK;

    property.FalldownAttackHigh = row.JUMP_HIGH;
    property.DodgeInvincibleTime = row.EVADE_INVINCIBLE_TIME;
    property.DodgeSpeed = row.EVADE_SPEED;
    property.DodgeTime = row.EVADE_TIME;
    property.DodgeCD = static_cast<float>(row.EVADE_CD);
    property.JumpPower = row.JUMP_POWER;
    property.JumpSpeed = row.SPEED_JUM;
    property.SetMoveSpeed(row.SPEED);
    property.SetBackMoveSpeed(row.SPEED_BACK);
    property.SetRunSpeed(row.SPEED_RUN);
    property.TurningSpeed = row.TURNING_SPEED;
    property.Radius = row.MODEL_RADIUS;
    property.High = row.MODEL_HIGH;
    property.HighOffset = row.MODEL_POSTION;
    property.SetMass(row.CHARACTER_MASS);

    property.HitLevelInAir = row.CHARACTER_AIRBORNE_LEVEL;
    property.HitLevelInGround = row.CHARACTER_HIT_LEVEL;
    property.HitRepelLevelInGround = row.CHARACTER_REPEL_LEVEL;
    // Flags in the row count only when they are exactly 1; other numbers read as off. What the row
    // grants stays apart from what buffs grant, so a buff that ends cannot take away an immunity
    // of the row.
    property.ImmunityHit_Config = row.IMMUNITY_HIT == 1;
    property.ImmunityRepel_Config = row.IMMUNITY_REPEL == 1;
    property.ImmunityAirBorne_Config = row.IMMUNITY_AIRBORNE == 1;
    property.IsInvincible_Config = row.INVINCIBLE == 1;
    property.FallDownTime = row.FALLDOWN_TIME;
    property.IsAirHitLimit = row.IsAirHitLimit == 1;
    property.AirHitDamageInitial = row.AirHitDamageInitial;
    property.AirHitCountInitial = row.AirHitCountInitial;
    property.Mass_InAir_Max = row.AirHitMax;
    property.Mass_InAir_Recover = row.AirHitRecover;
    // Used by SetAirHitDamage in proportion: with "0.6|0.2", a further 0.6 of maximum life lost in
    // the air adds 0.2 mass, and a further 0.3 adds 0.1.
    std::tie(property.AirHitDamageRaise, property.AirHitDamageRaise_Mass) = ReadPair(row.AirHitDamageRaise);
    // The first part is a number of hits, so its fraction is dropped. If that leaves 0,
    // SetAirHitDamage adds no mass for the count.
    const auto [count, countMass] = ReadPair(row.AirHitCountRaise);
    property.AirHitCountRaise = Truncate(count);
    property.AirHitCountRaise_Mass = countMass;
    std::tie(property.Shield_DamageReduction, property.Shield_WeaponDamageReduction) =
        ReadPair(row.DAMAGE_REDUCTION);

    property.AlertType = row.Alert_Type;
    property.AlertDistance = row.Alert_Distance;
    property.AlertAngle = row.Alert_Angle;
    property.WarningDis = row.Warning_Distance;
    // Without this constant the property object keeps the WeaponCD it was made with.
    if (const auto* change = Constants().GetInfoById("WEAPON_CHANGE"))
        property.WeaponCD = StringUtil::ToFloat(change->VALUE1);
}

void CharacterData::InitBatAttr(const OrderedMap<int32_t, double>& attributes) {
    // Needs the property object, so InitCharacterProperty must have run.
    m_CharacterProperty->AmmuRecoverInternal = AmmuRecoverInternal;
    m_CharacterProperty->InitBatAttr(attributes);
}

// Nobody is without a row: taking it away is refused.
void CharacterData::SetCharacterInfo(const ConfigModel::CharacterInfoInfo* row) {
    // The way through Ptr and back gives the same address; what it adds is that null throws before
    // the member changes. A property object made earlier keeps the values of the former row until
    // InitCharacterProperty runs again.
    CharacterInfo = &*Ptr(row);
}

void CharacterData::SetLockHP(bool isLock, float share) {
    // Kept even while the buffs' floor is the higher one, so that it comes back when they let go.
    // With 0.3 here and 0.5 from buffs the lock is at 0.5; unlocking here leaves it at 0.5.
    m_LevelsFloor = isLock ? share : 0;
    if (m_BuffsFloor > 0) return SetFloor();
    // Without a buff floor the request is written as it stands: a lock with share 0 stays a lock,
    // whereas SetFloor would turn it off.
    m_CharacterProperty->IsLockHP = isLock;
    m_CharacterProperty->LockHPValue = share;
}
void CharacterData::SetLockHPByBuffs(float share) {
    // An unlocked property counts as a floor of 0, whatever LockHPValue still holds.
    const float present = m_CharacterProperty->IsLockHP ? m_CharacterProperty->LockHPValue : 0;
    // The value was copied from the higher floor, so an exact comparison works. With floors 0.3
    // and 0.5 it should read 0.5; if it reads 0.7, that becomes the level's floor and outlasts the
    // buffs. This has to happen before m_BuffsFloor changes, or the buffs' own change would pass
    // for a script's.
    if (present != std::max(m_LevelsFloor, m_BuffsFloor)) m_LevelsFloor = present;  // a script has written it
    m_BuffsFloor = share;
    SetFloor();
}
void CharacterData::SetFloor() {
    m_CharacterProperty->LockHPValue = std::max(m_LevelsFloor, m_BuffsFloor);
    // The flag follows from the value: once both floors are 0 the lock is gone.
    m_CharacterProperty->IsLockHP = m_CharacterProperty->LockHPValue > 0;
}

void CharacterData::OnCharacterPropertyChange(UnitModType change) {
    // The kind of change is added to a base id, so a listener can wait for one kind alone. The ids
    // that follow the base must therefore stay in step with UnitModType.
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + change, EntityId);
}

Ptr<ServerWeaponData> CharacterData::GetHaveWeaponDataFitByPos(int32_t pos) const {
    const auto found = MainWeaponInfo.find(pos);
    // Null for a slot that the map does not hold; callers have to ask before they use it.
    return found == MainWeaponInfo.end() ? nullptr : found->second.Get();
}

Ptr<ServerWeaponData> CharacterData::GetUsedWeapon() const {
    const int32_t slot = m_CurrUseMainWeapon;
    // Other slots count as no main weapon in hand, even if the map has an entry for them. Choosing
    // slot 0 thus puts the weapon away.
    return slot == 1 || slot == 2 ? GetHaveWeaponDataFitByPos(slot) : nullptr;
}

void CharacterData::SetAutoControl(bool isAuto) {
    m_AutoControl = isAuto;
    // Sent after the value is stored, so a listener that reads it back sees the new one. It is
    // sent on each call for the owner, even if nothing changed.
    if (IsOwner) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, isAuto);
}

void CharacterData::SetCurrUseMainWeapon(int32_t slot) {
    // Weapons are compared, not slot numbers, and both lookups use the map as it is now. A weapon
    // therefore has to be in MainWeaponInfo before its slot is chosen; otherwise its passive
    // skills are not lent.
    const Ptr<ServerWeaponData> before = GetUsedWeapon();
    m_CurrUseMainWeapon = slot;
    if (const Ptr<ServerWeaponData> now = GetUsedWeapon(); now != before) {
        // The former weapon takes its passive skills back before the next one lends its own, so
        // the two sets do not overlap. Choosing the same slot again moves nothing and leaves
        // LastUseWeaponTime alone.
        if (before) before->LendPassiveSkills(false);
        if (now) {
            now->LendPassiveSkills(true);
            m_CharacterProperty->LastUseWeaponTime =
                static_cast<float>(GameEntry::Character->GetWorld().GetClock().m_GameTime);
        }
    }
    // Both weapons are asked again, even when the one in hand stayed the same, and by now they see
    // the new slot.
    for (const int32_t pos : {1, 2})
        if (const Ptr<ServerWeaponData> weapon = GetHaveWeaponDataFitByPos(pos)) weapon->CheckCanShow();
}

void CharacterData::SetWeaponInfos(Ptr<game::WeaponInfos> infos) {
    // Null is accepted here, unlike in SetCharacterInfo, and clears the member.
    m_WeaponInfos = static_cast<game::WeaponInfos*>(infos);
    // Only the owner's first weapon goes into the settings; passing null leaves the stored id as
    // it was.
    if (IsOwner && infos)
        GameEntry::Setting->SetInt("ServerWeaponInfos.MainWeaponId1", infos->GetWeaponFitId(1));
}

void CharacterPlayerData::InitCharacterProperty() {
    CharacterData::InitCharacterProperty();
    // CharacterProfressionInfo has to be set before this call; without it Ptr throws.
    m_CharacterProperty->JobId = Ptr(CharacterProfressionInfo)->PROFRESSION_TYPE;
}

void CharacterPlayerData::InitBatAttr(const OrderedMap<int32_t, double>& attributes) {
    CharacterData::InitBatAttr(attributes);
    // Read after the base has run, so these constants win over what the request's attributes have
    // set. If a row is missing, the values stay as the base left them.
    if (const auto* row = Constants().GetInfoById("Fight_SkillPower_Value_Get_Time")) {
        m_CharacterProperty->MPRecoverInternal = StringUtil::ToFloat(row->VALUE1);
        m_CharacterProperty->MPRec = StringUtil::ToFloat(row->VALUE2);
    }
    if (const auto* row = Constants().GetInfoById("Fight_SkillPower_Value_Get_Life"))
        m_CharacterProperty->MPRec_InBeHit = StringUtil::ToFloat(row->VALUE1);
}

void CharacterMonsterData::InitCharacterProperty() {
    CharacterData::InitCharacterProperty();
    // Occupation 0 leaves JobId and m_IsRobot untouched.
    if (CharacterInfo->OCCUPATION == 0) return;
    m_CharacterProperty->JobId = JobOf(CharacterInfo->OCCUPATION);
    // An occupation alone does not make a robot: its row must exist and have a type other than 0.
    m_IsRobot = m_CharacterProperty->JobId != 0;
}

void CharacterMonsterData::InitBatAttr(const OrderedMap<int32_t, double>& attributes) {
    CharacterData::InitBatAttr(attributes);
    CharacterProperty& property = *m_CharacterProperty;
    const ConfigModel::CharacterInfoInfo& row = *CharacterInfo;
    property.HaveArmor = row.ARMOR != 0;
    property.IsArmorBreaking = false;
    // Maximum life is among the attributes that the base has just taken in, so it cannot be read
    // earlier.
    const double life = property.GetBaseBatAttr(AttrType_t::HPMax, true);
    // Armour is a share of maximum life: 2000 life with ARMOR 0.3 gives 600 for all three values.
    // A character led by the server keeps the shield that its attributes brought.
    if (!IsNetCharacter)
        for (const AttrType_t type :
             {AttrType_t::MaxShield, AttrType_t::CurrentShield, AttrType_t::ShieldInRecover})
            property.SetBatAttr(type, life * row.ARMOR);
    // A share of maximum life as well: 2000 life with ARMOR_MEND 0.05 gives 100. This and the rest
    // time are set for server-led monsters too.
    property.ArmorRecover = life * row.ARMOR_MEND;
    property.ArmorRestTime = 0;
    property.ArmorRestNeedTime = row.ARMOR_TIME;
}

void CharacterPetData::InitCharacterProperty() {
    CharacterData::InitCharacterProperty();
    // Replaces the name that the base copied from the request, but in the property object alone;
    // CharacterName of this object stays.
    m_CharacterProperty->CharacterName = UILanguage::GetText(PetInfo->Pet_Name);
}

void CharacterPetData::SetTalentID(int32_t id) {
    m_TalentID = id;
    // Looked up before the events go out, so listeners find the talent that fits the new id. An id
    // without a row leaves no talent row.
    PetTalentInfo = DataConfigPetTalentInformationInfoList::Singleton().GetInfoById(id);
    BGEvent.SendEvent(EVENT_FIGHT_PETHANDSKILL_CHANGE, CharacterID);
    // The first event names the pet, this one its master.
    BGEvent.SendEvent(EVENT_FIGHT_PET_SKILL_CHANGE, MasterID);
}

void CharacterPetData::SetIsHide(bool isHide) {
    m_IsHide = isHide;
    // Sends the joint answer, not the flag just set: showing the pet while its master is hidden
    // still reports it as hidden.
    BGEvent.SendEvent(EVENT_SYS_PETSKINMESHRENDER_TRIGGER, IsHide());
}

void CharacterPetData::SetIsMasterHide(bool isHide) {
    m_IsMasterHide = isHide;
    // Changes the master's half alone; the pet is reported as shown once both flags are false.
    BGEvent.SendEvent(EVENT_SYS_PETSKINMESHRENDER_TRIGGER, IsHide());
}

void CharacterPetData::SetPetSkill(const std::vector<PetSkillData>& skills) {
    // Appends, so the same list given twice is held twice. To replace the skills, call
    // ClearPetSkill first; that call sends no event, but this one does.
    m_Skills.insert(m_Skills.end(), skills.begin(), skills.end());
    BGEvent.SendEvent(EVENT_FIGHT_PET_SKILL_CHANGE, MasterID);
}

std::optional<PetSkillData> CharacterPetData::GetManualSkill() const {
    // The first manual skill in the order of adding wins. The caller gets a copy, which stays
    // valid when the list is cleared.
    const auto found = std::ranges::find(m_Skills, true, &PetSkillData::bIsManual);
    return found == m_Skills.end() ? std::nullopt : std::optional(*found);
}

void CharacterNpcData::InitCharacterProperty() {
    CharacterData::InitCharacterProperty();
    const NpcInformationInfo& row = *NpcInfo;
    // A MOVE_POINT of exactly "0" means that the NPC stays where it is.
    IsNeedAction = row.MOVE_POINT != "0";
    m_CharacterProperty->CharacterName = UILanguage::GetText(row.NPC_NAME);
    m_AnimationID = row.ANIMATION_ACTION;
    m_IdleAnimationID = row.ANIMATION_IDLE;
    m_MoveAnimationID = row.ANIMATION_MOVE;
    m_TalkAnimationID = row.ANIMATION_ID;
    // "4|9" allows 4 to 9 seconds between chats, "4" sets both ends to 4.
    std::tie(m_MinChatCDTime, m_MaxChatCDTime) = ReadRange(row.CHAT_CD);
    IsCanClick = row.NPC_TYPE == 1;
    MinDistance = row.NPC_DISTANCE;
    NpcSound = OtherTool::SplitToIntList(row.NPC_SOUND, "|");
    // Without a route the fields below keep what they held, which for a new object is 0 or empty.
    if (!IsNeedAction) return;

    MoveAction = OtherTool::SplitToIntList(row.MOVE_ACTION, "|");
    // Overrides the walking speed that the base took from the character's row.
    m_CharacterProperty->SetMoveSpeed(row.MOVE_SPEED);
    std::tie(m_MinIdleTime, m_MaxIdleTime) = ReadRange(row.IdleTime);
    m_ChatID = OtherTool::SplitToIntList(row.CHAT_ID, "|");
    RangePoint = row.RANGE_POINT;
    StopDis = row.MIN_DISTANCE;
    // Emptied first, so that a second call does not add the route to itself.
    MovePoint.clear();
    const ConfigModel::SceneData* scene = LevelState::Get().GetCurrentSceneData();
    // Points are looked up in the scene of this moment. Without scene data the route stays empty
    // although IsNeedAction is true, so walkers must allow for an empty MovePoint.
    if (!scene) return;
    // The outer loop runs over the names, which keeps the order of the row and lets a point come
    // up twice: A, B, A gives three points. A name that the scene does not know is left out, and
    // of two places with one name the first counts.
    for (const std::string& name : OtherTool::SplitToStringList(row.MOVE_POINT))
        for (const ConfigModel::SceneTransform& place : scene->PathFindPos) {
            if (place.ID != name) continue;
            MovePoint.push_back({place.Postion_X, place.Postion_Y, place.Postion_Z});
            break;
        }
}

// The names in quotes are what scripts use, so renaming one breaks them, while the C++ member may
// change. A Field gives the member itself; a Property goes through functions, so a script that
// writes CurrUseMainWeapon or CharacterInfo runs the setter with all it sets off. IsRobot has a
// getter alone.
const ClassOf<CharacterData> CharacterData::s_Class{
    "CharacterData",
    Field("EntityId", &CharacterData::EntityId),
    Field("CharacterName", &CharacterData::CharacterName),
    Field("Label", &CharacterData::Label),
    Field("Skills", &CharacterData::Skills),
    Field("IsOwner", &CharacterData::IsOwner),
    Field("Level", &CharacterData::Level),
    Field("PortraitId", &CharacterData::PortraitId),
    Field("BadgeId", &CharacterData::BadgeId),
    Field("OrganizationInfo", &CharacterData::OrganizationInfo),
    Field("ProfressionId", &CharacterData::ProfressionId),
    Field("FightPower", &CharacterData::FightPower),
    Field("CanShowEffect", &CharacterData::CanShowEffect),
    Field("AmmuRecoverInternal", &CharacterData::AmmuRecoverInternal),
    Field("IsNetCharacter", &CharacterData::IsNetCharacter),
    Field("StopAutoDirection", &CharacterData::StopAutoDirection),
    Field("StopGravity", &CharacterData::StopGravity),
    Property("m_AutoControl", &CharacterData::GetAutoControl, &CharacterData::SetAutoControl),
    Field("CampType", &CharacterData::CampType),
    Field("CharacterType", &CharacterData::CharacterType),
    Field("CharacterAIID", &CharacterData::CharacterAIID),
    Field("InitAIState", &CharacterData::InitAIState),
    Field("ConstantSpeed", &CharacterData::ConstantSpeed),
    Field("Position", &CharacterData::Position),
    Field("Rotation", &CharacterData::Rotation),
    Field("Direction", &CharacterData::Direction),
    Field("HUDInfo", &CharacterData::HUDInfo),
    Field("CharacterID", &CharacterData::CharacterID),
    Field("Layer", &CharacterData::Layer),
    Property(
        "IsRobot", +[](const CharacterData& self) { return self.m_IsRobot; }),
    Field("DamageModulusType", &CharacterData::DamageModulusType),
    Property("CharacterInfo", &CharacterData::GetCharacterInfo, &CharacterData::SetCharacterInfo),
    Field("m_CharacterProperty", &CharacterData::m_CharacterProperty),
    Field("BuffManager", &CharacterData::BuffManager),
    Property("CurrUseMainWeapon", &CharacterData::GetCurrUseMainWeapon, &CharacterData::SetCurrUseMainWeapon),
    Field("SummonedBind", &CharacterData::SummonedBind),
    Property("WeaponInfos", &CharacterData::GetWeaponInfos, &CharacterData::SetWeaponInfos),
    Field("MainWeaponInfo", &CharacterData::MainWeaponInfo),
    Note<OrderedMap<int32_t, Shared<ServerWeaponData>>>("SubWeaponInfo"),
    Property(
        "m_NetPackage", +[](const CharacterData& self) { return self.m_NetPackage; },
        +[](CharacterData& self, std::optional<BGGSFSMBaseData> state) { self.m_NetPackage = state; }),
    Field("ObjectWeaponId", &CharacterData::ObjectWeaponId),
    Field("Skin", &CharacterData::Skin),
    Field("VnlnerableRadio", &CharacterData::VnlnerableRadio),
    Method("InitCharacterProperty", &CharacterData::InitCharacterProperty),
    Method(
        "InitBatAttr",
        +[](CharacterData& self, std::optional<OrderedMap<int32_t, double>> attributes) {
            // Scripts may leave the attributes out; that counts as an empty map. The call is
            // virtual, so the version of the actual class runs.
            self.InitBatAttr(attributes.value_or(OrderedMap<int32_t, double>()));
        }),
    Method("SetLockHP", &CharacterData::SetLockHP),
    Method("GetHaveWeaponDataFitByPos", &CharacterData::GetHaveWeaponDataFitByPos),
};
const ClassOf<CharacterPlayerData, CharacterData> CharacterPlayerData::s_Class{
    "CharacterPlayerData",
    Field("PlayerGuid", &CharacterPlayerData::PlayerGuid),
    Field("CharacterProfressionInfo", &CharacterPlayerData::CharacterProfressionInfo),
    Field("PlayerVehicleSkills", &CharacterPlayerData::PlayerVehicleSkills),
};
const ClassOf<CharacterMonsterData, CharacterData> CharacterMonsterData::s_Class{
    "CharacterMonsterData",
    Field("MonsterInfo", &CharacterMonsterData::MonsterInfo),
};
const ClassOf<CharacterSummonerData, CharacterMonsterData> CharacterSummonerData::s_Class{
    "CharacterSummonerData",
    Field("DestoryTime", &CharacterSummonerData::DestoryTime),
    Field("BornEffect", &CharacterSummonerData::BornEffect),
    Field("BornAnim", &CharacterSummonerData::BornAnim),
    Field("m_Owner", &CharacterSummonerData::m_Owner),
    Field("SummonedDeathBind", &CharacterSummonerData::SummonedDeathBind),
};
const ClassOf<PetSkillData> PetSkillData::s_Class{
    "PetSkillData",
    Field("skillId", &PetSkillData::skillId),
    Field("skillLevel", &PetSkillData::skillLevel),
    Field("bIsManual", &PetSkillData::bIsManual),
    Field("skillIcon", &PetSkillData::skillIcon),
    Field("skillType", &PetSkillData::skillType),
};
// Reading IsHide gives the joint answer, but writing it sets the pet's own flag, so after writing
// false it can still read true. Changes made directly to petSkillDatas send no event, unlike
// SetPetSkill.
const ClassOf<CharacterPetData, CharacterData> CharacterPetData::s_Class{
    "CharacterPetData",
    Field("PetInfo", &CharacterPetData::PetInfo),
    Field("PetTalentInfo", &CharacterPetData::PetTalentInfo),
    Field("MasterID", &CharacterPetData::MasterID),
    Property("TalentID", &CharacterPetData::GetTalentID, &CharacterPetData::SetTalentID),
    Property("IsHide", &CharacterPetData::IsHide, &CharacterPetData::SetIsHide),
    Property("IsMasterHide", &CharacterPetData::IsMasterHide, &CharacterPetData::SetIsMasterHide),
    Field("petSkillDatas", &CharacterPetData::m_Skills),
    Method("SetPetSkill", &CharacterPetData::SetPetSkill),
    Method("ClearPetSkill", &CharacterPetData::ClearPetSkill),
    Method("GetManualSkill", &CharacterPetData::GetManualSkill),
};
// InitCharacterProperty fills these from the row, the route's part only for an NPC that walks;
// what a script writes before that call may be overwritten.
const ClassOf<CharacterNpcData, CharacterData> CharacterNpcData::s_Class{
    "CharacterNpcData",
    Field("NpcInfo", &CharacterNpcData::NpcInfo),
    Field("IsCanClick", &CharacterNpcData::IsCanClick),
    Field("MinDistance", &CharacterNpcData::MinDistance),
    Field("IsNeedAction", &CharacterNpcData::IsNeedAction),
    Field("m_MinIdleTime", &CharacterNpcData::m_MinIdleTime),
    Field("m_MaxIdleTime", &CharacterNpcData::m_MaxIdleTime),
    Field("m_MinChatCDTime", &CharacterNpcData::m_MinChatCDTime),
    Field("m_MaxChatCDTime", &CharacterNpcData::m_MaxChatCDTime),
    Field("m_ChatID", &CharacterNpcData::m_ChatID),
    Field("m_AnimationID", &CharacterNpcData::m_AnimationID),
    Field("m_IdleAnimationID", &CharacterNpcData::m_IdleAnimationID),
    Field("m_MoveAnimationID", &CharacterNpcData::m_MoveAnimationID),
    Field("m_TalkAnimationID", &CharacterNpcData::m_TalkAnimationID),
    Field("MoveAction", &CharacterNpcData::MoveAction),
    Field("MovePoint", &CharacterNpcData::MovePoint),
    Field("RangePoint", &CharacterNpcData::RangePoint),
    Field("StopDis", &CharacterNpcData::StopDis),
    Field("NpcSound", &CharacterNpcData::NpcSound),
};

}  // namespace game
