#include "engine/device/Device.h"

#include <gtest/gtest.h>

#include "base/Log.h"
#include "base/Xml.h"
#include "engine/device/Facts.h"
#include "engine/device/Notifications.h"
#include "engine/device/ProtectedStore.h"

namespace game {
namespace {

struct Phone : DeviceBridge {
    Value Call(const std::string& method, std::span<const std::string> arguments) override {
        if (method == "GetChannel") return std::string("test");
        if (method == "Count") return static_cast<int32_t>(arguments.size());
        return {};
    }
};

struct Account : Live {
    static const ClassOf<Account> s_Class;
    Account() : Live(&s_Class) {}
    void LoginSuccess(const std::string& text) { m_Told += "login " + text + ";"; }
    void Logout() { m_Told += "logout;"; }
    void Fail() { throw std::runtime_error("no account"); }
    std::string m_Told;
};
const ClassOf<Account> Account::s_Class{
    "Account",
    Method("LoginSuccess", &Account::LoginSuccess),
    Method("Logout", &Account::Logout),
    Method("Fail", &Account::Fail),
    Field("Told", &Account::m_Told),
};

TEST(Device, CallsGoBothWaysByName) {
    World world;
    Device& device = world.Get<Device>();
    EXPECT_FALSE(device.Call("GetChannel"));  // on a desktop
    device.SetBridge(std::make_unique<Phone>());
    EXPECT_EQ(device.Call("GetChannel").ToText(), "test");
    EXPECT_EQ(device.Call("Count", {"a", "b"}).ToInt(), 2);
    EXPECT_FALSE(device.Call("Other"));

    TakeLog();
    {
        Account account;
        device.SetReceiver(&account);
        for (const char* method : {"LoginSuccess", "Fail", "Unknown", "Told", "Logout"})
            device.Receive(method, "7");
        EXPECT_EQ(account.m_Told, "");  // not before the next frame
        world.Step(0.02f);
        EXPECT_EQ(account.m_Told, "login 7;logout;");
    }
    const std::string log = TakeLog();
    for (const char* part : {"Fail", "no account", "Unknown", "Told"}) EXPECT_NE(log.find(part), log.npos);
    device.Receive("Logout", "");  // nobody is there any more
    world.Step(0.02f);
}

TEST(Device, KnowsTheMachine) {
    EXPECT_FALSE(GetDeviceName().empty());
    EXPECT_TRUE(GetDeviceSystem().starts_with("Linux "));
    EXPECT_EQ(GetDeviceId().size(), 32u);
    EXPECT_EQ(GetDeviceId(), GetDeviceId());
    EXPECT_GE(GetBatteryPercent(), -1);
    EXPECT_LE(GetBatteryPercent(), 100);
    bool hasLoopback = false;
    for (const NetworkInterface& interface : GetNetworkInterfaces())
        hasLoopback |= interface.m_Name == "lo" && interface.m_V4 == std::vector<std::string>{"127.0.0.1"} &&
                       interface.m_HardwareAddress == std::array<uint8_t, 6>{};
    EXPECT_TRUE(hasLoopback);
}

TEST(Device, NotificationsFireWhenTheirTimeHasCome) {
    World world;
    Notifications& notifications = world.Get<Notifications>();
    std::string shown;
    notifications.m_Show = [&](const Notification& notification) {
        shown += notification.m_Title;
        notifications.CancelAll();  // may do anything
    };
    const std::time_t now = std::time(nullptr);
    EXPECT_EQ(notifications.Schedule({"a", "", now}, "channel"), 0);
    notifications.RegisterChannel({"channel", "Default", ""});
    const int32_t later = notifications.Schedule({"later", "", now + 3600}, "channel");
    EXPECT_GT(later, 0);
    world.Step(0.02f);
    EXPECT_EQ(notifications.GetStatus(later), NotificationStatus::Scheduled);

    const int32_t past = notifications.Schedule({"past", "", now - 5}, "channel");
    world.Step(0.02f);
    EXPECT_EQ(shown, "past");
    EXPECT_EQ(notifications.GetStatus(later), NotificationStatus::Unknown);

    notifications.m_Show = {};
    const int32_t unseen = notifications.Schedule({"unseen", "", now}, "channel");
    EXPECT_NE(unseen, past);
    world.Step(0.02f);
    EXPECT_EQ(notifications.GetStatus(unseen), NotificationStatus::Delivered);
    notifications.Cancel(unseen);
    EXPECT_EQ(notifications.GetStatus(unseen), NotificationStatus::Unknown);
}

TEST(Device, SecretsAreKeptInMemoryWithoutAKeyring) {
    World world;
    ProtectedStore& store = world.Get<ProtectedStore>();
    EXPECT_FALSE(store.Get("password"));
    store.Set("password", "火 1");
    EXPECT_EQ(store.Get("password"), "火 1");
    store.Erase("password");
    EXPECT_FALSE(store.Get("password"));
}

TEST(Xml, ReadsListsAndNamesTheFault) {
    const pugi::xml_document list =
        ReadXml("<?xml version='1.0'?>\n<All n='2'><File a='火&amp;'/><File a='b'/></All>");
    std::string all;
    for (const pugi::xml_node file : list.document_element().children("File"))
        all += file.attribute("a").value();
    EXPECT_EQ(all, "火&b");
    for (const char* wrong : {"", "no list", "<All>\n<File>\n</All>", "<All"})
        EXPECT_THROW(ReadXml(wrong), std::exception) << wrong;
    try {
        ReadXml("<All>\n<File>\n</All>");
    } catch (const std::exception& error) {
        EXPECT_TRUE(std::string(error.what()).starts_with("line 3: ")) << error.what();
    }
}

}  // namespace
}  // namespace game
