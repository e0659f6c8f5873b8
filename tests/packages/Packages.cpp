/*
 * Builds packages from a folder of content and opens them again, to check what they hold, which
 * version is chosen and what is refused. Write changes a file of the content, Pack turns the
 * folder into packages with a list, and Packages::Open picks the version that counts. The later
 * tests damage packages on disk, sign them with another key and try ten thousand random breakages,
 * which may end in exceptions but in nothing worse.
 */
#include <cstring>

#include "PackagesTest.h"
#include "base/Digest.h"
#include "base/Files.h"
#include "base/Random.h"

namespace game {
namespace {

namespace fs = std::filesystem;

TEST_F(PackagesTest, HoldTheContent) {
    const Content content(Packages::Open(m_Places));
    const std::vector<std::string> all{"Lua/Beat.lua", "Lua/GameMain.lua", "Sounds/title.ogg",
                                       "UI/Bag.template", "UI/Cell.template"};
    EXPECT_EQ(content.List(""), all);
    EXPECT_EQ(content.List("Lua").size(), 2u);
    EXPECT_EQ(content.Read("Lua/Beat.lua"), std::string(5000, '-'));
    // The rules for packing lie in the content folder but are not packed, and the table is found
    // as a plain file outside the packages.
    EXPECT_FALSE(content.Has("Packages.txt"));
    EXPECT_EQ(ReadFile(m_Places.m_ReadOnly / "Config/Buff.ZemCfg"), "rows");
    EXPECT_THROW(content.Read("Lua/None.lua"), std::exception);

    const Archives::File& bag = *content.GetPackages()->Find("UI/Bag.template");
    EXPECT_EQ(bag.Kind, "Object");
    ASSERT_EQ(bag.Needs.size(), 1u);
    EXPECT_EQ(bag.Needs[0], "UI/Cell.template");
    EXPECT_EQ(FindNeeds("UI/Menu.atlas", "bolt 0 0 8 8 1 0", content),
              std::vector<std::string>{"UI/Menu.png"});
    EXPECT_EQ(PackageRules(m_Folder / "content/Packages.txt").ListStartPaths(all),
              "Assets/Asset/Lua/|Assets/Asset/Lua/Beat.lua\r\n"
              "Assets/Asset/Lua/|Assets/Asset/Lua/GameMain.lua\r\n");
}

TEST_F(PackagesTest, ChangeOnlyWithTheirFiles) {
    const std::string list = ReadFile(m_Places.m_ReadOnly / kPackageFolder / kVersionList);
    const fs::path lua = FindFile(m_Places.m_ReadOnly, "Lua"), music = FindFile(m_Places.m_ReadOnly, "Music");
    Pack();
    // Packing unchanged content leaves the list as it was, byte for byte. Once a script has
    // changed, the version goes up to 2 and the Lua package gets a new name, while Music keeps its
    // own.
    EXPECT_EQ(ReadFile(m_Places.m_ReadOnly / kPackageFolder / kVersionList), list);
    Write("Lua/Beat.lua", "");
    Pack();
    EXPECT_EQ(Packages::Open(m_Places)->GetList().Version, 2);
    EXPECT_NE(FindFile(m_Places.m_ReadOnly, "Lua"), lua);
    EXPECT_EQ(FindFile(m_Places.m_ReadOnly, "Music"), music);
    const fs::path table = m_Places.m_ReadOnly / "Config/Buff.ZemCfg";
    EXPECT_TRUE(fs::exists(table));
    fs::remove(m_Folder / "content/Config/Buff.ZemCfg");
    Pack();
    EXPECT_FALSE(fs::exists(table));
}

// What was downloaded goes first, as long as it is whole and the game comes with the same packages as then.
TEST_F(PackagesTest, TheNewestWholeVersionCounts) {
    Write("Lua/Beat.lua", "new");
    // The folder for downloads is packed as if it were a server's, so the new files are in place
    // before InstallVersion is called.
    const PackagePlaces server{m_Places.m_ReadWrite, "", m_Places.m_PublicKey};
    Pack(server.m_ReadOnly);
    InstallVersion(m_Places, FindVersions(server).at(0));
    EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), "new");
    EXPECT_EQ(Packages::OpenShipped(m_Places)->Read("Lua/Beat.lua"), std::string(5000, '-'));

