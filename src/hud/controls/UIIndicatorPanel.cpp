#include "hud/controls/UIIndicatorPanel.h"

#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/GlobalCacheValueManager.h"
#include "effect/EffectManager.h"
#include "engine/Input.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "hud/controls/FightKeys.h"
#include "ui/Texture2DComponent.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<UIIndicatorPanel, Component> UIIndicatorPanel::s_Class{"UIIndicatorPanel"};

static constexpr float kRadius = 80;  // of the aiming widget

void UIIndicatorPanel::OnStart() {
    const Object& object = GetObject();
    m_CancelBtn = PartOf<Object>(object, "CancelBtn");
    m_CancelBtnBg = PartOf<TextureView>(object, "CancelBtn");
    m_FingerMoveSpr = PartOf<Object>(object, "FingerMoveSpr");
    m_IndicatorPanel = PartOf<Object>(object, "IndicatorPanel");
    m_MoveSprite = PartOf<Object>(object, "IndicatorPanel/MoveIcon");
    SetText(PartOf<Label>(object, "CancelBtn/Label"), "");
    for (const Ref<Object>& part : {m_CancelBtn, m_FingerMoveSpr, m_IndicatorPanel}) SetShown(part, false);
    if (m_CancelBtn) Button::Of(*m_CancelBtn).m_Click.Set(On(&UIIndicatorPanel::OnClickCancelBtn, this));

    EventManager& gestures = GetWorld().Get<Screen>().m_Gestures;
    gestures.RegistEvent(DRAG_MOVE, On(&UIIndicatorPanel::OnFingerDragMove, this));
    gestures.RegistEvent(DRAG_END, On(&UIIndicatorPanel::OnFingerDragEnd, this));
    BGEvent.RegistEvent(EVENT_FIGHT_SHOW_SKILLCANCELBTN, On(&UIIndicatorPanel::OnClickShowCancelBtn, this));
    BGEvent.RegistEvent(EVENT_FIGHT_SKILL_INDICATOR_SHOW, On(&UIIndicatorPanel::OnHandleShowIndicator, this));
    BGEvent.RegistEvent(EVENT_FIGHT_SKILL_INDICATOR_HIDE, On(&UIIndicatorPanel::OnHandleHideIndicator, this));
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_DIE, On(&UIIndicatorPanel::OnHandleDie, this));
    BGEvent.RegistEvent(EVENT_FIGHT_ENTERVEHICLE, On(&UIIndicatorPanel::OnHandleEnterVehicle, this));
}

void UIIndicatorPanel::SetCancel(bool isCancel) {
    m_IsCancel = isCancel;
    SceneObjectUtil::SetTexture(
        m_CancelBtnBg.Get(), AssetUtility::UI::GetLanguageIcon(isCancel ? "chn_zd_qxsf02" : "chn_zd_qxsf01"),
        false);
}

// A blow that ends while he aims does not take it from his thumb.
void UIIndicatorPanel::OnClickShowCancelBtn(const Value& isShown) {
    if (!IsBool(isShown)) return;
    m_CanBreakOff = isShown.ToBool();
    SetShown(m_CancelBtn, m_CanBreakOff || m_IndicatorPanel->IsActive());
}

void UIIndicatorPanel::OnClickCancelBtn() {
    m_CanBreakOff = false;
    DropAim();
    if (const Ptr<Character> player = FindPlayer()) player->GetSkills()->ForceToStopSkill();
}

// ---- an aim from press to release ----

// Says whether the skill is aimed at all; nothing without a player or skill. Who aims the next one casts the
// one before.
Value UIIndicatorPanel::OnHandleShowIndicator(const SkillInfo& info) {
    if (m_IndicatorPanel->IsActive()) OnHandleHideIndicator();
    if (m_IsCancel) SetCancel(false);  // a finger that rests there belongs to the aim before
    m_InputInfo = info;
    const Ptr<Character> player = FindPlayer();
    const Ptr<Skill> skill = FindSkill();
    if (!skill) return {};
    const int32_t type = skill->m_SkillConfigInfo->INDICATE_TYPE;
    if (type == 0) return false;

    if (info.ClickSkillBtn) m_IndicatorPanel->SetPosition(info.ClickSkillBtn->GetPosition());
    m_MoveSprite->SetLocalPosition({});
    m_IndicatorPanel->SetActive(true);
    m_CancelBtn->SetActive(true);

    Aim(*player, *skill);  // first: the mark begins there
    HideEffect();
    if (type >= 1 && type <= 3)
        m_IndicatorEffectID = GameEntry::Effect->ShowIndicatorEffect(
            AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Skill_Indicate_Finger0" +
                                                      std::to_string(type)),
            *player, type, skill);
    return true;
}

