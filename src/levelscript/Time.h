#pragma once

#include "engine/motion/Animation.h"
#include "scene/LevelScriptBase.h"

// How a level is shown, and how fast it runs.
namespace game {

void ShowBlack(const LevelScriptBase& script);     // 1 (1) closes, 2 at once, 0 opens and ends after (2)
void PauseGame(const LevelScriptBase& script);     // 1 (1) or not
void SetGameSpeed(const LevelScriptBase& script);  // whole numbers (1)

// The air gets another colour (1), from here (2) to there (3), within (4).
class ScriptChangeSceneFog final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;

    Color m_From, m_To;
    float m_Time = 0;
};

// The world runs at another speed (1) for so many real seconds (2).
class ScriptTimeScale final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnLevel() override;
    void OnReplaced() override { m_IsLatest = false; }

    float m_Time = 0;
    bool m_IsLatest = true;  // it resets the speed
};

// Marked things of the map (1) play a clip (2), or slow down and stop (3 is 0).
class ScriptScenePlayAnimation final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;

    std::vector<Ref<Animation>> m_Slowed;  // for a second, then they go on as they shall
    float m_Speed = 0, m_Time = 0;
};

}  // namespace game
