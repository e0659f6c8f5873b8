#include <gtest/gtest.h>

#include <sstream>

#include "art/base/Files.h"
#include "art/interface/Atlas.h"
#include "art/interface/Bake.h"
#include "art/text/Lines.h"

namespace art {
namespace {

std::vector<SpriteText> Read(const std::string& text) {
    const std::filesystem::path path = std::filesystem::temp_directory_path() / "shapes.txt";
    WriteFile(path, text);
    return ReadSprites(path);
}

TEST(Atlas, FaultsInShapesNameTheirLine) {
    const struct {
        const char* text;
        const char* message;
    } faults[] = {
        {"part #ffffff\n", "shapes.txt:1: needs a sprite before it"},
        {"sprite a 9\n circ 0 0 4\n", "shapes.txt:2: needs a part before it"},
        {"sprite a 0\n", "shapes.txt:1: a has no sensible size"},
        {"sprite a 9999\n", "shapes.txt:1: a has no sensible size"},
        {"sprite a 9\nsprite a 9\n", "shapes.txt:2: another a stands in shapes.txt:1"},
        {"sprite a 9\npart red\n", "shapes.txt:2: 'red' is not a colour like #ff8440"},
        {"sprite a 9\npart #ffffff\n ball 0 0 4\n", "shapes.txt:3: what is 'ball'?"},
        {"sprite a 9\npart #ffffff\n circ 0 0\n", "shapes.txt:3: circ needs a radius"},
        {"sprite a 9\npart #ffffff\n poly 1 0 0 4 4\n", "shapes.txt:3: poly needs three corners"},
        {"sprite a 9\npart #ffffff bevel=2\n", "shapes.txt:2: part knows no option bevel"},
    };
    for (const auto& fault : faults) {
        try {
            Read(fault.text);
            ADD_FAILURE() << fault.text;
        } catch (const TextError& error) {
            EXPECT_STREQ(error.what(), fault.message);
        }
    }
}

TEST(Atlas, ShapesAreCutKeptAndRepeated) {
    const auto covered = [](const std::string& shapes, int x, int y) {
        return Bake(Read("sprite a 40 tex=1\npart #ffffff\n" + shapes).at(0)).At(20 + x, 20 + y).a > .5f;
    };
    EXPECT_TRUE(covered(" circ 0 0 15\n", 9, 9));
    EXPECT_FALSE(covered(" circ 0 0 15\n -box 10 10 4 4 0\n", 9, 9));
    EXPECT_FALSE(covered(" circ 0 0 15\n &box -10 0 9 20 0\n", 9, 9));
    EXPECT_TRUE(covered(" cap 8 0 15 0 2 sym=1\n", -12, 0));
    for (const auto& [x, y] : {std::pair(0, -14), {14, 0}, {0, 14}, {-14, 0}})
        EXPECT_TRUE(covered(" circ 0 -14 3 rep=4\n", x, y)) << x << " " << y;
    EXPECT_FALSE(covered(" circ 0 -14 3 rep=4\n", 10, 10));
    EXPECT_TRUE(covered(" arc 0 0 12 2 80 100\n", 12, 0)) << "angles go clockwise from up";
}

TEST(Atlas, SpritesShareOnePictureWithoutTouching) {
    const std::vector<SpriteText> sprites = ReadSprites(INTERFACE_TEXTS "/Atlas/Interface.txt");
    std::istringstream index(MakeAtlas(sprites).index);
    struct Spot {
        int x, y, width, height;
    };
    std::vector<Spot> spots;
    std::string line, name;
    std::getline(index, line);
    while (std::getline(index, line)) {
        Spot s{};
        std::istringstream(line) >> name >> s.x >> s.y >> s.width >> s.height;
        EXPECT_TRUE(s.x >= 2 && s.x + s.width + 2 <= 2048 && s.y >= 2 && s.y + s.height + 2 <= 2048) << name;
        for (const Spot& o : spots)
            EXPECT_TRUE(s.x + s.width + 2 <= o.x || o.x + o.width + 2 <= s.x || s.y + s.height + 2 <= o.y ||
                        o.y + o.height + 2 <= s.y)
                << name;
        spots.push_back(s);
    }
    EXPECT_EQ(spots.size(), sprites.size());
}

}  // namespace
}  // namespace art
