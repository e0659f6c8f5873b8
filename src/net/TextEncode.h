#pragma once

#include <string>
#include <string_view>

// Texts as servers want them: UTF-8 in fields of a fixed length, filled up with zeros. Records need none
// of it: it is there for whoever names it.
namespace game::TextEncode::Convert {

std::string ServerBin2UTFString(std::string_view data);  // empty for damaged ones, with a line in the log
std::string UTFString2ServerBin(std::string_view str, size_t byteLen);  // 0: as long as the text
inline size_t GetServerBinLen(std::string_view str) { return str.size(); }
std::string GetMeaningfulServerBin(std::string_view srcString, size_t len);  // cuts no letter in two
std::string MD5ByString(std::string_view input);

}  // namespace game::TextEncode::Convert
