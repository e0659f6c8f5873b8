/*
 * Pins down how the text, number, record and file helpers treat ordinary and odd input. Several of
 * them look alike but differ in what an empty or malformed piece becomes: zero, an empty text,
 * nothing at all or an exception. The expected values record those differences, so swapping one
 * helper for its namesake can change what callers get. The tests share no state, and only the one
 * for files writes to the disk.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>

#include "base/Files.h"
#include "common/CommonFunction.h"
#include "common/FileUtils.h"
#include "common/OtherTool.h"
#include "schema/ConfigModel.h"

namespace game {
namespace {

using Texts = std::vector<std::string>;
using Ints = std::vector<int32_t>;
using Floats = std::vector<float>;

TEST(Texts, NumbersReadAsZeroWhenTheyAreNone) {
    // Blanks around the number and one sign are accepted. Anything else gives 0, and so does
    // 2147483648, one more than fits, so a caller cannot tell bad text from a real 0.
    for (const auto& [text, number] :
         std::initializer_list<std::pair<const char*, int32_t>>{{" 42 ", 42},
                                                                {"+7", 7},
                                                                {"-7", -7},
                                                                {"12.5", 0},
                                                                {"0x10", 0},
                                                                {"", 0},
                                                                {"+-3", 0},
                                                                {"2147483647", 2147483647},
                                                                {"2147483648", 0},
                                                                {"1,000", 0},
                                                                {"- 3", 0}})
        EXPECT_EQ(StringUtil::ToInt(text), number) << text;
    // Commas may stand between digits before the point, as in 1,000.5, but a comma at the start or
    // after the point spoils the whole text. 1e99 is too large for a float and gives 0, not
    // infinity.
    for (const auto& [text, number] :
         std::initializer_list<std::pair<const char*, float>>{{"1e3", 1000},
                                                              {"1,000.5", 1000.5f},
                                                              {".5", 0.5f},
                                                              {"5.", 5},
                                                              {"1.2.3", 0},
                                                              {"-1,234,567", -1234567},
                                                              {"inf", 0},
                                                              {"nan", 0},
                                                              {"0x1p3", 0},
                                                              {",5", 0},
                                                              {"1.5,5", 0},
                                                              {"1e99", 0},
                                                              {"-", 0},
                                                              {"+.5e-1 ", 0.05f}})
        EXPECT_EQ(StringUtil::ToFloat(text), number) << text;
    // NaN is unequal even to itself, so EXPECT_EQ could not check it.
    EXPECT_TRUE(std::isnan(StringUtil::ToDouble("NaN")));
    EXPECT_EQ(StringUtil::ToDouble("-Infinity"), -HUGE_VAL);
    EXPECT_EQ(StringUtil::ToShort("32767"), 32767);
    EXPECT_EQ(StringUtil::ToShort("32768"), 0);
    EXPECT_EQ(StringUtil::ToLong("9223372036854775807"), INT64_MAX);
}

TEST(Texts, EachSplitterTreatsEmptyAndBadPiecesItsOwnWay) {
    // Three separators make four pieces, and an empty text still makes one.
    EXPECT_EQ(StringUtil::Split("|a||", "|"), (Texts{"", "a", "", ""}));
    EXPECT_EQ(StringUtil::Split("", "|"), Texts{""});
    EXPECT_EQ(StringUtil::SplitRemoveEmpty("one\r\n\r\ntwo\r\n", "\r\n"), (Texts{"one", "two"}));
    // Here an empty piece is skipped and a bad one throws. OtherTool's method of the same name
    // turns both into 0, which keeps later numbers at their positions.
    EXPECT_EQ(StringUtil::SplitToInt("1||2|", "|"), (Ints{1, 2}));
    EXPECT_THROW(StringUtil::SplitToInt("1|x", "|"), std::invalid_argument);

    EXPECT_EQ(OtherTool::SplitToInt("1||2|x", "|"), (Ints{1, 0, 2, 0}));
    EXPECT_EQ(OtherTool::SplitToInt("", "|"), Ints{});
    EXPECT_THROW(OtherTool::SplitToIntList("1||2", "|"), std::invalid_argument);
    EXPECT_THROW(OtherTool::SplitToFloat("1||2", "|"), std::invalid_argument);
    EXPECT_THROW(OtherTool::SplitToUInt("1|-2", "|"), std::invalid_argument);
    EXPECT_EQ(OtherTool::SplitToString("", "|"), Texts{});
    EXPECT_EQ(OtherTool::SplitToFloatArrayList("1&2|3&4", "|", "&"), (std::vector<Floats>{{1, 2}, {3, 4}}));
    EXPECT_THROW(OtherTool::SplitToFloatArrayList("1&2||3", "|", "&"), std::invalid_argument);
    EXPECT_EQ(OtherTool::SplitToStringArrayList("a&b||c", "|", "&"),
              (std::vector<Texts>{{"a", "b"}, {""}, {"c"}}));
    // Fewer than three pieces give the default vector. With enough of them a bad piece counts as 0
    // and the fourth is ignored.
    EXPECT_EQ(OtherTool::SplitToVector3("1|2", "|"), Vec3());
    EXPECT_EQ(OtherTool::SplitToVector3("1|x|3|4", "|"), (Vec3{1, 0, 3}));
    EXPECT_EQ(CommonFunction::Split<int32_t>("3|4", "|"), (Ints{3, 4}));
    EXPECT_EQ(CommonFunction::Split<std::string>("", "|"), Texts{""});
}

TEST(Texts, RangesCountTheirEnds) {
    EXPECT_TRUE(OtherTool::IsInStringList(5, "1|5"));
    EXPECT_FALSE(OtherTool::IsInStringList(5, "6|9"));
    // A single number is no range, so even an equal value is outside.
    EXPECT_FALSE(OtherTool::IsInStringList(5, "5"));
    // The first number of each pair is an upper bound that still belongs to it: 10 stays in pair 0
    // and 15 falls into pair 1. 35 is above them all and gives 3, one past the last index.
    for (const auto& [value, index] :
         std::initializer_list<std::pair<float, int>>{{5, 0}, {10, 0}, {15, 1}, {35, 3}})
        EXPECT_EQ(OtherTool::GetIndexInList(value, "10&1|20&2|30&3", "|", "&"), index) << value;
}

TEST(Texts, PlaceholdersAreReplacedOnce) {
    const auto format = [](std::string_view text, const Texts& values) {
        return OtherTool::GetFormatStringText(text, values);
    };
    // Text that was filled in is not searched again, so the %s2 that came from the first value
    // stays. A number without a value and a %s without a number stay as well.
    EXPECT_EQ(format("%s2 hits %s1 for %s3%s", {"%s2", "Imp"}), "Imp hits %s2 for %s3%s");
    // There is no twelfth value, so %s1 is replaced and the 2 remains. With ten values %s10 is
    // read whole and gives j.
    EXPECT_EQ(format("%s12", {"a", "b"}), "a2");
    EXPECT_EQ(format("%s10 %s1", {"a", "b", "c", "d", "e", "f", "g", "h", "i", "j"}), "j a");
    EXPECT_EQ(format("%s1", {}), "%s1");
    // The length is passed because a plain literal would end at the zero byte, which the formatter
    // drops.
    EXPECT_EQ(format("%s1", {std::string("a\0b", 3)}), "ab");
}

TEST(Texts, CountIn16BitUnits) {
    // The dragon lies outside the basic plane and takes two units: 3 + 2 = 5.
    EXPECT_EQ(StringUtil::GetLength("客户端🐉"), 5);
    EXPECT_EQ(StringUtil::IndexOf("客户端", "端"), 2);
    EXPECT_EQ(StringUtil::Remove("客户端检查", 1, 3), "客查");
    EXPECT_THROW(StringUtil::Remove("客户", 1, 2), std::out_of_range);
    EXPECT_EQ(OtherTool::GetStringTextInVertical("客户端"), "客\n户\n端");
    EXPECT_EQ(StringUtil::Replace("aaa", "a", "ba"), "bababa");
}

TEST(Tools, WriteTimesColoursAndNumbers) {
    // 3725 seconds are 1 hour, 2 minutes and 5 seconds. The shorter form drops the hour and does
    // not write 62 minutes.
    EXPECT_EQ(OtherTool::GetTimeToMinutesAndSeconds(3725), "02:05");
    EXPECT_EQ(OtherTool::GetTimeToHourAndMinutesAndSeconds(3725), "01:02:05");
    // Half of 255 is 127.5, cut down to 127, which is 7F.
    EXPECT_EQ(OtherTool::ConvertColorToWidgetColor(Color{1, 1, 1, 0.5f}), "[FFFFFF7F]");
    EXPECT_EQ(OtherTool::GetIPAdressFormInt(0x0100007F), "127.0.0.1");
    // Halves go to the even neighbour, so 2.5 goes down and 3.5 goes up.
    EXPECT_EQ(OtherTool::Round(2.5, 0), 2);
    EXPECT_EQ(OtherTool::Round(3.5, 0), 4);
    EXPECT_EQ(OtherTool::Round(1.25, 1), 1.2);
    // Bits count from 1: 4 is binary 100, so bit 3 is set. Bit 32 is the sign, and asking for bit
    // 33 gives 0.
    EXPECT_EQ(OtherTool::GetBit(4, 3), 1);
    EXPECT_EQ(OtherTool::GetBit(4, 33), 0);
    EXPECT_EQ(OtherTool::SetBit(0, 32, 1), INT32_MIN);
    EXPECT_EQ(OtherTool::GetNowTickTime().size(), 18u);
    EXPECT_GT(OtherTool::GuidToInt64(), 0);
}

TEST(Records, TravelAsBytes) {
    ConfigModel::LanguageInfo row;
    row.Key = "START";
    const std::optional<std::string> bytes = OtherTool::ToBin(row);
    ASSERT_TRUE(bytes);
    EXPECT_EQ(OtherTool::FromBin<ConfigModel::LanguageInfo>(*bytes)->Key, "START");
    // Bytes that hold no record give an empty optional, not a record with default fields.
    EXPECT_FALSE(OtherTool::FromBin<ConfigModel::LanguageInfo>(""));
    EXPECT_FALSE(OtherTool::FromBin<ConfigModel::LanguageInfo>("x"));
}

TEST(Files, AreFoundByExtension) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "sorvendal-files";
    // A run that was cut short may have left files here, which would upset the counts.
    std::filesystem::remove_all(folder);
    for (const char* name : {"a/Icon.PNG", "a/b/Text.txt", "README"}) WriteFile(folder / name, "x");
    const Texts png{".png"};
    // Case does not matter in the extension. The third argument turns the choice round and gives
    // the other two files, README without an extension among them.
    EXPECT_EQ(FileUtils::GetSpecifyFilesInFolder(folder, png), Texts{(folder / "a/Icon.PNG").string()});
    EXPECT_EQ(FileUtils::GetSpecifyFilesInFolder(folder, png, true).size(), 2u);
    EXPECT_EQ(FileUtils::GetSpecifyFilesInFolder(folder).size(), 3u);
    EXPECT_EQ(FileUtils::MD5ByPathName(folder / "README"), FileUtils::Md5ByData("x"));
    EXPECT_EQ(FileUtils::Md5ByData(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(FileUtils::MD5ByPathName(folder / "none"), "Error");
    EXPECT_EQ(FileUtils::GetFileExtension("a.b/README"), "");
    EXPECT_EQ(FileUtils::GetFileExtension("a/b."), "");
    // Only the first byte order mark is taken off. The literal is split before the A because a hex
    // escape would otherwise swallow it as one more digit.
    EXPECT_EQ(FileUtils::BinToUtf8("\xEF\xBB\xBF\xEF\xBB\xBF"
                                   "A"),
              "\xEF\xBB\xBF"
              "A");
    EXPECT_EQ(FileUtils::BinToUtf8("\xEF\xBB"), "\xEF\xBF\xBD");
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace game
