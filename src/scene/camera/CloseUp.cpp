#include "scene/camera/CloseUp.h"

#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "framework/BaseModule.h"

namespace game {

void CloseUp::Begin(float, const std::string&, const std::string&, const std::string&) {}

void CloseUp::BeginSlow(float seconds, float speed) {
    if (GlobalCacheValueManager::m_CanSync) return;
    m_IsInSlow = true;
    m_SlowDuration = seconds;
    m_SlowTime = 0;
    GameEntry::Base->SetGameSpeed(speed);
}

void CloseUp::Update(float seconds) {
    if (!m_IsInSlow) return;
    m_SlowTime += seconds;
    if (m_SlowTime < m_SlowDuration) return;
    m_IsInSlow = false;
    GameEntry::Base->ResetGameSpeed();
}

}  // namespace game
