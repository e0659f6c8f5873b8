/*
 * Lets the player work at a unit through one panel that the units share. A unit first waits until
 * it is ready, then checks its condition each frame for the icon and the panel, while the trigger
 * callbacks open the panel for a player who stands in it. s_WithPanel names the unit that has the
 * panel, and only that unit may close it. The start and stop events carry the work itself: enough
 * time leads to Finish, less may be kept for the next try. A unit known to the server is removed
 * only when the server says so.
 */
#include "scene/units/Interactive.h"

#include "action/InteractionInfo.h"
#include "base/Text.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/SceneTables.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"
#include "widget/Sprite.h"

namespace game {
namespace {

constexpr const char* kPanel = "UIInteractiveProgressPanel";
constexpr float kCheckTime = 0.1f;  // so long he must stand there and do nothing else

bool IsFree(const Character& character) {  // to begin with it
    return character.IsInState(CHARACTER_STATE::CS_IDLE) || character.IsInState(CHARACTER_STATE::CS_MOVE) ||
           character.IsInState(CHARACTER_STATE::CS_STOPMOVE);
}

}  // namespace

const ClassOf<SceneUnit_InteractiveData, SceneUnitData> SceneUnit_InteractiveData::s_Class{
    "SceneUnit_InteractiveData",
    MadeFromRow<SceneUnit_InteractiveData>("SceneUnit_InteractiveData"),
};
const ClassOf<SceneUnit_Interactive, SceneUnit> SceneUnit_Interactive::s_Class{
    "SceneUnit_Interactive",
    Method("GetActionConfigInfo", &SceneUnit_Interactive::GetActionConfigInfo),
    Method("IsCanInteraction", &SceneUnit_Interactive::IsCanInteraction),
};

Ref<SceneUnit_Interactive> SceneUnit_Interactive::s_WithPanel;

void SceneUnit_Interactive::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    if (!m_SceneUnitData) return;
    m_Action = DataConfigActionInfoList::Singleton().GetConfigByID(GetRow().Param1);
    // Without an action no event is heard, so the handlers below can use m_Action and the unit's
    // data unchecked.
    if (!m_Action) return;
    Hear(EVENT_FIGHT_START_INTERACTION, &SceneUnit_Interactive::OnStartInteractive);
    Hear(EVENT_FIGHT_STOP_INTERACTION, &SceneUnit_Interactive::OnStopInteractive);
    Hear(EVENT_FIGHT_STOP_SERVER_INTERACTION, &SceneUnit_Interactive::OnServerDestoryInteractive);
    if (GetCondition() == Condition::Item) {
        // "12|3" asks for three of item 12, and "12" alone for one. An empty text leaves the item
        // at 0, and Finish then takes nothing away.
        const std::vector<int32_t> need = OtherTool::SplitToInt(m_Action->ConditionParameter, "|");
        if (!need.empty()) m_NeedItemID = need[0];
        if (!need.empty()) m_NeedCount = need.size() > 1 ? need[1] : 1;
    }
    FollowCondition();
}

void SceneUnit_Interactive::OnHide(bool isShutdown, const Value& userData) {
    SceneUnit::OnHide(isShutdown, userData);
    if (m_IconHud) m_IconHud->Destroy();
    // On shutdown the panel is left alone and s_WithPanel is not cleared here.
    if (!isShutdown) ClosePanel();
}

SceneUnit_Interactive::Condition SceneUnit_Interactive::GetCondition() const {
    // The number comes from a table, so it may be one that the enum does not name;
    // IsCanInteraction then answers no.
    return static_cast<Condition>(m_Action->ConditionType);
}

void SceneUnit_Interactive::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
    if (!m_Action || !IsAvailable() || GameEntry::SceneData->PauseGame) return;
    // The wait stands still during a pause and stops growing once Param2 is reached, so a ready
    // unit stays ready.
    if (!IsReady()) m_Waited += seconds;
    FollowCondition();
}

