#include "core/duel/Character.h"

#include <map>

namespace game {

const ClassOf<Character, Component> Character::s_Class{
    "Character",
    Function("Find", &Character::Find),
    Property("Id", &Character::GetId),
    Field("HpMax", &Character::m_HpMax),
    Property("Hp", &Character::GetHp, &Character::SetHp),
    Method("Attack", &Character::Attack),
    Method("Hide", &Character::Hide),
};

static std::map<EntityId, Ref<Character>> s_Characters;
static int s_LastId = 0;

Ptr<Character> Character::Find(EntityId id) {
    const auto found = s_Characters.find(id);
    return found != s_Characters.end() ? found->second.Get() : nullptr;
}

void Character::OnCreated() {
    m_Id = EntityId{++s_LastId};
    s_Characters[m_Id] = this;
}

void Character::OnDestroyed() { s_Characters.erase(m_Id); }

void Character::SetHp(float hp) {
    hp = Clamp(hp, 0, m_HpMax);
    if (hp == m_Hp) return;
    m_Hp = hp;
    if (IsRunning()) BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_HP, m_Id);
}

void Character::Attack(Character& target, float damage) {
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, {m_Id, target.GetId(), damage});
}

void Character::Hide() { GetObject().Destroy(); }

}  // namespace game
