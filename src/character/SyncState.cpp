/*
 * Lists the fields of two plain records under their names, so that code holding only the class
 * info can reach them by name. The records carry a fighter's events and movement samples, and
 * their values live in the header's members; the tables here add names and member pointers, and
 * one small query reads the move mode.
 */
#include "character/SyncState.h"

#include "character/Character.h"

namespace game {

// Each entry ties a string to a member pointer. The compiler checks the pointer but not the
// string, so renaming a member leaves its outside name unchanged until the string is edited too. A
// member added to the struct needs its own entry here, or it has no name to be found by.
// Positions, directions and velocities appear as separate floats; the struct's Get and Set helpers
// turn them into vectors and back.
const ClassOf<BGGSFSMBaseData> BGGSFSMBaseData::s_Class{
    "BGGSFSMBaseData",
    Field("nIndexID", &BGGSFSMBaseData::nIndexID),
    Field("nStateId", &BGGSFSMBaseData::nStateId),
    Field("nStateStep", &BGGSFSMBaseData::nStateStep),
    Field("fPosX", &BGGSFSMBaseData::fPosX),
    Field("fPosY", &BGGSFSMBaseData::fPosY),
    Field("fPosZ", &BGGSFSMBaseData::fPosZ),
    Field("fFaceDirX", &BGGSFSMBaseData::fFaceDirX),
    Field("fFaceDirY", &BGGSFSMBaseData::fFaceDirY),
    Field("fFaceDirZ", &BGGSFSMBaseData::fFaceDirZ),
    Field("fVelocityX", &BGGSFSMBaseData::fVelocityX),
    Field("fVelocityY", &BGGSFSMBaseData::fVelocityY),
    Field("fVelocityZ", &BGGSFSMBaseData::fVelocityZ),
    Field("fHitWallX", &BGGSFSMBaseData::fHitWallX),
    Field("fHitWallZ", &BGGSFSMBaseData::fHitWallZ),
    Field("byFsmExData", &BGGSFSMBaseData::byFsmExData),
    Field("fSpeed", &BGGSFSMBaseData::fSpeed),
    Field("nMoveMode", &BGGSFSMBaseData::nMoveMode),
    Field("nAnimID", &BGGSFSMBaseData::nAnimID),
    Field("nTime", &BGGSFSMBaseData::nTime),
    Field("nSkillID", &BGGSFSMBaseData::nSkillID),
    Field("nSkillStageID", &BGGSFSMBaseData::nSkillStageID),
    Field("nSubSkillID", &BGGSFSMBaseData::nSubSkillID),
    Field("nDamageType", &BGGSFSMBaseData::nDamageType),
    Field("nDamageValue", &BGGSFSMBaseData::nDamageValue),
    Field("nRealDamageValue", &BGGSFSMBaseData::nRealDamageValue),
    Field("bGenBullet", &BGGSFSMBaseData::bGenBullet),
    Field("nProjectileID", &BGGSFSMBaseData::nProjectileID),
    Field("nBulletIndex", &BGGSFSMBaseData::nBulletIndex),
    Field("nDestroyCount", &BGGSFSMBaseData::nDestroyCount),
    Field("nAmmuCost", &BGGSFSMBaseData::nAmmuCost),
    Field("eState", &BGGSFSMBaseData::eState),
    Field("nDestroyTime", &BGGSFSMBaseData::nDestroyTime),
    Field("Attacker", &BGGSFSMBaseData::Attacker),
    Field("Targets", &BGGSFSMBaseData::Targets),
    Field("nDamageIndex", &BGGSFSMBaseData::nDamageIndex),
    Field("AttackTarget", &BGGSFSMBaseData::AttackTarget),
    Field("fSkillRate", &BGGSFSMBaseData::fSkillRate),
    Field("fDamageRate", &BGGSFSMBaseData::fDamageRate),
    Field("nDamageValuePackets", &BGGSFSMBaseData::nDamageValuePackets),
    Field("bStart", &BGGSFSMBaseData::bStart),
    Field("nProgressCount", &BGGSFSMBaseData::nProgressCount),
    Field("nProgressStageId", &BGGSFSMBaseData::nProgressStageId),
};

// The mode is kept as a plain integer, so it is cast before the comparison. Any number other than
// that of JumpRun gives false.
bool BGGSFSMBaseData::IsRunningJump() const { return static_cast<MoveMode>(nMoveMode) == MoveMode::JumpRun; }

// Unlike the record above, this one lists its vectors whole, under one name each.
const ClassOf<SyncMoveInfo> SyncMoveInfo::s_Class{
    "SyncMoveInfo",
    Field("vec3Pos", &SyncMoveInfo::vec3Pos),
    Field("vec3Dir", &SyncMoveInfo::vec3Dir),
    Field("vec3Velocity", &SyncMoveInfo::vec3Velocity),
    Field("flSpeed", &SyncMoveInfo::flSpeed),
    Field("nMoveMode", &SyncMoveInfo::nMoveMode),
    Field("flTime", &SyncMoveInfo::flTime),
};

}  // namespace game
