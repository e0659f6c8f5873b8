#pragma once

#include "engine/Component.h"

namespace game {

// Toasts and dialogs. A stand-in until they are built: nothing waits to be shown.
class UITipManager final : public Component {
public:
    static const ClassOf<UITipManager, Component> s_Class;
    static Ptr<UITipManager> Singleton() { return s_Singleton.Get(); }

    void Clear() {}

    bool ForceQuit = false;  // further dialogs are ignored

private:
    void OnCreated() override { s_Singleton = this; }
    static Ref<UITipManager> s_Singleton;
};

}  // namespace game
