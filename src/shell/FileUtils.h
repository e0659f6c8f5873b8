#pragma once

#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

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

}  // namespace OtherTool
}  // namespace game
