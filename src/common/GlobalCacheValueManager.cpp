#include "common/GlobalCacheValueManager.h"

#include "core/Class.h"

namespace game {
namespace {

using Cache = GlobalCacheValueManager;

template <auto* Variable>
Member Static(const char* name) {
    using T = std::remove_reference_t<decltype(*Variable)>;
    return Property(
        name, +[]() -> T { return *Variable; }, +[](const T& value) { *Variable = value; });
}

}  // namespace

std::string Cache::GetChannelText(const std::string& name) {
    const auto found = m_ChannelTexts.find(name);
    return found == m_ChannelTexts.end() ? std::string() : found->second;
}
void Cache::SetChannelText(const std::string& name, const std::string& text) { m_ChannelTexts[name] = text; }

#define STATIC(name) Static<&Cache::name>(#name)

const ClassInfo kGlobalCacheValueManager{"GlobalCacheValueManager",
                                         nullptr,
                                         {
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
                                             Function("GetChannelText", &Cache::GetChannelText),
                                             Function("SetChannelText", &Cache::SetChannelText),
                                         }};

}  // namespace game
