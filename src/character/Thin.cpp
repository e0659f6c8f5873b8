/*
 * Defines members of Character and CharacterManager, most of them with an empty body or a fixed
 * neutral answer: no target, an empty list, false. Skills that search for targets through these
 * therefore find nobody. A few do real work on the fighter's own state, such as the passive
 * modifiers, the line effects and the count of held pickups. Each is the one definition of its
 * member, so a fuller one elsewhere has to replace it here, or the program will not link.
 */
#include "action/InteractionInfo.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "engine/motion/Animation.h"

// What skills, shots and weapons ask of fighters, as long as these have no answer of their own. Whoever
// writes one of these deletes the whole file with the last of them.

namespace game {

// Returns a reference, so the fallback is static: it outlives the call, and all fighters without a
// skill controller share it. With a controller, its passive skill manager is taken to exist.
const SkillModifiers& Character::GetModifiers() const {
    static const SkillModifiers none;
    return m_SkillController ? m_SkillController->GetPassiveSkillManager()->m_Modifiers : none;
}

void Character::AddComboCount(int32_t) {}
void Character::BeHitSetArmor(float) {}
bool Character::CanDodge() { return false; }
void Character::ClearLineEffect() {}
// Erases by key, so a target without a line changes nothing. The flag is not used.
void Character::ClearLineEffect(int32_t target, bool) { m_LineEffects.erase(target); }
void Character::RemoveEffect(int32_t) {}
void Character::Dodge(Vec3) {}
bool Character::GetIsNotCanBeHit(const SkillStageRow&) const { return false; }
Ptr<CharacterData> Character::GetPetData() const { return nullptr; }
// Answers true, while the other yes-or-no queries in this file answer false.
bool Character::IsTargetInInvalid(Ptr<Character>, bool, RelationType) const { return true; }
bool Character::JudgeIsDie() { return false; }
void Character::OnSkillAniCallback(int32_t, int32_t, const Shared<SkillDamageInfo>&) {}
void Character::OnSpawnBullet(int32_t, int32_t, int32_t, int32_t, int32_t, Vec3, Vec3, int32_t, int32_t,
                              float) {}
void Character::RemoveSkillWarnEffect() {}
void Character::RemoveWeapon(bool) {}
void Character::SetMeshState(bool) {}
void Character::SetWeapon(Ptr<game::Weapon>) {}
void Character::StopAllSkillEffect(bool) {}
void Character::SyncCharacterPosInfo(MoveMode, float) {}

using Characters = CharacterManager::Characters;
// Null means that no entity was found; the same holds for the other searches here that return a
// pointer.
Ptr<EntityLogic> CharacterManager::GetAutoTurnEntity(const Character&, const Skill&) const { return nullptr; }
Ptr<EntityLogic> CharacterManager::GetBackEntity(const Character&, const Skill&) const { return nullptr; }
// An empty result lets a caller's loop over the hits run zero times.
Characters CharacterManager::GetCharacterInRectArea(const Area&, const Character&, const Object&, float,
                                                    float) const {
    return {};
}
Characters CharacterManager::GetCharacterInSectorArea(const Area&, const Character&, const Object&, float,
                                                      float) const {
    return {};
}
Characters CharacterManager::GetCharacterInSphere(const Area&, const Character&, Vec3, float) const {
    return {};
}
bool CharacterManager::GetCharacterIsInRect(const Object&, const Character&, Vec3, float, float, float,
                                            float) const {
    return false;
}
Ptr<Character> CharacterManager::GetNearestRivalCampCharacterInAlert(const Character&, const Alert&,
                                                                     const Characters&) const {
    return nullptr;
}
Ptr<Character> CharacterManager::GetRandomRivalCampCharacterInAlert(const Character&, float) const {
    return nullptr;
}
bool CharacterManager::GetTargetIsInSkillArea(const Character&, Ptr<Skill>, Ptr<Character>) const {
    return false;
}

// Things that lie about.
const ClassOf<InteractionInfo> InteractionInfo::s_Class{"InteractionInfo"};
void Character::AddSceneUnit_Pickup(SceneUnit_Pickup&) {}
void Character::RemoveSceneUnit_Pickup(SceneUnit_Pickup&) {}
// Uses find because the method is const and must not create an entry; an unknown id counts as 0.
int32_t Character::GetHavePickupCount(int32_t id) const {
    const auto held = m_HavePickups.find(id);
    return held == m_HavePickups.end() ? 0 : held->second;
}
// The entry stays when its count reaches 0. With 3 held, removing 3 stores 0, which
// GetHavePickupCount reports just as it does a missing id.
void Character::RemoveHavePickup(int32_t id, int32_t count) { m_HavePickups[id] -= count; }
// Passes the layer on to the fighter's object for its whole tree.
void Character::SetLayerRecursively(int32_t layer) { GetObject().SetTreeLayer(layer); }
void Character::StopRim() {}
void Character::SetDriverAnim(Ptr<Animation> player) { m_DriverAnim = player; }
void Character::AddTriggerPassiveSkill(std::string_view, std::string_view) {}

}  // namespace game