// It asks anew each frame: what it needs may end without a word, or come before it.
void SceneUnit_Interactive::FollowCondition() {
    if (!IsReady() || !m_SceneUnitData->IsActive) return;
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    // Without a condition the icon shows even when no player is there or he may not use the unit;
    // OpenPanel still asks IsCanInteraction.
    const bool isMet = GetCondition() == Condition::None || IsCanInteraction(player);
    ShowIconTips(isMet);
    const bool isHere = player && player->IsVisible();
    const bool mayBegin = isMet && !GameEntry::SceneData->IsStopInput;
    // Work that has begun keeps its panel even if the condition fails or input stops meanwhile. A
    // player who is gone or unseen loses it in any case.
    if (!isHere || (!mayBegin && !player->IsInState(CHARACTER_STATE::CS_INTERACTION))) ClosePanel();
}

void SceneUnit_Interactive::ShowIconTips(bool isShow) {
    if (!m_Action || m_Action->IconTips.empty() || !IsReady()) return;
    // The icon is made when it is first needed and afterwards only switched on and off.
    if (!m_IconHud && isShow) {
        m_IconHud = AddOverhead("SprTipHud", GetObject());
        const Ptr<Object> icon = m_IconHud ? m_IconHud->FindChild("Icon") : nullptr;
        if (const Ptr<Sprite> sprite = icon ? icon->Get<Sprite>() : nullptr) {
            sprite->SetName(std::string(m_Action->IconTips));
            sprite->TakePictureSize();
        }
    }
    if (m_IconHud) m_IconHud->SetActive(isShow);
}

bool SceneUnit_Interactive::IsCanInteraction(Ptr<Character> character) const {
    // m_Action is set only after the data was found, so testing it first also covers
    // m_SceneUnitData.
    if (!m_Action || !m_SceneUnitData->IsActive || !character || !character->IsMainPlayer() ||
        !IsTargetCanActive(character))
        return false;
    switch (GetCondition()) {
        case Condition::None: return true;
        case Condition::Item: return character->GetHavePickupCount(m_NeedItemID) >= m_NeedCount;
        case Condition::Buff: {
            const std::string_view buff = m_Action->ConditionParameter;
            return !buff.empty() && character->GetBuffs().IsHaveBuff(StringUtil::ToInt(buff));
        }
    }
    return false;
}

// ---- the panel ----

void SceneUnit_Interactive::OpenPanel(Ptr<Character> character) {
    // The order matters: IsCanInteraction turns away a null character before IsFree reads it.
    if (!m_SceneUnitData || !IsReady() || !IsCanInteraction(character) || !IsFree(*character)) return;
    if (GameEntry::SceneData->IsStopInput) return;  // a film shows
    if (s_WithPanel && !HasPanel() && !IsNearerThan(*s_WithPanel, *character)) return;
    // Taking the panel from another unit needs no hiding in between: that unit loses it here, and
    // its later ClosePanel does nothing.
    s_WithPanel = this;
    m_StayTime = m_BusyTime = 0;
    // The text is action, label, seconds already worked and server id: "7|12|1.5|0" goes on with
    // action 7 at a local unit after 1.5 seconds.
    GameEntry::UI->CallLuaShowUITip(
        kPanel, std::to_string(m_Action->ID) + "|" + std::to_string(m_SceneUnitData->Label) + "|" +
                    NumberToText(m_CacheDuration) + "|" + std::to_string(m_SceneUnitData->ServerId));
}

bool SceneUnit_Interactive::IsNearerThan(const SceneUnit_Interactive& other,
                                         const Character& character) const {
    constexpr float kClearly = 0.1f;  // or it would change to and fro between two
    const Vec3 here = character.GetPosition();
    // If the other is 1 metre away, this one takes over at 0.85 but not at 0.95, since 1.05 is not
    // below 1.
    return Distance(GetPosition(), here) + kClearly < Distance(other.GetPosition(), here);
}

void SceneUnit_Interactive::ClosePanel() {
    // Without this test, leaving one unit's trigger would hide the panel that a neighbour has just
    // opened.
    if (!HasPanel()) return;
    s_WithPanel = nullptr;
    GameEntry::UI->CallLuaHideUITip(kPanel);
}

void SceneUnit_Interactive::OnTriggerEnter(Collider& other) { OpenPanel(CharacterOf(other)); }

