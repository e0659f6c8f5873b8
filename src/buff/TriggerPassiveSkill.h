#pragma once

#include "engine/Component.h"

namespace game {

class Character;

// A box on a fighter. Whoever touches it sets off the fighter's passive skills.
class TriggerPassiveSkill final : public Component {
public:
    static const ClassOf<TriggerPassiveSkill, Component> s_Class;
    void Init(Character& owner, std::string_view size);  // "x|y|z"

private:
    enum Touch : int32_t { Stays = 0, Enters = 1, Leaves = 2 };  // as passive skills are told

    void OnUpdate() override;
    void OnTriggerEnter(Collider& other) override { Tell(other, Enters); }
    void OnTriggerStay(Collider& other) override { Tell(other, Stays); }
    void OnTriggerExit(Collider& other) override { Tell(other, Leaves); }
    void Tell(const Collider& other, Touch touch);

    Ref<Character> m_Owner;
};

}  // namespace game
