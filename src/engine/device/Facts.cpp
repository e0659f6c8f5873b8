#include "engine/device/Facts.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <linux/if_packet.h>
#include <net/if.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <memory>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Text.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// The system's small files of one line; empty when there is no such file.
std::string ReadLine(const fs::path& path) {
    try {
        const std::string text = ReadFile(path);
        return text.substr(0, text.find('\n'));
    } catch (const std::exception&) {
        return "";
    }
}

// For machines without an id of their own.
std::string ReadOwnId() {
    const fs::path path = PersistentFolder() / "device-id";
    if (const std::string id = ReadLine(path); !id.empty()) return id;
    std::string bytes(16, '\0');
    if (getentropy(bytes.data(), bytes.size()) != 0) return "";
    const std::string id = Md5(bytes);
    LogErrors("the device's id", [&] { WriteFile(path, id); });
    return id;
}

}  // namespace

std::string GetDeviceModel() { return ReadLine("/sys/class/dmi/id/product_name"); }

std::string GetDeviceName() {
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}

std::string GetDeviceSystem() {
    utsname system{};
    return uname(&system) == 0 ? std::string(system.sysname) + " " + system.release : "";
}

std::string GetDeviceId() {
    const std::string machine = ReadLine("/etc/machine-id");
    return machine.empty() ? ReadOwnId() : Md5("sorvendal " + machine);
}

int GetBatteryPercent() {
    std::error_code none;
    for (const auto& entry : fs::directory_iterator("/sys/class/power_supply", none)) {
        if (ReadLine(entry.path() / "type") != "Battery" || ReadLine(entry.path() / "scope") == "Device")
            continue;  // of a mouse, for instance
        if (const auto percent = TextToNumber(ReadLine(entry.path() / "capacity")))
            return static_cast<int>(*percent);
    }
    return -1;
}

std::vector<NetworkInterface> GetNetworkInterfaces() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return {};
    const std::unique_ptr<ifaddrs, decltype(&freeifaddrs)> owner(first, freeifaddrs);
    std::vector<NetworkInterface> interfaces;
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        auto known = std::find_if(interfaces.begin(), interfaces.end(),
                                  [&](const auto& other) { return other.m_Name == entry->ifa_name; });
        if (known == interfaces.end()) known = interfaces.insert(known, {entry->ifa_name, {}, {}, {}});
        if (!entry->ifa_addr) continue;
        char text[INET6_ADDRSTRLEN] = {};
        if (entry->ifa_addr->sa_family == AF_PACKET) {
            const auto& link = *reinterpret_cast<const sockaddr_ll*>(entry->ifa_addr);
            std::memcpy(known->m_HardwareAddress.data(), link.sll_addr, std::min<size_t>(link.sll_halen, 6));
        } else if (entry->ifa_addr->sa_family == AF_INET) {
            const auto& address = *reinterpret_cast<const sockaddr_in*>(entry->ifa_addr);
            known->m_V4.emplace_back(inet_ntop(AF_INET, &address.sin_addr, text, sizeof text));
        } else if (entry->ifa_addr->sa_family == AF_INET6) {
            const auto& address = *reinterpret_cast<const sockaddr_in6*>(entry->ifa_addr);
            known->m_V6.emplace_back(inet_ntop(AF_INET6, &address.sin6_addr, text, sizeof text));
        }
    }
    return interfaces;
}

bool HasIPv6() { return fs::exists("/proc/net/if_inet6"); }

}  // namespace game
