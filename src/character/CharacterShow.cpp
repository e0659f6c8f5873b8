#include "action/Appear.h"
#include "action/states/Ground.h"
#include "ai/AIFSM.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "net/sync/CharacterSyncMove.h"
#include "scene/SceneDataManager.h"

namespace game {

using Lasts = ClipAppear::Lasts;

const ClassOf<Character, Entity> Character::s_Class{
    "Character",
    Property("CharacterData", &Character::GetCharacterData),
    Property("CharacterDirection", &Character::GetCharacterDirection, &Character::SetCharacterDirection),
    Property("MyCurrentTarget", &Character::GetMyCurrentTarget, &Character::SetMyCurrentTarget),
};

Character::Character() : Character(&s_Class) {}
Character::Character(const ClassInfo* itsClass) { m_Class = itsClass; }
Character::~Character() = default;

void Character::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    m_CharacterData = userData.Find<game::CharacterData>();
    if (!m_CharacterData || !m_CharacterData->CharacterInfo)
        throw std::invalid_argument("a character is shown without its data");
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    Object& object = GetObject();
    object.SetPosition(m_CharacterData->Position);
    object.SetScale(Vec3{1, 1, 1} * row.MODEL_SCALE);
    m_CharacterModel = object.FindChild("Model");
    m_CharacterAnimation = m_CharacterModel->GetBelow<Animation>();
    m_StaticShadow = object.FindChild("ShadowPoint");
    m_CCManager = std::make_unique<CharacterControllerManager>(*this, object.Get<CharacterController>());
    UseFaceType = GameEntry::SceneData->GetCustomFaceTypeByLabel(-1);
    ForceSetToDir(GetCharacterDirection());

    std::vector<SkillData> skills;
    for (const SkillData& skill : m_CharacterData->Skills) {
        if (skill.nSkillDataType == SkillDataType::RunAttackSkill) RunAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType == SkillDataType::JumpAttackSkill) JumpAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType == SkillDataType::FalldownAttackSkill)
            FalldownAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType <= SkillDataType::PetSkill) skills.push_back(skill);
    }
    InitData();
    InitSkill(skills);
    object.SetTreeLayer(row.NoShadow == 1 ? layers::NoShadowMonster : m_CharacterData->Layer);
    ShowRealtimeShadow(row.NoShadow != 1);
    InitAIFSM();
    ModelScaleBuffVale = m_CharacterModel->GetScale();
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_SHOW_IN, m_CharacterData->CharacterID);
    BGEvent.RegistListen(EVENT_WALL_DATA_CHANGED, On(&Character::OnWallDataChange, this));
}

void Character::InitData() {
    InitCharacterHitPoint();
    m_CharacterAI = std::make_unique<CharacterAI>(*this);
    if (IsNetCharacter() || IsOwner()) m_syncMove = std::make_unique<CharacterSyncMove>(*this);

    const auto clip = [&](AppearState state, Lasts lasts) { return MakeAppear<ClipAppear>(state, lasts); };
    m_PlayAnimationAppear = clip(AppearState::Action, Lasts::ToItsEnd);
    m_StopMoveAppear = clip(AppearState::RunStop, Lasts::ToItsEnd);
    m_BornAppear = clip(AppearState::BornEnter, Lasts::ToItsEnd);
    m_DieAppear = clip(AppearState::Die, Lasts::ToItsEnd);
    m_BeHitAppear = clip(AppearState::Hit1, Lasts::ToItsEnd);
    m_JumpUpApper = clip(AppearState::JumpUp, Lasts::ToItsEnd);
    m_FallDownAppear = clip(AppearState::JumpDown, Lasts::ToItsEnd);
    m_LandAppear = clip(AppearState::JumpLand, Lasts::ToItsEnd);
    m_KnockFlyUpAppear = clip(AppearState::HitAirUp, Lasts::ToItsEnd);
    m_KnockFlyDownAppear = clip(AppearState::HitAirDown, Lasts::ToItsEnd);
    m_KnockDownEndAppear = clip(AppearState::HitAirLand, Lasts::ToItsEnd);
    m_StandUpAppear = clip(AppearState::Stand, Lasts::ToItsEnd);
    m_PickUpAppear = clip(AppearState::Pick, Lasts::ToItsEnd);
    m_InteractionAppear = clip(AppearState::Action, Lasts::ToItsEnd);
    m_WinIdleAppear = clip(AppearState::WinIdle, Lasts::UntilChanged);
    m_WinAppear = clip(AppearState::Win, Lasts::ToItsEnd);
    m_DodgeAppear = clip(AppearState::Dodge, Lasts::ToItsEnd);
    m_BeHitToWallAppear = clip(AppearState::HitAirDown2, Lasts::ToItsEnd);
    m_BeHitToWallDownAppear = clip(AppearState::HitAirLand2, Lasts::ToItsEnd);
    m_GoOutVehicleAppear = clip(AppearState::Idle, Lasts::ToItsEnd);
    m_GoIntoVehicleAppear = clip(AppearState::Idle, Lasts::ToItsEnd);
    m_StayVehicleAppear = clip(AppearState::Idle, Lasts::UntilChanged);
    m_DriveVehicleAppear = clip(AppearState::Idle, Lasts::UntilChanged);
    m_DizzyAppear = clip(AppearState::Stun, Lasts::UntilChanged);
    m_FrozenAppear = clip(AppearState::Stun, Lasts::UntilChanged);
    m_SleepAppear = clip(AppearState::Stun, Lasts::UntilChanged);
    m_CharmAppear = clip(AppearState::Stun, Lasts::UntilChanged);
    m_GraspAppear = clip(AppearState::Stun, Lasts::UntilChanged);
    m_DashAppear = clip(AppearState::Run, Lasts::ToItsEnd);
    InitBodyRender();
}

void Character::InitSkill(const std::vector<SkillData>& skills) {
    if (!skills.empty()) m_SkillController = new SkillController(*this, skills);
}

void Character::InitAIFSM() {
    if (CanInitAIFSM()) m_AIFSM = new AIFSM(*this);
}

void Character::OnAIStageChange() { m_TotalHitCount = 0; }

void Character::OnUpdate(float seconds, float unscaledSeconds) {
    Entity::OnUpdate(seconds, unscaledSeconds);
    if (!IsEnabled() || !IsVisible()) return;
    if (m_CurAppear && m_CurAppear->IsActive()) m_CurAppear->Update(seconds);
    if (!IsAvailable()) return;
    GetCCManager().Update(seconds);
    if (!m_CharacterData->StopAutoDirection) UpdateDirection(seconds);
    GetBuffs().Update(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    UpdateShadowYValue();
}

void Character::PhysicsUpdate() {
    if (m_CurAppear && m_CurAppear->IsActive()) m_CurAppear->PhysicsUpdate(GetWorld().GetClock().m_Step);
}

void Character::OnHide(bool isShutdown, const Value& userData) {
    Entity::OnHide(isShutdown, userData);
    if (!m_CharacterData) return;  // it was never whole
    BGEvent.UnRegistListen(EVENT_WALL_DATA_CHANGED, On(&Character::OnWallDataChange, this));
    if (m_AIFSM) m_AIFSM->Clear();
    m_AIFSM = nullptr;
    GetBuffs().Shutdown();
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_SHOW_OUT, m_CharacterData->CharacterID);
}

void Character::OnMeshChange() {
    Entity::OnMeshChange();
    InitCharacterHitPoint();
    m_BodyMeshRenderers.clear();
    InitBodyRender();
}

}  // namespace game
