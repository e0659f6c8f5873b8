#pragma once

#include "core/Class.h"

namespace game {

class Character;

// One event of a fighter as a server tells it, or as it is told to the server: a state, a move, a skill, a
// hit.
struct BGGSFSMBaseData {
    static const ClassOf<BGGSFSMBaseData> s_Class;

    int64_t nIndexID = 0;  // whom it is about
    int32_t nStateId = 0;  // a CHARACTER_STATE
    int32_t nStateStep = 0;
    float fPosX = 0, fPosY = 0, fPosZ = 0;  // of a move its end; of damage its source; of a bullet its origin
    float fFaceDirX = 0, fFaceDirY = 0, fFaceDirZ = 0;
    float fVelocityX = 0, fVelocityY = 0, fVelocityZ = 0;  // of damage: where the victim lands
    float fHitWallX = 0, fHitWallZ = 0;
    std::string byFsmExData;
    float fSpeed = 0;
    int32_t nMoveMode = 0;
    int32_t nAnimID = 0;
    float nTime = 0;  // seconds
    int32_t nSkillID = 0, nSkillStageID = 0, nSubSkillID = 0;
    int32_t nDamageType = 0, nDamageValue = 0, nRealDamageValue = 0;
    bool bGenBullet = false;
    int32_t nProjectileID = 0;
    int32_t nBulletIndex = 0;  // of the bullet that hit; 0 without one
    int32_t nDestroyCount = 0;
    int32_t nAmmuCost = 0;
    int32_t eState = 0;       // of a bullet
    float nDestroyTime = -1;  // of a bullet; -1 = not told
    Ref<Character> Attacker;
    std::vector<Ref<Character>> Targets;
    int32_t nDamageIndex = 0;
    Ref<Character> AttackTarget;
    float fSkillRate = 0, fDamageRate = 0;
    int32_t nDamageValuePackets = 0;
    bool bStart = false;
    int32_t nProgressCount = 0, nProgressStageId = 0;

    bool IsRunningJump() const;
    Vec3 GetPosition() const { return {fPosX, fPosY, fPosZ}; }
    Vec3 GetFaceDir() const { return {fFaceDirX, fFaceDirY, fFaceDirZ}; }
    Vec3 GetVelocity() const { return {fVelocityX, fVelocityY, fVelocityZ}; }
    void SetPosition(Vec3 v) { fPosX = v.x, fPosY = v.y, fPosZ = v.z; }
    void SetFaceDir(Vec3 v) { fFaceDirX = v.x, fFaceDirY = v.y, fFaceDirZ = v.z; }
    void SetVelocity(Vec3 v) { fVelocityX = v.x, fVelocityY = v.y, fVelocityZ = v.z; }
};

// One sample of a fighter's movement, for the server.
struct SyncMoveInfo {
    static const ClassOf<SyncMoveInfo> s_Class;
    Vec3 vec3Pos, vec3Dir, vec3Velocity;
    float flSpeed = 0;
    int32_t nMoveMode = 0;
    float flTime = 0;
};

}  // namespace game
