/*
 * Serves many TCP connections without waiting on any of them. The owner calls Update again and
 * again: it takes in new connections, reads what each has sent, sends what is due, and returns the
 * news of all this. Say puts a packet into m_OnTheWay with the time from which it may go; Speak
 * moves what is due to m_ToSay and hands that to the socket. Only Update erases a guest, so Say,
 * Cut and SendOff just leave marks for it, and an id stays known until its Left is told.
 */
#include "Guests.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <iostream>
#include <system_error>

#include "base/records/Codec.h"

namespace game::server {
namespace {

constexpr size_t kMostToSay = 8'000'000;  // who does not read that much is gone
constexpr int kMostGuests = 64;           // half of them from one address
constexpr int kAtOnce = 10;               // packets for a guest in an update; more are cheaper together
constexpr int kMostReports = 10;          // of one guest: who sends rubbish may do it for days
// Bytes. A game says 1,500 in a second, in 32 words; a word and a line make work, however short they are.
constexpr size_t kMostAtOnce = 5'000;  // of one guest
// An address reaches the limit with 1,000 packets in a second, as 1,000 x 100 = 100,000, or with
// five new lines, as 5 x 20,000 is the same; the bytes themselves come on top.
constexpr double kMostInASecond = 100'000, kWord = 100, kNewLine = 20'000, kTold = 0.1;

[[noreturn]] void Fail(const std::string& what) {
    throw std::system_error(errno, std::generic_category(), what);
}

}  // namespace

Guests::Guests(int port, const Line& line, const std::string& at)
    : m_Line(line), m_Door(socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    if (inet_pton(AF_INET, at.c_str(), &address.sin_addr) != 1)
        throw std::invalid_argument("'" + at + "' is no address of this machine");
    const int again = 1;
    setsockopt(m_Door, SOL_SOCKET, SO_REUSEADDR, &again, sizeof again);
    socklen_t size = sizeof address;
    if (m_Door < 0 || bind(m_Door, reinterpret_cast<sockaddr*>(&address), size) != 0 ||
        listen(m_Door, 8) != 0)
        Fail("port " + std::to_string(port));
    // For port 0 the system has chosen one only now, so the real number is read back.
    getsockname(m_Door, reinterpret_cast<sockaddr*>(&address), &size);
    m_Port = ntohs(address.sin_port);
}

Guests::~Guests() {
    for (const auto& [id, guest] : m_Guests) close(guest.m_Socket);
    close(m_Door);
}

std::vector<Guests::News> Guests::Update(double now) {
    m_Now = now;
    if (now >= m_NextSecond) {
        m_NextSecond = now + 1;
        m_Said.clear();
    }
    std::vector<News> news;
    Accept(news);
    for (auto it = m_Guests.begin(); it != m_Guests.end();) {
        auto& [id, guest] = *it;
        // The Speak below is the first of the ten for this round, so nine calls of Say can still
        // send at once before the next update.
        guest.m_AtOnce = 0;
        // The order counts: a cut guest is neither heard nor spoken to, and whoever must go is let
        // go only after Speak has emptied both queues.
        if (!guest.m_IsCut && Hear(id, guest, news) && Speak(guest) &&
            !(guest.m_MustGo && guest.m_ToSay.empty() && guest.m_OnTheWay.empty())) {
            ++it;
            continue;
        }
        news.push_back({id, What::Left, {}});
        close(guest.m_Socket);
        it = m_Guests.erase(it);
    }
    return news;
}

void Guests::Accept(std::vector<News>& news) {
    sockaddr_in from{}, called{};
    socklen_t size = sizeof from;
    for (int guest; (guest = accept4(m_Door, reinterpret_cast<sockaddr*>(&from), &size,
                                     SOCK_NONBLOCK | SOCK_CLOEXEC)) >= 0;) {
        getsockname(guest, reinterpret_cast<sockaddr*>(&called), &size);
        // Whoever comes from the address that he has called sits on this machine. He gets kOwn and
        // is exempt from the tally and from the limit of 32 for one address, but not from the 64
        // in all.
        const bool isOwn = from.sin_addr.s_addr == called.sin_addr.s_addr;
        const in_addr_t address = isOwn ? kOwn : from.sin_addr.s_addr;
        const auto neighbours =
            std::ranges::count_if(m_Guests, [&](const auto& one) { return one.second.m_Address == address; });
        if (m_Guests.size() >= kMostGuests || (!isOwn && neighbours >= kMostGuests / 2)) {
            close(guest);
            continue;
        }
        // Some lines are silent for hours, so it is the system that asks whether anybody is still there.
        constexpr int kYes = 1, kSilence = 30, kBetween = 5, kQuestions = 4;  // seconds
        // In milliseconds: 1000 x (30 + 5 x 4) = 50,000, so data that nobody acknowledges ends the
        // line after about as long as silence does.
        constexpr int kLongest = 1000 * (kSilence + kBetween * kQuestions);   // also for who reads nothing
        setsockopt(guest, IPPROTO_TCP, TCP_NODELAY, &kYes, sizeof kYes);
        setsockopt(guest, SOL_SOCKET, SO_KEEPALIVE, &kYes, sizeof kYes);
        setsockopt(guest, IPPROTO_TCP, TCP_KEEPIDLE, &kSilence, sizeof kSilence);
        setsockopt(guest, IPPROTO_TCP, TCP_KEEPINTVL, &kBetween, sizeof kBetween);
        setsockopt(guest, IPPROTO_TCP, TCP_KEEPCNT, &kQuestions, sizeof kQuestions);
        setsockopt(guest, IPPROTO_TCP, TCP_USER_TIMEOUT, &kLongest, sizeof kLongest);
        m_Guests[++m_LastId].m_Socket = guest;
        m_Guests[m_LastId].m_Address = address;
        Count(address, kNewLine);
        news.push_back({m_LastId, What::Came, {}, address});
    }
}

double Guests::GetStall() const {
    if (m_Line.m_StallEvery <= 0) return 0;
    // With a stall of 0.2 every 10 seconds, at 20.05 the remainder is 0.05 and 0.15 is left; from
    // 20.2 to 30 the difference is not above 0 and counts as 0.
    return std::max(0.0, m_Line.m_StallFor - std::fmod(m_Now, m_Line.m_StallEvery));
}

void Guests::Count(in_addr_t address, double bytes) {
    if (address != kOwn) m_Said[address] += bytes;
}

// What is too much now is heard later.
bool Guests::Hear(GuestId id, Guest& guest, std::vector<News>& news) {
    const auto said = m_Said.find(guest.m_Address);
    if (GetStall() > 0 || (said != m_Said.end() && said->second > kMostInASecond)) return true;
    static char bytes[kMostAtOnce];
    const ssize_t size = recv(guest.m_Socket, bytes, sizeof bytes, 0);
    if (size < 0) return errno == EWOULDBLOCK || errno == EINTR;
    Count(guest.m_Address, static_cast<double>(size));
    guest.m_Heard.Add({bytes, static_cast<size_t>(size)});
    for (std::string_view body; guest.m_Heard.Next(body); Count(guest.m_Address, kWord))
        news.push_back({id, What::Said, std::string(body)});
    // Size 0 means that the other side has closed; whole packets that came before are already in
    // the news by then, ahead of Left.
    return size > 0 && !guest.m_Heard.IsBroken();
}

bool Guests::Say(GuestId id, int32_t message, const Record& record) {
    const auto found = m_Guests.find(id);
    std::string content;
    if (found == m_Guests.end() || !EncodeRecord(record, content)) return false;
    Guest& guest = found->second;
    const std::string body = PacketToBin(static_cast<uint16_t>(message), content);
    if (guest.m_MustGo || guest.m_IsCut || body.size() > kLongestPacketBody) return false;
    Count(guest.m_Address, static_cast<double>(body.size()) * kTold);
    // These times never fall as long as m_Now does not: during a stall, m_Now + GetStall() stays
    // at the stall's end. Speak relies on it, since it looks only at the front.
    guest.m_OnTheWay.emplace_back(m_Now + m_Line.m_Delay + GetStall(), PacketOf(body));
    guest.m_IsCut = !Speak(guest) || guest.m_ToSay.size() > kMostToSay;
    return !guest.m_IsCut;
}

bool Guests::IsBehind(GuestId id) const {
    const auto found = m_Guests.find(id);
    return found != m_Guests.end() && !found->second.m_ToSay.empty();
}

bool Guests::Speak(Guest& guest) {
    for (; !guest.m_OnTheWay.empty() && guest.m_OnTheWay.front().first <= m_Now; guest.m_OnTheWay.pop_front())
        guest.m_ToSay += guest.m_OnTheWay.front().second;
    if (++guest.m_AtOnce > kAtOnce) return true;
    while (!guest.m_ToSay.empty()) {
        const ssize_t size = send(guest.m_Socket, guest.m_ToSay.data(), guest.m_ToSay.size(), MSG_NOSIGNAL);
        if (size < 0) return errno == EWOULDBLOCK || errno == EINTR;
        guest.m_ToSay.erase(0, static_cast<size_t>(size));
    }
    return true;
}

void Guests::SendOff(GuestId id) {
    const auto found = m_Guests.find(id);
    if (found != m_Guests.end()) found->second.m_MustGo = true;
}

void Guests::Cut(GuestId id) {
    const auto found = m_Guests.find(id);
    if (found != m_Guests.end()) found->second.m_IsCut = true;
}

void Guests::Report(GuestId id, const std::string& who, const std::string& what) {
    const auto found = m_Guests.find(id);
    if (found == m_Guests.end() || ++found->second.m_Reports > kMostReports) return;
    std::string line = (who + " " + what).substr(0, 200);
    // The byte is compared as unsigned, so the bytes of UTF-8 letters beyond ASCII, all above 127,
    // stay; as signed ones they would be negative and turn into '?'.
    std::ranges::replace_if(
        line, [](unsigned char letter) { return letter < ' ' || letter == 127; }, '?');
    std::cout << line << std::endl;
}

}  // namespace game::server
