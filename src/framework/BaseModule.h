#pragma once

#include "engine/picture/Picture.h"
#include "framework/Module.h"

namespace game {

// The game's speed, and the switches of the run as a whole.
class BaseModule final : public Module {
public:
    static const ClassOf<BaseModule, Module> s_Class;

    float GetGameSpeed() const { return GetWorld().GetClock().m_Speed; }
    void SetGameSpeed(float speed) { GetWorld().SetSpeed(speed); }  // never below 0
    void ResetGameSpeed() { SetGameSpeed(1); }

    // Pictures a second at most; 0: as many as the screen shows.
    int GetFrameRate() const { return GetWorld().Get<Picture>().GetFrameRate(); }
    void SetFrameRate(int rate) { GetWorld().Get<Picture>().SetFrameRate(rate); }

    // Whether the next start goes through the whole start path.
    bool IsNeedInitStart() const { return m_IsNeedInitStart; }
    void SetIsNeedInitStart(bool need) { m_IsNeedInitStart = need; }

    // Assets and scripts come from the folders on disk instead of the packages.
    bool IsDeveloperResourceMode() const { return m_IsDeveloperResourceMode; }
    void SetDeveloperResourceMode(bool on) { m_IsDeveloperResourceMode = on; }

    void Quit() { m_HasQuit = true; }  // the program ends after this frame
    bool HasQuit() const { return m_HasQuit; }
    bool IsShutdown() const { return m_IsShutdown; }  // everything is being destroyed

private:
    friend class Framework;
    void Shutdown() { m_IsShutdown = true; }

    bool m_IsNeedInitStart = true;
    bool m_IsDeveloperResourceMode = false;
    bool m_HasQuit = false;
    bool m_IsShutdown = false;
};

}  // namespace game
