#include "shell/platform/SDKManager.h"

#include "base/Log.h"
#include "engine/Preferences.h"
#include "engine/device/Device.h"

namespace game {

std::span<const EnumName> NamesOf(CorvelSDKType) {
    static constexpr EnumName names[] = {
        {"NotUse", 0}, {"Domestic", 1}, {"OutSea", 2}, {"Tishen", 3}, {"JuHe", 4}};
    return names;
}

Ref<SDKManager> SDKManager::mInstance;

#define METHOD(name) Method(#name, &SDKManager::name)
const ClassOf<SDKManager, Component> SDKManager::s_Class{
    "SDKManager",
    Function("GetInstance", &SDKManager::GetInstance),
    Field("SDKUseType", &SDKManager::m_SDKUseType),
    Property("IsUseSDK", &SDKManager::IsUseSDK),
    Property("IsSupprotShowAccountCenter", &SDKManager::IsSupprotShowAccountCenter),
    Property("IsSupportExit", &SDKManager::IsSupportExit),
    Property("IsSupportChangeAccount", &SDKManager::IsSupportChangeAccount),
    METHOD(GetIsInItSucess),
    METHOD(GetChannel),
    METHOD(LoginCorvelAccount),
    METHOD(CorvelChangeAccount),
    METHOD(CorvelPay),
    METHOD(JuHeLogin),
    METHOD(JuHeChangeUsn),
    METHOD(JuHePay),
    METHOD(JuHeExit),
    METHOD(CorvelCustomServer),
    METHOD(CorvelLevelUp),
    METHOD(ReportRoleInfo),
    METHOD(SubmitRoleData),
    METHOD(ShowAccountCenter),
    METHOD(GetIsSupportExitFromAndroid),
    METHOD(GetIsSupportShowAccountCenterFromAndroid),
    METHOD(GetIsSupportChangeAccount),
    Field("OnSDKLoginResultEvent", &SDKManager::OnSDKLoginResultEvent),
    Field("OnSDKLogoutEvent", &SDKManager::OnSDKLogoutEvent),
    Field("OnSDKPayResultEvent", &SDKManager::OnSDKPayResultEvent),
    Field("OnSDKApplyExit", &SDKManager::OnSDKApplyExit),
    // What the phone calls.
    Method("CorvelLoginSuccess", &SDKManager::OnLogin),
    Method("JuHeLoginCallBack", &SDKManager::OnLogin),
    Method("CorvelLogoutSuccess", &SDKManager::OnLogout),
    Method("LoginOutCallBack", &SDKManager::OnLogout),
    METHOD(AndroidSetIsSupportExit),
    METHOD(AndroidSetIsSupportShowAccountCenter),
    METHOD(AndroidSetIsSupportChangeAccount),
    METHOD(SDKReceive),
};

void SDKManager::OnCreated() {
    mInstance = this;
    GetWorld().Get<Device>().SetReceiver(this);
}

void SDKManager::OnStart() {
    if (m_SDKUseType != CorvelSDKType::JuHe) return;
    GetIsSupportExitFromAndroid();
    GetIsSupportShowAccountCenterFromAndroid();
    GetIsSupportChangeAccount();
}

Value SDKManager::SDKCall(const std::string& method, std::initializer_list<std::string> arguments) {
    return GetWorld().Get<Device>().Call(method, arguments);
}

// A listener may change the list.
void SDKManager::Raise(std::vector<ScriptRef> event, const Value& text) {
    for (const ScriptRef& listener : event) LogErrors("account event", [&] { listener->Call({&text, 1}); });
}

bool SDKManager::GetIsInItSucess() {
    constexpr const char* kKey = "JuHeInItSuccess";
    if (!HasAccounts()) return true;
    const bool isRemembered = m_SDKUseType == CorvelSDKType::JuHe;
    Preferences& preferences = GetWorld().Get<Preferences>();
    if (isRemembered && !preferences.GetText(kKey).empty()) return true;
    const Value answer = SDKCall("IsInitSuccess");
    if (!answer || !answer.ToBool()) return false;
    if (isRemembered) preferences.SetText(kKey, "1");
    return true;
}

std::string SDKManager::GetChannel() {
    const Value answer = HasAccounts() ? SDKCall("GetChannel") : Value();
    return answer ? answer.As<std::string>() : "";
}

void SDKManager::LoginCorvelAccount() {
    if (HasAccounts()) JuHeLogin();
}
void SDKManager::CorvelChangeAccount() {
    if (HasAccounts()) JuHeChangeUsn();
}
void SDKManager::CorvelPay(const std::string& order) {
    if (HasAccounts()) JuHePay(order);
}

void SDKManager::GetIsSupportShowAccountCenterFromAndroid() {
    if (m_isSupportShowAccountCenter == SHOWACCOUNTCENTER::UNKNOWN) SDKCall("IsSupportShowAccountCenter");
}
void SDKManager::AndroidSetIsSupportShowAccountCenter(const std::string& answer) {
    m_isSupportShowAccountCenter = answer == "1" ? SHOWACCOUNTCENTER::SUPPORT : SHOWACCOUNTCENTER::NOSUPPROT;
}

}  // namespace game
