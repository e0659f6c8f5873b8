#pragma once

#include <map>
#include <memory>

#include "action/ActionState.h"
#include "action/State.h"
#include "buff/BuffManager.h"
#include "character/CharacterData.h"
#include "character/ControllerManager.h"
#include "character/Entity.h"
#include "combat/Attack.h"
#include "engine/Routine.h"
#include "engine/path/Paths.h"

namespace game {

class AIFSM;
class Animation;
class Appear;
class BodyLook;
class CharacterPet;
class CharacterSyncMove;
class HangingEffects;
class MoveAppear;
class SceneUnit_Crush;
class SceneUnit_Pickup;
class ServerWeapon;
class SkillController;
class SkillModifiers;
class TriggerTag;
class Weapon;
enum class CameraAnimationType : int32_t;
enum class PassiveSkillTriggerType : int32_t;

// The damage that somebody has done on view, by what did it.
struct DamageDone {
    void Add(Skill& skill, int32_t damage);

    int32_t m_Total = 0, m_Body = 0, m_Gun = 0, m_Item = 0;
    int32_t m_MachineGun = 0, m_Treatment = 0, m_Artillery = 0, m_Jet = 0, m_BowAndArrow = 0, m_Snipe = 0;
};

// Every fighter: the player, others' players, pets, monsters, summoned ones, persons and mounts. Each show
// makes a fresh one from its CharacterData; the kinds (kinds/) add what differs.
//     character.GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
// After every call that may hide somebody (state messages, events, strikes) ask IsAvailable().
// The sources go by theme: Show, Move, Look (clips) and Body, Strike, Hit, Net, Things. CharacterNames.cpp
// has the names for scripts, CharacterQueries.cpp and CharacterLookups.cpp belong to the manager, and what
// the server tells players, pets and monsters alike is in kinds/ServerStates.cpp.
class Character : public Entity {
public:
    static const ClassOf<Character, Entity> s_Class;
    Character();
    ~Character() override;

    // ---- who it is ----
    Ptr<game::CharacterData> GetCharacterData() const { return m_CharacterData.Get(); }
    CharacterProperty& GetProperty() const { return *m_CharacterData->m_CharacterProperty; }
    BuffManager& GetBuffs() const { return *m_CharacterData->BuffManager; }
    const ConfigModel::CharacterInfoInfo& GetRow() const { return *m_CharacterData->CharacterInfo; }
    // The local player's own fighter, or his pet; IsMainPlayer() is only the fighter.
    bool BelongsToPlayer() const { return m_CharacterData && m_CharacterData->IsOwner; }
    bool IsMainPlayer() const;
    bool IsNetCharacter() const { return m_CharacterData->IsNetCharacter; }
    CharacterAI& GetAI() const { return *Ptr(m_CharacterAI.get()); }
    bool IsInState(CHARACTER_STATE state) const { return m_CharacterAI && m_CharacterAI->IsInState(state); }
    Ptr<SkillController> GetSkills() const { return m_SkillController.Get(); }  // none without skills
    Ptr<AIFSM> GetAIFSM() const { return m_AIFSM.Get(); }
    CharacterControllerManager& GetCCManager() const { return *Ptr(m_CCManager.get()); }
    bool IsSummonedBind() const { return m_CharacterData->SummonedBind == 1; }  // it hangs on its summoner
    const SkillModifiers& GetModifiers() const;  // what passive skills change of its skills
    void TriggerPassiveSkill(PassiveSkillTriggerType trigger, Ptr<Character> target);
    Vec3 GetPosition() const { return GetObject().GetPosition(); }
    CHARACTER_STATE GetCurrentState() const { return GetAI().GetCharacterState(); }

    virtual Ptr<Character> GetMyCurrentTarget() const { return m_MyCurrentTarget.Get(); }
    virtual void SetMyCurrentTarget(Ptr<Character> target) { m_MyCurrentTarget = target; }

    bool IsInVehicle = false;
    bool IsCanCombo = true;          // a further blow may follow the present one
    bool m_IsRockerControl = false;  // the stick steers it
    Vec3 m_JoyStickDirection;
    int32_t RunAttackSkillId = 0, JumpAttackSkillId = 0, FalldownAttackSkillId = 0;

