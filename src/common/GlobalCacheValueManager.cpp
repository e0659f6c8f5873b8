/*
 * Gives scripts access by name to the static flags and login values, and keeps the texts of the
 * channels. Each entry of the class table pairs a getter with a setter that work directly on the
 * shared static, so a script and C++ see each other's writes without any copying step. Channel
 * texts have no variables of their own: they share one map, whose keys are the very names under
 * which the scripts see them.
 */
#include "common/GlobalCacheValueManager.h"

#include "core/Class.h"

namespace game {
namespace {

using Cache = GlobalCacheValueManager;

// The variable is a template argument, so neither lambda captures anything and the unary plus can
// turn both into plain function pointers. T is the variable's own type; a member of a new type
// therefore needs no code here, only its line in the table.
template <auto* Variable>
Member Static(const char* name) {
    using T = std::remove_reference_t<decltype(*Variable)>;
    return Property(
        name, +[]() -> T { return *Variable; }, +[](T value) { *Variable = value; });
}

}  // namespace

// These four start as an empty text. Any other name has no value until it is set, which scripts
// can tell apart from an empty one.
std::map<std::string, std::optional<std::string>> Cache::m_ChannelTexts{
    {"Phone_IMei", ""}, {"Phont_Mac", ""}, {"Token_keyChannelP", ""}, {"Token_UserIDChannelR", ""}};

// The lookup uses operator[], so asking for an unknown name adds it without a value. Reading thus
// changes the map, and a mistyped name gives no value rather than an error. Case counts.
std::optional<std::string> Cache::GetChannelText(const std::string& name) { return m_ChannelTexts[name]; }
void Cache::SetChannelText(const std::string& name, const std::optional<std::string>& text) {
    m_ChannelTexts[name] = text;
}

// clang-format off
#define CHANNEL_TEXTS(X) \
    X(ChannelQToken_Key) X(Token_KeyChannelS) X(Token_keyChannelB) X(Token_KeyChannelBNet) X(UID_KeyChannelS) \
    X(UID_KeyChannelB) X(UID_KeyChannelBNet) X(CUR_BILL_NO) X(Token_KeyChannelC) X(UID_KeyChannelC) \
    X(Token_ChannelD) X(Token_ChannelE) X(UID_ChannelE) X(OpenID_ChannelF) X(Auth_KeyChannelF) \
    X(Token_KeyChannelF) X(Token_ChannelG) X(Token_ChannelH) X(Token_keyChannelI) X(Token_keyChannelJ) \
    X(UID_ChannelK) X(Token_keyChannelK) X(Token_keyChannelL) X(UID_ChannelL) X(Token_keyChannelM) \
    X(UID_ChannelM) X(UID_ChannelN) X(Token_keyChannelN) X(Token_keyChannelO) X(Phone_IMei) X(Phont_Mac) \
    X(Token_keyChannelP) X(Token_UserIDChannelR)
// clang-format on

#define STATIC(name) Static<&Cache::name>(#name)
// The macro brings its own trailing comma, because CHANNEL_TEXTS sets its entries side by side
// with nothing between them.
#define CHANNEL_TEXT(name)                                   \
    Property(                                                \
        #name, +[] { return Cache::GetChannelText(#name); }, \
        +[](std::optional<std::string> text) { Cache::SetChannelText(#name, text); }),

const ClassInfo kGlobalCacheValueManager{
    "GlobalCacheValueManager",
    nullptr,
    {
        CHANNEL_TEXTS(CHANNEL_TEXT)  //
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
        STATIC(account),
        STATIC(ip),
        STATIC(port),
        STATIC(token),
        STATIC(state),
        STATIC(gameCheck),
        STATIC(hash),
        STATIC(userId),
        STATIC(isGreenHandCheck),
        STATIC(userName),
        STATIC(password),
        STATIC(serverRealmID),
        STATIC(isUsePortal),
        STATIC(isTempAccount),
        STATIC(whiteListFlag),
    },
};

}  // namespace game
