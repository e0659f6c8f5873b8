#pragma once

#include <optional>
#include <string_view>
#include <vector>

// Scripts may have no text at all where C++ has an empty one. These fit such functions for their tables:
//     Function("ToInt", NullIsEmpty<&StringUtil::ToInt>)

namespace game {
namespace detail {

template <auto F, class R, class... A>
constexpr auto TakeNull(R (*)(std::string_view, A...)) {
    return +[](std::optional<std::string_view> text, A... more) -> R {
        return F(text.value_or(""), more...);
    };
}
template <auto F, class T, class... A>
constexpr auto GiveNone(std::vector<T> (*)(std::string_view, A...)) {
    return +[](std::optional<std::string_view> text, A... more) -> std::optional<std::vector<T>> {
        if (!text || text->empty()) return std::nullopt;
        return F(*text, more...);
    };
}

}  // namespace detail

template <auto F>
inline constexpr auto NullIsEmpty = detail::TakeNull<F>(F);

// A list that is nil for an empty text, too.
template <auto F>
inline constexpr auto EmptyIsNone = detail::GiveNone<F>(F);

}  // namespace game
