#include <gtest/gtest.h>

#include "Tools.h"
#include "art/base/Files.h"
#include "art/figure/FigureText.h"
#include "art/motion/ClipText.h"
#include "art/text/Lines.h"

namespace art {
namespace {

struct Fault {
    const char* text;
    const char* message;
};

std::string MessageFor(const std::string& extension, const std::string& text) {
    const std::filesystem::path path = Scratch() / ("fault" + extension);
    WriteFile(path, text);
    try {
        if (extension == ".fig") ReadFigures({path});
        else ReadClips({path});
    } catch (const TextError& error) {
        return error.what();
    }
    return "no error";
}

TEST(Text, FaultsInFiguresNameTheirLine) {
    const Fault faults[] = {
        {"part skin #ffffff\n", "fault.fig:1: needs a figure before it"},
        {"figure a\nrig none\npart p #12345\n", "fault.fig:3: '#12345' is not a colour like #ff8440"},
        {"figure a\nrig none\npart p #ffffff mat=wood\n", "fault.fig:3: no material wood"},
        {"figure a\nrig none\npart p #ffffff\n ball Root 0 0 0 1\n", "fault.fig:4: what is 'ball'?"},
        {"figure a\nrig none\npart p #ffffff\n ell Arm* 0 0 0 1\n", "fault.fig:4: a has no bone ArmL"},
        {"figure a\nrig none\npart p #ffffff\n ell Root 0 0 0 1,2\n", "fault.fig:4: '1,2' is not a number"},
        {"figure a\nrig none\npart p #ffffff\n ell Root 0 0 0 1 1 1 1\n",
         "fault.fig:4: ell does not take '1'"},
        {"figure a\nrig none\npart p #ffffff\n ell Root 0 0 0 1 blend=2\n",
         "fault.fig:4: ell knows no option blend"},
        {"figure a\nrig none\npart p #ffffff\n ell Root 0 0 0 99\n",
         "fault.fig:1: a: part p is too large for its grid, raise g"},
        {"// nothing\nfigure a\nuse fists\n", "fault.fig:3: no block fists"},
        {"figure a\nrig none\npart p #ffffff\n ell Root 0 0 0 1\nfigure a\n",
         "fault.fig:5: another a stands in fault.fig:1"},
        {"def b\nrig none\npart p $c\nend\nfigure a\nuse b\n",
         "fault.fig:3 (used by fault.fig:6): no value for $c"},
        {"def b\nrig none\npart p $c\nend\nfigure a\nuse b c=#ffffff r=1\n",
         "fault.fig:6: use knows no option r"},
        {"figure a\nrig\npart p #ffffff\n ell Head 0 0 0 1\nhold HandR axe\n",
         "fault.fig:1: a holds axe, which no text describes"},
    };
    for (const Fault& fault : faults) EXPECT_EQ(MessageFor(".fig", fault.text), fault.message) << fault.text;
}

TEST(Text, FaultsInClipsNameTheirLine) {
    const Fault faults[] = {
        {"0 guard\n", "fault.clips:1: what is '0'?"},
        {"pose guard Hip=3\n", "fault.clips:1: no bone or channel Hip"},
        {"clip run loop\n", "fault.clips:1: run needs a length in frames"},
        {"clip run 3601\n", "fault.clips:1: run has more than 3600 frames"},
        {"clip run 20\n 0 guard\n", "fault.clips:2: no pose guard"},
        {"same rush run\n", "fault.clips:1: no clip run"},
        {"clip run 20\n 0 Hips=3\n", "fault.clips:2: the first key needs a pose"},
        {"pose a Hips=3\nclip run 20\n 0 a\n 30 a\n", "fault.clips:4: run is over by then"},
        {"pose a Hips=3\nclip run 20\n 0 a\n 9 a\n 5 a\n",
         "fault.clips:5: keys must follow each other in time"},
        {"pose a Hips=3,x\n", "fault.clips:1: 'x' is not a number"},
    };
    for (const Fault& fault : faults)
        EXPECT_EQ(MessageFor(".clips", fault.text), fault.message) << fault.text;
}

}  // namespace
}  // namespace art