Ptr<Skill> UIIndicatorPanel::FindSkill() const {
    const Ptr<Character> player = FindPlayer();
    return player ? player->GetSkills()->GetSkill(m_InputInfo.skillId) : nullptr;
}

void UIIndicatorPanel::Aim(Character& player, Skill& skill) {
    const Ptr<Entity> target = dynamic_cast<Entity*>(
        static_cast<EntityLogic*>(GameEntry::Character->GetAutoTurnEntity(player, skill)));
    skill.SetSkillTarget(target);
    Vec3 at = player.GetPosition(), way = player.GetObject().GetForward();
    LookAhead(player);
    m_HasWay = skill.m_SkillConfigInfo->INDICATE_POSITION == 1 && target;
    if (m_HasWay) {
        way = Normalized(target->GetObject().GetPosition() - at);
        at = target->GetObject().GetPosition();
        m_IndicatorInfo.Direction.x = way.x < 0 ? -1 : 1;
    }
    // Without anybody to go to, a tap goes straight ahead; the thumb sets a mark of its own.
    skill.RefreshCastInfo(static_cast<bool>(target), {way.x, way.z, 0},
                          std::get<Vec3>(OtherTool::GetPointOnGround(at.x, at.z)));
}

void UIIndicatorPanel::OnUpdate() {
    World& world = GetWorld();
    const bool isAiming = m_IndicatorPanel->IsActive();
    if ((m_CancelBtn->IsActive() || isAiming) && world.GetInput().WentDown(Key::X) &&
        FightKeys::Reaches(world, Key::X))
        return OnClickCancelBtn();
    if (!isAiming) return;
    const Ptr<CharacterPlayer> player = FindPlayer().As<CharacterPlayer>();
    if (!player) return void(EndAim());
    player->SetHandleInAutoState(true, world.GetClock().m_RealTime);  // who aims fights himself
    if (!m_HasWay) LookAhead(*player);
}

// Who turns round while he aims does not turn back to cast.
void UIIndicatorPanel::LookAhead(const Character& player) {
    m_IndicatorInfo.Direction = {player.GetCharacterDirection() == CharacterDirection::Left ? -1.0f : 1.0f,
                                 0};
}

void UIIndicatorPanel::HideEffect() {
    if (const int32_t effect = std::exchange(m_IndicatorEffectID, 0)) GameEntry::Effect->HideEffect(effect);
}

bool UIIndicatorPanel::EndAim() {
    SetShown(m_CancelBtn, m_CanBreakOff);
    SetShown(m_IndicatorPanel, false);
    HideEffect();
    if (!std::exchange(m_InputInfo.IsIndicator, false)) return false;
    SetShown(m_FingerMoveSpr, false);
    return true;
}

// Whoever casts the skill next, such as a level, does not go where it pointed.
void UIIndicatorPanel::BreakOffAim() {
    if (!EndAim()) return;
    if (const Ptr<Skill> skill = FindSkill()) {
        skill->m_IsIndicator = false;
        skill->SetSkillTarget(nullptr);
    }
}

void UIIndicatorPanel::DropAim() {
    BreakOffAim();
    SetCancel(false);
}

void UIIndicatorPanel::OnHandleDie(Ptr<CharacterData> character) {
    if (character && character == FindPlayerData()) DropAim();
}

// Comes with each release of a button; only the first one after an aim casts, and only by the player's will:
// pauses and the like take the buttons from under his thumb.
void UIIndicatorPanel::OnHandleHideIndicator() {
    const bool isCast = !m_IsCancel && GetObject().IsActive() && !GetWorld().Get<Screen>().IsCalledOff();
    if (!isCast) return void(BreakOffAim());
    if (!EndAim()) return;
    if (const Ptr<Character> player = FindPlayer()) {
        const bool isRight = m_IndicatorInfo.Direction.x > 0;
        player->SetCharacterDirection(isRight ? CharacterDirection::Right : CharacterDirection::Left);
        player->ForceSetToDir(player->GetCharacterDirection());
    }
    SkillInfo cast = m_InputInfo;
    cast.IsIndicator = true;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, cast);
    cast.isPress = false;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_ATTACK_NORMAL, cast);
}

