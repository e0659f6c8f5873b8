/*
 * Finds out whether a text holds a dotted IPv4 address, and turns a host name into a numeric
 * address by asking the system's resolver, which blocks the calling thread.
 */
#include "net/IPV6Helper.h"

#include <arpa/inet.h>
#include <netdb.h>

#include <memory>

#include "base/Log.h"
#include "base/Regex.h"
#include "engine/device/Facts.h"

namespace game {

std::span<const EnumName> NamesOf(ADDRESSFAM) {
    static constexpr EnumName names[] = {{"IPv4", 0}, {"IPv6", 1}};
    return names;
}

bool IPV6Helper::IsIPAddress(std::string_view str) {
    static const Regex kAddress(R"(\b\d{1,3}\.\d{1,3}\.\d{1,3}\.\d{1,3}\b)");
    return kAddress.Test(str);
}

static std::string ToText(const addrinfo& entry) {
    char text[NI_MAXHOST] = "";
    getnameinfo(entry.ai_addr, entry.ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST);
    return text;
}

std::optional<std::string> IPV6Helper::GetIPV6Adress(const std::string& hostName) {
    if (hostName.empty() || !HasIPv6()) return {};
    addrinfo wanted{};
    // With the socket type fixed the resolver gives one entry per address; left open, it could
    // repeat an address for several socket types.
    wanted.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int error = getaddrinfo(hostName.c_str(), nullptr, &wanted, &found);
    // Frees the list on every way out. A failed lookup leaves it null, so the loop is skipped and
    // the result is an empty text.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> entries(found, &freeaddrinfo);
    if (error != 0) LogError(std::string("GetIPAddress error: ") + gai_strerror(error));

    std::string last;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next)
        if (entry->ai_family == AF_INET || entry->ai_family == AF_INET6) last = ToText(*entry);
    LogDebug("---connectIP--- " + last);
    return last;
}

}  // namespace game
