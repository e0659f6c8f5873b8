// What the server decides about skills, damage, buffs and shields.

#include "action/states/Ground.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/HangingEffects.h"
#include "combat/BulletComponent.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "config/tables/SkillTables.h"
#include "effect/EffectManager.h"
#include "net/MessageTable.h"
#include "net/sync/StateSyncManager.h"
#include "net/sync/SyncVector.h"
#include "scene/SceneEvents.h"
#include "schema/BGNormalProto.h"
#include "schema/BGProtoBase.h"
#include "schema/BGSkillSys.h"

namespace game {
namespace {

using namespace BGGameBase;
using namespace BGNormalProto;
using namespace BGProtoBase;
using namespace BGSkillSys;

using SyncData = game::BGGSFSMBaseData;

bool IsMainPlayer(uint64_t id) { return static_cast<int64_t>(id) == GameEntry::Character->MainPlayerId; }
// The player's own fighter comes from GetMainPlayer, others by their id. Callers test for null,
// since the server can name fighters that are not here.
Ptr<Character> FindFighter(uint64_t id) {
    if (IsMainPlayer(id)) return GameEntry::Character->GetMainPlayer();
    return GameEntry::Character->GetCharacterByCharacterID(static_cast<int64_t>(id));
}
// Data can be known while no fighter is there: OnUseSkill keeps the told state in it, and heals,
// buffs and shield values are written to it directly.
Ptr<CharacterData> FindData(uint64_t id) {
    return GameEntry::Character->GetCharacterDataByCharacterID(static_cast<int64_t>(id));
}

// Mirrors FSMUseSkill: in a combo nSkillID holds comboLastSkill and nGenId the skill now cast.
// With nSkillID 100 and nGenId 101 the skill 101 is looked up; with nGenId 0 it is 100.
Ptr<Skill> FindSkill(const Character& fighter, const BGGSFSMState_SelfUseSkillResp& told) {
    const Ptr<SkillController> skills = fighter.GetSkills();
    return skills ? skills->GetSkill(told.nGenId > 0 ? told.nGenId : told.nSkillID) : nullptr;
}

// It costs no wait, either, even if a blow has ended it before.
void StopRefusedSkill(Character& fighter, const BGGSFSMState_SelfUseSkillResp& told) {
    if (fighter.IsInState(CHARACTER_STATE::CS_SKILL)) ReturnToIdle(fighter.GetAI());
    if (const Ptr<Skill> skill = FindSkill(fighter, told)) skill->EndCD();
    if (fighter.IsAvailable()) fighter.GetEffects().StopAllSkillEffect(false);
}

// A combo's cool-down is that of the skill which began it.
void StartCoolDown(SkillController& skills, Skill& skill, const BGGSFSMState_SelfUseSkillResp& told) {
    // Outside a combo the skill itself is marked, if its CD_Type is 0. For nSkillID 100 and nGenId
    // 101 the mark goes to 100, whatever its CD_Type, and 101 gets none.
    if (told.nGenId == 0) {
        if (skill.m_SkillConfigInfo->CD_Type == 0) skill.ResetCastSkillMarkTime();
    } else if (const Ptr<Skill> parent = skills.GetSkill(told.nSkillID)) {
        parent->ResetCastSkillMarkTime();
    }
}

// Sends an event per named target, with nDamageValuePackets as a running number from 1. Ids 0, 7
// and 9 give two events, numbered 1 for 7 and 2 for 9. If no packet names a target, a single event
// with number 0 goes out instead.
void TellBulletTargets(SyncData data, const BGGSSkillDamageValueResp& told) {
    data.nDamageValuePackets = 0;
    for (const DamageValuePacket& packet : told.stDamageValuePackets) {
        if (packet.nIndexID == 0) continue;
        data.AttackTarget = FindFighter(packet.nIndexID);
        ++data.nDamageValuePackets;
        BGEvent.SendEvent(EVENT_CHANGE_BOUNCE_BULLET_TARGET, data);
    }
    if (data.nDamageValuePackets == 0) BGEvent.SendEvent(EVENT_CHANGE_BOUNCE_BULLET_TARGET, data);
}

// Needs told.stParam, which OnDamageValues ensures: the create mode can come only from there. The
// copy of data keeps the bullet's position and target out of the damage that is applied
// afterwards.
void SpawnBullet(SyncData data, const BGGSSkillDamageValueResp& told) {
    const BGGSSkillDamageParam& param = *told.stParam;
    data.SetFaceDir({param.fFaceDirX, param.fFaceDirY, param.fFaceDirZ});
    data.SetPosition({param.fPosX, param.fPosY, param.fPosZ});
    data.nProjectileID = param.nBulletId;
    data.nDestroyCount = param.nDestroyCount;
    // The server counts in milliseconds, so 2500 becomes 2.5 seconds.
    data.nDestroyTime = static_cast<float>(param.ullBulletDestroyTime) / 1000;
    // Takes the first packet whose fighter can be found; later ones do not replace it.
    for (const DamageValuePacket& packet : told.stDamageValuePackets)
        if (!data.AttackTarget) data.AttackTarget = FindFighter(packet.nIndexID);
    GameEntry::Bullet->SpawnBullet(data);
}

// Events and damage may take fighters away, so each packet looks for its own.
void ApplyDamage(SyncData data, const BGGSSkillDamageValueResp& told, const DamageValuePacket& packet,
                 BEGSSkillBulletState mode) {
    data.nDamageType = packet.eType;
    data.nDamageValue = packet.nDamageValue;
    data.nRealDamageValue = packet.nMinusDamage;
    if (mode == SKILLBULLET_STATE_DAMAGE) {
        data.AttackTarget = FindFighter(packet.nIndexID);
        if (data.AttackTarget && data.nBulletIndex > 0) BGEvent.SendEvent(EVENT_REFRESH_BULLET_TARGET, data);
    }
    const bool isPlayer = IsMainPlayer(packet.nIndexID);
    if (const Ptr<Character> target = FindFighter(packet.nIndexID);
        target && mode == SKILLBULLET_STATE_DAMAGE) {
        const Ptr<Character> attacker = FindFighter(told.nSrcNpcIndx);
        // The player takes the damage even when the attacker is not found; for others the packet
        // needs an attacker that can be found.
        if (isPlayer || attacker) target->PushDamageValueNet(!isPlayer, attacker, data);
    }
    // Looked up anew, because PushDamageValueNet may have taken the target away. This part does
    // not depend on the bullet mode, so the mass in the air is updated even when no damage is
    // pushed.
    if (const Ptr<Character> target = FindFighter(packet.nIndexID)) {
        if (isPlayer && packet.eType == DAMEGE_VALUE_TYPE_HIT)
            target->PushDamageStateNet(told.nSkillID, told.nSkillStageID, told.nSubSkillID,
                                       FindFighter(told.nSrcNpcIndx));
        target->GetProperty().SetMass_InAir(packet.fExMass);
    }
}

// The chain begins at the attacker and follows the order of the packets, linking neighbours:
// attacker A with targets B and C gives A to B and B to C. nChainIndex is tested for zero but not
// used for sorting.
void ShowChain(const BGGSSkillDamageValueResp& told) {
    std::vector<Ref<Character>> chain{FindFighter(told.nSrcNpcIndx)};
    for (const DamageValuePacket& packet : told.stDamageValuePackets)
        if (packet.eType == DAMEGE_VALUE_TYPE_CHAINTARGET && packet.nChainIndex != 0)
            if (const Ptr<Character> target = FindFighter(packet.nIndexID)) chain.push_back(target);
    if (chain.size() < 2) return;
    const auto& table = DataConfigSkillStageInfoInfoList::Singleton();
    const auto parts =
        StringUtil::Split(table.GetLightingSkillEffectPath(told.nSkillID, told.nSkillStageID), "|");
    // The table text is a path with two optional numbers: "fx|2|3" gives path fx, from 2 and to 3,
    // while "fx" alone gives 1 and 1.
    const int32_t from = parts.size() > 1 ? StringUtil::ToInt(parts[1]) : 1;
    const int32_t to = parts.size() > 2 ? StringUtil::ToInt(parts[2]) : 1;
    for (size_t i = 1; i < chain.size(); ++i)
        GameEntry::Effect->ShowLightingEffect(parts[0], chain[i - 1].Get(), chain[i].Get(), from, to);
}

}  // namespace

// Binds a handler to each message id. They share the untyped Value signature, so each handler
// finds its own type in the message and gives up when it is missing.
void StateSyncManager::HearCombat() {
    const auto hear = [this](ProtocolID id, void (StateSyncManager::*handler)(const Value&)) {
        CheckIsReceived(id);
        Hear(Event<Value>{static_cast<uint32_t>(id)}, handler);
    };
    hear(PTC_S2C_FSMSTATE_USESKILLRET, &StateSyncManager::OnUseSkill);
    hear(PTC_S2C_FSMSTATE_SELFUSESKILLRET, &StateSyncManager::OnSelfUseSkill);
    hear(PTC_S2C_SKILLDAMAGE_STATERET, &StateSyncManager::OnDamageStates);
    hear(PTC_S2C_SKILLDAMAGE_VALUERET, &StateSyncManager::OnDamageValues);
    hear(PTC_S2C_MIN_SKILLDAMAGE_VALUERET, &StateSyncManager::OnNumber);
    hear(PTC_S2C_SYNCBUFFADD, &StateSyncManager::OnAddBuff);
    hear(PTC_S2C_SYNCBUFFREMOVE, &StateSyncManager::OnRemoveBuff);
    hear(PTC_S2C_NOTIFY_HITSHIELD_BREAK, &StateSyncManager::OnShieldBreak);
    hear(PTC_S2C_NOTIFY_HITSHIELD_RESET, &StateSyncManager::OnShieldReset);
    hear(PTC_S2C_NOTIFY_HITSHIELD_RECVOER, &StateSyncManager::OnShieldRecover);
    hear(PTC_S2C_NOTIFY_AIRHITPROTECT_RECVOER, &StateSyncManager::OnAirMass);
    hear(PTC_S2C_NOTIFYOBJECTSTATECHANGE, &StateSyncManager::OnObjectChange);
}

void StateSyncManager::OnUseSkill(const Value& message) {
    const auto* told = message.Find<const BGGSFSMState_UseSkillResp>();
    if (!IsCanSyncBattle || !told || !told->stDestPos || !told->stFaceDir || !told->stMoveDir) return;
    const Vec3 face = FromSyncVector(*told->stFaceDir);
    SyncData data;
    data.nIndexID = static_cast<int64_t>(told->dwNpcId);
    data.nStateId = static_cast<int32_t>(CHARACTER_STATE::CS_SKILL);
    data.nStateStep = told->nStateStep;
    data.nSkillID = told->nSkillID;
    data.nSubSkillID = told->nGenId;
    data.nSkillStageID = told->nSkillStageID;
    data.SetPosition(FromSyncVector(*told->stDestPos));
    data.SetFaceDir(Normalized(face));
    // The length of the face vector carries the speed: (-3, 0, 0) means facing (-1, 0, 0) at speed
    // 3. The velocity comes apart from it, in stMoveDir.
    data.fSpeed = Length(face);
    data.SetVelocity(FromSyncVector(*told->stMoveDir));
    data.nMoveMode = told->eMoveMode;
    const Ptr<Character> fighter = FindFighter(told->dwNpcId);
    if (!fighter) {
        // With no fighter to act, the state is kept in m_NetPackage, where CharacterSyncMove also
        // reads the last told state.
        if (const Ptr<CharacterData> known = FindData(told->dwNpcId)) known->m_NetPackage = data;
        return;
    }
    fighter->PushSkillNet(data);
}

// The answer to the player's own cast. Only its first stage is asked for.
void StateSyncManager::OnSelfUseSkill(const Value& message) {
    const auto* told = message.Find<const BGGSFSMState_SelfUseSkillResp>();
    if (!IsCanSyncBattle || !told || told->nSkillStageID != 1) return;
    const Ptr<Character> fighter = FindFighter(told->nNpcIndexId);
    if (!fighter) return;
    if (told->eResult != USE_SKILL_SELF_RET_SUCCESS) return StopRefusedSkill(*fighter, *told);
    const Ptr<Skill> skill = FindSkill(*fighter, *told);
    if (!skill) return;
    // FindSkill gives a skill only if there is a controller, so GetSkills is dereferenced without
    // a test.
    StartCoolDown(*fighter->GetSkills(), *skill, *told);
    const Ptr<Skill> combo = skill->Combo_Skill.Get();
    // CastASkill is left out while a combo can go on: either a follow-up skill exists and is not
    // cooling down, or this cast has no nGenId and its skill already counts as in a combo.
    const bool goesOn = (combo && !combo->IsInCD()) || (told->nGenId == 0 && skill->IsInCombo());
    if (!goesOn) skill->CastASkill();
}

void StateSyncManager::OnDamageStates(const Value& message) {
    const auto* told = message.Find<const BGGSSkillDamageStateResp>();
    if (!IsCanSyncBattle || !told) return;
    for (const FSMStateDamagePacket& packet : told->stStateDamagePacket) {
        const Ptr<Character> target = FindFighter(packet.nIndexID);
        if (!target) continue;
        SyncData data;
        data.nSkillID = told->nSkillID;
        data.nSubSkillID = told->nSubSkillID;
        data.nSkillStageID = told->nSkillStageID;
        data.nDamageType = packet.nDamageType;
        data.nStateId = packet.nStateId;
        data.nStateStep = packet.nStateStep;
        data.SetPosition({packet.fSrcPosX, packet.fSrcPosY, packet.fSrcPosZ});
        data.SetFaceDir({packet.fFaceDirX, packet.fFaceDirY, packet.fFaceDirZ});
        // The velocity fields carry the packet's destination point here, not a speed.
        data.SetVelocity({packet.fDestPosX, packet.fDestPosY, packet.fDestPosZ});
        data.fHitWallX = packet.fHitPosX;
        data.fHitWallZ = packet.fHitPosZ;
        data.nTime = static_cast<float>(packet.nHurtTime) / 1000;
        // The flag is true when the player is hit or is the one who hits.
        target->PushDamageStateNet(IsMainPlayer(packet.nIndexID) || IsMainPlayer(told->nSrcNpcIndx), data);
    }
}

void StateSyncManager::OnDamageValues(const Value& message) {
    const auto* told = message.Find<const BGGSSkillDamageValueResp>();
    if (!IsCanSyncBattle || !told || !GameEntry::Character->GetMainPlayer()) return;
    if (const Ptr<Character> attacker = FindFighter(told->nSrcNpcIndx)) attacker->SetFightState(true);
    SyncData data;
    data.nIndexID = static_cast<int64_t>(told->nSrcNpcIndx);
    data.nSkillID = told->nSkillID;
    data.nSkillStageID = told->nSkillStageID;
    data.nSubSkillID = told->nSubSkillID;
    // A message without stParam counts as plain damage.
    BEGSSkillBulletState mode = SKILLBULLET_STATE_DAMAGE;
    if (told->stParam) {
        mode = told->stParam->eState;
        data.nBulletIndex = static_cast<int32_t>(told->stParam->dwBulletIndex);
        data.nAmmuCost = told->stParam->nAmmuCost;
        data.bGenBullet = mode == SKILLBULLET_STATE_CREATE;
    }
    // A change of target is told and a bullet is spawned before the packets are applied. Chain
    // packets are left for ShowChain, which needs them together.
    if (mode == SKILLBULLET_STATE_CHANGETARGET) TellBulletTargets(data, *told);
    if (mode == SKILLBULLET_STATE_CREATE) SpawnBullet(data, *told);
    for (const DamageValuePacket& packet : told->stDamageValuePackets)
        if (packet.eType != DAMEGE_VALUE_TYPE_CHAINTARGET) ApplyDamage(data, *told, packet, mode);
    ShowChain(*told);
}

// Shows a number on the target and, for a heal, adds it to the health. The AMMU and MANA kinds are
// not shown. The heal goes through the character's data, so it counts even when no fighter is
// found: 80 with a heal of 15 becomes 95.
void StateSyncManager::OnNumber(const Value& message) {
    const auto* told = message.Find<const BGGSMinSkillDamageValueResp>();
    if (!IsCanSyncBattle || !told) return;
    const bool isShown = told->eType != DAMEGE_VALUE_TYPE_AMMU && told->eType != DAMEGE_VALUE_TYPE_MANA;
    if (const Ptr<Character> target = FindFighter(told->nIndexID); target && isShown)
        target->PushDamageHUD(told->eType, told->nDamageValue, false, 0);
    const Ptr<CharacterData> data = FindData(told->nIndexID);
    if (!data || told->eType != DAMEGE_VALUE_TYPE_HEAL) return;
    CharacterProperty& property = *data->m_CharacterProperty;
    property.SetCurHP(property.GetCurHP() + told->nDamageValue);
}

// Unlike the skill and damage handlers, this and the ones below do not ask IsCanSyncBattle, so
// buffs and shields are kept up while battle sync is off.
void StateSyncManager::OnAddBuff(const Value& message) {
    const auto* told = message.Find<const BGGSBuffAddResp>();
    const Ptr<CharacterData> data = told && told->stBuffInfo ? FindData(told->nNpcIndex) : nullptr;
    if (!data || !data->BuffManager) return;
    const BGGSNpcBuffInfo& buff = *told->stBuffInfo;
    // OnRemoveBuff later finds the buff by nBuffIndex, not by nBuffId, so the index has to be
    // handed on. The time is passed undivided, unlike the bullet and hurt times.
    data->BuffManager->AddBuffNet(buff.nBuffId, buff.nBuffIndex, static_cast<float>(buff.nBuffTime),
                                  buff.nBuffLevel, buff.nFloor, buff.fExValue,
                                  static_cast<int64_t>(told->nSrcNpcIndex));
}

void StateSyncManager::OnRemoveBuff(const Value& message) {
    const auto* told = message.Find<const BGGSBuffRemoveResp>();
    const Ptr<CharacterData> data = told ? FindData(told->nNpcIndex) : nullptr;
    if (data && data->BuffManager) data->BuffManager->RemoveBuffByIndex(told->nBuffIndex);
}

void StateSyncManager::OnShieldBreak(const Value& message) {
    const auto* told = message.Find<const BGGSNotifyClientNpcHitShieldBreakResp>();
    if (const Ptr<CharacterData> data = told ? FindData(told->nNpcIndex) : nullptr)
        data->m_CharacterProperty->SetCurShield(0);
}

// Goes to the fighter itself, unlike break and recovery, so it has no effect when there is only
// data.
void StateSyncManager::OnShieldReset(const Value& message) {
    const auto* told = message.Find<const BGGSNotifyClientNpcHitShieldResetResp>();
    if (const Ptr<Character> fighter = told ? FindFighter(told->nNpcIndex) : nullptr)
        fighter->SetShieldReset(static_cast<double>(told->lHitShield));
}

void StateSyncManager::OnShieldRecover(const Value& message) {
    const auto* told = message.Find<const BGGSNotifyClientNpcHitShieldRecoverResp>();
    const Ptr<CharacterData> data = told ? FindData(told->nNpcIndex) : nullptr;
    if (!data) return;
    CharacterProperty& property = *data->m_CharacterProperty;
    const auto shield = static_cast<double>(told->lHitShield);
    // While the armour is breaking the value goes in as recovering shield; otherwise it replaces
    // the current one.
    if (property.IsArmorBreaking) property.SetShieldInRecover(shield);
    else property.SetCurShield(shield);
}

// Sets the same mass that ApplyDamage takes from fExMass, so the later message wins.
void StateSyncManager::OnAirMass(const Value& message) {
    const auto* told = message.Find<const BGGSNotifyClientAirHitProtectRecoverResp>();
    if (const Ptr<CharacterData> data = told ? FindData(told->nNpcIndex) : nullptr)
        data->m_CharacterProperty->SetMass_InAir(told->fAirHitMass);
}

// Copies the change into a game event for the scene. Nothing is looked up here, so an unknown
// object is left to the listeners.
void StateSyncManager::OnObjectChange(const Value& message) {
    const auto* told = message.Find<const BGGSNotifyObjectStateChangeResp>();
    if (!told) return;
    SceneUnitStateChangeInfo change;
    change.eState = told->eState;
    change.dwObjectId = told->dwObjectId;
    change.nObjectId = told->nObjectId;
    change.dwNpcId = static_cast<int64_t>(told->dwNpcId);
    BGEvent.SendEvent(EVENT_SCENEUNIT_STATE_CHANGE, change);
}

}  // namespace game
