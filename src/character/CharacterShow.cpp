/*
 * Takes a fighter from the moment he is shown, through his frames, to the moment he is hidden.
 * OnShow binds him to his data, finds or makes the parts of his model, and then builds actions,
 * skills and AI in a fixed order, since later steps read what earlier ones left. OnUpdate and
 * PhysicsUpdate drive the current action first and the rest after it. OnHide takes things down
 * again and cuts the link from the data back to him. Much of this reads m_CharacterData, which
 * OnShow sets.
 */
#include "action/AnimationEventCallBack.h"
#include "action/appears/Move.h"
#include "action/states/Acts.h"
#include "action/states/Air.h"
#include "action/states/Control.h"
#include "action/states/Hits.h"
#include "action/states/Vehicles.h"
#include "ai/AIFSM.h"
#include "ai/Camps.h"
#include "base/Log.h"
#include "base/Random.h"
#include "buff/BuffManager.h"
#include "buff/PassiveSkillManager.h"
#include "buff/TriggerPassiveSkill.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "character/look/BodyLook.h"
#include "character/look/HangingEffects.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "combat/bullets/BulletBase.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "effect/EffectManager.h"
#include "engine/motion/Animation.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "framework/SettingModule.h"
#include "net/sync/CharacterSyncMove.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

// This fighter's life on view, from show to hide.

namespace game {

Character::Character() : Character(&s_Class) {}
Character::Character(const ClassInfo* itsClass) : m_Effects(new HangingEffects) { m_Class = itsClass; }
Character::~Character() = default;

// Reads m_CharacterData without a test, so it may be asked only once OnShow has set it.
bool Character::IsMainPlayer() const {
    return m_CharacterData->CharacterID == GameEntry::Character->GetCharacetMainPlayerId();
}

// Callers get a reference in either case: the static empty set stands in for one who has no skill
// controller or no passive manager, so they need no null test.
const SkillModifiers& Character::GetModifiers() const {
    static const SkillModifiers kNone;
    const Ptr<PassiveSkillManager> passive =
        m_SkillController ? m_SkillController->GetPassiveSkillManager() : nullptr;
    return passive ? passive->m_Modifiers : kNone;
}

// Does nothing without a skill controller, as with one whose skill list was empty in InitSkill.
void Character::TriggerPassiveSkill(PassiveSkillTriggerType trigger, Ptr<Character> target) {
    if (const Ptr<PassiveSkillManager> passive =
            m_SkillController ? m_SkillController->GetPassiveSkillManager() : nullptr)
        passive->TriggerPassiveSkill(trigger, nullptr, target);
}

void Character::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    m_CharacterData = userData.Find<game::CharacterData>();
    // Both are read throughout the setup, so a fighter who lacks either stops here, before
    // anything is built.
    if (!m_CharacterData || !m_CharacterData->CharacterInfo)
        throw std::invalid_argument("a character is shown without its data");
    // From here on the data points back to the fighter; OnHide sets this to null again.
    m_CharacterData->m_Character = this;
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    Object& object = GetObject();
    object.SetPosition(m_CharacterData->Position);
    object.SetScale(Vec3{1, 1, 1} * row.MODEL_SCALE);
    // Without these he still comes, walks and falls, or his level would wait for him.
    const auto tell = [&](const char* part, const char* result) {
        LogErrorOnce(object.GetName() + " has no " + part + ": character " +
                     std::to_string(row.CHARACTER_ID) + " " + result);
    };
    m_CharacterModel = object.FindChild("Model");
    // A bare child takes the place of a missing model, because the lines below and OnMeshChange
    // use m_CharacterModel without a test.
    if (!m_CharacterModel) {
        tell("child \"Model\"", "is stiff, or not seen at all");
        m_CharacterModel = &object.AddChild("Model");
        m_CharacterModel->Add<Animation>();
    }
    m_CharacterAnimation = m_CharacterModel->GetBelow<Animation>();
    if (!m_CharacterAnimation) {
        tell("clips", "is stiff");
        m_CharacterAnimation = &m_CharacterModel->Add<Animation>();
    }
    m_Look = &object.Add<BodyLook>();
    m_StaticShadow = object.FindChild("ShadowPoint");
    m_FigureTurn = m_CharacterModel->FindChild("Turn");
    // The yaw at rest is read before ForceSetToDir below gives him a direction.
    if (m_FigureTurn) m_FigureYaw = m_FigureTurn->GetLocalEuler().y;
    const Ptr<CharacterController> body = object.Get<CharacterController>();
    if (!body) tell("CharacterController", "cannot move");
    // The manager is made even when body is null, so OnUpdate can call it for a fighter who cannot
    // move.
    m_CCManager = std::make_unique<CharacterControllerManager>(*this, body);
    UseFaceType = GameEntry::SceneData->GetCustomFaceTypeByLabel(-1);
    ForceSetToDir(GetCharacterDirection());
    // A negative x scale mirrors the model, and that is what counts as looking left.
    m_LooksLeft = m_CharacterModel->GetScale().x < 0;

