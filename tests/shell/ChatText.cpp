/*
 * Lays out chat text in a label and compares the line breaks and the places of the emoticons. Lay
 * puts both into one string, measured in letters and lines instead of pixels, so the expected
 * values do not depend on the font. The two layout functions differ in how they name an emoticon
 * and whether marks take up room.
 */
#include "common/ChatText.h"

#include <ctime>

#include "ShellTest.h"
#include "widget/Label.h"
#include "widget/Sprite.h"

namespace game {
namespace {

struct ChatText : ShellTest {
    // The label's text with "/" for line breaks, then each emoticon's name, line and place.
    std::string Lay(bool hasMarks, const std::string& text, const std::string& spacer = "__") {
        const auto show = hasMarks ? OtherTool::ShowChatContentWithExpr : OtherTool::ShowExChatContent;
        const float letter = m_Label.MeasureLine("_");
        const int size = static_cast<int>(letter * 2);
        // The width of 8.5 letters lets eight fit and leaves half a letter for rounding.
        show(m_Label, text, spacer, size, 100, 50, 10, letter * 8.5f, m_Emoticon, 12);
        std::string result = m_Label.GetText();
        std::replace(result.begin(), result.end(), '\n', '/');
        for (const Object* child : m_Label.GetObject().GetChildren()) {
            const Vec3 at = child->GetLocalPosition();
            // Undoes the layout: an emoticon two letters wide has its centre one letter past its
            // start, so x = 100 + 3 letters gives column 2. The first line's centre is 50 - 10 / 2
            // = 45.
            result += " " + child->Get<Sprite>()->GetName() + "@" +
                      std::to_string(std::lround((at.x - 100) / letter - 1)) + "," +
                      std::to_string(std::lround((45 - at.y) / 10));
        }
        return result;
    }

    Label& m_Label = *Add("components: [Label]").Get<Label>();
    Object& m_Emoticon = Add("{name: Emoticon, components: [Sprite]}");
};

TEST_F(ChatText, BreaksLinesAndPlacesEmoticonsOverTheirSpacers) {
    for (const auto& [text, plain, marked] : std::initializer_list<std::array<const char*, 3>>{
             {"____", "____", "____"},
             {"__{07}__", "______ {07}@2,0", "______ 07@2,0"},
             {"{12}", "__ {12}@0,0", "__ 12@0,0"},
             {"{00}{13}", "{00}{13}", "{00}{13}"},
             {"{ab}", "{ab}", "{ab}"},
             {"__________", "________/__", "________/__"},
             {"________{01}", "________/__ {01}@0,1", "________/__ 01@0,1"},
             {"_\n__{07}", "_/____ {07}@2,1", "_/____ 07@2,1"},
             {"", "", ""},
         }) {
        EXPECT_EQ(Lay(false, text), plain);
        EXPECT_EQ(Lay(true, text), marked);
    }
    EXPECT_EQ(Lay(false, "__{01}", "_"), "___ {01}@2,0") << "a marker at the end";
    EXPECT_EQ(Lay(true, "__{01}", ""), "__ 01@2,0");
}

TEST_F(ChatText, AFloodOfLettersWithoutAWidthIsNoLoad) {
    // This counts processor time, so waiting for other programs does not fail the test.
    const std::clock_t start = std::clock();
    Lay(true, std::string(60'000, '\r'));
    Lay(true, std::string(60'000, '\n'));
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
}

TEST_F(ChatText, MarksTakeRoomOnlyWhereTheyArePlainText) {
    EXPECT_EQ(Lay(true, "[ff0000]____[-]____"), "[ff0000]____[-]____");
    // Read as plain text the line has 19 characters and must break.
    EXPECT_NE(Lay(false, "[ff0000]____[-]____").find('/'), std::string::npos);
}

}  // namespace
}  // namespace game
