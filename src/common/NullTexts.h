#pragma once

#include <optional>
#include <string_view>
#include <vector>

// Scripts may have no text at all where C++ has an empty one. These fit such functions for their tables:
//     Function("ToInt", NullIsEmpty<&StringUtil::ToInt>)

namespace game {
namespace detail {

template <class A>
using Nullable = std::conditional_t<std::is_same_v<A, std::string_view>, std::optional<std::string_view>, A>;

template <class A>
A FromNull(Nullable<A> arg) {
    if constexpr (std::is_same_v<A, std::string_view>) return arg.value_or("");
    else return arg;
}
template <auto F, class R, class... A>
constexpr auto TakeNull(R (*)(A...)) {
    return +[](Nullable<A>... args) -> R { return F(FromNull<A>(args)...); };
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
