#pragma once

#include <netinet/in.h>

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "base/records/Record.h"
#include "net/Packet.h"

namespace game::server {

using GuestId = uint64_t;                   // never given twice
inline constexpr size_t kLongestName = 60;  // bytes: 14 letters of any language, and a number

// How what is said travels, to try a bad line.
struct Line {
    double m_Delay = 0;                       // seconds, of what this side says
    double m_StallEvery = 0, m_StallFor = 0;  // now and then nothing comes through for a while, either way
};

inline constexpr const char* kThisMachine = "127.0.0.1";
inline constexpr in_addr_t kOwn = 0;  // of whoever comes from the very address that he has called

// The players that are connected to one port of this machine. Nothing in it waits.
//     for (const Guests::News& news : guests.Update(now)) ...
class Guests {
public:
    enum class What : uint8_t { Came, Said, Left };
    struct News {
        GuestId m_Guest;
        What m_What;
        std::string m_Body;          // of the packet that was said
        in_addr_t m_Address = kOwn;  // of who came
    };

    // Port 0 takes a free one. Other machines reach only an address that they can see, or 0.0.0.0, which is
    // all of them.
    explicit Guests(int port, const Line& line = {}, const std::string& address = kThisMachine);
    ~Guests();
    Guests(const Guests&) = delete;

    int GetPort() const { return m_Port; }
    std::vector<News> Update(double now);  // in seconds
    // False: it does not reach him, because he leaves or it is longer than a packet.
    bool Say(GuestId guest, int32_t message, const Record& record);
    // Whether he has still to take what was said to him.
    bool IsBehind(GuestId guest) const;
    void SendOff(GuestId guest);  // what was said to it still goes
    void Cut(GuestId guest);      // nobody is there any more
    // A line on the terminal about what was refused, until there were enough about this guest. Names come
    // from others, so nothing in them may steer the terminal.
    void Report(GuestId guest, const std::string& who, const std::string& what);

private:
    struct Guest {
        int m_Socket = -1;
        in_addr_t m_Address = kOwn;
        PacketReader m_Heard;
        std::deque<std::pair<double, std::string>> m_OnTheWay;  // from when on it may arrive
        std::string m_ToSay;
        bool m_MustGo = false, m_IsCut = false;
        int m_Reports = 0, m_AtOnce = 0;
    };

    void Accept(std::vector<News>& news);
    double GetStall() const;  // seconds until something comes through again
    void Count(in_addr_t address, double bytes);
    bool Hear(GuestId id, Guest& guest, std::vector<News>& news);  // false: it has left
    bool Speak(Guest& guest);

    const Line m_Line;
    double m_Now = 0, m_NextSecond = 0;
    std::map<in_addr_t, double> m_Said;  // bytes, in this second
    int m_Door, m_Port;
    GuestId m_LastId = 0;
    std::map<GuestId, Guest> m_Guests;
};

}  // namespace game::server
