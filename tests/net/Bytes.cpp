/*
 * Checks the bytes that go over the net: numbers and text in a ByteArray, text cut to fields of a
 * fixed length, and addresses told from names. Expected values are written out byte by byte, so a
 * change of byte order, padding or cutting shows up here. Reading past the end is tried as well as
 * reading back what was written.
 */
#include <gtest/gtest.h>

#include "base/Log.h"
#include "engine/device/Facts.h"
#include "net/ByteArray.h"
#include "net/IPV6Helper.h"
#include "net/TextEncode.h"

namespace game {
namespace {

using namespace std::literals;
using namespace TextEncode::Convert;

TEST(ByteArray, ReadsWhatItWrote) {
    ByteArray bytes;
    bytes.Put(int16_t{-2});
    bytes.Put(true);
    bytes.Put(1.0f);
    bytes.Put(uint64_t{1} << 63);
    // Low byte first: -2 is FE FF, 1.0f is 00 00 80 3F, and the top bit of the large number lands
    // in the last byte. The s suffix keeps the zeros inside the literal.
    EXPECT_EQ(bytes.GetData(), "\xFE\xFF\1\0\0\x80\x3F\0\0\0\0\0\0\0\x80"s);
    int16_t number = 0;
    bool flag;
    float fraction;
    uint64_t large;
    bytes.Get_(number), bytes.Get_(flag), bytes.Get_(fraction), bytes.Get_(large);
    EXPECT_TRUE(number == -2 && flag && fraction == 1 && large == uint64_t{1} << 63);

    bytes.Clear();
    // Without a length each unit keeps its low byte: 61, 6B, 3D, 00. With one, the UTF-8 bytes are
    // cut or filled with zeros: 4 leaves E7 of the second character, and "b" gets two zeros.
    bytes.PutText("a火😀");  // units 61, 706B, D83D, DE00
    bytes.PutText("火火", 4);
    bytes.PutText("b", 3);
    bytes.Write(uint8_t{'A'}, 0);
    EXPECT_EQ(bytes.GetData(), "Ak\x3D\0火\xE7"s + "b\0\0"s);
    // Skips the four single bytes. The cut character reads as U+FFFD, and the zeros after "b" are
    // dropped.
    bytes.Move(4);
    EXPECT_EQ(bytes.GetStringData(4), "火\uFFFD");
    EXPECT_EQ(bytes.GetStringData(3), "b");
    EXPECT_THROW(ByteArray(u"火"), std::overflow_error);
}

TEST(ByteArray, EndsWhereItsBytesEnd) {
    TakeLog();
    ByteArray bytes("abc"sv);
    int32_t zero = 5;
    int16_t number = 0;
    // Four bytes are wanted and three are there: this one gives zero and a log line, while the
    // reads below throw.
    bytes.Get(zero, 0);
    EXPECT_EQ(zero, 0);
    EXPECT_NE(TakeLog(), "");
    EXPECT_THROW(bytes.Get(number, 2), std::out_of_range);
    // SIZE_MAX plus two wraps round to 1, so a plain sum would pass the check of the end.
    EXPECT_THROW(bytes.Get(number, SIZE_MAX), std::out_of_range);
    EXPECT_THROW(bytes.Write(number, 2), std::out_of_range);
    EXPECT_THROW(bytes.GetRange(1, SIZE_MAX), std::out_of_range);
    EXPECT_EQ(bytes.GetByteArray_(4), std::nullopt);
    EXPECT_EQ(bytes.GetStringData(1), "");  // the position has moved on
    EXPECT_EQ(bytes.GetData(), "abc");
}

TEST(TextEncode, FillsFieldsOfAFixedLength) {
    // The character is E7 81 AB. A length of 2 cuts through it, and 0 means no limit. The
    // meaningful form leaves out a character that does not fit whole and fills up with zeros: "a火"
    // takes 4 of 6 bytes.
    EXPECT_EQ(UTFString2ServerBin("火", 2), "\xE7\x81");
    EXPECT_EQ(UTFString2ServerBin("火", 0), "火");
    EXPECT_EQ(GetMeaningfulServerBin("火a", 2), "\0\0"s);
    EXPECT_EQ(GetMeaningfulServerBin("a火火", 6), "a火\0\0"s);
    EXPECT_EQ(ServerBin2UTFString("火\uFFFD"), "火\uFFFD");
    // Broken bytes give an empty text, while a real U+FFFD in the line above passes.
    EXPECT_EQ(ServerBin2UTFString("a\xE7\x81"), "");
    EXPECT_EQ(MD5ByString("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(IPV6Helper, KnowsAddressesAndNames) {
    // Four groups of one to three digits are enough, wherever they stand; their size is not looked
    // at, so 999 passes. A fourth digit or a letter right before the address spoils it.
    for (const char* text : {"127.0.0.1", "tcp://10.0.0.999:80", "x 1.2.3.4"})
        EXPECT_TRUE(IPV6Helper::IsIPAddress(text)) << text;
    for (const char* text : {"", "1.2.3", "1.2.3.4567", "a1.2.3.4", "localhost"})
        EXPECT_FALSE(IPV6Helper::IsIPAddress(text)) << text;

    EXPECT_EQ(IPV6Helper::GetIPV6Adress(""), std::nullopt);
    // The lookups below need IPv6 on the device; an empty text is answered without it.
    if (!HasIPv6()) return;
    EXPECT_EQ(IPV6Helper::GetIPV6Adress("127.0.0.1"), "127.0.0.1");
    TakeLog();
    EXPECT_EQ(IPV6Helper::GetIPV6Adress("no such name"), "");
    EXPECT_NE(TakeLog().find("GetIPAddress error: "), std::string::npos);
}

}  // namespace
}  // namespace game