    // Notes that scripts make on it.
    bool IsDieBefore = false;
    CHARACTER_STATE m_NetState = CHARACTER_STATE::CS_Null;
    float m_CurStageDurationTime = 0;

    // ---- Move: on the ground, in the air, which way it looks ----
    void Move(Vec3 direction, float speed);  // one frame long
    bool IsReadyState() const;               // he stands or goes, and may begin something
    bool CanJump() const;
    CharacterDirection GetCharacterDirection() const { return m_CharacterData->Direction; }
    void SetCharacterDirection(CharacterDirection side);  // where it will look; turns nothing yet
    void SetFaceDir(CharacterDirection side) { ForceSetToDir(side); }
    void SetFaceDir(Vec3 direction);
    void ForceSetToDir(CharacterDirection side) { ForceSetToDir(VectorOf(side)); }
    void ForceSetToDir(Vec3 direction);
    void SetToDir(Vec3 direction);
    void UpdateDirection(float seconds);
    void UpdateDirection(Vec3 point, bool forceSetToDir);
    void UpdateDirection(const Component& entity, bool forceSetToDir) {
        UpdateDirection(entity.GetObject().GetPosition(), forceSetToDir);
    }
    // Looks for a way. The answer, in this frame or a later one: whether there is one, and where it ends.
    void MoveToPoint(Vec3 to, const Callback<bool, Vec3>& found, bool ignoreWall);
    void MoveToPointForScript(Vec3 to, const ScriptRef& found, bool ignoreWall) {
        MoveToPoint(to, On(found), ignoreWall);
    }
    std::optional<Path> GetPathForScript() const { return AStartPath; }
    bool IsLockedToSides() const { return !UseFace && UseFaceType != SceneCharacterFace::Free; }
    bool IsInAir() const;
    float Distance(const Character& target) const;  // between their edges

    // One frame of being pushed, in metres a second. At a wall a fast slide turns back, if it may.
    enum class Slide { Free, Bounced, Stopped };
    Slide SlideAlong(Vec3& direction, float& speed, float seconds, bool bounces);

    bool UseFace = false;  // it turns freely whatever the scene says
    SceneCharacterFace UseFaceType = SceneCharacterFace::LeftAndRight;
    Vec3 m_Velocity;                 // as the server is told
    std::optional<Path> AStartPath;  // the way that was found last
    bool IsInFinding = false;
    Vec3 RayHitPos;  // the ground below

    // ---- Look: what it shows, its clips and materials ----
    void ChangeAppear(Appear& next, bool cross);
    Ptr<Appear> GetCurAppear() const { return m_CurAppear.Get(); }
    bool PlayAnimation(const std::string& clip, bool crossFade, float fadeTime);
    void SetAnimationTime(const std::string& clip, float seconds);
    void SetAnimationSpeed(const std::string& clip, float speed);
    std::string GetCurrentPlayingAnimationClip() const;  // empty when none plays
    bool GetHaveAnimation(int32_t animationId) const;
    Ptr<Animation> GetAnimation() const { return m_CharacterAnimation.Get(); }
    Ptr<Object> GetModel() const { return m_CharacterModel.Get(); }
    Ptr<Object> GetHitPoint(HitPoint point) const { return GetHitPoint(static_cast<int32_t>(point)); }
    Ptr<Object> GetHitPoint(int32_t point) const;  // none when its model lacks it
    void PlayDriverAnimation(const std::string& clip);
    std::string GetCurrentDriverAnimation() const;
    void SetDriverAnim(Ptr<Animation> player);  // of what it rides; none: no more
    // A volume in which others set off its passive skills; none without an area. Places are "x|y|z".
    void AddTriggerPassiveSkill(std::string_view position, std::string_view area);
    void PlayRoundSound(int32_t sound);  // goes on until another clip begins
    int32_t GetRoundSoundSerialID() const { return m_RoundSoundSerialID; }
    void SetRoundSoundSerialID(int32_t id);  // ends the looping sound before it
    void ReLive(bool maxHP);
    void SetMeshState(bool isShow);
    void HideNewParts();  // if he is out of sight, and what he wears has come later
    void SetModelState(bool isShow);
    void HideSelf(bool isHide);
    void SetHudActive(bool isActive);  // its bar
    BodyLook& GetLook() const;
    void SetLayerRecursively(int32_t layer);
    void ShowWeaponLight();
    virtual Ptr<Object> GetWeaponLight() const;
    virtual void ShowRealtimeShadow(bool isShow);
    virtual void OnRealtimeShadow(double /*level*/) {}  // the option, from 0 to 3
    virtual void AppearChanged() {}

