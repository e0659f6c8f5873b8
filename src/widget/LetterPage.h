#pragma once

#include "engine/Texture.h"
#include "widget/Font.h"

namespace game {

// The letters of all fonts that are seen, in one texture. It has room for some 800 Chinese ones; when it is
// full, new ones appear a frame later.
class LetterPage {
public:
    LetterPage();
    void BeginFrame();         // a page that was full starts anew
    bool Place(Glyph& glyph);  // if it is not there; false when the page is full
    const Texture& GetTexture() const { return *m_Texture; }

private:
    bool MakeRoom(int width, int height);
    void Draw(Glyph& glyph, int width, int height);

    Shared<Texture> m_Texture;
    uint32_t m_Number = 1;
    int m_X, m_Y, m_RowHeight = 0;
    bool m_Full = false;
};

}  // namespace game
