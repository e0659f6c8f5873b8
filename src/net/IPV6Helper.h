#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/Value.h"

namespace game {

enum class ADDRESSFAM : int32_t { IPv4, IPv6 };
std::span<const EnumName> NamesOf(ADDRESSFAM);

class IPv6SupportMidleware {};  // there for whoever names it

}  // namespace game

// Links go over IPv4, so addresses stay as they are. The game's own links do without it: it is there for
// whoever names it.
namespace game::IPV6Helper {

inline void GetIPType(const std::string& serverIp, std::string& newServerIp, ADDRESSFAM& IPType) {
    newServerIp = serverIp;
    IPType = ADDRESSFAM::IPv4;
}
inline std::string GetIpv6EX(const std::string& hostOrHostName) { return hostOrHostName; }
inline std::string FinalUrl(const std::string& url) { return url; }

bool IsIPAddress(std::string_view str);  // whether there is an IPv4 address in it

// Looks the name up, and waits for the answer: nothing for the middle of a game. Gives the last address, an
// empty text when there is none, and nothing without a name or on a system without IPv6.
std::optional<std::string> GetIPV6Adress(const std::string& hostName);

}  // namespace game::IPV6Helper
