#pragma once

#include <string>
#include <string_view>

namespace game {

// Puts new functions in the place of those of the running program. `bytes` is what tools/make-patch has made:
// a library, signed, with the build that it fits. Throws, and leaves all as it is, when the file is damaged,
// not signed by this key, or made for another build.
//
// The program's variables keep their values. What runs at the moment ends as it was. Functions that the
// compiler has put into their callers, as it does with small ones, and those of `base` stay as they are.
void LoadCodePatch(std::string_view bytes, const std::string& publicKey);

std::string GetBuildId();  // of the running program

// The file's content, for whoever makes one; it still has to be signed, for this purpose.
inline constexpr std::string_view kForCode = "code";
std::string PackCodePatch(const std::string& buildId, const std::string& library);

}  // namespace game
