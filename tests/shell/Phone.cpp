/*
 * Tests what the game asks of the phone and what the phone reports back: accounts, notifications,
 * battery, reception, network addresses and notices. TestPhone takes the place of the platform's
 * bridge and writes down each call, while Listener takes the place of script functions and writes
 * down what it hears. Calls go out through the Device at once; messages from the phone go in
 * through Device::Receive and are seen after the next step.
 */
#include "ShellTest.h"
#include "engine/Preferences.h"
#include "engine/device/Device.h"
#include "engine/device/Notifications.h"
#include "shell/platform/DeviceUtils.h"
#include "shell/platform/Notice.h"
#include "shell/platform/NotificationSender.h"
#include "shell/platform/SDKManager.h"

namespace game {
namespace {

// Answers with what the test has set, and notes what it was asked.
struct TestPhone final : DeviceBridge {
    // The lookup with [] creates an empty Value for a method that has no answer set, so an
    // unprepared call is still answered.
    std::map<std::string, Value> m_Answers;
    // Each method and each argument is followed by a space, so a payment reads "pay {5} ". The
    // tests compare this text whole, which checks the order of calls as well.
    std::string m_Calls;

    Value Call(const std::string& method, std::span<const std::string> arguments) override {
        m_Calls += method + " ";
        for (const std::string& argument : arguments) m_Calls += argument + " ";
        return m_Answers[method];
    }
};

// Stands for a script's function.
struct Listener final : ScriptValue {
    explicit Listener(std::string& heard) : m_Heard(heard) {}
    Value Call(std::span<const Value> args, Results*) override {
        // The first argument is read without a look at the count, so a caller has to pass at least
        // one. One that tests false is noted as "out ", which is how a logout shows up.
        m_Heard += args[0] ? std::string(args[0].ToText()) + " " : "out ";
        return {};
    }
    Value Get(std::string_view) override { return {}; }
    std::string& m_Heard;
};

struct Phone : ShellTest {
    // The Device owns the bridge; this is only a way to look into it. It is null before Connect,
    // and after another SetBridge it must not be used until Connect has run again.
    TestPhone* m_Phone = nullptr;
    Device& m_Device = m_World.Get<Device>();
    std::string m_Heard;

