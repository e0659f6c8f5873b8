#pragma once

#include "engine/Component.h"
#include "engine/path/Paths.h"

// What the scripts of the first scene need of keys, paths and clips.

namespace game {

class Keys : public Component {
public:
    static const ClassOf<Keys, Component> s_Class;

    bool IsHeld(std::string_view key) const { return GetWorld().GetInput().IsHeld(KeyOf(key)); }
    bool WentDown(std::string_view key) const { return GetWorld().GetInput().WentDown(KeyOf(key)); }
    Vec2 GetWay() const;  // that the keys point to; at most 1 long
};

// Beside a figure's Animation: tells a script of its clips' events, and finds ways for it.
class Walker : public Component {
public:
    static const ClassOf<Walker, Component> s_Class;

    void Seek(Vec3 goal);                          // OnPath hears the result
    void AniEventCallback(std::string_view text);  // of a clip

private:
    void HearPath(const Path& path);

    ScriptRef m_OnPath, m_OnEvent;
};

}  // namespace game
