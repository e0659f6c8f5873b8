#pragma once

#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/records/Codec.h"

namespace game {

namespace FileUtils {

// Digests, as 32 lower-case digits. "Error" for a file that cannot be read: it equals no digest.
std::string MD5ByPathName(const std::filesystem::path& path);
std::string Md5ByData(std::string_view bytes);

std::string BinToUtf8(std::string_view bytes);  // without a byte-order mark; damaged letters read as U+FFFD
std::string GetFileExtension(std::string_view path);  // ".png", in lower case; empty when there is none

// All files below a folder, or those with, or without, one of these extensions. Throws when there is no such
// folder.
std::vector<std::string> GetSpecifyFilesInFolder(const std::filesystem::path& folder);
std::vector<std::string> GetSpecifyFilesInFolder(const std::filesystem::path& folder,
                                                 std::span<const std::string> extensions,
                                                 bool isExcluding = false);

}  // namespace FileUtils

namespace OtherTool {

std::string FileReadAllBytes(const std::string& path);  // throws when it cannot be read

// A record of schema/ from its bytes, and back. Nothing for no bytes, and for what does not fit.
template <class T>
std::optional<T> FromBin(std::string_view bytes) {
    T record;
    return !bytes.empty() && DecodeRecord(bytes, record) ? std::optional(std::move(record)) : std::nullopt;
}
std::optional<std::string> ToBin(const Record& record);

}  // namespace OtherTool
}  // namespace game
