#pragma once

#include <filesystem>
#include <string>
#include <vector>

namespace game {

// What content/Packages.txt says: which files are left out, which go into which package, and which the game
// loads when it starts.
class PackageRules {
public:
    explicit PackageRules(const std::filesystem::path& file);  // throws with the line that it cannot read

    struct Place {
        std::string m_Package, m_Group;  // none: in no package
        bool m_IsBeside = false;         // lies beside the packages as it is
        bool m_IsSigned = false;         // ... with a signature of its own
    };
    Place Find(const std::string& name) const;

    // The text of Config/PathCollection.txt, which the game cuts at CR LF.
    std::string ListStartPaths(const std::vector<std::string>& names) const;

private:
    struct Rule {
        Place m_Place;
        std::vector<std::string> m_Patterns;
    };
    std::vector<Rule> m_Rules;
    std::vector<Rule> m_StartPaths;  // the path stands where the package's name does
};

}  // namespace game
