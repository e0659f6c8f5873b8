/*
 * Builds the table through which scripts reach a fighter by name, tying script names to getters,
 * setters, fields, methods and small lambdas. Methods that belong to his look or his effects are
 * not Character's own, so their entries fetch that part at the moment of the call and run the
 * method on it. Macros write the repetitive entries and are undefined once the table is done. The
 * strings are what scripts depend on: changing one breaks the scripts that use it, while the C++
 * name behind a handwritten string can change freely. Lambdas stand where a call needs a check, a
 * choice or a fixed answer.
 */
#include "action/Appear.h"
#include "action/appears/Move.h"
#include "ai/AIFSM.h"
#include "character/Character.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "core/PlainMembers.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Renderer.h"
#include "scene/SceneUnits.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

// What scripts may ask a fighter and tell him.

namespace game {

// What a part of the fighter can do, scripts ask of himself.
template <auto kPart, auto kMethod>
static Member Of(const char* name) {
    // Method describes kMethod as if scripts called it on the part itself, so the name and the
    // stored method pointer are already right. Only the call has to change, because the object a
    // script holds is the Character and not the part. Run unchanged, the method would get the
    // fighter's address as its own object.
    Member member = Method(name, kMethod);
    // The lambda captures nothing. Both kPart and kMethod reach it as template arguments, so every
    // pair of part and method gets a lambda of its own, and nothing about the pair has to be kept
    // in the Member.
    member.m_Get.m_Call = [](Live* self, const void* method, const Value* args, Value& result) {
        // This fetches the call that was replaced above. Method is run again with an empty name
        // because only its m_Call is wanted here, and member cannot be reached from a lambda
        // without captures. Being static, it is made once for each pair of part and method, on the
        // first script call, and reused afterwards.
        static const auto call = Method("", kMethod).m_Get.m_Call;
        // The cast is unchecked, so self must really be a Character; that holds as long as these
        // entries stand only in Character's table. kPart must return a reference, since its
        // address is taken: a part returned by value would not compile here. Method pointer,
        // arguments and result pass through untouched, so the original call still unpacks the
        // arguments and stores the answer.
        call(&(static_cast<Character*>(self)->*kPart)(), method, args, result);
    };
    return member;
}

// The script name is made from the C++ name, so renaming a BodyLook method also renames it for
// scripts. An overloaded method cannot be listed this way, because &BodyLook::name would not say
// which overload is meant. For LoadCharacterMatAsset a lambda does the work instead, as its
// argument needs converting first.
#define LOOK(name) Of<&Character::GetLook, &BodyLook::name>(#name)
// Works as LOOK does, with GetEffects as the part. Where script name and method name differ, the
// table calls Of directly: ClearAllLineEffect is listed as a second ClearLineEffect, beside the
// method that really has that name.
#define EFFECTS(name) Of<&Character::GetEffects, &HangingEffects::name>(#name)
// One pair of accessor templates serves all these counters, with the DamageDone member chosen at
// compile time. The script name is given apart from the member because the two do not match:
// "m_JetnHurt" reads and writes m_Jet, and "m_Treatment" shares the list with the hurt counters. A
// new counter needs a member in DamageDone and one line in the table.
#define DAMAGE_DONE(name, count)                                  \
    Property(name, &Character::GetDamageDone<&DamageDone::count>, \
             &Character::SetDamageDone<&DamageDone::count>)
// No setter is given, so scripts can read an appearance but not replace it through this entry. The
// script name is the C++ member's name; m_JumpUpAppear is therefore written out by hand, as its
// script name is spelled differently.
#define APPEAR(name) Property(#name, &Character::GetAppear<&Character::name>)
// A name may stand more than once, as SetFaceDir and UpdateDirection do; Overload then picks the
// C++ version for each entry by its parameter types. Properties with one function are read only.
// Some writes do more than store: m_CurrentState goes through the AI's SetCharacterState instead
// of a field. Some entries only keep a script's call valid: InitData and GetBuff do nothing,
// Seeker gives a null pointer and PauseFrameResetTime a fixed 0.15. ClearSyncMove drops the moves
// that SyncCharacterPosInfo has queued.
const ClassOf<Character, Entity> Character::s_Class{
    "Character",
    Property("CharacterData", &Character::GetCharacterData),
    Property("CharacterProperty", &Character::GetProperty),
    Property("BuffComponent", &Character::GetBuffs),
    Property("m_CharacterInfoConfig", &Character::GetRowForScript),
    Property("m_IsOwner", &Character::BelongsToPlayer),
    Property("m_CharacterAI", &Character::GetAI),
    Property("m_SkillController", &Character::GetSkills),
    Property("AIFSM", &Character::GetAIFSM),
    Property("CCManager", &Character::GetCCManager),
    Property("CharacterDirection", &Character::GetCharacterDirection, &Character::SetCharacterDirection),
    Property("MyCurrentTarget", &Character::GetMyCurrentTarget, &Character::SetMyCurrentTarget),
    Property(
        "m_CurrentState", +[](const Character& self) { return self.GetCurrentState(); },
        +[](Character& self, CHARACTER_STATE state) { self.GetAI().SetCharacterState(state); }),
    Property("m_CurAppear", &Character::GetCurAppear),
    Property("CharacterModel", &Character::GetModel),
    Property("CharacterAnimation", &Character::GetAnimation),
    Property("Weapon", &Character::GetWeapon, &Character::SetWeapon),
    Property("RoundSoundSerialID", &Character::GetRoundSoundSerialID, &Character::SetRoundSoundSerialID),
    Property("IsFightState", &Character::IsFightState, &Character::SetFightState),
    Property("ComboCount", &Character::GetComboCount, &Character::AddComboCount),  // writing adds
    Property("MaxComboCount", &Character::GetMaxComboCount),
    Property(
        "IsPauseFram", +[](const Character& self) { return self.IsPauseFram(); },
        +[](Character& self, bool isPaused) { self.m_IsPauseFram = isPaused; }),
    Field("PauseFrameAniPercent", &Character::PauseFrameAniPercent),
    Field("IsDieBefore", &Character::IsDieBefore),
    Field("m_NetState", &Character::m_NetState),
    Field("m_CurStageDurationTime", &Character::m_CurStageDurationTime),
    Field("IsInVehicle", &Character::IsInVehicle),
    Field("IsCanCombo", &Character::IsCanCombo),
    Field("m_IsRockerControl", &Character::m_IsRockerControl),
    Field("m_JoyStickDirection", &Character::m_JoyStickDirection),
    Field("UseFace", &Character::UseFace),
    Field("UseFaceType", &Character::UseFaceType),
    Field("IsInFinding", &Character::IsInFinding),
    Property("AStartPath", &Character::GetPathForScript),
    Field("RayHitPos", &Character::RayHitPos),
    Field("m_Velocity", &Character::m_Velocity),
    Field("m_NetPos", &Character::m_NetPos),
    Field("m_NeedNetSync", &Character::m_NeedNetSync),
    Field("m_SyncMove", &Character::m_SyncMove),
    Field("SkillBackSpeed", &Character::SkillBackSpeed),
    Field("RunAttackSkillId", &Character::RunAttackSkillId),
    Field("JumpAttackSkillId", &Character::JumpAttackSkillId),
    Field("FalldownAttackSkillId", &Character::FalldownAttackSkillId),
    Field("HitCount", &Character::HitCount),
    Field("HitDamageCount", &Character::HitDamageCount),
    Field("HitTargetDamageCount", &Character::m_HitTargetDamageCount),
    Field("BeHitCount", &Character::BeHitCount),
    Field("AllBeHitCount", &Character::AllBeHitCount),
    Field("BeAttackedBeforeHP", &Character::BeAttackedBeforeHP),
    Field("AirBeHitCount", &Character::m_AirBeHitCount),
    Field("AirBeHitDamage", &Character::m_AirBeHitDamage),
    Field("CanRecoverAirMass", &Character::m_CanRecoverAirMass),
    Field("RecoverAirMassTime", &Character::m_RecoverAirMassTime),
    Field("RecoverAirMass", &Character::m_RecoverAirMass),
    Field("m_HorizontalSpeed", &Character::m_HorizontalSpeed),
    Field("m_HorizontalDecelerationSpeed", &Character::m_HorizontalDecelerationSpeed),
    Field("m_HorizontalDir", &Character::m_HorizontalDir),
    Field("LastBeHitTime", &Character::LastBeHitTime),
    Field("m_LastHitTime", &Character::m_LastHitTime),
    Field("m_TotalHitCount", &Character::m_TotalHitCount),
    DAMAGE_DONE("m_TotalHurt", m_Total),
    DAMAGE_DONE("m_BodyHurt", m_Body),
    DAMAGE_DONE("m_GunHurt", m_Gun),
    DAMAGE_DONE("m_ItemHurt", m_Item),
    DAMAGE_DONE("m_MachineGunHurt", m_MachineGun),
    DAMAGE_DONE("m_Treatment", m_Treatment),
    DAMAGE_DONE("m_ArtilleryHurt", m_Artillery),
    DAMAGE_DONE("m_JetnHurt", m_Jet),
    DAMAGE_DONE("m_BowAndArrowHurt", m_BowAndArrow),
    DAMAGE_DONE("m_SnipeHurt", m_Snipe),
    Field("ModelScaleBuffVale", &Character::ModelScaleBuffVale),
    Field("CharacterHitPoint", &Character::m_HitPoints),
    Field("ServerWeapon", &Character::ServerWeapon),
    Field("SceneUnit_Pickups", &Character::m_Pickups),
    Field("SceneUnit_HavePickups", &Character::m_HavePickups),
    Field("m_RoundSoundID", &Character::m_RoundSoundID),
    Field("m_DriverAnim", &Character::m_DriverAnim),

    APPEAR(m_PlayAnimationAppear),
    APPEAR(m_StopMoveAppear),
    APPEAR(m_BornAppear),
    APPEAR(m_IdleAppear),
    APPEAR(m_MoveAppear),
    APPEAR(m_BeHitAppear),
    APPEAR(m_DieAppear),
    APPEAR(m_PickUpAppear),
    APPEAR(m_InteractionAppear),
    APPEAR(m_IdleSpecialAppear),
    Property("m_JumpUpApper", &Character::GetAppear<&Character::m_JumpUpAppear>),  // as scripts spell it
    APPEAR(m_FallDownAppear),
    APPEAR(m_LandAppear),
    APPEAR(m_KnockFlyUpAppear),
    APPEAR(m_KnockFlyDownAppear),
    APPEAR(m_KnockDownEndAppear),
    APPEAR(m_StandUpAppear),
    APPEAR(m_DizzyAppear),
    APPEAR(m_FrozenAppear),
    APPEAR(m_SleepAppear),
    APPEAR(m_CharmAppear),
    APPEAR(m_GraspAppear),
    APPEAR(m_WinAppear),
    APPEAR(m_WinIdleAppear),
    APPEAR(m_DodgeAppear),
    APPEAR(m_BeHitToWallAppear),
    APPEAR(m_BeHitToWallDownAppear),
    APPEAR(m_StayVehicleAppear),
    APPEAR(m_GoIntoVehicleAppear),
    APPEAR(m_GoOutVehicleAppear),
    APPEAR(m_DriveVehicleAppear),
    APPEAR(m_DashAppear),

    Method("Move", &Character::Move),
    Method("CanJump", &Character::CanJump),
    Method("SetFaceDir", Overload<Vec3>(&Character::SetFaceDir)),
    Method("SetFaceDir", Overload<CharacterDirection>(&Character::SetFaceDir)),
    Method("ForceSetToDir", Overload<Vec3>(&Character::ForceSetToDir)),
    Method("ForceSetToDir", Overload<CharacterDirection>(&Character::ForceSetToDir)),
    Method("SetToDir", &Character::SetToDir),
    Method("UpdateDirection", Overload<float>(&Character::UpdateDirection)),
    Method("UpdateDirection", Overload<Vec3, bool>(&Character::UpdateDirection)),
    Method("UpdateDirection", Overload<const Component&, bool>(&Character::UpdateDirection)),
    Method("MoveToPoint", &Character::MoveToPointForScript),
    Method("IsInAir", &Character::IsInAir),
    Method("Distance", &Character::Distance),
    Method("GetPosition", &Character::GetPosition),

    Method("ChangeAppear", &Character::ChangeAppear),
    Method("PlayAnimation", &Character::PlayAnimation),
    Method("SetAnimationTime", &Character::SetAnimationTime),
    Method("SetAnimationSpeed", &Character::SetAnimationSpeed),
    Method("GetCurrentPlayingAnimationClip", &Character::GetCurrentPlayingAnimationClip),
    Method("GetHaveAnimation", &Character::GetHaveAnimation),
    Method("PlayDriverAnimation", &Character::PlayDriverAnimation),
    Method("GetCurrentDriverAnimation", &Character::GetCurrentDriverAnimation),
    Method("GetHitPoint", Overload<int32_t>(&Character::GetHitPoint)),
    Method("ReLive", &Character::ReLive),
    Method("SetMeshState", &Character::SetMeshState),
    Method("SetModelState", &Character::SetModelState),
    Method("HideSelf", &Character::HideSelf),
    LOOK(HideCharacter),
    LOOK(DestroyCharacter),
    LOOK(StartSetCharacterMaterial),
    LOOK(StartSetImmuneStraightMaterial),
    LOOK(StopImmuneStraightMaterialCoroutine),
    LOOK(StopRim),
    LOOK(SetMaterial),
    LOOK(SetCharacterMaterials),
    LOOK(ReSetCharacterMaterials),
    LOOK(ChangeCharacterMat),
    Method(
        "LoadCharacterMatAsset",
        +[](Character& self, std::optional<std::string> key) {
            // A script may leave the key out, while the look's method is handed a plain string.
            // value_or turns a missing key into an empty one, so an empty optional is never read.
            self.GetLook().LoadCharacterMatAsset(key.value_or(""));
        }),
    LOOK(RefreshMat),
    LOOK(GetBodyMesh),
    LOOK(InitBodyRender),
    Method("AddTriggerPassiveSkill", &Character::AddTriggerPassiveSkill),
    Method("SetLayerRecursively", &Character::SetLayerRecursively),
    Method("OnRealtimeShadow", &Character::OnRealtimeShadow),

    Method("OnSkillAniCallback", &Character::OnSkillAniCallback),
    Method("AreaDetetion", &Character::AreaDetetion),
    Method("HitBackHitFlyHitBroken", &Character::HitBackHitFlyHitBroken),
    Method("IsTargetInInvalid", &Character::IsTargetInInvalid),
    Method("GetIsNotCanBeHit", &Character::GetIsNotCanBeHit),
    Method("PauseFram", &Character::PauseFram),
    Method("ClearSkillStageInfo", &Character::ClearSkillStageInfo),
    Method("GetSpwanBulletTime", &Character::GetSpwanBulletTime),
    Method("AddHitTargetDamageCount", &Character::AddHitTargetDamageCount),
    Method("GetHitTargetDamageCount", &Character::GetHitTargetDamageCount),
    Method("AddMPHitTarget", &Character::AddMPHitTarget),
    Method("BeHitBackHitFlyHitBroken", &Character::BeHitBackHitFlyHitBroken),
    Method("SetBeHitState", &Character::SetBeHitState),
    Method("GetCurBeHitState", &Character::GetCurBeHitState),
    Method("EnterBeHitState", &Character::EnterBeHitState),
    Method("BeHitSetArmor", &Character::BeHitSetArmor),
    Method("ResetAirHitDamage", &Character::ResetAirHitDamage),
    Method("JudgeIsDie", &Character::JudgeIsDie),
    Method("RemoveWeapon", &Character::RemoveWeapon),
    Method("CanDodge", &Character::CanDodge),
    Method("Dodge", &Character::Dodge),

    Method("ChangeState", &Character::ChangeState),
    Method("ChangeStateNet", &Character::ChangeStateNet),
    Method("ChangeValueNet", &Character::ChangeValueNet),
    Method("PushSkillNet", &Character::PushSkillNet),
    Method(
        "PushDamageStateNet",
        +[](Character& self, bool isShowHUD, std::optional<BGGSFSMBaseData> damage) {
            // A call without damage data is dropped here, since reading an empty optional is
            // undefined. The four-argument version of the same name is listed separately below and
            // does its own checks.
            if (damage) self.PushDamageStateNet(isShowHUD, *damage);
        }),
    Method("PushDamageStateNet",
           Overload<int32_t, int32_t, int32_t, Ptr<Character>>(&Character::PushDamageStateNet)),
    Method("PushDamageValueNet", &Character::PushDamageValueNet),
    Method("PushDamageHUD", &Character::PushDamageHUD),
    Method("OnSkillHitCharacters", &Character::OnSkillHitCharacters),
    Method("OnSpawnBullet", &Character::OnSpawnBullet),
    Method("SyncCharacterPosInfo", Overload<MoveMode, float>(&Character::SyncCharacterPosInfo)),
    Method("SyncCharacterPosInfo", Overload<Vec3, Vec3, float, float>(&Character::SyncCharacterPosInfo)),
    Method("MoveToPos", &Character::MoveToPos),
    Method("SyncCharacterInfo", &Character::SyncCharacterInfo),
    Method("IsSummonedBind", &Character::IsSummonedBind),
    Method(
        "DelayTwinkleAndDstrory",
        +[](Character& self, float delay, bool isDestroy) {
            // One script call covers two endings: with isDestroy set the body is destroyed,
            // otherwise it is only hidden. The delay goes to either one unchanged.
            if (isDestroy) self.GetLook().DestroyCharacter(delay);
            else self.GetLook().HideCharacter(delay);
        }),
    Method(
        "ClearSyncMove", +[](Character& self) { self.m_SyncMove.clear(); }),
    Method(
        "InitData", +[](Character&) {}),  // he has been set up when he came
    Method("InitSkill", &Character::InitSkill),
    Method("GetSummonSkillPoint", &Character::GetStrikePlace),
    Method(
        "GetBuff", +[](Character&) {}),
    Property(
        "PauseFrameResetTime", +[](const Character&) { return 0.15f; }),
    Property(
        "Seeker", +[](const Character&) { return Ptr<Object>(); }),  // the world looks for all ways
    Method("DoLinerMove", &Character::DoLinerMove),

    EFFECTS(AddEffect),
    EFFECTS(AddBuffEffect),
    EFFECTS(RemoveEffect),
    EFFECTS(StopAllSkillEffect),
    EFFECTS(AddSkillWarnEffect),
    EFFECTS(RemoveSkillWarnEffect),
    EFFECTS(AddLineEffect),
    EFFECTS(HaveLineEffect),
    EFFECTS(ClearLineEffect),
    Of<&Character::GetEffects, &HangingEffects::ClearAllLineEffect>("ClearLineEffect"),
    EFFECTS(AddConnetTargetLineEffect),
    EFFECTS(HaveConnetLineEffect),
    EFFECTS(ClearConnetTargetLineEffect),
    EFFECTS(ClearAllConnetTargetLineEffect),
    Method("AddSceneUnit_Pickup", &Character::AddSceneUnit_Pickup),
    Method("RemoveSceneUnit_Pickup", &Character::RemoveSceneUnit_Pickup),
    Method("PickUp", &Character::PickUp),
    Method("AddHavePickup", &Character::AddHavePickup),
    Method("GetHavePickupCount", &Character::GetHavePickupCount),
    Method("RemoveHavePickup", &Character::RemoveHavePickup),
    Method("ResetHavePickup", &Character::ResetHavePickup),
    Method("SetPet", &Character::SetPet),
    Method("GetPet", &Character::GetPet),
    Method("GetPetData", &Character::GetPetData),
    Method("ShowOrHideWeaponPoint", &Character::ShowOrHideWeaponPoint),
    Method("SetShieldReset", &Character::SetShieldReset),
};
#undef APPEAR
#undef DAMAGE_DONE
#undef EFFECTS
#undef LOOK

}  // namespace game
