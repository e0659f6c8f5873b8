#pragma once

#include <ctime>

#include "engine/Component.h"

namespace game {

struct NotificationInfo {
    static const ClassOf<NotificationInfo> s_Class;

    std::string title;
    std::string text;
    int64_t dateTime = 0;   // as std::time_t and the scripts' os.time()
    std::string smallIcon;  // their names in the phone's package
    std::string largeIcon;
};

// Announcements on the phone, also while the game is closed. Each gives its number, or 0 when it is refused.
namespace AndroidNotificationSender {

void Init();  // at the first use; takes back what earlier runs have announced
void ResetNotificationChannel();
int32_t SendNotification(const std::string& title, const std::string& text, int32_t day, int32_t hour,
                         int32_t minute, int32_t second, const std::string& smallIcon,
                         const std::string& largeIcon);
int32_t SendNotification(const std::string& title, const std::string& text, int64_t dateTime,
                         const std::string& smallIcon, const std::string& largeIcon);
int32_t SendNotification(const NotificationInfo& info);
bool CheckIsSend(int32_t id);  // whether it has been shown; then it is also cleared away

}  // namespace AndroidNotificationSender

// The same for scripts, with a list of what is still to come.
class NotificationSender final : public Component {
public:
    static const ClassOf<NotificationSender, Component> s_Class;

    static int32_t SendNotification(const std::string& title, const std::string& text, int64_t dateTime,
                                    const std::string& smallIcon, const std::string& largeIcon);
    static bool CheckIsSend(int32_t id) { return AndroidNotificationSender::CheckIsSend(id); }
    static int64_t GetNotificationTime(int32_t day, int32_t hour, int32_t minute,
                                       int32_t second);  // `day` days from today
    static void JumpToSelfStarting();                    // the phone's setting for it

    std::vector<int32_t> m_AllNotification;
    int32_t m_NextBadge = 1;
};

extern const ClassInfo kAndroidNotificationSender;  // for scripts

}  // namespace game
