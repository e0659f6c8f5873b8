/*
 * Fills a bar while somebody stands within a circle and gives the unit to him when it is full.
 * Each frame the unit looks for a user in reach. Offline it counts the value itself; online it
 * only reports who comes and goes, and the server's messages set the value. Both ways end in
 * RefreshHudShow, which draws the bar and calls Take at the full value.
 */
#include "scene/units/Occupy.h"

#include "character/Character.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/OtherTool.h"
#include "config/UILanguage.h"
#include "effect/EffectManager.h"
#include "scene/SceneDataManager.h"
#include "widget/Label.h"
#include "widget/Sprite.h"

namespace game {

const ClassOf<SceneUnit_OccupyData, SceneUnitData> SceneUnit_OccupyData::s_Class{
    "SceneUnit_OccupyData",
    MadeFromRow<SceneUnit_OccupyData>("SceneUnit_OccupyData"),
    Field("EffectId", &SceneUnit_OccupyData::EffectId),
    Field("IsOccupied", &SceneUnit_OccupyData::IsOccupied),
};
const ClassOf<SceneUnit_Occupy, SceneUnit> SceneUnit_Occupy::s_Class{"SceneUnit_Occupy"};

void SceneUnit_Occupy::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    if (!m_SceneUnitData) return;
    Hear(EVENT_SCENEUNIT_SCHEDULE_CHANGE, &SceneUnit_Occupy::OnHandleNotifyObjectScheduleChangeResp);
    m_BarHud = AddOverhead("OccupyHud", GetObject());
    RefreshHudShow(false);
    ShowRing();
}

void SceneUnit_Occupy::ShowRing() {
    // Param3 is also the reach that FindUser gets, so ring and circle change together: a reach of
    // 4 makes a scale of 8.
    const float size = 2 * GetRow().Param3;
    // The id is kept in the unit's data, because OnHide needs it to end the effect.
    GetOccupyData().EffectId = GameEntry::Effect->ShowCommonEffect(
        AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Common_Hold01"), -1, GetPosition(),
        GetObject().GetEuler(), {size, size, size}, true);
}

void SceneUnit_Occupy::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
    if (m_BarHud) m_BarHud->Destroy();
    if (!isShutdown && m_SceneUnitData) GameEntry::Effect->HideEffect(GetOccupyData().EffectId);
}

void SceneUnit_Occupy::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
    if (!m_SceneUnitData || !IsAvailable()) return;
    const Ptr<Character> occupier = FindUser(GetRow().Param3);
    const bool isInside = occupier;
    // It is not cleared when he steps out: online the last message may come when nobody is inside,
    // and Take still needs a user.
    if (isInside) m_Occupier = occupier;
    if (IsOnline()) Report(isInside);
    else if (!GameEntry::SceneData->PauseGame && !m_IsTaken) Count(isInside, seconds);
}

void SceneUnit_Occupy::Report(bool isInside) {
    // Only a change is sent, so standing inside for many frames makes one message.
    if (isInside == m_IsReportedInside) return;
    m_IsReportedInside = isInside;
    BGEvent.SendEvent(EVENT_SCENEUNIT_APPLY_OCCUPY,
                      std::to_string(m_SceneUnitData->ServerId) + (isInside ? "|1" : "|0"));
}

void SceneUnit_Occupy::Count(bool isInside, float seconds) {
    const auto time = static_cast<float>(GetRow().Param1);  // to fill it
    // With 10 seconds to fill, a frame of 0.02 adds 0.002. A time of 0 or less fills the bar in a
    // single frame.
    const float gain = time > 0 ? seconds / time : 1;
    // The loss is a share for each second, not a time: Param2 at 0.1 empties a full bar in 10
    // seconds.
    m_OccupyValue = Clamp(m_OccupyValue + (isInside ? gain : -GetRow().Param2 * seconds), 0, 1);
    GetOccupyData().IsOccupied = isInside;
    BGEvent.SendEvent(EVENT_OCCUPY_EFFECT_COLOR_CHANGE, m_SceneUnitData.Get());
    // This stays last, since it may end in Take, which hides the unit.
    RefreshHudShow(isInside);
}

// "server id|percent"
void SceneUnit_Occupy::OnHandleNotifyObjectScheduleChangeResp(std::string_view text) {
    const std::vector<int32_t> news = OtherTool::SplitToInt(text, "|");
    // "31|45" sets unit 31 to 0.45. Id 0 is refused, as local units carry it.
    if (news.size() < 2 || news[0] == 0 || news[0] != m_SceneUnitData->ServerId) return;
    const float before = std::exchange(m_OccupyValue, static_cast<float>(news[1]) / 100);
    // An unchanged value counts as being occupied, so a repeated message does not show the bar as
    // falling.
    RefreshHudShow(m_OccupyValue >= before);
}

void SceneUnit_Occupy::RefreshHudShow(bool isOccupying) {
    // A missing bar or child only skips the drawing; the test for a full value below still runs.
    const Ptr<Object> title = m_BarHud ? m_BarHud->FindChild("Title") : nullptr;
    if (title) title->Get<Label>()->SetText(UILanguage::GetText(std::string(GetRow().Param4)));
    const Ptr<Object> front = m_BarHud ? m_BarHud->FindChild("FrontSlider") : nullptr;
    if (const Ptr<Sprite> bar = front ? front->Get<Sprite>() : nullptr) {
        front->SetActive(m_OccupyValue > 0);
        bar->SetFill(m_OccupyValue);
        bar->SetName(isOccupying ? "part_hy_02" : "part_hy_03");
    }
    // The value can stay at 1 over several calls, and m_IsTaken keeps them from giving the reward
    // again.
    if (m_OccupyValue >= 1 && !m_IsTaken) Take();
}

void SceneUnit_Occupy::Take() {
    m_IsTaken = true;
    // Hiding may clear the unit's own pointer, so the data is held here until its label has been
    // sent.
    const Shared<SceneUnitData> data = m_SceneUnitData;
    OnActivation(m_Occupier.Get());  // while it still stands there
    GameEntry::SceneData->HideSceneUnit(data->EntityId);
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, data->Label);
}

}  // namespace game
