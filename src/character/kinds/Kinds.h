#pragma once

#include "character/Character.h"
#include "character/kinds/Hands.h"
#include "hud/controls/SkillInfo.h"

namespace game {

// Heroes. The player's own one obeys his input; PlayerInput.cpp has what buttons do. Others, offline, fight
// by themselves.
class CharacterPlayer final : public Character {
public:
    static const ClassOf<CharacterPlayer, Character> s_Class;
    CharacterPlayer() : Character(&s_Class) {}

    // While he fights by himself, input takes over for a second.
    bool IsInAutoFight() { return IsCanUpdateAIFSM(); }
    void SetHandleInAutoState(bool isHandled, double realTime);
    void UpdataHandleInAutoTime() {
        if (GetWorld().GetClock().m_RealTime - m_HandleInAutoTime > 1) SetHandleInAutoState(false, 0);
    }

    // The skill that follows as soon as it can; 0: none.
    int32_t GetNextSkillId() const { return m_Wish.m_IsQueued ? m_Wish.m_Skill : 0; }
    void SetNextSkillId(int32_t skill);
    bool IsPressSkill() const;                  // the button of the last skill, or the weapon's
    bool IsPressing(const Skill& skill) const;  // the button of this one
    void SyncUseSkill();

    void InitData() override;
    bool IsCanUpdateAIFSM() override;
    void SetMyCurrentTarget(Ptr<Character> target) override;
    void OnWeaponChange(Ptr<game::Weapon> weapon) override;
    void SetShieldReset(double value) override { MendArmor(value); }
    void OnRealtimeShadow(double level) override { ShowRealtimeShadow(level > 1); }
    void AppearChanged() override;
    void AddMPHitTarget(Character& target, int32_t damage) override;
    void ChangeState(CHARACTER_STATE state, const Value& param) override;
    void OnStateEntered() override;
    void ChangeStateNet(const BGGSFSMBaseData& state) override;
    void PushDamageValueNet(bool isAttacker, Ptr<Character> attacker, const BGGSFSMBaseData& damage) override;
    void SyncCharacterInfo() override;

private:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    void HearInput();
    void AddLevelBuff();
    bool IsInputAllowed() const;
    bool CanSync() const;
    void HoldCoolDowns(float seconds);
    void UpdatePower(float seconds);
    void UpdateReports();

    void OnHandleMoveDirectionCallback(Vec2 stick);
    void OnHandleMoveEndCallback();
    void OnHandleAttackCallback(const SkillInfo& press);
    void OnHandleJumpCallback(const Value& isPress);
    void OnHandleDodgeCallback(const Value& isPress);
    void OnHandleRemoveWeaponCallback();
    void OnHandleGameStopInputCallback(bool isStopped);
    void OnHandleResetNormalSkillCallback(bool isGuided) { m_IsDoNormalSkillGuid = isGuided; }

    // A press that came too early. It counts for a moment, or as long as it is held; a queued one until its
    // skill begins, or stick, jump or roll come between.
    struct Wish {
        int32_t m_Skill = 0;  // 0: none
        bool m_IsQueued = false;
        double m_Until = 0;
    };

    double Now() const { return GetWorld().GetClock().m_GameTime; }
    void PressNormal(bool isKey);
    bool MayPickUp(bool isKey);
    bool IsInTheAir() const;
    void StrikeInTheAir(bool mayQueue);
    void PressWeapon(const SkillInfo& press);
    void PressSkill(int32_t id);
    int32_t FindButton(int32_t skill) const;
    int32_t ButtonOf(const Skill& skill) const;
    bool IsAboutToBegin(const Skill& skill) const;
    bool MayReplace(const Skill& current, const Skill& next) const;
    void HandSkill(int32_t id, bool mayQueue);
    bool InitToNewSkill(Skill& skill);
    bool IsHandBusy() const;
    void MakeRoomForTap();
    void UpdateHandleAttack();
    void SelectHeld();
    bool IsOfUsedWeapon(int32_t skill) const;
    bool MayStillCome(const Skill& skill) const;
    bool SelectWeapon();
    void ReleaseSelected();
    void ForgetChosen();
    bool MayRelease(Skill& skill);
    bool PlaceWeapons(Skill& skill);
    void Remember(int32_t skill, bool isQueued);
    void ForgetWish();
    void HandInWish();
    void HandInLate(Skill& skill);
    void StopPress();
    void JumpOrJumpAttack();
    void Roll();
    void UpdateKeys();
    void OnUseShortcutKey(Key key, size_t index);
    bool WentKeyDown(Key key) const;  // in the fight
    bool WentAttackKeyDown(Key key);

