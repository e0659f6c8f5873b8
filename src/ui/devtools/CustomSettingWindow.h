#pragma once

#include "framework/DebuggerModule.h"

namespace game {

// What a developer changes in the running game: its speed, switches, the level, monsters and scripts in it.
class CustomSettingWindow final : public ITarnCustomSettingWindowHelper {
public:
    void OnDrawScrollableWindow(DeveloperGui& gui) override;

    static void QucikLevel(const std::string& levelId);  // only while the game runs

private:
    void DrawSpeeds(DeveloperGui& gui);
    void DrawSwitches(DeveloperGui& gui);
    void DrawNotification(DeveloperGui& gui);
    void DrawMonster(DeveloperGui& gui);
    void DrawScript(DeveloperGui& gui);
    void DrawResolution(DeveloperGui& gui);

    // As it was typed: "0." is a 0, and stays on view.
    using Edited = std::optional<std::string>;
    static float NumberField(DeveloperGui& gui, Edited& text, float value);

    Vec2 m_Scroll;
    std::string m_GameVersion;
    Edited m_GameSpeed, m_SyncSpeed;
    std::string m_SceneWidth = "1650", m_SceneHigh = "750";
};

}  // namespace game
