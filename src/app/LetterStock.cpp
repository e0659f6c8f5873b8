#include "app/LetterStock.h"

#include <chrono>
#include <set>

#include "base/Text.h"
#include "engine/World.h"

namespace game {

LetterStock::LetterStock(World& world) {
    for (const char* name : {"UI/Fonts/Text.font", "UI/Fonts/Title.font"})
        if (const Shared<Font> font = world.GetAssets().Load<Font>(name)) m_Fonts.push_back(font);
}

void LetterStock::Collect() {
    m_Language = UILanguage::m_LanguageType;
    std::set<char32_t> letters;
    if (const ConfigModel::Language* table = UILanguage::Singleton().GetData())
        for (const UILanguage::Row& row : table->LanguageInfoList)
            for (std::string_view text = m_Language == LanguageType::English ? row.English : row.SChinese;
                 !text.empty();)
                letters.insert(TakeLetter(text));
    m_Letters.assign(letters.begin(), letters.end());
}

void LetterStock::Work() {
    using Clock = std::chrono::steady_clock;
    constexpr auto kInFrame = std::chrono::milliseconds(2);
    if (m_Language != UILanguage::m_LanguageType) Collect();
    for (const auto begin = Clock::now(); !m_Letters.empty() && Clock::now() - begin < kInFrame;) {
        for (const Shared<Font>& font : m_Fonts) {
            Glyph& glyph = font->GetGlyph(m_Letters.back());
            if (!glyph.m_IsShaped) glyph.m_File->Shape(glyph);
        }
        m_Letters.pop_back();
    }
}

}  // namespace game
