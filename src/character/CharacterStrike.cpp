#include "character/Character.h"
#include "common/GlobalCacheValueManager.h"

namespace game {

bool Character::IsPauseFram() const { return m_IsPauseFram && !GlobalCacheValueManager::m_CanSync; }
void Character::HitBackHitFlyHitBroken(const std::vector<Ref<Character>>&, Skill&, const SkillStageRow&,
                                       const Shared<SkillDamageInfo>&, float, Ptr<BulletBase>, int32_t,
                                       int32_t, int32_t) {}

}  // namespace game