    bool m_IsDoNormalSkillGuid = false;  // a lesson: each press counts once
    bool m_HandleInAuto = false;
    double m_HandleInAutoTime = 0;  // real time of the last input
    double m_CurSyncFrequency = 0;  // real time of the last report
    int32_t m_TargetEffectID = 0;
    float m_LastPowerRecoverTime = 0, m_LastMPRecoverTime = 0;

    Hands m_Hands;
    int32_t m_FistSkill = 0;     // of what he holds, or his own
    int32_t m_ChosenSkill = 0;   // that a press has chosen last
    int32_t m_ChosenButton = 0;  // and the button that did
    Wish m_Wish;
    double m_JumpUntil = 0, m_RollUntil = 0;  // game times
    bool m_IsSteeredByKeys = false;
    bool m_IsStopped = false;  // since then no key has reached him
};

// A monster's or a remote player's weapon that fires on and on: when its shots fall.
struct WeaponLoop {
    double m_Start = 0;  // real time; 0: none runs
    std::vector<float> m_Times;
    size_t m_Index = 0;
    float GetLag(double now);  // of the next shot
};

// Another player's, led by the server.
class CharacterPlayerNet final : public Character {
public:
    static const ClassOf<CharacterPlayerNet, Character> s_Class;
    CharacterPlayerNet() : Character(&s_Class) {}

    void InitData() override;
    void InitAIFSM() override {}
    void OnRealtimeShadow(double level) override { ShowRealtimeShadow(level > 1); }
    void ChangeStateNet(const BGGSFSMBaseData& state) override;
    void PushSkillNet(const BGGSFSMBaseData& skill) override;
    float GetSpwanBulletTime() override;
    void PushDamageValueNet(bool isAttacker, Ptr<Character> attacker, const BGGSFSMBaseData& damage) override;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    WeaponLoop m_WeaponLoop;
};

// Enemies, and robots that fight like players.
class CharacterMonster : public Character {
public:
    static const ClassOf<CharacterMonster, Character> s_Class;
    CharacterMonster() : CharacterMonster(&s_Class) {}
    Ptr<CharacterMonsterData> GetMonsterData() const;

    void InitData() override;
    void InitAIFSM() override;
    bool IsCanUpdateAIFSM() override;
    void SetMyCurrentTarget(Ptr<Character> target) override;
    void BeHitBackHitFlyHitBroken(Character& attacker, const SkillStageRow& stage, CharacterHitState hitState,
                                  float buffDuration, int32_t damage) override;
    Ptr<Object> GetWeaponLight() const override { return m_WeaponLight.Get(); }
    void SetShieldReset(double value) override { MendArmor(value); }
    void OnRealtimeShadow(double level) override;
    void OnStateEntered() override;
    void ChangeStateNet(const BGGSFSMBaseData& state) override;
    void PushSkillNet(const BGGSFSMBaseData& skill) override;
    float GetSpwanBulletTime() override;
    void PushDamageValueNet(bool isAttacker, Ptr<Character> attacker, const BGGSFSMBaseData& damage) override;

protected:
    explicit CharacterMonster(const ClassInfo* itsClass) : Character(itsClass) {}
    void OnShow(const Value& userData) override;
    void InternalSetVisible(bool visible) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

private:
    void SetCharacterFirstState();
    void AddBagWeapon();
    void UpdateArmor(float seconds);
    void ShowLife();