    void Connect() {
        auto phone = std::make_unique<TestPhone>();
        // The plain pointer has to be taken before the move, which leaves the unique_ptr empty.
        m_Phone = phone.get();
        m_Device.SetBridge(std::move(phone));
    }
    // Hands out the notes and empties them, so that each check sees only the calls made since the
    // one before.
    std::string TakeCalls() { return std::exchange(m_Phone->m_Calls, {}); }
    SDKManager& Use(const std::string& type) {
        SDKManager& sdk = *Add("components: [SDKManager: {SDKUseType: " + type + "}]").Get<SDKManager>();
        // One listener serves logins and logouts, and a second one only logins. All of them write
        // into m_Heard, so a login is heard twice and a logout once.
        const ScriptRef listener = new Listener(m_Heard);
        sdk.OnSDKLoginResultEvent = {listener, new Listener(m_Heard)};
        sdk.OnSDKLogoutEvent = {listener};
        // The component starts in this step and may already question the phone, so those calls are
        // in the notes when Use returns.
        m_World.Step(0.02f);
        return sdk;
    }
    void Receive(const char* method, const char* text) {
        m_Device.Receive(method, text);
        m_World.Step(0.02f);
    }
};

TEST_F(Phone, IsAskedOnlyForTheAccountsThatTheGameIsBuiltFor) {
    struct Case {
        const char* type;
        bool isUsed, isReadyAlone;
        const char* calls;
    };
    // isReadyAlone is the readiness without a bridge. Only the last two types need the phone for
    // it, and only they pass login, change and payment on; the others stay silent even when used.
    for (const auto& [type, isUsed, isReadyAlone, calls] : std::initializer_list<Case>{
             {"NotUse", false, true, ""},
             {"OutSea", true, true, ""},
             {"Tishen", true, true, ""},
             {"Domestic", true, false, "LoginAccount changeUsn pay {5} "},
             {"JuHe", true, false, "LoginAccount changeUsn pay {5} "},
         }) {
        // Takes away the bridge of the round before, so that the manager starts without a phone.
        // Connecting only afterwards also keeps the questions of the start out of the calls
        // compared below.
        m_Device.SetBridge(nullptr);
        SDKManager& sdk = Use(type);
        EXPECT_EQ(sdk.IsUseSDK(), isUsed) << type;
        EXPECT_EQ(sdk.GetIsInItSucess(), isReadyAlone) << type;
        EXPECT_EQ(sdk.GetChannel(), "");
        Connect();
        sdk.LoginCorvelAccount();
        sdk.CorvelChangeAccount();
        sdk.CorvelPay("{5}");
        EXPECT_EQ(TakeCalls(), calls) << type;
        sdk.GetObject().Destroy();
    }
}

TEST_F(Phone, RemembersThatTheAggregatedAccountsAreReady) {
    Connect();
    SDKManager& sdk = Use("JuHe");
    EXPECT_EQ(TakeCalls(), "isSupportExit IsSupportShowAccountCenter IsSupportChangeAccount ");
    // A "no" is not kept, so the phone is asked again. The first "yes" goes into the Preferences,
    // and from then on the stored "1" answers without a call.
    m_Phone->m_Answers["IsInitSuccess"] = false;
    EXPECT_FALSE(sdk.GetIsInItSucess());
    m_Phone->m_Answers["IsInitSuccess"] = true;
    EXPECT_TRUE(sdk.GetIsInItSucess());
    EXPECT_EQ(m_World.Get<Preferences>().GetText("JuHeInItSuccess"), "1");
    TakeCalls();
    EXPECT_TRUE(sdk.GetIsInItSucess());
    EXPECT_EQ(TakeCalls(), "");

    // This type stores nothing: two questions make two calls.
    SDKManager& own = Use("Domestic");
    EXPECT_TRUE(own.GetIsInItSucess());
    EXPECT_TRUE(own.GetIsInItSucess());
    EXPECT_EQ(TakeCalls(), "IsInitSuccess IsInitSuccess ");
}

TEST_F(Phone, CallsBackInTheNextFrame) {
    const SDKManager& sdk = Use("JuHe");
    // Only the text "1" counts as yes; "true" does not.
    for (const auto& [answer, isSupported] :
         std::initializer_list<std::pair<const char*, bool>>{{"1", true}, {"true", false}, {"", false}}) {
        Receive("AndroidSetIsSupportExit", answer);
        Receive("AndroidSetIsSupportShowAccountCenter", answer);
        EXPECT_EQ(sdk.IsSupportExit(), isSupported) << answer;
        EXPECT_EQ(sdk.IsSupprotShowAccountCenter(), isSupported) << answer;
    }
    Receive("JuHeLoginCallBack", "{7}");
    Receive("LoginOutCallBack", "bye");
    Receive("CorvelLogoutSuccess", "");
    // Both kinds of logout message end in the same event, and the text "bye" is not passed on.
    EXPECT_EQ(m_Heard, "{7} {7} out out ") << "two functions hear of logins";
}

TEST_F(Phone, AnnouncesWhatScriptsSchedule) {
    Notifications& service = m_World.Get<Notifications>();
    service.RegisterChannel({"old", "", ""});
    // Due 100 s from now, so it is still waiting when the sender is first used and clears it away.
    const int32_t old = service.Schedule({"", "", std::time(nullptr) + 100}, "old");
    std::vector<int32_t> badges;
    service.m_Show = [&](const Notification& shown) { badges.push_back(shown.m_Badge); };

    const int64_t later = std::time(nullptr) + 1000;
    // later - 2000 is 1000 s in the past, so this one is due at the next step, while the second
    // has 1000 s to go.
    const int32_t first = NotificationSender::SendNotification("First", "", later - 2000, "", "");
    EXPECT_EQ(service.GetStatus(old), NotificationStatus::Unknown) << "of an earlier run";
    const int32_t second = NotificationSender::SendNotification("Second", "", later, "", "");
    EXPECT_FALSE(NotificationSender::CheckIsSend(second));
    m_World.Step(0.02f);
    // Only the first was due, and it is shown with the badge 1.
    EXPECT_EQ(badges, std::vector<int32_t>{1});

    // Sending another one drops those already shown, so the list keeps the second and the third.
    const int32_t third = NotificationSender::SendNotification("Third", "", later, "", "");
    EXPECT_EQ(service.GetStatus(first), NotificationStatus::Unknown) << "cleared away";
    EXPECT_EQ(m_World.Find("NotificationBehaviour")->Get<NotificationSender>()->m_AllNotification,
              (std::vector{second, third}));

    // The arguments are days from today, then hour, minute and second in local time. Hours end at
    // 23, and a count of days too large for a date throws instead of overflowing.
    const int64_t tomorrow = NotificationSender::GetNotificationTime(1, 8, 0, 0);
    EXPECT_GT(tomorrow, std::time(nullptr));
    EXPECT_EQ(std::localtime(&tomorrow)->tm_hour, 8);
    EXPECT_THROW(NotificationSender::GetNotificationTime(0, 24, 0, 0), std::invalid_argument);
    EXPECT_THROW(NotificationSender::GetNotificationTime(1 << 30, 8, 0, 0), std::invalid_argument);
}

TEST_F(Phone, TellsBatteryAndReception) {
    const auto& device = *Add("components: [MobileDevicenfoComponent]").Get<MobileDevicenfoComponent>();
    EXPECT_EQ(device.GetSingalStrength(), 0);
    EXPECT_EQ(device.GetBattery(), 0);
    Connect();
    // The strength is one less than the phone's level and does not fall below 0, so 1 gives 0 and
    // 4 gives 3.
    for (const auto& [answer, strength] : {std::pair(0, 0), std::pair(1, 0), std::pair(4, 3)}) {
        m_Phone->m_Answers["ObtainWifiInfo"] = answer;
        EXPECT_EQ(device.GetSingalStrength(), strength);
    }
    m_Phone->m_Answers["MonitorBatteryState"] = 57;
    // The phone tells percent, the component a fraction.
    EXPECT_FLOAT_EQ(device.GetBattery(), 0.57f);
}

TEST(DeviceUtils, ChoosesAmongTheInterfaces) {
    // The loopback entry has no hardware address and is passed over for the MAC. For the IP the
    // last address of the list wins, not the first.
    const DeviceUtils::Interfaces interfaces{
        {"lo", {}, {"127.0.0.1"}, {}}, {"eth0", {0x0a, 0xff, 0, 0, 0, 1}, {"10.0.0.2", "192.168.1.20"}, {}}};
    EXPECT_EQ(DeviceUtils::GetMacAddress(interfaces), "0AFF00000001");
    EXPECT_EQ(DeviceUtils::GetMacAddress({}), "");
    EXPECT_EQ(DeviceUtils::GetDeviceIP(interfaces, ADDRESSFAM::IPv4), "192.168.1.20");
    EXPECT_EQ(DeviceUtils::GetDeviceIP({}, ADDRESSFAM::IPv4), "");
}

TEST(Notices, AreReadWholeOrNotAtAll) {
    // A null or absent field becomes an empty text, so the empty object still counts as a notice.
    const NoticeList notices =
        OtherTool::GetNotice(R"({"list": [{"SendTime": "8:00", "Content": "你好", "MainTitle": null}, {}]})");
    ASSERT_EQ(notices.list.size(), 2u);
    EXPECT_EQ(notices.list[0].Content, "你好");
    EXPECT_EQ(notices.list[0].MainTitle, "");
    // A single entry of the wrong kind, such as a number for a time, empties the whole list, and
    // each failure leaves something in the log.
    for (const char* bad : {"", "[]", "{}", R"({"list": [{"SendTime": 8}]})", R"({"list": [7]})"}) {
        EXPECT_TRUE(OtherTool::GetNotice(bad).list.empty()) << bad;
        EXPECT_NE(TakeLog(), "") << bad;
    }
}

}  // namespace
}  // namespace game