    const fs::path lua = FindFile(m_Places.m_ReadWrite, "Lua");
    const std::string bytes = ReadFile(lua);
    // One byte less makes the download count as broken: Open falls back to the shipped version and
    // logs why.
    fs::resize_file(lua, bytes.size() - 1);
    EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), std::string(5000, '-'));
    EXPECT_NE(TakeLog().find("cut off"), std::string::npos);
    WriteFile(lua, bytes);

    Write("Lua/Beat.lua", "newest");
    Pack();
    EXPECT_EQ(Packages::Open(m_Places)->Read("Lua/Beat.lua"), "newest");
}

TEST_F(PackagesTest, ForeignAndDamagedOnesAreRefused) {
    const fs::path lua = FindFile(m_Places.m_ReadOnly, "Lua");
    std::string bytes = ReadFile(lua);
    // A file is checked when it is read, not when the package is opened, so only the damaged
    // GameMain.lua throws and Beat.lua stays readable.
    bytes.back() ^= 1;  // within the last file
    WriteFile(lua, bytes);
    const auto packages = Packages::Open(m_Places);
    EXPECT_THROW(packages->Read("Lua/GameMain.lua"), std::exception);
    EXPECT_EQ(packages->Read("Lua/Beat.lua").size(), 5000u);

    bytes[12] ^= 1;  // within the index
    WriteFile(lua, bytes);
    EXPECT_THROW(Packages::Open(m_Places), std::exception);

    const Signer stranger(m_Folder / "stranger.pem");
    Pack(m_Places.m_ReadOnly, stranger);
    EXPECT_THROW(Packages::Open(m_Places), std::exception);
    EXPECT_NO_THROW(Packages::Open({m_Places.m_ReadOnly, "", ""}));  // where no key is set
}

// Changes some bytes, and now and then cuts or lengthens the text.
std::string Break(std::string bytes, Random& random) {
    const auto anywhere = [&] { return static_cast<size_t>(random.Int(0, static_cast<int>(bytes.size()))); };
    for (int i = random.Int(1, 8); i > 0; --i) bytes[anywhere()] = static_cast<char>(random.Int(0, 256));
    if (random.Int(0, 3) == 0) bytes.resize(anywhere());
    if (random.Int(0, 5) == 0) bytes.append(static_cast<size_t>(random.Int(1, 100000)), '\xff');
    return bytes;
}

// Where nobody signs, whoever breaks a list or an index can also give the digests that fit.
TEST_F(PackagesTest, BrokenListsDoNoHarm) {
    const std::string list = ReadFile(m_Places.m_ReadOnly / kPackageFolder / kVersionList);
    const std::string package = ReadFile(FindFile(m_Places.m_ReadOnly, "UI"));
    const fs::path file = m_Folder / "broken.pack";
    Random random(7);
    int refused = 0;
    const auto expectErrorsOnly = [&](const auto& read) {
        try {
            read();
        } catch (const std::exception&) {
            ++refused;
        }
    };
    for (int i = 0; i < 9000; ++i) expectErrorsOnly([&] { ReadVersionList(Break(list, random), ""); });
    for (int i = 0; i < 1000; ++i) {
        const std::string bytes = Break(package, random);
        // Bytes 4 to 7 hold the index's length and the index starts at 8. The digest is taken from
        // the broken index, so it fits, and the damage reaches the code that reads the index. A
        // length that is too large is cut by substr.
        uint32_t length = 0;
        if (bytes.size() > 8) std::memcpy(&length, &bytes[4], 4);
        WriteFile(file, bytes);
        expectErrorsOnly([&] {
            const Package opened(file, bytes.size() > 8 ? Sha256(bytes.substr(8, length)) : "");
            for (size_t k = 0; k < opened.GetFiles().size(); ++k) opened.Read(k);
        });
    }
    // A random byte may equal the old one, so not every try has to fail, but over half of the
    // 10000 must.
    EXPECT_GT(refused, 5000);
}

}  // namespace
}  // namespace game
