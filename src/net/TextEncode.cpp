/*
 * Converts texts to and from byte fields whose lengths count bytes, not letters.
 */
#include "net/TextEncode.h"

#include "base/Digest.h"
#include "base/Log.h"
#include "base/Text.h"

namespace game::TextEncode {

std::string Convert::ServerBin2UTFString(std::string_view data) {
    // A text that MendText() had to change counts as damaged.
    std::string text = MendText(data);
    if (text == data) return text;
    LogError("A text of the server is no UTF-8");
    return {};
}

std::string Convert::UTFString2ServerBin(std::string_view str, size_t byteLen) {
    std::string bytes(str);
    if (byteLen > 0) bytes.resize(byteLen);
    return bytes;
}

// Keeps whole letters and fills up with zeros: for "aéé" and a len of 4 the letters end at 1, 3
// and 5, so three bytes stay and one zero follows.
std::string Convert::GetMeaningfulServerBin(std::string_view srcString, size_t len) {
    std::string_view rest = srcString;
    size_t size = 0;
    while (!rest.empty()) {
        TakeLetter(rest);
        const size_t end = srcString.size() - rest.size();
        if (end > len) break;
        size = end;
    }
    std::string bytes(srcString.substr(0, size));  // nobody logs it: it may be a password
    bytes.resize(len);
    return bytes;
}

std::string Convert::MD5ByString(std::string_view input) { return Md5(input); }

}  // namespace game::TextEncode
