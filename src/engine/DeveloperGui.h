#pragma once

#include <string>
#include <string_view>

#include "base/Maths.h"

namespace game {

// The drawing calls of the developer windows. Everything is drawn anew in each frame and answers at once:
//     gui.BeginRow();
//     gui.Label("<b>Speed</b>");
//     if (gui.Button("+")) speed += 0.5f;
//     text = gui.TextField(text);
//     gui.EndRow();
// Each thing stands below the one before it; inside a row, beside it. Widths of 0 follow the contents.
class DeveloperGui {
public:
    static constexpr float kHeight = 30;  // of a line, in design pixels

    struct ButtonLook {
        float m_Width = 0;
        float m_Height = kHeight;
        bool m_Active = false;  // yellow
    };

    virtual ~DeveloperGui() = default;

    virtual void BeginWindow(std::string_view title) = 0;
    virtual void EndWindow() = 0;
    virtual void BeginRow() = 0;
    virtual void EndRow() = 0;
    virtual void BeginColumn() = 0;
    virtual void EndColumn() = 0;
    virtual void BeginBox() = 0;  // a column with a frame
    virtual void EndBox() = 0;
    virtual Vec2 BeginScroll(Vec2 position, float height = 0) = 0;  // gives where the developer scrolled to
    virtual void EndScroll() = 0;

    virtual void Label(std::string_view text, float width = 0) = 0;  // may hold <b>...</b>
    virtual bool Button(std::string_view text,
                        const ButtonLook& look) = 0;  // several lines; true when clicked
    virtual std::string TextField(std::string_view text, float width = 0) = 0;  // gives the edited text

    bool Button(std::string_view text) { return Button(text, ButtonLook()); }
};

}  // namespace game
