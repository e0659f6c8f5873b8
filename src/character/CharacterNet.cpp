#include "character/Character.h"
#include "net/sync/CharacterSyncMove.h"

namespace game {

void Character::ChangeState(CHARACTER_STATE /*state*/, const Value& /*param*/) {
    m_CharacterData->StopGravity = false;
}
bool Character::MoveToPos(float seconds) { return m_syncMove && m_syncMove->MoveToPos(seconds); }
void Character::ChangeValueNet(const BGGSFSMBaseData&, CHARACTER_STATE) {}
void Character::PushDamageStateNet(bool, const BGGSFSMBaseData&) {}
void Character::PushDamageValueNet(bool, Ptr<Character>, const BGGSFSMBaseData&) {}
void Character::OnSkillHitCharacters(const std::vector<Ref<Character>>&, const SkillDamageInfo&, Vec3,
                                     Ptr<BulletBase>, int32_t, int32_t) {}

}  // namespace game
