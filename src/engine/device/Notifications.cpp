#include "engine/device/Notifications.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "base/Log.h"

namespace game {

int32_t Notifications::Schedule(const Notification& notification, const std::string& channel) {
    if (!m_Channels.count(channel)) return 0;
    m_Entries[++m_LastId] = {notification};
    return m_LastId;
}

NotificationStatus Notifications::GetStatus(int32_t id) const {
    const auto found = m_Entries.find(id);
    if (found == m_Entries.end()) return NotificationStatus::Unknown;
    return found->second.m_Delivered ? NotificationStatus::Delivered : NotificationStatus::Scheduled;
}

void Notifications::Run(Phase) {
    const std::time_t now = std::time(nullptr);
    std::vector<Notification> due;
    for (auto& [id, entry] : m_Entries) {
        if (entry.m_Delivered || entry.m_Notification.m_Time > now) continue;
        entry.m_Delivered = true;
        due.push_back(entry.m_Notification);
    }
    for (const Notification& notification : due)
        if (m_Show) LogErrors("a notification", [&] { m_Show(notification); });
}

void ShowOnDesktop(const Notification& notification) {
    std::string name = "notify-send", sender = "--app-name=Sorvendal", end = "--";
    std::string title = notification.m_Title, text;
    for (const char c : notification.m_Text) {  // the desktop reads tags in it
        if (c == '<') text += "&lt;";
        else if (c == '&') text += "&amp;";
        else text += c;
    }
    char* const arguments[] = {name.data(), sender.data(), end.data(), title.data(), text.data(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, name.c_str(), nullptr, nullptr, arguments, environ) != 0) return;
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
}

}  // namespace game
