#pragma once

#include <filesystem>
#include <map>
#include <string>

namespace game {

// What differs between one installation of the game and the next, such as the hosts of its servers. A text of
// lines "Name value"; the build writes one beside the packages.
class Deployment {
public:
    Deployment() = default;
    explicit Deployment(const std::filesystem::path& file);  // throws when it cannot be read

    std::string Get(const std::string& name) const;  // empty when it is not set

private:
    std::map<std::string, std::string> m_Values;
};

inline constexpr const char* kDeploymentFile = "Deployment.txt";
inline constexpr const char* kPublicKey = "PublicKey";        // whose packages are the game's own
inline constexpr const char* kResourceHost = "ResourceHost";  // where updates come from; without it none do
inline constexpr const char* kGameServer = "GameServer";      // its address until the player chooses one
inline constexpr const char* kGamePassword = "GamePassword";  // the same for the password

}  // namespace game
