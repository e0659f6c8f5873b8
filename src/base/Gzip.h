#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace game {

std::string Gzip(std::string_view bytes);

// None when the bytes are no whole GZIP file, or when more than `limit` bytes would come out of it.
std::optional<std::string> Gunzip(std::string_view bytes, size_t limit);

}  // namespace game
