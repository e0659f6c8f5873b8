#pragma once

#include <optional>

#include "engine/device/Facts.h"
#include "framework/Module.h"
#include "net/IPV6Helper.h"

namespace game {

// What scripts may know of the machine.
namespace DeviceUtils {

using Interfaces = std::vector<NetworkInterface>;
std::string GetMacAddress(const Interfaces& interfaces);  // "0A1B2C3D4E5F"; empty when there is none
// The last address of the family. Nothing for IPv6 on a system without it.
std::optional<std::string> GetDeviceIP(const Interfaces& interfaces, ADDRESSFAM family);

}  // namespace DeviceUtils

namespace OtherTool {
inline int32_t GetBatteryLevel() { return GetBatteryPercent(); }  // -1 without a battery
}  // namespace OtherTool

// The clock and the signs for battery and reception. The latter two are 0 where no phone answers.
class MobileDevicenfoComponent final : public Module {
public:
    static const ClassOf<MobileDevicenfoComponent, Module> s_Class;

    std::string GetSystemInfo() const;  // "9:05", but "00:05" after midnight
    int32_t GetSingalStrength() const;
    float GetBattery() const;  // from 0 to 1

private:
    int64_t Ask(const std::string& method) const;
};

extern const ClassInfo kDeviceUtils;  // for scripts

}  // namespace game
