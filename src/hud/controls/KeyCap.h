#pragma once

#include "engine/Object.h"

namespace game {

class Sprite;

// Names the key that does the same as the button beside it. Who plays by touch never sees one: they appear
// once any key was pressed.
class KeyCap final : public Component {
public:
    static const ClassOf<KeyCap, Component> s_Class;

    bool IsPressed() const;

private:
    void OnCreated() override;
    void OnUpdate() override;

    std::string m_Key;
    Ref<Object> m_Cap;
    Ref<Sprite> m_Face;
};

}  // namespace game
