#include "shell/platform/NotificationSender.h"

#include <stdexcept>

#include "common/GameEntry.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "framework/BaseModule.h"

namespace game {
namespace {

constexpr const char* kChannel = "channel_id";

Ref<NotificationSender> Sender;  // stands once it is initialised

Notifications& GetService() { return GameEntry::Base->GetWorld().Get<Notifications>(); }
void CallPhone(const std::string& method) { GameEntry::Base->GetWorld().Get<Device>().Call(method); }

}  // namespace

const ClassOf<NotificationInfo> NotificationInfo::s_Class{
    "NotificationInfo",
    Field("title", &NotificationInfo::title),
    Field("text", &NotificationInfo::text),
    Field("dateTime", &NotificationInfo::dateTime),
    Field("smallIcon", &NotificationInfo::smallIcon),
    Field("largeIcon", &NotificationInfo::largeIcon),
};

void AndroidNotificationSender::Init() {
    if (Sender) return;
    Sender =
        &GameEntry::Base->GetWorld().GetRoot().AddChild("NotificationBehaviour").Add<NotificationSender>();
    ResetNotificationChannel();
    CallPhone("checkNotification");
}

void AndroidNotificationSender::ResetNotificationChannel() {
    if (Sender) Sender->m_NextBadge = 1;
    GetService().CancelAll();
    GetService().RegisterChannel({kChannel, "Default Channel", "Generic notifications"});
}

int32_t AndroidNotificationSender::SendNotification(const std::string& title, const std::string& text,
                                                    int32_t day, int32_t hour, int32_t minute, int32_t second,
                                                    const std::string& smallIcon,
                                                    const std::string& largeIcon) {
    return SendNotification(title, text, NotificationSender::GetNotificationTime(day, hour, minute, second),
                            smallIcon, largeIcon);
}

int32_t AndroidNotificationSender::SendNotification(const std::string& title, const std::string& text,
                                                    int64_t dateTime, const std::string& smallIcon,
                                                    const std::string& largeIcon) {
    return SendNotification({title, text, dateTime, smallIcon, largeIcon});
}

int32_t AndroidNotificationSender::SendNotification(const NotificationInfo& info) {
    Init();
    return GetService().Schedule(
        {info.title, info.text, info.dateTime, info.smallIcon, info.largeIcon, Sender->m_NextBadge++},
        kChannel);
}

bool AndroidNotificationSender::CheckIsSend(int32_t id) {
    const NotificationStatus status = GetService().GetStatus(id);
    if (status == NotificationStatus::Delivered) GetService().Cancel(id);
    return status != NotificationStatus::Scheduled;
}

int32_t NotificationSender::SendNotification(const std::string& title, const std::string& text,
                                             int64_t dateTime, const std::string& smallIcon,
                                             const std::string& largeIcon) {
    AndroidNotificationSender::Init();
    std::erase_if(Sender->m_AllNotification, CheckIsSend);
    const int32_t id =
        AndroidNotificationSender::SendNotification(title, text, dateTime, smallIcon, largeIcon);
    if (id != 0) Sender->m_AllNotification.push_back(id);
    return id;
}

int64_t NotificationSender::GetNotificationTime(int32_t day, int32_t hour, int32_t minute, int32_t second) {
    if (hour < 0 || hour > 23 || minute < 0 || minute > 59 || second < 0 || second > 59)
        throw std::invalid_argument("there is no such time of day");
    constexpr int32_t kFarthest = 36'500;  // days
    if (day < -kFarthest || day > kFarthest) throw std::invalid_argument("that day is too far off");
    const std::time_t now = std::time(nullptr);
    std::tm local;
    localtime_r(&now, &local);
    local.tm_mday += day;
    local.tm_hour = hour;
    local.tm_min = minute;
    local.tm_sec = second;
    local.tm_isdst = -1;  // as it is on that day
    return std::mktime(&local);
}

void NotificationSender::JumpToSelfStarting() { CallPhone("jumpStartInterface"); }

#define SEND(...) \
    Function("SendNotification", Overload<__VA_ARGS__>(&AndroidNotificationSender::SendNotification))
using Text = const std::string&;
const ClassInfo kAndroidNotificationSender{
    "AndroidNotificationSender",
    nullptr,
    {
        Function("Init", &AndroidNotificationSender::Init),
        Function("ResetNotificationChannel", &AndroidNotificationSender::ResetNotificationChannel),
        SEND(Text, Text, int32_t, int32_t, int32_t, int32_t, Text, Text),
        SEND(Text, Text, int64_t, Text, Text),
        SEND(const NotificationInfo&),
        Function("CheckIsSend", &AndroidNotificationSender::CheckIsSend),
    }};

const ClassOf<NotificationSender, Component> NotificationSender::s_Class{
    "NotificationSender",
    Function("SendNotification", &NotificationSender::SendNotification),
    Function("CheckIsSend", &NotificationSender::CheckIsSend),
    Function("GetNotificationTime", &NotificationSender::GetNotificationTime),
    Function("JumpToSelfStarting", &NotificationSender::JumpToSelfStarting),
};

}  // namespace game
