#pragma once

#include "engine/DeveloperGui.h"
#include "engine/Preferences.h"

// Text fields whose texts are kept from run to run.
namespace game::devtools {

// The window's title, and a box with a scroll view below it.
template <class Draw>
void DrawPage(DeveloperGui& gui, const char* title, Vec2& scroll, const Draw& draw, float height = 0) {
    gui.Label("<b>" + std::string(title) + "</b>");
    gui.BeginBox();
    scroll = gui.BeginScroll(scroll, height);
    draw();
    gui.EndScroll();
    gui.EndBox();
}

std::string KeptField(DeveloperGui& gui, const std::string& key, const std::string& fallback = "",
                      float width = 0);
// With a caption before it.
std::string KeptField(DeveloperGui& gui, const char* caption, const std::string& key,
                      const std::string& fallback = "", float width = 0);

}  // namespace game::devtools
