/*
 * Turns an errno value into the code and name that scripts expect, with the system's own
 * description as the message. The codes are those of Winsock, so a refused connection gives 10061
 * whatever number ECONNREFUSED has here.
 */
#include "net/SocketError.h"

#include <cerrno>
#include <system_error>

namespace game {

SocketError SocketError::Of(int systemError) {
    static constexpr struct {
        int m_System;
        int32_t m_Code;
        const char* m_Name;
    } kKnown[] = {
        {EACCES, 10013, "AccessDenied"},
        {EMFILE, 10024, "TooManyOpenSockets"},
        {EWOULDBLOCK, 10035, "WouldBlock"},
        {EADDRNOTAVAIL, 10049, "AddressNotAvailable"},
        {ENETDOWN, 10050, "NetworkDown"},
        {ENETUNREACH, 10051, "NetworkUnreachable"},
        {ECONNABORTED, 10053, "ConnectionAborted"},
        {ECONNRESET, 10054, "ConnectionReset"},
        {ENOBUFS, 10055, "NoBufferSpaceAvailable"},
        {ENOTCONN, 10057, "NotConnected"},
        {EPIPE, 10058, "Shutdown"},
        {ETIMEDOUT, 10060, "TimedOut"},
        {ECONNREFUSED, 10061, "ConnectionRefused"},
        {EHOSTDOWN, 10064, "HostDown"},
        {EHOSTUNREACH, 10065, "HostUnreachable"},
    };
    const std::string message = std::generic_category().message(systemError);
    for (const auto& known : kKnown)
        if (known.m_System == systemError) return {known.m_Code, known.m_Name, message};
    // Errors outside the table share the code -1 and one name, so only the system's message tells
    // them apart.
    return {-1, "SocketError", message};
}

}  // namespace game