void SceneUnit_Interactive::OnTriggerStay(Collider& other) {
    constexpr float kBusy = 0.5f;  // between two blows the panel would flicker
    const Ptr<Character> character = CharacterOf(other);
    if (!character || !character->IsMainPlayer()) return;
    const float seconds = GetWorld().GetClock().m_Step;
    if (HasPanel()) {
        const bool isBusy = !IsFree(*character) && !character->IsInState(CHARACTER_STATE::CS_INTERACTION);
        // One free step sets the count back to 0, so two blows of 0.3 seconds with a pause between
        // them do not close the panel. The work itself is not counted as busy.
        m_BusyTime = isBusy ? m_BusyTime + seconds : 0;
        if (!m_SceneUnitData->IsActive || m_BusyTime > kBusy) ClosePanel();
        return;
    }
    m_StayTime = IsFree(*character) ? m_StayTime + seconds : 0;
    // The time goes on growing while the panel stays shut, so OpenPanel is tried at each step. A
    // player who gets the needed item while standing here, or comes nearer to this unit than to
    // the other, need not step out and in again.
    if (m_StayTime >= kCheckTime) OpenPanel(character);
}

void SceneUnit_Interactive::OnTriggerExit(Collider& other) {
    const Ptr<Character> character = CharacterOf(other);
    if (character && character->IsMainPlayer()) ClosePanel();
}

// ---- the work ----

// Several things may have one label: the panel tells which is meant.
void SceneUnit_Interactive::OnStartInteractive(int32_t label) {
    if (label != m_SceneUnitData->Label) return;
    // False only when another unit with this same label has the panel. Of two units labelled 5,
    // the one with the panel notes true and the other false; with no panel open both note true.
    m_IsInUse = !s_WithPanel || HasPanel() || s_WithPanel->m_SceneUnitData->Label != label;
    if (*m_IsInUse) PlayClip("Active");
}

void SceneUnit_Interactive::OnStopInteractive(const InteractionInfo& info) {
    if (info.Label != m_SceneUnitData->Label) return;
    // The note is used up here, so it cannot count for the next work. A stop whose start was not
    // heard is taken as meant.
    const bool isMeant = std::exchange(m_IsInUse, std::nullopt).value_or(true);
    if (!isMeant || !m_SceneUnitData->IsActive) return;
    if (info.TriggerTime >= m_Action->ActionTime) return Finish(info.Owner.Get());
    PlayClip("Idle");
    ClosePanel();
    // OpenPanel hands this time to the panel at the next try. With any other setting the work
    // starts from what was kept before.
    if (m_Action->IsBreakReset == 0) m_CacheDuration = info.TriggerTime;
}

void SceneUnit_Interactive::Finish(Ptr<Character> owner) {
    // OnActivation may remove the character, so he is held as a Ref and tested again before his
    // items are touched.
    const Ref<Character> worker = owner;
    OnActivation(owner);
    // A unit with a server id stays active until OnServerDestoryInteractive hears that id.
    if (GameEntry::SceneData->IsClearing() || m_SceneUnitData->ServerId != 0) return;  // the server ends it
    // From here on a further stop event for this label is turned away, so the items are not taken
    // twice.
    m_SceneUnitData->IsActive = false;
    ClosePanel();  // or who plays by himself begins anew
    if (worker && GetCondition() == Condition::Item && m_NeedItemID != 0) {
        worker->RemoveHavePickup(m_NeedItemID, m_NeedCount);
        BGEvent.SendEvent(EVENT_FIGHT_PICKUPSCENEUNIT, worker.Get());
    }
    Remove();
}

void SceneUnit_Interactive::OnServerDestoryInteractive(double serverId) {
    // Local units have id 0 and must not answer a message that carries 0. The id arrives as a
    // double and is cut to a whole number before it is compared.
    if (m_SceneUnitData->ServerId == 0 || Truncate(serverId) != m_SceneUnitData->ServerId) return;
    m_SceneUnitData->IsActive = false;
    Remove();
}

void SceneUnit_Interactive::Remove() {
    if (m_IconHud) m_IconHud->Destroy();
    BGEvent.SendEvent(EVENT_FIGHT_BROKENSCENEUNIT, m_SceneUnitData->Label);
    // A clip of 2 seconds hides the unit after 2.1, so its end is still seen; without the clip the
    // delay is 0.
    const float length = PlayClip("Complete") ? m_Animation->GetClip("Complete")->GetLength() + 0.1f : 0;
    GameEntry::SceneData->HideSceneUnitDelay(m_SceneUnitData->EntityId, length);
}

}  // namespace game
