#pragma once

#include <optional>

#include "engine/World.h"

namespace game {

// Keeps the player's password where other programs do not find it: in the desktop's secret service, or else
// in memory until the game ends.
class ProtectedStore final : public System {
public:
    explicit ProtectedStore(World& world) : System(world, {}) {}

    void OpenKeyring();  // without it, or without such a service, nothing outlives the run

    std::optional<std::string> Get(const std::string& key);
    bool Set(const std::string& key, const std::string& secret);  // whether it outlives the run
    void Erase(const std::string& key);

private:
    void Run(Phase) override {}

    bool m_HasKeyring = false;
    std::map<std::string, std::string> m_Secrets;
};

}  // namespace game