    std::vector<SkillData> skills;
    // The ids of the run, jump and falldown attacks are noted whether or not the skill goes on the
    // list. Only types numbered up to PetSkill reach the controller, so the order of that enum
    // matters here.
    for (const SkillData& skill : m_CharacterData->Skills) {
        if (skill.nSkillDataType == SkillDataType::RunAttackSkill) RunAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType == SkillDataType::JumpAttackSkill) JumpAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType == SkillDataType::FalldownAttackSkill)
            FalldownAttackSkillId = skill.nSkillID;
        if (skill.nSkillDataType <= SkillDataType::PetSkill) skills.push_back(skill);
    }
    // Has to come before ShowModelEffects, which looks up the hit points that are filled in here.
    InitData();
    InitSkill(skills);
    object.SetTreeLayer(row.NoShadow == 1 ? layers::NoShadowMonster : m_CharacterData->Layer);
    // InitData has already passed the stored shadow setting on, so switching the shadow off must
    // come after it. Such a fighter does not listen for later changes of the setting either.
    if (row.NoShadow == 1) ShowRealtimeShadow(false);
    else Hear(EVENT_SYS_REALTIMESHADOW_TRIGGER, &Character::OnRealtimeShadow);
    AddTriggerPassiveSkill(GetRow().Collider_Position, GetRow().Collider_Area);
    InitAIFSM();
    ShowModelEffects();
    SetWarningTarget();
    LoadLook();
    if (dynamic_cast<CharacterPlayerData*>(m_CharacterData.Get()) && GameEntry::SceneData->IsMainCity())
        object.SetEuler({0, static_cast<float>(GameRandom.Int(0, 360)), 0});  // heroes stand about in town
    // Read near the end of the setup, so these hold the scale that all the steps before have left.
    ModelScaleBuffVale = m_CharacterModel->GetScale();
    m_OwnSize = ModelScaleBuffVale.y;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_SHOW_IN, m_CharacterData->CharacterID);
    Hear(BGEvent, EVENT_WALL_DATA_CHANGED, &Character::OnWallDataChange, EventManager::Stage::Listen);
}

// ---- setting up ----

void Character::InitData() {
    const ConfigModel::CharacterInfoInfo& row = GetRow();
    InitCharacterHitPoint();
    m_CharacterAI = std::make_unique<CharacterAI>(*this);
    // For anyone else m_syncMove stays null, and PhysicsUpdate tests for that.
    if (IsNetCharacter() || BelongsToPlayer()) m_syncMove = std::make_unique<CharacterSyncMove>(*this);

    using Lasts = ClipAppear::Lasts;
    // Makes an action that plays the clip of one state. Lasts says whether it is over with its
    // clip or waits for another action, and followsServer is off unless the call asks for it.
    const auto clip = [&](AppearState state, Lasts lasts, bool followsServer = false) {
        return MakeAppear<ClipAppear>(state, lasts, followsServer);
    };
    m_PlayAnimationAppear = MakeAppear<PlayAnimationAppear>();
    m_StopMoveAppear = MakeAppear<StopMoveAppear>();
    m_BornAppear = MakeAppear<BornAppear>();
    m_DieAppear = MakeAppear<DieAppear>();
    m_BeHitAppear = clip(AppearState::Hit1, Lasts::UntilChanged, true);
    m_JumpUpAppear = clip(AppearState::JumpUp, Lasts::UntilChanged, true);
    m_FallDownAppear = clip(AppearState::JumpDown, Lasts::ToItsEnd, true);
    m_LandAppear = clip(AppearState::JumpLand, Lasts::ToItsEnd, true);
    m_KnockFlyUpAppear = MakeAppear<KnockFlyUpAppear>();
    m_KnockFlyDownAppear = MakeAppear<KnockFlyDownAppear>();
    m_KnockDownEndAppear = clip(AppearState::HitAirLand, Lasts::ToItsEnd, true);
    m_StandUpAppear = clip(AppearState::Stand, Lasts::ToItsEnd, true);
    m_PickUpAppear = MakeAppear<PickUpAppear>();
    m_InteractionAppear = clip(AppearState::Action, Lasts::UntilChanged);
    m_WinIdleAppear = clip(AppearState::WinIdle, Lasts::UntilChanged);
    m_WinAppear = clip(AppearState::Win, Lasts::ToItsEnd);
    m_DodgeAppear = MakeAppear<DodgeAppear>();
    m_BeHitToWallAppear = MakeAppear<BeHitToWallAppear>();
    m_BeHitToWallDownAppear = clip(AppearState::HitAirLand2, Lasts::ToItsEnd);
    m_GoOutVehicleAppear = clip(AppearState::Idle, Lasts::ToItsEnd);
    m_GoIntoVehicleAppear = clip(AppearState::Idle, Lasts::ToItsEnd);
    m_StayVehicleAppear = clip(AppearState::Idle, Lasts::UntilChanged);
    m_DriveVehicleAppear = MakeAppear<DriveVehicleAppear>();
    // One class serves stun, sleep and grasp: sleep borrows the idle state, and grasp names no
    // state here.
    m_DizzyAppear = MakeAppear<ControlAppear>(static_cast<int32_t>(AppearState::Stun));
    m_FrozenAppear = MakeAppear<FrozenAppear>();
    m_SleepAppear = MakeAppear<ControlAppear>(static_cast<int32_t>(AppearState::Idle));
    m_CharmAppear = MakeAppear<CharmAppear>();
    m_GraspAppear = MakeAppear<ControlAppear>();
    m_DashAppear = MakeAppear<DashAppear>(row.DASH_ANIMATION, row.SPEED_DASH, row.SPEED_DASH_ADDITION);

    GetLook().InitBodyRender();
    OnRealtimeShadow(GameEntry::Setting->GetInt(Constant::Setting::Shadow));
}

