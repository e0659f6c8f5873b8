#include "hud/CharacterHud.h"

#include "buff/BuffManager.h"
#include "character/Character.h"
#include "common/GameEvent.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "hud/UIHUDManager.h"
#include "widget/Arrange.h"
#include "widget/Controls.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<CharacterHud, Component> CharacterHud::s_Class{
    "CharacterHud",
    Field("BuffItem", &CharacterHud::m_BuffItem),
    Property("Owner", &CharacterHud::GetOwner),
    Property("HUDInfo", &CharacterHud::GetHUDInfo),
    Property("HeadPoint", &CharacterHud::GetHeadPoint),
    Method("OnActive", &CharacterHud::OnActive),
};

static constexpr float kResidualWaits = 1, kResidualRuns = 0.5f;  // seconds

void CharacterHud::Init(Character& owner, HUDInfo& info, const Value& /*userData*/) {
    m_Owner = &owner;
    m_HUDInfo = &info;
    FindParts();
    m_Residual->SetValue(owner.GetProperty().GetHPRatio());
    ShowAll();
    GetObject().SetActive(info.IsShow);
}

void CharacterHud::FindParts() {
    const Object& object = GetObject();
    m_Main = object.GetChild(0);
    m_HPBar = PartOf<ProgressBar>(object, "Point/ForHPBar");
    m_Buffs = BuffRow(PartOf<Grid>(object, "Point/BuffGrid").Get(), m_BuffItem.Get());
    m_AirHitMassPart = PartOf<Object>(object, "Point/AirHitMassPart");
    m_AirHitMassSpr = PartOf<Sprite>(object, "Point/AirHitMassPart/AirHitMassSpr");

    const auto change = [](UnitModType kind) { return EVENT_FIGHT_CHARACTER_UNIT_CHANGE + kind; };
    Hear(change(UnitModType::UMT_HP), &CharacterHud::OnHandleCharacterPropertyChange);
    Hear(change(UnitModType::UMT_HPMax), &CharacterHud::OnHandleCharacterPropertyChange);
    Hear(change(UnitModType::AirHitMass), &CharacterHud::OnHandleAirHitMassChange);
    Hear(EVENT_FIGHT_CHARACTER_CHANGECAMPTYPE, &CharacterHud::OnHandleCharacterCampChange);
    Hear(EVENT_FIGHT_BUFF_ADD, &CharacterHud::OnHandleRefreshBuff);
    Hear(EVENT_FIGHT_BUFF_REMOVE, &CharacterHud::OnHandleRefreshBuff);
}

Ptr<Object> CharacterHud::GetHeadPoint() const { return m_Owner ? FindHeadPoint(*m_Owner) : nullptr; }

void CharacterHud::OnActive() {
    if (!m_Owner) return;
    ShowAll();
    PlayFade();
}

// Some fade after a while. What moves below them has its own time.
void CharacterHud::PlayFade() {
    const Ptr<Tween> fade = m_Main->Get<Tween>();
    if (!fade) return;
    fade->Reset();
    fade->PlayForward();
}

// While it was hidden it heard nothing, and stayed where he was then. It may be drawn before its next turn.
void CharacterHud::OnEnabled() {
    if (!m_Owner) return;
    ShowAll();
    OnLateUpdate();
}

// A blow shows it anew right after it took life. What is lost must be seen all the same.
void CharacterHud::ShowAll() {
    ShowCamp();
    const float life = m_Owner->GetProperty().GetHPRatio();
    m_HPBar->SetValue(life);
    if (m_Residual->GetValue() <= life) m_Residual->SetValue(life);
    else if (!m_IsBacking) HPBackGroundValue(kResidualWaits, life, kResidualRuns);
    m_Buffs.Show(m_Owner->GetBuffs());
    OnHandleAirHitMassChange(m_Owner->GetId());
}

void CharacterHud::OnDisabled() {
    m_IsBacking = false;
    if (m_Residual) m_Residual->SetValue(m_HPBar->GetValue());
}

void CharacterHud::OnUpdate() {
    if (m_Owner && m_Buffs.IsMoving()) m_Buffs.Show(m_Owner->GetBuffs());
}

bool CharacterHud::Follow() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    if (!m_Owner || !manager || !manager->HasCameras()) return false;
    const bool isSeen = manager->IsInPicture(m_Owner->GetPosition());
    m_Main->SetActive(isSeen);
    if (isSeen) GetObject().SetPosition(manager->WorldToUI(GetHeadPoint()->GetPosition()));
    return isSeen;
}

bool CharacterHud::IsOwner(int32_t entity) const { return m_Owner && m_Owner->GetId() == entity; }

void CharacterHud::OnHandleCharacterPropertyChange(int32_t entity) {
    if (!IsOwner(entity)) return;
    const float life = m_Owner->GetProperty().GetHPRatio();
    m_HPBar->SetValue(life);
    HPBackGroundValue(kResidualWaits, life, kResidualRuns);
}

void CharacterHud::HPBackGroundValue(float waitTime, float toValue, float duration) {
    m_Backing.Stop();
    if (GetObject().IsActive()) m_Backing = StartRoutine(HPBackValue(waitTime, toValue, duration));
    else m_Residual->SetValue(toValue);
}

Routine CharacterHud::HPBackValue(float waitTime, float toValue, float duration) {
    if (!m_IsBacking) {
        m_IsBacking = true;
        co_await Seconds(waitTime);
    }
    const float from = m_Residual->GetValue();
    for (float time = 0; time < duration;) {
        time += GetWorld().GetClock().m_FrameTime;
        m_Residual->SetValue(from + (toValue - from) * std::min(time / duration, 1.0f));
        co_await EndOfFrame();
    }
    m_Residual->SetValue(toValue);
    m_IsBacking = false;
}

void CharacterHud::OnHandleCharacterCampChange(const Value& payload) {
    const Ptr<CharacterData> data = payload.Find<CharacterData>();
    if (m_Owner && data && (data == FindPlayerData() || IsOwner(data->EntityId))) ShowCamp();
}

void CharacterHud::OnHandleRefreshBuff(const Value& payload) {
    if (m_Owner && payload.Find<Character>() == m_Owner.Get()) m_Buffs.Show(m_Owner->GetBuffs());
}

void CharacterHud::OnHandleAirHitMassChange(int32_t entity) {
    if (!IsOwner(entity) || !m_AirHitMassSpr) return;
    const float weight = Clamp(m_Owner->GetProperty().GetAirHitMassRadio(), 0, 1);
    SetShown(m_AirHitMassPart, weight > 0);
    m_AirHitMassSpr->SetFill(weight);
    m_AirHitMassSpr->SetColor(
        {1, Lerp(0.906f, 0.251f, weight), Lerp(0.216f, 0.118f, weight)});  // yellow to red
}

}  // namespace game