    // One of each kind; `m_IdleAppear`, `m_MoveAppear` and `m_IdleSpecialAppear` come from the kind.
    std::unique_ptr<MoveAppear> m_MoveAppear;
    std::unique_ptr<Appear> m_PlayAnimationAppear, m_StopMoveAppear, m_BornAppear, m_IdleAppear,
        m_BeHitAppear, m_DieAppear, m_PickUpAppear, m_InteractionAppear, m_IdleSpecialAppear, m_JumpUpAppear,
        m_FallDownAppear, m_LandAppear, m_KnockFlyUpAppear, m_KnockFlyDownAppear, m_KnockDownEndAppear,
        m_StandUpAppear, m_DizzyAppear, m_FrozenAppear, m_SleepAppear, m_CharmAppear, m_GraspAppear,
        m_WinAppear, m_WinIdleAppear, m_DodgeAppear, m_BeHitToWallAppear, m_BeHitToWallDownAppear,
        m_StayVehicleAppear, m_GoIntoVehicleAppear, m_GoOutVehicleAppear, m_DriveVehicleAppear, m_DashAppear;
    template <auto kAppear>
    Ptr<Appear> GetAppear() const {  // for scripts, which share no pointers
        return (this->*kAppear).get();
    }

    // ---- Strike: what its skill stages do to others ----
    void OnSkillAniCallback(int32_t skill, int32_t stage, const Shared<SkillDamageInfo>& cast);
    std::vector<Ref<Character>> AreaDetetion(Skill& skill, const SkillStageRow& stage,
                                             const Shared<SkillDamageInfo>& cast, Ptr<BulletBase> bullet,
                                             int32_t bulletCost);
    virtual void HitBackHitFlyHitBroken(const std::vector<Ref<Character>>& targets, Skill& skill,
                                        const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                                        float hitRadio, Ptr<BulletBase> bullet, int32_t bulletCost,
                                        int32_t bulletState, int32_t lightningIndex);
    bool IsTargetInInvalid(Ptr<Character> target, bool checkCamp, RelationType relation) const;
    bool GetIsNotCanBeHit(const SkillStageRow& stage) const;  // asked of the target
    bool GetIsNotCanBeHitInFallDown(const SkillStageRow& stage) const;
    void PauseFram(float seconds, int32_t returnFrames);  // the stop that makes a blow felt
    void EndPause();
    bool IsPauseFram() const;
    float PauseFrameAniPercent = 1;  // how fast it moves during a stop
    void PlaySkillEffect(Skill& skill, int32_t stage);
    void ShowStageEffect(const SkillStageRow& stage, const std::string& effect, float duration,
                         int32_t point);
    void ShowStageLine(const SkillStageRow& stage, Character& target);  // the beam that joins them
    void ClearSkillStageInfo() { m_LastSkillStageInfo = nullptr; }
    int32_t GetHitTargetDamageCount(int32_t entity) const;
    void AddHitTargetDamageCount(int32_t entity) { ++m_HitTargetDamageCount[entity]; }
    virtual void AddMPHitTarget(Character& /*target*/, int32_t /*damage*/) {}
    virtual float GetSpwanBulletTime() { return 0; }

    int32_t GetComboCount() const;
    void AddComboCount(int32_t hits);
    int32_t GetMaxComboCount() const { return m_MaxComboCount; }
    int32_t HitCount = 0;        // casts
    int32_t HitDamageCount = 0;  // hits that did damage
    double m_LastHitTime = 0;    // game time
    int32_t m_TotalHitCount = 0;
    DamageDone m_DamageDone;
    template <auto kCount>
    int32_t GetDamageDone() const {  // for scripts
        return m_DamageDone.*kCount;
    }
    template <auto kCount>
    void SetDamageDone(int32_t damage) {
        m_DamageDone.*kCount = damage;
    }

