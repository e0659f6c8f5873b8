#pragma once

#include <optional>

#include "app/InputFile.h"
#include "base/packages/Packages.h"
#include "engine/World.h"

namespace game {

class Deployment;
struct Options;

// The whole game without window and sound. It begins with the first scene, or where a level begins.
class Game {
public:
    explicit Game(const Options& options);

    void Step(float seconds, Vec2 window);
    bool HasEnded();
    double GetTime() const { return m_World.GetClock().m_RealTime - m_Beginning; }  // seconds of play
    World& GetWorld() { return m_World; }

private:
    Game(const Options& options, const Deployment& deployment);
    void EnterLevel(int level);
    void WarnOfLostProgress();

    PackagePlaces m_Places;
    World m_World;
    std::optional<InputFile> m_Input;
    double m_Beginning = 0;
    bool m_IsDeveloper;
    bool m_HasWarned = false;
};

}  // namespace game
