#include <gtest/gtest.h>
#include <unistd.h>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Gzip.h"

namespace game {
namespace {

TEST(Bytes, DigestsAreThoseOfEverybody) {
    EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Md5("message digest"), "f96b697d7cb7938d525a2f31aaf161d0");
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");

    const auto path = std::filesystem::temp_directory_path() / ("digest" + std::to_string(getpid()));
    const std::string large(200'000, 'x');
    WriteFile(path, large);
    EXPECT_EQ(Md5OfFile(path), Md5(large));
    EXPECT_EQ(Sha256OfFile(path), Sha256(large));
    std::filesystem::remove(path);
    EXPECT_THROW(Md5OfFile(path), std::exception);
    EXPECT_THROW(Md5OfFile(path.parent_path()), std::exception);
}

std::string FromDigits(std::string_view digits) {
    std::string bytes;
    for (size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoi(std::string(digits.substr(i, 2)), nullptr, 16));
    return bytes;
}

TEST(Bytes, OnlyTheOwnersSignatureCounts) {  // the second example of RFC 8032
    const std::string key = "3d4017c3e843895a92b70aa74d1b7ebc9c982ccf2ec4968cc0cd55f12af4660c";
    const std::string signature = FromDigits(
        "92a009a9f0d4cab8720e820b5f642540a2b27b5416503f8fb3762223ebdb69da"
        "085ac1e43e15996e458f3613d0f11d8c387b2eaeb4302aeeb00d291612bb0c00");
    EXPECT_TRUE(IsSignedBy(key, "r", signature));
    EXPECT_FALSE(IsSignedBy(key, "s", signature));
    EXPECT_FALSE(IsSignedBy(key, "r", signature.substr(1)));
    EXPECT_FALSE(IsSignedBy(key, "r", std::string(64, '\0')));
    EXPECT_FALSE(IsSignedBy("d" + key.substr(1), "r", signature));
    for (const std::string& broken : {std::string(), key + "00", "xx" + key.substr(2), "-1" + key.substr(2)})
        EXPECT_FALSE(IsSignedBy(broken, "r", signature)) << broken;
}

TEST(Bytes, GzipComesBackWholeOrNotAtAll) {
    std::string text;
    for (int i = 0; i < 20'000; ++i) text += std::to_string(i * 7919 % 1000);
    for (const std::string& plain : {std::string(), std::string("a"), text}) {
        const std::string packed = Gzip(plain);
        EXPECT_EQ(Gunzip(packed, plain.size()), plain);
        EXPECT_FALSE(Gunzip(packed.substr(0, packed.size() - 1), 1 << 20));
        if (plain.empty()) continue;
        EXPECT_FALSE(Gunzip(packed, plain.size() - 1));
    }
    EXPECT_LT(Gzip(text).size(), text.size() / 2);
    EXPECT_FALSE(Gunzip("", 100));
    EXPECT_FALSE(Gunzip("no such thing", 100));
    EXPECT_FALSE(Gunzip(Gzip(std::string(100'000'000, '\0')), 480'000));
}

}  // namespace
}  // namespace game