// ---- the thumb ----

// The one that holds the skill's button. A key has none: then others may.
bool UIIndicatorPanel::IsAimedBy(const FingerInfo& finger) const {
    if (finger.m_Finger == GlobalCacheValueManager::JoysticFingerIndex) return false;
    Object* button = m_InputInfo.IsIndicator ? m_InputInfo.ClickSkillBtn.Get() : nullptr;
    return !button || finger.m_Pressed.Is(button) || !GetWorld().Get<Screen>().IsPressed(*button);
}

void UIIndicatorPanel::OnFingerDragMove(const FingerInfo& finger) {
    if (!IsAimedBy(finger)) return;
    if (m_CancelBtn->IsActive()) OnMoveToCancelBtn(finger.m_At);
    if (m_IndicatorPanel->IsActive()) OnIndicatorMove(finger.m_At);
}

Vec3 UIIndicatorPanel::ToUI(Vec2 at) const {
    const Vec2 local = GetWorld().Get<Screen>().PlaceOf(GetObject()).Inverse() * at;
    return GetObject().ToWorld({local.x, local.y, 0});
}

void UIIndicatorPanel::OnMoveToCancelBtn(Vec2 at) {
    constexpr float kNear = 0.1f;  // 36 pixels of the design
    SetShown(m_FingerMoveSpr, true);
    m_FingerMoveSpr->SetPosition(ToUI(at));
    const bool isCancel = Distance(m_CancelBtn->GetPosition(), ToUI(at)) <= kNear;
    if (isCancel == m_IsCancel) return;
    SetCancel(isCancel);
    BGEvent.SendEvent(EVENT_FIGHT_SKILL_INDICATOR_CHANGECOLOR, isCancel);
}

void UIIndicatorPanel::OnIndicatorMove(Vec2 at) {
    if (at == Vec2{}) {
        BGEvent.SendValue(EVENT_FIGHT_SKILL_INDICATOR_STAY.m_Id, m_Aim);
        return;
    }
    SetKnob(GetWay(at));
}

// Towards an edge of the glass that is too near for the whole way, each step counts for more.
Vec2 UIIndicatorPanel::GetWay(Vec2 at) const {
    constexpr float kThumb = 26;  // nearer to the edge it does not get
    const Screen& screen = GetWorld().Get<Screen>();
    const Place toKnob = screen.PlaceOf(*m_IndicatorPanel).Inverse();
    const Vec2 low = toKnob * Vec2{}, high = toKnob * screen.GetSize();
    const auto stretch = [](float way, float toLow, float toHigh) {
        const float room = (way < 0 ? -toLow : toHigh) - kThumb;
        return way * kRadius / Clamp(room, 1, kRadius);
    };
    const Vec2 way = toKnob * at;
    return {stretch(way.x, low.x, high.x), stretch(way.y, low.y, high.y)};
}

void UIIndicatorPanel::SetKnob(Vec2 way) {
    const float distance = std::hypot(way.x, way.y);
    if (distance > kRadius) way = way * (kRadius / distance);
    m_MoveSprite->SetLocalPosition({way.x, way.y, 0});
    if (distance == 0) return;
    m_HasWay = true;
    if (const Ptr<Skill> skill = FindSkill()) skill->SetSkillTarget(nullptr);  // to whom he would turn
    m_IndicatorInfo = {way * (1 / kRadius), std::min(distance / kRadius, 1.0f)};
    BGEvent.SendValue(EVENT_FIGHT_SKILL_INDICATOR_MOVE.m_Id, m_Aim);
}

void UIIndicatorPanel::OnFingerDragEnd(const FingerInfo& finger) {
    if (!IsAimedBy(finger)) return;
    SetShown(m_FingerMoveSpr, false);
    if (m_IsCancel) OnClickCancelBtn();
}

}  // namespace game
