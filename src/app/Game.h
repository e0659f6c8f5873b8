#pragma once

#include <optional>

#include "app/InputFile.h"
#include "engine/World.h"

namespace game {

// The whole game without window and sound: the main scene, which stands for the whole run, and the scripts.
class Game {
public:
    Game(const std::string& inputFile, bool isDeveloper);

    void Step(float seconds, Vec2 window);
    bool HasEnded();
    World& GetWorld() { return m_World; }

private:
    World m_World;
    std::optional<InputFile> m_Input;
};

}  // namespace game