    // ---- Hit: what blows do to it ----
    virtual void BeHitBackHitFlyHitBroken(Character& attacker, const SkillStageRow& stage,
                                          CharacterHitState hitState, float buffDuration, int32_t damage);
    void SetBeHitState(CharacterHitState state, bool isAdd);  // control by buffs
    bool GetCurBeHitState(CharacterHitState state) const { return m_CurHitState == state; }
    bool IsHeld() const;  // by such a buff: what runs may end, and nothing new begins
    void EnterBeHitState();
    void BeHitSetArmor(float damage);
    void ResetAirHitDamage(bool isDie);
    bool JudgeIsDie();
    void TellDeath();
    void RemoveWeapon(bool beHit);
    bool CanDodge();
    void Dodge(Vec3 direction);
    bool IsFightState() const;
    void SetFightState(bool isFighting);

    int32_t BeHitCount = 0, AllBeHitCount = 0, BeAttackedBeforeHP = 0;
    double LastBeHitTime = 0;
    float m_BeHitTime = 0;     // left of a slide
    float SkillBackSpeed = 0;  // a slide that the server imposes on the player

    // ---- Net: what the server is told, and what it tells ----
    virtual void ChangeState(CHARACTER_STATE state,
                             const Value& param);  // every state says so when it enters
    virtual void OnStateEntered();                 // when that is done
    virtual void ChangeStateNet(const BGGSFSMBaseData& /*state*/) {}
    virtual void ChangeValueNet(const BGGSFSMBaseData& state, CHARACTER_STATE kind);
    virtual void PushSkillNet(const BGGSFSMBaseData& /*skill*/) {}
    virtual void PushDamageStateNet(bool isShowHUD, const BGGSFSMBaseData& damage);
    virtual void PushDamageValueNet(bool isAttacker, Ptr<Character> attacker, const BGGSFSMBaseData& damage);
    void PushDamageHUD(int32_t type, int32_t value, bool isWeapon, int32_t buff);
    void PushDamageStateNet(int32_t skill, int32_t stage, int32_t subSkill, Ptr<Character> attacker);
    virtual void OnSkillHitCharacters(const std::vector<Ref<Character>>& targets, const SkillDamageInfo& cast,
                                      Vec3 hitPos, Ptr<BulletBase> bullet, int32_t ammuCost,
                                      int32_t bulletState);
    void OnSpawnBullet(int32_t bullet, int32_t projectile, int32_t skill, int32_t stage, int32_t damageIndex,
                       Vec3 direction, Vec3 position, int32_t destroyCount, int32_t cost, float destroyTime);
    virtual void SyncCharacterInfo() {}
    void SyncCharacterPosInfo(MoveMode mode, float speed);
    void SyncCharacterPosInfo(Vec3 end, Vec3 hit, float seconds, float speed);
    virtual bool MoveToPos(float seconds);  // follows the server; whether it moved
    void DoLinerMove(Vec3 end, Vec3 hit, float seconds);
    void StopLinerMove();
    // Where the server sees it now, and which way it looks.
    void ResetToNetTransform(const BGGSFSMBaseData& state, bool resetY);
    void ResetToNetCharacterDirection(const BGGSFSMBaseData& state);
    void ResetToNetCharacterHeight(const BGGSFSMBaseData& state);
    bool m_NeedNetSync = false;
    Vec3 m_NetPos;
    std::vector<SyncMoveInfo> m_SyncMove;  // to be sent
    void FallAfterServer();                // out of a flight

