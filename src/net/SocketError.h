#pragma once

#include <cstdint>
#include <string>

namespace game {

// What went wrong with a socket. Scripts know the codes: 10035 for "would block", 10061 for "refused".
struct SocketError {
    int32_t m_Code;
    const char* m_Name;
    std::string m_Message;

    static SocketError Of(int systemError);  // errno
};

}  // namespace game
