#pragma once

#include <vector>

#include "config/UILanguage.h"
#include "widget/Font.h"

namespace game {

// Shapes the letters of all texts, a few in each frame. Otherwise each costs the frame that first shows it.
class LetterStock {
public:
    explicit LetterStock(World& world);
    void Work();

private:
    void Collect();

    std::vector<Shared<Font>> m_Fonts;
    std::vector<char32_t> m_Letters;  // of the language that is played in, still to be shaped
    LanguageType m_Language{};
};

}  // namespace game
