/*
 * Tells scripts about the machine: its names, its network addresses, the clock, battery and
 * reception. The two address searches work on a list passed in, so they can be run on made-up
 * interfaces; the GetOwn functions give them the machine's own list and are what the script table
 * binds. The component puts its battery and reception questions to Device through Ask and turns
 * the bare numbers into what a display needs.
 */
#include "shell/platform/DeviceUtils.h"

#include <algorithm>
#include <ctime>

#include "engine/device/Device.h"

namespace game {
namespace DeviceUtils {
namespace {

std::string ToHex(const std::array<uint8_t, 6>& address) {
    // Six zero bytes mean no address; the empty text lets GetMacAddress pass on to the next
    // interface.
    if (std::ranges::count(address, 0) == 6) return "";
    std::string text;
    // High half first, so each byte gives two digits: 10 becomes "0A".
    for (const uint8_t byte : address)
        for (const int digit : {byte >> 4, byte & 15}) text += "0123456789ABCDEF"[digit];
    return text;
}

std::string GetOwnMacAddress() { return GetMacAddress(GetNetworkInterfaces()); }

std::optional<std::string> GetOwnIP(ADDRESSFAM family) { return GetDeviceIP(GetNetworkInterfaces(), family); }

}  // namespace

std::string GetMacAddress(const Interfaces& interfaces) {
    std::string first;
    for (const NetworkInterface& each : interfaces) {
        const std::string address = ToHex(each.m_HardwareAddress);
        // The name "en0" wins wherever it stands in the list, even with an empty address. Without
        // it the first address that isn't empty is taken.
        if (each.m_Name == "en0") return address;
        if (first.empty()) first = address;
    }
    return first;
}

std::optional<std::string> GetDeviceIP(const Interfaces& interfaces, ADDRESSFAM family) {
    // No value means the system lacks IPv6; an empty text, as returned below, means that no
    // interface had an address.
    if (family == ADDRESSFAM::IPv6 && !HasIPv6()) return {};
    std::string last;
    for (const NetworkInterface& each : interfaces) {
        const auto& addresses = family == ADDRESSFAM::IPv6 ? each.m_V6 : each.m_V4;
        // Later interfaces overwrite earlier ones, but one without addresses leaves the former
        // find in place.
        if (!addresses.empty()) last = addresses.back();
    }
    return last;
}

}  // namespace DeviceUtils

const ClassInfo kDeviceUtils{"DeviceUtils",
                             nullptr,
                             {
                                 Function("GetDeviceModel", &GetDeviceModel),
                                 Function("GetDeviceName", &GetDeviceName),
                                 Function("GetDeviceSystem", &GetDeviceSystem),
                                 Function("GetDeviceUniqueIdentifier", &GetDeviceId),
                                 Function("GetMacAddress", &DeviceUtils::GetOwnMacAddress),
                                 Function("GetDeviceIP", &DeviceUtils::GetOwnIP),
                             }};

const ClassOf<MobileDevicenfoComponent, Module> MobileDevicenfoComponent::s_Class{
    "MobileDevicenfoComponent",
    Method("GetSystemInfo", &MobileDevicenfoComponent::GetSystemInfo),
    Method("GetSingalStrength", &MobileDevicenfoComponent::GetSingalStrength),
    Method("GetBattery", &MobileDevicenfoComponent::GetBattery),
};

std::string MobileDevicenfoComponent::GetSystemInfo() const {
    const std::time_t now = std::time(nullptr);
    std::tm local;
    localtime_r(&now, &local);
    // Room for "23:59" and its end, six characters.
    char text[8];
    std::strftime(text, sizeof text, "%H:%M", &local);
    // Drops one leading zero, so "09:05" becomes "9:05"; "00:05" and "10:30" stay whole.
    return text[0] == '0' && text[1] != '0' ? text + 1 : text;
}

int64_t MobileDevicenfoComponent::Ask(const std::string& method) const {
    const Value answer = GetWorld().Get<Device>().Call(method);
    // No answer counts as 0, which both callers then show as nothing.
    return answer ? answer.ToInt() : 0;
}

int32_t MobileDevicenfoComponent::GetSingalStrength() const {
    // One less than the answer, so 4 gives 3; the floor keeps a missing answer from becoming -1.
    return static_cast<int32_t>(std::max<int64_t>(Ask("ObtainWifiInfo") - 1, 0));
}

float MobileDevicenfoComponent::GetBattery() const {
    // Turned into a float before the division, or 85 would give 0 and not 0.85.
    return static_cast<float>(Ask("MonitorBatteryState")) / 100;
}

}  // namespace game