// The first one of each name counts, depth first: what he holds has points of the same names, so those of the
// whole figure come before its bones.
void Character::InitCharacterHitPoint() {
    // OnMeshChange runs this again, so the points of the former mesh have to go first.
    m_HitPoints.clear();
    // The names in the HitPoint enum are also the names of the objects looked for, so renaming one
    // side alone loses the point. A point that is not found stays out of the map.
    for (const EnumName& point : NamesOf(HitPoint()))
        if (const Ptr<Object> place = GetObject().Find(point.m_Name))
            m_HitPoints[static_cast<int32_t>(point.m_Value)] = place;
}

// Null for a point that the figure does not have; callers have to reckon with it.
Ptr<Object> Character::GetHitPoint(int32_t point) const {
    const auto found = m_HitPoints.find(point);
    return found == m_HitPoints.end() ? nullptr : found->second.Get();
}

void Character::InitSkill(const std::vector<SkillData>& skills) {
    // An empty list changes nothing: a controller from before stays, and without one the fighter
    // has none.
    if (skills.empty()) return;
    // The old passive skills are cleared through the old controller, while it can still be
    // reached.
    if (m_SkillController) m_SkillController->GetPassiveSkillManager()->InitPassiveSkill({});
    m_SkillController = new SkillController(*this, skills);
    m_SkillController->InitPassiveSkills();
}

void Character::InitAIFSM() {
    if (!CanInitAIFSM()) return;
    // The machine from before is cleared first, so that two never drive the same fighter.
    if (m_AIFSM) m_AIFSM->Clear();
    m_AIFSM = new AIFSM(*this);
    m_AIFSM->StartGroup();
}

void Character::ShowModelEffects() {
    // The member is emptied before the old effects are hidden, so a second call does not hide the
    // same ids again.
    for (const int32_t effect : std::exchange(m_ModelEffects, {})) GameEntry::Effect->HideEffect(effect);
    const std::vector<std::string> effects = OtherTool::SplitToStringList(GetRow().MODEL_EFFECT);
    const std::vector<int32_t> points = OtherTool::SplitToInt(GetRow().MODEL_EFFECT_POINT, "|");
    // Effects and points are matched by their place in the lists. Three effects with two points
    // therefore show nothing, and the old ones are hidden by then.
    if (effects.size() != points.size()) return;
    for (size_t i = 0; i < effects.size(); ++i)
        m_ModelEffects.push_back(
            GameEntry::Effect->ShowCommonFollowEffect(AssetUtility::Effect::GetEffectPrefabPath(effects[i]),
                                                      *this, -1, GetHitPoint(points[i]), 0, true));
}

// What it touches can set off a passive skill.
void Character::AddTriggerPassiveSkill(std::string_view position, std::string_view area) {
    if (area.empty()) return;
    Object& trigger = GetObject().AddChild("TriggerPassiveSkill");
    trigger.SetLayer(layers::Trigger);
    trigger.SetLocalPosition(OtherTool::SplitToVector3(position, "|"));
    trigger.Add<game::TriggerPassiveSkill>().Init(*this, area);
}

