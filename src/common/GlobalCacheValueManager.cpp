#include "common/GlobalCacheValueManager.h"

#include <optional>

#include "core/Class.h"

namespace game {
namespace {

using Cache = GlobalCacheValueManager;

template <auto* Variable>
Member Static(const char* name) {
    using T = std::remove_reference_t<decltype(*Variable)>;
    return Property(
        name, +[]() -> T { return *Variable; }, +[](T value) { *Variable = value; });
}

// A text without a value until it is set.
template <std::string* Variable>
Member Login(const char* name) {
    return Property(
        name, +[] { return Variable->empty() ? std::nullopt : std::optional(*Variable); },
        +[](std::optional<std::string> text) { *Variable = text.value_or(""); });
}

}  // namespace

std::string Cache::GetChannelText(const std::string& name) {
    const auto found = m_ChannelTexts.find(name);
    return found == m_ChannelTexts.end() ? std::string() : found->second;
}
void Cache::SetChannelText(const std::string& name, const std::string& text) { m_ChannelTexts[name] = text; }

// clang-format off
// What the channels that sell the game hand over. The last four begin as an empty text.
#define CHANNEL_TEXTS(X) \
    X(ChannelQToken_Key) X(Token_KeyChannelS) X(Token_keyChannelB) X(Token_KeyChannelBNet) X(UID_KeyChannelS) \
    X(UID_KeyChannelB) X(UID_KeyChannelBNet) X(CUR_BILL_NO) X(Token_KeyChannelC) X(UID_KeyChannelC) \
    X(Token_ChannelD) X(Token_ChannelE) X(UID_ChannelE) X(OpenID_ChannelF) X(Auth_KeyChannelF) \
    X(Token_KeyChannelF) X(Token_ChannelG) X(Token_ChannelH) X(Token_keyChannelI) X(Token_keyChannelJ) \
    X(UID_ChannelK) X(Token_keyChannelK) X(Token_keyChannelL) X(UID_ChannelL) X(Token_keyChannelM) \
    X(UID_ChannelM) X(UID_ChannelN) X(Token_keyChannelN) X(Token_keyChannelO)
#define EMPTY_CHANNEL_TEXTS(X) X(Phone_IMei) X(Phont_Mac) X(Token_keyChannelP) X(Token_UserIDChannelR)
// clang-format on

#define STATIC(name) Static<&Cache::name>(#name)
#define LOGIN(name) Login<&Cache::name>(#name)
#define CHANNEL_TEXT(name)                                            \
    Property(                                                         \
        #name,                                                        \
        +[] {                                                         \
            const std::string text = Cache::GetChannelText(#name);    \
            return text.empty() ? std::nullopt : std::optional(text); \
        },                                                            \
        +[](std::optional<std::string> text) { Cache::SetChannelText(#name, text.value_or("")); }),
#define EMPTY_CHANNEL_TEXT(name)                             \
    Property(                                                \
        #name, +[] { return Cache::GetChannelText(#name); }, \
        +[](const std::string& text) { Cache::SetChannelText(#name, text); }),

const ClassInfo kGlobalCacheValueManager{
    "GlobalCacheValueManager",
    nullptr,
    {
        CHANNEL_TEXTS(CHANNEL_TEXT) EMPTY_CHANNEL_TEXTS(EMPTY_CHANNEL_TEXT)  //
        STATIC(m_CanSync),
        STATIC(CanRotateCamera),
        STATIC(JoysticFingerIndex),
        STATIC(JoyRun),
        STATIC(CanClickTime),
        STATIC(MPValue),
        STATIC(IsCloseGuide),
        STATIC(IsAStarCheck),
        STATIC(RideCD),
        STATIC(UseRideCD),
        STATIC(IsRide),
        STATIC(CanWalkDistance),
        STATIC(CanAutoControl),
        STATIC(IsCreateNewPlayer),
        STATIC(m_LastConnectTime),
        STATIC(m_OnlyMineSystemChat),
        STATIC(m_CanShowPathFindTips),
        STATIC(IsShowHPPoolEmptyTips),
        STATIC(m_UseMedicinePercent),
        STATIC(m_AutoUseMedicine),
        STATIC(m_AutoReplaceMedicine),
        STATIC(m_CurEquipMedicine),
        STATIC(LastSelectIndex),
        STATIC(CameraFollowType),
        STATIC(m_3DModeCameraDis),
        STATIC(IsCloseLab),
        STATIC(m_LastDataLevelSendInfo),
        LOGIN(account),
        LOGIN(ip),
        STATIC(port),
        LOGIN(token),
        STATIC(state),
        LOGIN(gameCheck),
        LOGIN(hash),
        LOGIN(userId),
        STATIC(isGreenHandCheck),
        LOGIN(userName),
        LOGIN(password),
        STATIC(serverRealmID),
        STATIC(isUsePortal),
        STATIC(isTempAccount),
        STATIC(whiteListFlag),
    }};

}  // namespace game
