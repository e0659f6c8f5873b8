#include "Elsewhere.h"

#include <arpa/inet.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace game {

static in_addr_t s_Address = INADDR_ANY;

Elsewhere::Elsewhere(const char* address) { s_Address = inet_addr(address); }
Elsewhere::~Elsewhere() { s_Address = INADDR_ANY; }

}  // namespace game

// Takes the place of the system's own, which asks nobody where a line shall begin.
extern "C" int connect(int line, const sockaddr* to, socklen_t size) {
    sockaddr_in from{};
    from.sin_family = AF_INET;
    from.sin_addr.s_addr = game::s_Address;
    if (to->sa_family == AF_INET && game::s_Address != INADDR_ANY)
        bind(line, reinterpret_cast<const sockaddr*>(&from), sizeof from);
    return static_cast<int>(syscall(SYS_connect, line, to, size));
}
