/*
 * Reads the rules for packing, one to a line, and answers from them where a file goes. The
 * constructor splits them into two lists by their first word: Find asks m_Rules, ListStartPaths
 * asks m_StartPaths, and both match names through FitsAny.
 */
#include "packages/Rules.h"

#include <fnmatch.h>

#include <algorithm>
#include <sstream>
#include <stdexcept>

#include "base/Files.h"

namespace game {
namespace {

bool FitsAny(const std::string& name, const std::vector<std::string>& patterns) {
    return std::any_of(patterns.begin(), patterns.end(), [&](const std::string& pattern) {
        return fnmatch(pattern.c_str(), name.c_str(), 0) == 0;
    });
}

}  // namespace

PackageRules::PackageRules(const std::filesystem::path& file) {
    std::istringstream lines(ReadFile(file));
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number) {
        std::istringstream words(line.substr(0, line.find('#')));
        std::string sort, word;
        if (!(words >> sort)) continue;
        Rule rule;
        if (sort == "package") words >> rule.m_Place.m_Package >> rule.m_Place.m_Group;
        if (sort == "start") words >> rule.m_Place.m_Package;
        rule.m_Place.m_IsSigned = sort == "signed";
        rule.m_Place.m_IsBeside = sort == "beside" || rule.m_Place.m_IsSigned;
        while (words >> word) rule.m_Patterns.push_back(word);
        const bool isKnown =
            sort == "leave" || rule.m_Place.m_IsBeside || sort == "package" || sort == "start";
        // A missing name or group shifts the words: 'package UI *.png' takes *.png as the group,
        // has no pattern left and is refused.
        if (!isKnown || rule.m_Patterns.empty())
            throw std::runtime_error(file.string() + ":" + std::to_string(number) +
                                     ": expected 'leave PATTERNS', 'beside PATTERNS', 'signed PATTERNS', "
                                     "'package NAME GROUP "
                                     "PATTERNS' or 'start PATH PATTERNS'");
        (sort == "start" ? m_StartPaths : m_Rules).push_back(rule);
    }
}

PackageRules::Place PackageRules::Find(const std::string& name) const {
    // The first rule that fits wins, so special ones have to stand before general ones. If none
    // fits, UI/a.png goes into package UI, group Base.
    for (const Rule& rule : m_Rules)
        if (FitsAny(name, rule.m_Patterns)) return rule.m_Place;
    return {name.substr(0, name.find('/')), "Base"};
}

std::string PackageRules::ListStartPaths(const std::vector<std::string>& names) const {
    // A file that fits two start rules gets a line for each.
    std::string text;
    for (const Rule& rule : m_StartPaths)
        for (const std::string& name : names)
            if (FitsAny(name, rule.m_Patterns))
                text += rule.m_Place.m_Package + "|Assets/Asset/" + name + "\r\n";
    return text;
}

}  // namespace game
