#pragma once

#include <memory>
#include <string>
#include <string_view>

struct pcre2_real_code_8;

namespace game {

// A regular expression over the letters of UTF-8 texts, case-sensitive. One that cannot be read, or that
// takes too long over a text, finds nothing.
//     static const Regex kNumbers("\\d+");
//     kNumbers.Replace(text, "*");
class Regex {
public:
    explicit Regex(std::string_view pattern);

    bool Test(std::string_view text) const;                      // whether it is found anywhere
    bool Replace(std::string& text, std::string_view by) const;  // all places; whether there were any

private:
    std::shared_ptr<pcre2_real_code_8> m_Code;
};

}  // namespace game
