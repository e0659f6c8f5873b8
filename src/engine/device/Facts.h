#pragma once

#include <array>
#include <string>
#include <vector>

// What is known of the machine that the game runs on. A fact that cannot be found out is empty.

namespace game {

enum class Platform : uint8_t { Desktop, Android, IOS };
#if defined(__ANDROID__)
inline constexpr Platform kPlatform = Platform::Android;
#elif defined(__APPLE__)
inline constexpr Platform kPlatform = Platform::IOS;
#else
inline constexpr Platform kPlatform = Platform::Desktop;
#endif

std::string GetDeviceModel();   // as its maker calls it
std::string GetDeviceName();    // as its owner calls it
std::string GetDeviceSystem();  // the operating system with its version
std::string GetDeviceId();      // stays the same on this machine, and tells nothing else about it
int GetBatteryPercent();        // -1 without a battery

struct NetworkInterface {
    std::string m_Name;
    std::array<uint8_t, 6> m_HardwareAddress{};  // zeros: none
    std::vector<std::string> m_V4, m_V6;         // its addresses
};
std::vector<NetworkInterface> GetNetworkInterfaces();  // in the system's order
bool HasIPv6();

}  // namespace game