    // ---- Things: effects on it, what it may pick up, its pet and weapon ----
    HangingEffects& GetEffects() const { return *m_Effects; }
    void AddSceneUnit_Pickup(SceneUnit_Pickup& unit);
    void RemoveSceneUnit_Pickup(SceneUnit_Pickup& unit);
    bool IsCanSceneUnitPickUp() const;  // something lies there that can be taken
    void PickUp();
    void AddHavePickup(int32_t id, int32_t count) { m_HavePickups[id] += count; }
    int32_t GetHavePickupCount(int32_t id) const;
    void RemoveHavePickup(int32_t id, int32_t count);
    void ResetHavePickup() { m_HavePickups.clear(); }
    Ptr<CharacterPet> GetPet() const { return m_CurrentPet.Get(); }
    void SetPet(Ptr<CharacterPet> pet);
    Ptr<game::CharacterData> GetPetData() const;
    void SetMyPetModelState(bool isShow);
    virtual void SetShieldReset(double /*value*/) {}
    void ShowOrHideWeaponPoint(bool isShow);
    Ptr<game::Weapon> GetWeapon() const { return m_Weapon.Get(); }
    void SetWeapon(Ptr<game::Weapon> weapon);
    virtual void OnWeaponChange(Ptr<game::Weapon> /*weapon*/) {}
    Ref<game::ServerWeapon> ServerWeapon;
    Vec3 ModelScaleBuffVale{1, 1, 1};  // its model's size, with what buffs make of it
    float m_OwnSize = 1;               // without them

    // ---- Show: its life from show to hide ----
    virtual void InitData();
    virtual void InitSkill(const std::vector<SkillData>& skills);
    virtual bool CanInitAIFSM() const { return !m_CharacterData->IsNetCharacter; }
    virtual void InitAIFSM();
    virtual bool IsCanUpdateAIFSM() { return false; }
    virtual void OnAIStageChange();

protected:
    explicit Character(const ClassInfo* itsClass);
    void MendArmor(double value);  // what SetShieldReset does for those that can have armour
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnMeshChange() override;
    void OnAttached(EntityLogic& child, Object& place, const Value& userData) override;
    void OnDetached(EntityLogic& child, const Value& userData) override;
    void InternalSetVisible(bool visible) override;
    void OnPhysicsStep() override { PhysicsUpdate(); }
    virtual void PhysicsUpdate();

    // The server's word is taken without asking the rules of state messages. The kinds differ in a few
    // points.
    enum class NetKind { Player, Monster, Pet };
    void ApplyNetState(const BGGSFSMBaseData& state, NetKind kind);
    bool ApplyNetSkill(const BGGSFSMBaseData& cast, struct WeaponLoop& loop, NetKind kind);

    template <class A, class... P>
    std::unique_ptr<A> MakeAppear(P&&... params) {
        auto appear = std::make_unique<A>(std::forward<P>(params)...);
        appear->SetOwner(*this);
        appear->Init();
        return appear;
    }

    Shared<game::CharacterData> m_CharacterData;
    Shared<SkillController> m_SkillController;
    Shared<AIFSM> m_AIFSM;
    std::unique_ptr<CharacterSyncMove> m_syncMove;  // of those whom the server leads, and the player's own

private:
    friend class CharacterControllerManager;

    const ConfigModel::CharacterInfoInfo* GetRowForScript() const { return m_CharacterData->CharacterInfo; }

    void OnPath(const Path& path);
    void OnWallDataChange();
    void CheckCollisionIgnore();
    void UpdateShadowYValue();
    void KeepDistance(float seconds);
    void TurnFigure(float seconds);

    void InitCharacterHitPoint();
    void InitAnimationEventCallBack();
    void ShowModelEffects();
    void LoadLook();
    void SetWarningTarget();
    Routine HideWeaponLight(Ref<Object> light);

    int32_t PayAmmunition(Skill& skill, const SkillStageRow& stage, Ptr<SkillDamageInfo> cast);
    void Shoot(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast, int32_t cost);
    void StrikeWithLines(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                         int32_t cost);
    void ChainLightning(Skill& skill, const SkillStageRow& stage, const Shared<SkillDamageInfo>& cast,
                        int32_t cost);
    struct StageArea;
    std::vector<Ref<Character>> FindTargets(const StageArea& area, const Object& from) const;
    std::vector<Ref<SceneUnit_Crush>> FindUnits(const StageArea& area, const SkillStageRow& stage) const;
    Vec3 ScatterBeforeWalls(Vec3 center, float radius) const;
    void Summon(Skill& skill, const SkillStageRow& stage);
    int32_t GetAmmuCost(int32_t cost, const SkillStageRow& stage, Ptr<SkillDamageInfo> cast);
    void AddDamageCount(const std::vector<Ref<Character>>& targets);
    Object& GetStrikePlace(const Skill& skill) const;
    Routine PauseFrames(float seconds, int32_t returnFrames);

