#include "base/Regex.h"

#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace game {

static PCRE2_SPTR Units(std::string_view text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

// Some patterns need longer than the game lasts for certain texts.
static pcre2_match_context* Limits() {
    static const std::unique_ptr<pcre2_match_context, decltype(&pcre2_match_context_free)> limits = [] {
        pcre2_match_context* made = pcre2_match_context_create(nullptr);
        pcre2_set_match_limit(made, 100'000);
        return std::unique_ptr<pcre2_match_context, decltype(&pcre2_match_context_free)>(
            made, &pcre2_match_context_free);
    }();
    return limits.get();
}

Regex::Regex(std::string_view pattern) {
    int error = 0;
    size_t place = 0;
    m_Code.reset(pcre2_compile(Units(pattern), pattern.size(), PCRE2_UTF | PCRE2_MATCH_INVALID_UTF, &error,
                               &place, nullptr),
                 &pcre2_code_free);
}

bool Regex::Test(std::string_view text) const {
    if (!m_Code) return false;
    pcre2_match_data* found = pcre2_match_data_create_from_pattern(m_Code.get(), nullptr);
    const int count = pcre2_match(m_Code.get(), Units(text), text.size(), 0, 0, found, Limits());
    pcre2_match_data_free(found);
    return count > 0;
}

bool Regex::Replace(std::string& text, std::string_view by) const {
    if (!m_Code) return false;
    constexpr uint32_t kOptions =
        PCRE2_SUBSTITUTE_GLOBAL | PCRE2_SUBSTITUTE_LITERAL | PCRE2_SUBSTITUTE_OVERFLOW_LENGTH;
    std::string result(text.size() + 64, '\0');
    for (;;) {
        size_t size = result.size();
        const int count =
            pcre2_substitute(m_Code.get(), Units(text), text.size(), 0, kOptions, nullptr, Limits(),
                             Units(by), by.size(), reinterpret_cast<PCRE2_UCHAR*>(result.data()), &size);
        if (count == PCRE2_ERROR_NOMEMORY && size > result.size()) {
            result.resize(size);
            continue;
        }
        if (count <= 0) return false;
        result.resize(size);
        text = std::move(result);
        return true;
    }
}

}  // namespace game
