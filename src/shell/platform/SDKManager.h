#pragma once

#include "core/Event.h"
#include "engine/Component.h"

namespace game {

// Whose accounts and payment the game is built for.
enum class CorvelSDKType : int32_t { NotUse, Domestic, OutSea, Tishen, JuHe };
std::span<const EnumName> NamesOf(CorvelSDKType);

enum class SHOWACCOUNTCENTER : int32_t { UNKNOWN = -1, NOSUPPROT, SUPPORT };

// Login, accounts and payment, which lie on the phone's own side. Scripts ask here, and hear the answers from
// the events. Texts pass through unread. Without a phone nothing is asked.
class SDKManager final : public Component {
public:
    static const ClassOf<SDKManager, Component> s_Class;
    static Ptr<SDKManager> GetInstance() { return mInstance.Get(); }

    bool IsUseSDK() const { return m_SDKUseType != CorvelSDKType::NotUse; }
    bool GetIsInItSucess();  // also true where there is nothing to wait for
    std::string GetChannel();

    void LoginCorvelAccount();
    void CorvelChangeAccount();
    void CorvelPay(const std::string& order);
    void JuHeLogin() { SDKCall("LoginAccount"); }
    void JuHeChangeUsn() { SDKCall("changeUsn"); }
    void JuHePay(const std::string& order) { SDKCall("pay", {order}); }
    void JuHeExit() { SDKCall("Exit"); }
    void CorvelCustomServer(const std::string& request) { SDKCall("StartCc", {request}); }
    void CorvelLevelUp(const std::string& report) { SDKCall("LevelUp", {report}); }
    void ReportRoleInfo(const std::string& role) { SDKCall("ReportRoleInfo", {role}); }
    void SubmitRoleData(const std::string& role) { SDKCall("SubmitRoleData", {role}); }

    void ShowAccountCenter() { SDKCall("ShowAccountcenter"); }
    bool IsSupprotShowAccountCenter() const {
        return m_isSupportShowAccountCenter == SHOWACCOUNTCENTER::SUPPORT;
    }
    bool IsSupportExit() const { return m_isSupportExit; }
    bool IsSupportChangeAccount() const { return m_isSupportChangeAccount; }

    // Scripts add functions, which take one text. Nothing raises the last two.
    std::vector<ScriptRef> OnSDKLoginResultEvent, OnSDKLogoutEvent, OnSDKPayResultEvent, OnSDKApplyExit;

private:
    template <class T, class Parent>
    friend struct ClassOf;

    void OnCreated() override;
    void OnStart() override;
    bool HasAccounts() const {
        return m_SDKUseType == CorvelSDKType::Domestic || m_SDKUseType == CorvelSDKType::JuHe;
    }
    Value SDKCall(const std::string& method, std::initializer_list<std::string> arguments = {});

    // Questions whose answers come later, and the phone's calls.
    void GetIsSupportExitFromAndroid() { SDKCall("isSupportExit"); }
    void GetIsSupportShowAccountCenterFromAndroid();
    void GetIsSupportChangeAccount() { SDKCall("IsSupportChangeAccount"); }
    void AndroidSetIsSupportExit(const std::string& answer) { m_isSupportExit = answer == "1"; }
    void AndroidSetIsSupportShowAccountCenter(const std::string& answer);
    void AndroidSetIsSupportChangeAccount(const std::string& answer) {
        m_isSupportChangeAccount = answer == "1";
    }
    static void Raise(std::vector<ScriptRef> event, const Value& text);
    void OnLogin(const std::string& result) { Raise(OnSDKLoginResultEvent, result); }
    void OnLogout() { Raise(OnSDKLogoutEvent, {}); }
    void SDKReceive(const std::string&) {}

    static Ref<SDKManager> mInstance;
    CorvelSDKType m_SDKUseType = CorvelSDKType::NotUse;
    SHOWACCOUNTCENTER m_isSupportShowAccountCenter = SHOWACCOUNTCENTER::UNKNOWN;
    bool m_isSupportExit = false;
    bool m_isSupportChangeAccount = false;
};

}  // namespace game
