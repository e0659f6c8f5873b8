#pragma once

#include <exception>
#include <string>

namespace game {

// The first line of what a call throws.
template <class F>
std::string ErrorOf(const F& call) {
    try {
        call();
    } catch (const std::exception& error) {
        const std::string text = error.what();
        return text.substr(0, text.find('\n'));
    }
    return "none";
}

}  // namespace game
