#pragma once

#include "engine/Object.h"

namespace game {

class Sprite;
enum class Key : uint8_t;

// Names the key that does the same as the button beside it. Who plays by touch never sees one: they appear
// once any key was pressed.
class KeyCap final : public Component {
public:
    static const ClassOf<KeyCap, Component> s_Class;

    bool IsPressed() const;
    // Keys do what the battle screen's buttons do: nothing in a pause, nor while a form keeps touches off
    // them. Who has only his stick covered can still run.
    static bool DoKeysReachFight(World& world);
    static bool DoKeysSteer(World& world);
    static bool DoesKeyReachFight(World& world, Key key);  // developers may have taken one

private:
    void OnCreated() override;
    void OnUpdate() override;

    std::string m_Key;
    Ref<Object> m_Cap;
    Ref<Sprite> m_Face;
};

}  // namespace game