// Its skin, and what its clips make happen.
void Character::LoadLook() {
    InitAnimationEventCallBack();
    if (!m_CharacterData->Skin.empty())
        GameEntry::Character->ChangeSkin(m_CharacterData->Skin, {GetId()}, BelongsToPlayer());
}

void Character::InitAnimationEventCallBack() {
    // LoadLook and OnMeshChange both lead here; GetOrAdd finds the callback of the first run
    // instead of adding a second.
    if (m_CharacterAnimation)
        m_CharacterAnimation->GetObject().GetOrAdd<AnimationEventCallBack>().SetOwner(*this);
}

void Character::OnMeshChange() {
    Entity::OnMeshChange();
    // A new mesh can bring new objects, so whatever was found by name in the old one is looked up
    // again before the materials are refreshed.
    m_FigureTurn = m_CharacterModel->FindChild("Turn");
    InitCharacterHitPoint();
    InitAnimationEventCallBack();
    GetLook().RefreshMat();
}

// ---- each frame ----

void Character::OnUpdate(float seconds, float unscaledSeconds) {
    Entity::OnUpdate(seconds, unscaledSeconds);
    if (!IsEnabled() || !IsVisible()) return;
    // The action, a buff or a passive skill may end him in the middle of the frame. That is why
    // IsAvailable is asked again after each of them, before more of him is touched.
    if (m_CurAppear && m_CurAppear->IsActive()) m_CurAppear->Update(seconds);
    if (!IsAvailable()) return;
    KeepDistance(seconds);
    GetCCManager().Update(seconds);
    if (!m_CharacterData->StopAutoDirection) UpdateDirection(seconds);
    TurnFigure(seconds);
    GetBuffs().Update(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    UpdateShadowYValue();
    SetWarningTarget();
    TriggerPassiveSkill(PassiveSkillTriggerType::PassiveSkillTriggerType_Time, nullptr);
    if (!IsAvailable()) return;
    RecoverAirHitMass(seconds);
    CheckCollisionIgnore();
    UpdateHorizontalMove();
}

// Once it has seen a foe, so have its friends near by.
void Character::SetWarningTarget() {
    // A reference, because the distance is used up below. With 8 he alerts friends within 8 once;
    // it is then 0, and later frames return early.
    float& distance = GetProperty().WarningDis;
    const Ptr<Character> target = GetMyCurrentTarget();
    if (distance == 0 || !target ||
        !AIUtility::CheckCamp(*m_CharacterData, *target->m_CharacterData, RelationType::Hostile))
        return;
    CharacterManager::Area near;
    near.m_Relation = RelationType::Friendly;
    // Friends who already have a target keep it. One who gets his target here runs the same method
    // in his own update, so the alarm can pass on from friend to friend.
    for (const Ref<Character>& friendly : GameEntry::Character->GetCharacterInCircleArea(
             near, *this, GetPosition(), std::exchange(distance, 0)))
        if (friendly && !friendly->GetMyCurrentTarget()) friendly->SetMyCurrentTarget(target);
}

void Character::OnAIStageChange() {
    // A skill begun in the former stage must not run on into the next one.
    if (const Ptr<Skill> skill = m_SkillController ? m_SkillController->GetCurrentSkill() : nullptr)
        skill->StopSkill();
    m_TotalHitCount = 0;
}

void Character::PhysicsUpdate() {
    // The action makes its physics step first, so the sync that follows finds what this step has
    // led to.
    if (m_CurAppear && m_CurAppear->IsActive()) m_CurAppear->PhysicsUpdate(GetWorld().GetClock().m_Step);
    if (IsAvailable() && m_syncMove) m_syncMove->OnFixedUpdate();
}

void Character::OnHide(bool isShutdown, const Value& userData) {
    // Done before Entity::OnHide, while the fighter is still whole; at shutdown it is left out.
    if (const auto stage = GetCurAppear().As<SkillAppear>(); stage && m_CharacterData && !isShutdown)
        stage->DeActive();  // with its marks on the ground
    Entity::OnHide(isShutdown, userData);
    if (!m_CharacterData) return;  // it was never whole
    if (m_AIFSM) m_AIFSM->Clear();
    m_AIFSM = nullptr;
    GameEntry::SceneData->ClearCharacterLock(*this);
    GetBuffs().Shutdown();
    if (m_SkillController) m_SkillController->GetPassiveSkillManager()->InitPassiveSkill({});
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_SHOW_OUT, m_CharacterData->CharacterID);
    // Cut after the last steps that need him, so that the data no longer leads to a hidden
    // fighter.
    m_CharacterData->m_Character = nullptr;
    if (!isShutdown)  // a script may have destroyed him, or what he hung on
        GameEntry::Character->HideCharacter(m_CharacterData->CharacterID);
}

}  // namespace game
