#pragma once

#include <map>
#include <string>
#include <vector>

#include "art/text/Lines.h"

namespace art {

// Text that figures share:
//   def fists            use fists glove=#43368a r=.175
//   ... $glove ... $r|.2 ...
//   end
// $r|.2 takes .2 if the user gives no r. Blocks may use blocks.
class Blocks {
public:
    // Remembers the blocks among the lines and gives back the rest, with every use written out.
    std::vector<Line> Expand(const std::vector<Line>& lines);

private:
    void Put(const Line& line, int depth, std::vector<Line>& out) const;

    std::map<std::string, std::vector<Line>> m_Blocks;
};

}  // namespace art