    // Lines that show whom it is after. Scripts turn them on.
    void SetEffectLine();
    void DrawLines(Character& target);
    void ClearLines();
    void OnHandleShowEffectLine(std::string_view label);
    void OnHandleIsShowLine(bool isShow);
    void OnHandleNetConnetLineEffect(std::string_view ids);

    Ref<Object> m_WeaponLight;
    WeaponLoop m_WeaponLoop;
    bool m_ShowsLine = false;
    int32_t m_LineLabel = -1, m_TargetEffectLineID = 0, m_OwenerEffectLineID = 0;
    Ref<Character> m_LineTarget;
};

// Called by another's skill, for a while.
class CharacterSummoner final : public CharacterMonster {
public:
    static const ClassOf<CharacterSummoner, CharacterMonster> s_Class;
    CharacterSummoner() : CharacterMonster(&s_Class) {}

private:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnAttachTo(EntityLogic& parent, Object& place, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    CharacterSummonerData& GetSummonerData() const;
    void ShowBornEffect();
    void ShowBornAnimation();
    void OnPlayOver();
    void OnHandleCharacterDie(Ptr<CharacterData> data);

    float m_Duration = 0;
    bool m_IsBeingBorn = false;  // and stopped for it; scripts stop minds, too
    int32_t m_ParentEntityId = 0;
};

// Accompanies its master, and fights with him.
class CharacterPet final : public Character {
public:
    static const ClassOf<CharacterPet, Character> s_Class;
    CharacterPet() : Character(&s_Class) {}
    CharacterPetData& GetPetData() const;
    void PressManualSkill(bool isPress);  // its master's key or button

    void InitData() override;
    bool CanInitAIFSM() const override;
    bool IsCanUpdateAIFSM() override;
    void AppearChanged() override;
    void ChangeState(CHARACTER_STATE state, const Value& param) override;
    void ChangeStateNet(const BGGSFSMBaseData& state) override;
    void PushSkillNet(const BGGSFSMBaseData& skill) override;
    void SyncCharacterInfo() override;

    Ref<Character> m_Master;

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    void GetMaster();
    bool CanSync() const;
    void UpdateKeys();
    void UpdateReports();
    void HideTalentEffect();
    void OnSetPetState();
    void ShowTalentEffect(int64_t pet);
    void OnHandleAttackCallback(const SkillInfo& press);
    void OnHandleCharacterDie(Ptr<CharacterData> data);

    int32_t m_TalentEffectEntityId = 0;
    double m_LastReport = 0;  // in real time
};

// Townspeople: they go their rounds, chat, and stop when the player talks to them.
class CharacterNpc final : public Character {
public:
    static const ClassOf<CharacterNpc, Character> s_Class;
    CharacterNpc() : Character(&s_Class) {}
    CharacterNpcData& GetNpcData() const;

    void ShowNPCFunction();  // the player talks to it, if he is near enough
    bool IsReachMinDistance(const Character& character) const;

    void InitData() override;
    void InitAIFSM() override {}

private:
    void OnShow(const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    void UpdateAction(float unscaledSeconds);
    void NextAction();
    void SetActionNPCState(int32_t action);
    bool ChooseNextPoint();
    void OnWay(bool isFound, Vec3 end);
    void Chat(float unscaledSeconds);
    void SendAnimation(int32_t animation);

    size_t m_ActionIndex = 0, m_MoveIndex = 0;
    float m_IdleTime = 0, m_RandomIdleTime = 0;
    Vec3 m_EndPos;
    float m_ChatTime = 0;
    std::optional<int32_t> m_NextChat;  // seconds
    bool m_IsTalking = false;
    std::optional<Vec3> m_FaceDir;
};

class CharacterMount final : public Character {
public:
    static const ClassOf<CharacterMount, Character> s_Class;
    CharacterMount() : Character(&s_Class) {}
    void SetOwner(Ptr<Character> rider) { m_Rider = rider; }
    Ptr<Character> GetOwner() const { return m_Rider.Get(); }

private:
    Ref<Character> m_Rider;
};

}  // namespace game
