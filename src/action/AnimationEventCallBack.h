#pragma once

namespace game {

// What clips tell fighters. A stand-in until there are such events.
struct AnimationEventCallBack {
    static void ClearAllEvent() {}
};

}  // namespace game
