/*
 * Governs what the player sees of the level and how fast it runs: the black screen, the fog, the
 * game's speed and clips on things of the map. The plain functions pass one setting on at once.
 * The classes set things up in OnEnter and count time in OnUpdate until the change is complete.
 * Fog and speed are shared by the whole world, so these two take a named task before they touch
 * them.
 */
#include "levelscript/Time.h"

#include "base/Text.h"
#include "common/GameEntry.h"
#include "engine/picture/Picture.h"
#include "engine/picture/SceneLook.h"
#include "framework/BaseModule.h"
#include "scene/SceneDataManager.h"
#include "scene/units/Vehicle.h"
#include "ui/UITipManager.h"

namespace game {

void ShowBlack(const LevelScriptBase& script) {
    const Ptr<UITipManager> tips = UITipManager::Singleton();
    if (!tips) return;
    switch (script.GetInt(1)) {
        // The fade is started first, and the screen is then closed after the delay in number 2.
        case 0:
            tips->PlayBlackAnimationOut(0);
            tips->CloseBlackAnimationDelay(script.GetFloat(2), 0);
            break;
        case 1: tips->PlayBlackAnimationEnter(0); break;
        default: tips->ShowBlack(0); break;
    }
}

void PauseGame(const LevelScriptBase& script) { GameEntry::SceneData->PauseGame = script.GetInt(1) == 1; }

void SetGameSpeed(const LevelScriptBase& script) { GameEntry::Base->SetGameSpeed(script.GetFloat(1)); }

// ---- the air ----

static Color Blend(Color from, Color to, float part) {
    return {std::lerp(from.r, to.r, part), std::lerp(from.g, to.g, part), std::lerp(from.b, to.b, part),
            std::lerp(from.a, to.a, part)};
}

static Ptr<SceneLook> GetLook() { return GameEntry::SceneData->GetWorld().Get<Picture>().GetLook(); }

void ScriptChangeSceneFog::OnEnter() {
    const Ptr<SceneLook> look = GetLook();
    if (!look) return ChangeToNext();
    TakeTask("fog");
    SceneLook::Fog& fog = look->m_Fog;
    fog.m_On = true;
    // The distances change at once; the colour alone is blended over time.
    fog.m_Start = GetFloat(2);
    fog.m_End = GetFloat(3);
    // Starts from the colour shown now, so a change that begins in the middle of another does not
    // jump.
    m_From = fog.m_Color;
    // The script gives the colour without its hash sign. A text that is no colour keeps the
    // present one.
    m_To = TextToColor("#" + std::string(GetText(1))).value_or(m_From);
    // With no time to blend, OnUpdate stops before it sets a colour, so it is set here.
    if (GetFloat(4) <= 0) fog.m_Color = m_To;
    GoToNext();
}

void ScriptChangeSceneFog::OnUpdate(float seconds) {
    const Ptr<SceneLook> look = GetLook();
    // Tested before the time is added, so the last blend reaches the full colour. With 2 seconds
    // and frames of 0.5 the parts are 0.25, 0.5, 0.75 and 1, and the frame after that stops. It
    // also keeps a length of 0 out of the division.
    if (!look || m_Time >= GetFloat(4)) return StopSelf();
    m_Time += seconds;
    look->m_Fog.m_Color = Blend(m_From, m_To, std::min(1.0f, m_Time / GetFloat(4)));
}

// ---- speed ----

void ScriptTimeScale::OnEnter() {
    // An earlier script with this task learns that it is replaced, and its end then leaves the new
    // speed alone.
    TakeTask("speed");
    GameEntry::Base->SetGameSpeed(GetFloat(1));
}

void ScriptTimeScale::OnUpdate(float) {
    // Time in which the game stands still does not count.
    if (GameEntry::Base->GetGameSpeed() == 0) return;
    // Real time, not scaled: 2 seconds at half speed last 2 seconds, not 4.
    m_Time += GameEntry::Base->GetWorld().GetClock().m_UnscaledFrameTime;
    if (m_Time >= GetFloat(2)) ChangeToNext();
}

void ScriptTimeScale::OnLevel() {
    if (m_IsLatest) GameEntry::Base->ResetGameSpeed();
}

// ---- clips of the map ----

void ScriptScenePlayAnimation::OnEnter() {
    const std::vector<int32_t> ids = GetInts(1);
    const std::string clip(GetText(2));
    std::vector<Animation*> players;
    for (const SceneUnitAnimation* marked :
         GameEntry::SceneData->GetWorld().GetRoot().GetAllBelow<SceneUnitAnimation>(false))
        if (std::ranges::find(ids, marked->m_ID) != ids.end())
            if (const Ptr<Animation> player = marked->GetObject().Get<Animation>()) players.push_back(player);
    if (players.empty() || clip.empty()) return ChangeToNext();

    const bool isStopping = GetInt(3) == 0;
    // The speed that slowed clips get after their second: 0 to stand still, 1 to go on.
    m_Speed = isStopping ? 0 : 1;
    for (Animation* player : players) {
        const Ptr<ClipState> state = player->GetClip(clip);
        if (!state) break;
        if (isStopping || player->IsPlaying(clip)) {
            state->SetSpeed(0.5f);
            m_Slowed.push_back(player);
        } else {
            state->SetSpeed(1);  // it may have been stopped
            player->CrossFade(clip);
        }
    }
    GoToNext();
}

void ScriptScenePlayAnimation::OnUpdate(float seconds) {
    if (m_Slowed.empty()) return;
    m_Time += seconds;
    if (m_Time < 1) return;
    // A thing may have vanished during that second, so both it and its clip are looked up anew.
    for (const Ref<Animation>& player : m_Slowed)
        if (const Ptr<ClipState> state = player ? player->GetClip(GetText(2)) : nullptr)
            state->SetSpeed(m_Speed);
    StopSelf();
}

}  // namespace game
