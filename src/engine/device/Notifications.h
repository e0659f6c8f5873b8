#pragma once

#include <ctime>
#include <functional>
#include <set>

#include "engine/World.h"

namespace game {

enum class NotificationStatus { Unavailable = -1, Unknown, Scheduled, Delivered };

struct NotificationChannel {
    std::string m_Id;
    std::string m_Name;
    std::string m_Description;
};

struct Notification {
    std::string m_Title;
    std::string m_Text;
    std::time_t m_Time = 0;  // one that has passed fires at once
    std::string m_SmallIcon{};
    std::string m_LargeIcon{};
    int32_t m_Badge = 0;
};

// What the game announces to its player at a certain time. On a desktop that happens while the game runs.
class Notifications final : public System {
public:
    explicit Notifications(World& world) : System(world, {Phase::End}) {}

    void RegisterChannel(const NotificationChannel& channel) { m_Channels.insert(channel.m_Id); }
    int32_t Schedule(const Notification& notification,
                     const std::string& channel);  // its id; 0: no such channel
    NotificationStatus GetStatus(int32_t id) const;
    void Cancel(int32_t id) { m_Entries.erase(id); }
    void CancelAll() { m_Entries.clear(); }

    // Puts one before the player; a run without a window leaves it empty.
    std::function<void(const Notification&)> m_Show;

private:
    struct Entry {
        Notification m_Notification;
        bool m_Delivered = false;
    };

    void Run(Phase phase) override;

    std::set<std::string> m_Channels;
    std::map<int32_t, Entry> m_Entries;
    int32_t m_LastId = 0;
};

// Lets the desktop show it, if that can.
void ShowOnDesktop(const Notification& notification);

}  // namespace game
