/*
 * Puts Lua forms, talk bubbles and tips on the screen for level scripts and switches the player's
 * input and the fighters' HUDs. A timed form goes through FormScript::Open, which claims a task,
 * shows the form and lets the next stages begin; OnUpdate then adds up the time until the script
 * stops itself, and OnLevel hides the form. The free functions act once on whatever the script's
 * parameters name and keep no state.
 */
#include "levelscript/Forms.h"

#include "base/Text.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"
#include "ui/UITipManager.h"

namespace game {

// ---- forms for a while ----

void FormScript::Open(const std::string& form, const Value& argument, float seconds) {
    // The task bears the form's name, so a later script with the same form takes over from this
    // one through OnReplaced.
    TakeTask(form);
    m_Form = form;
    m_Duration = seconds;
    GameEntry::UI->CallLuaShowUI(form, argument);
    GoToNext();
}

void FormScript::OnUpdate(float seconds) {
    // A duration of 0 counts no time at all, so the form stays until something else ends the
    // script.
    if (m_Duration == 0) return;
    m_Time += seconds;
    if (m_Time >= m_Duration) StopSelf();
}

void FormScript::OnLevel() {
    if (!m_Form.empty()) GameEntry::UI->CallLuaHideUI(m_Form);
}

void FormScript::OnReplaced() {
    m_Form.clear();  // it stays open, with the next message
    StopSelf();
}

void ScriptStartUI::OnEnter() {
    Open(GetInt(1) == 3 ? "UIFightGameStart02" : "UIFightGameStart", {}, GetFloat(2));
}

// Turns the base rule for 0 round: here a duration of 0 ends the script on its first update.
void ScriptStartUI::OnUpdate(float seconds) {
    if (m_Duration == 0) StopSelf();
    else FormScript::OnUpdate(seconds);
}

void ScriptMonsterAttackWaveUI::OnEnter() {
    // Wave 2 of 5 gives the argument "401|2|5".
    Open("UIMonsterAttackWavePanel", "401|" + std::to_string(GetInt(1)) + "|" + std::to_string(GetInt(2)),
         GetFloat(3));
}

void ScriptShowMajorMonsterTagUI::OnEnter() {
    Open("UIShowMajorMonsterTagPanel", "402|" + std::string(GetText(1)) + "|" + NumberToText(GetFloat(2)),
         GetFloat(2));
}

// ---- the player's hands ----

void ScriptNoAction::OnEnter() {
    const bool isBlocked = GetInt(1) == 1;
    if (isBlocked) GameEntry::UI->CallLuaShowUI("UICloseFightPanel", {});
    else GameEntry::UI->CallLuaHideUI("UICloseFightPanel");
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPINPUT, isBlocked);
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->SetHudRootActive(!isBlocked);
    if (isBlocked) GoToNext();
    else ChangeToNext();
}

void ScriptNoAction::OnUpdate(float seconds) {
    // The script ends after one second without lifting the block; that takes another script whose
    // first parameter is not 1.
    m_Time += seconds;
    if (m_Time >= 1) StopSelf();
}

// ---- words ----

void ScriptStory::OnEnter() {
    const int32_t story = GameEntry::SceneData->GetStoryId(std::string(GetText(1)));
    // Without a story no end of one would be heard, so the level moves on at once.
    if (story == 0) return ChangeToNext();
    // Listening starts before the form opens, so that even a story that ends at once is heard.
    Hear(EVENT_UI_STORY_OVER, &ScriptStory::OnHandleStoryOver);
    GameEntry::UI->CallLuaShowUI("UIStoryPanel", "1|" + std::to_string(story));
}

void ScriptCreateUIUnitInCharacterTop::OnEnter() {
    GoToNext();
    if (IsEnabled()) OnUpdate(0);
}

// Tries again on each update until somebody bears the label, then acts once and stops.
void ScriptCreateUIUnitInCharacterTop::OnUpdate(float) {
    const Ptr<Character> owner = Labels::Find(GetInt(1));
    if (!owner) return;
    if (GetInt(4) == 1) BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, owner->GetId());
    else CharacterUnitUI::Create(owner, std::string(GetText(2)), GetFloat(3));
    StopSelf();
}

void ShowTalk(const LevelScriptBase& script) {
    if (const Ptr<Character> owner = Labels::Find(script.GetInt(1)))
        UITalkHud::Create(owner, "TalkPrefabs", script.GetInt(2), 1, 0);
}

void ShowGoTip(const LevelScriptBase& script) {
    const Ptr<UITipManager> tips = UITipManager::Singleton();
    if (!tips) return;
    if (script.GetInt(1) == 1) tips->PlayTipGoAnimation();
    else tips->CloseTipGoAnimationDelay(script.GetFloat(2));
}

void HideHUDs(const LevelScriptBase& script) {
    const bool isShown = script.GetInt(2) == 1;
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(script.GetInt(1))) {
        const Ptr<CharacterData> data = one->GetCharacterData();
        if (!data->HUDInfo) continue;
        data->HUDInfo->enable = isShown;
        // The flag in HUDInfo changes for whoever has one, but the HUD itself appears only over
        // somebody visible and alive.
        const bool isSeen = one->IsVisible() && !one->IsInState(CHARACTER_STATE::CS_DIE);
        if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton())
            hud->SetHUDActive(data->CharacterID, isShown && isSeen);
    }
}

void ShowCreateNamePanel(const LevelScriptBase&) {
    GameEntry::UI->CallLuaShowUI("UICreateRoleNamePanel", {});
}
void ShowNotice(const LevelScriptBase&) { GameEntry::UI->CallLuaShowUI("UIBattleNoticePanel", {}); }

}  // namespace game