    void ShowBlow(Character& attacker, const SkillStageRow& stage);
    void ShowHitEffect(const SkillStageRow& stage, CharacterDirection direction);
    CharacterHitState ChooseReaction(const Character& attacker, const SkillStageRow& stage, Vec3 direction,
                                     CharacterHitState otherwise);
    void EnterHorizontalMove(const SkillStageRow& stage, Vec3 direction);
    void UpdateHorizontalMove();
    void ExitHorizontalMove();
    void SetAirHitDamage(int32_t damage);
    void RecoverAirHitMass(float seconds);
    void BeHitRemoveWeapon(CharacterHitState state);

    void MoveAfterServer(const BGGSFSMBaseData& state);
    void FallLinerMove();
    void EndLinerMove();
    Routine EndSkillBack(float seconds);

    std::unique_ptr<CharacterAI> m_CharacterAI;
    std::unique_ptr<CharacterControllerManager> m_CCManager;
    Ref<Character> m_MyCurrentTarget;

    Callback<bool, Vec3> m_PathFound;
    Vec3 m_PathGoal;
    std::vector<Ref<TriggerTag>> m_AllWallTags;
    bool m_HasWallTags = false;  // they are read when first needed
    Ref<Object> m_StaticShadow;  // the blot below who casts no real one
    bool m_HasRealtimeShadow = true;
    Ref<Object> m_FigureTurn;  // half faces the viewer
    float m_FigureYaw = 0, m_FlipTime = 0;
    bool m_LooksLeft = false;

    Ref<Appear> m_CurAppear;
    Ref<Object> m_CharacterModel;
    Ref<Animation> m_CharacterAnimation, m_DriverAnim;
    std::map<int32_t, Ref<Object>> m_HitPoints;
    Ref<BodyLook> m_Look;
    int32_t m_RoundSoundID = 0, m_RoundSoundSerialID = 0;
    std::string m_RoundSoundClip;
    std::vector<int32_t> m_ModelEffects;
    RoutineRef m_Light, m_Pause;

    bool m_IsPauseFram = false;
    std::string m_PausedClip;
    float m_PausedSpeed = 1;
    const SkillStageRow* m_LastSkillStageInfo = nullptr;  // whose hits are counted:
    std::map<int64_t, int32_t> m_AttackDamageCount;       // by character
    std::map<int32_t, int32_t> m_HitTargetDamageCount;    // by entity, over its whole life
    int32_t m_ComboCount = 0, m_MaxComboCount = 0;

    std::vector<CharacterHitState> m_HitStates;
    CharacterHitState m_CurHitState = CharacterHitState::None;
    float m_HorizontalSpeed = 0, m_HorizontalDecelerationSpeed = 0;
    Vec3 m_HorizontalDir;
    int32_t m_AirBeHitCount = 0, m_AirBeHitDamage = 0;
    bool m_CanRecoverAirMass = false;
    float m_RecoverAirMassTime = 0, m_RecoverAirMass = 0;
    bool m_IsFightState = false, m_IsDeathTold = false;
    double m_FightStateMarkTime = 0;  // real time

    double m_BeHitSoundTime = 0;
    RoutineRef m_SkillBack;
    Vec3 m_LinerEnd;  // of a straight move in two legs
    float m_LinerFall = 0;

    std::unique_ptr<HangingEffects> m_Effects;
    std::vector<Ref<SceneUnit_Pickup>> m_Pickups;  // within reach, the oldest first
    std::map<int32_t, int32_t> m_HavePickups;
    Ref<CharacterPet> m_CurrentPet;
    Ref<game::Weapon> m_Weapon;
};

}  // namespace game
