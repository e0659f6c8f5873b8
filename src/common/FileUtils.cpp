#include "common/FileUtils.h"

#include <algorithm>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Text.h"

namespace game {
namespace {

template <class F>
std::vector<std::string> FilesBelow(const std::filesystem::path& folder, const F& isWanted) {
    std::vector<std::string> files;
    if (folder.empty()) return files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && isWanted(entry.path().string()))
            files.push_back(entry.path().string());
    return files;
}

}  // namespace

std::string FileUtils::MD5ByPathName(const std::filesystem::path& path) {
    try {
        return Md5OfFile(path);
    } catch (const std::exception&) {
        return "Error";
    }
}

std::string FileUtils::Md5ByData(std::string_view bytes) { return Md5(bytes); }

std::string FileUtils::BinToUtf8(std::string_view bytes) {
    if (bytes.starts_with("\xEF\xBB\xBF")) bytes.remove_prefix(3);
    return MendText(bytes);
}

std::string FileUtils::GetFileExtension(std::string_view path) {
    path = path.substr(path.find_last_of("/\\") + 1);
    const size_t dot = path.rfind('.');
    if (dot == path.npos || dot + 1 == path.size()) return {};
    std::string extension(path.substr(dot));
    for (char& letter : extension)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + 'a' - 'A');
    return extension;
}

std::vector<std::string> FileUtils::GetSpecifyFilesInFolder(const std::filesystem::path& folder) {
    return FilesBelow(folder, [](const std::string&) { return true; });
}

std::vector<std::string> FileUtils::GetSpecifyFilesInFolder(const std::filesystem::path& folder,
                                                            std::span<const std::string> extensions,
                                                            bool isExcluding) {
    return FilesBelow(folder, [&](const std::string& path) {
        const bool isListed = std::ranges::count(extensions, GetFileExtension(path)) > 0;
        return isListed != isExcluding;
    });
}

std::string OtherTool::FileReadAllBytes(const std::string& path) { return ReadFile(path); }

std::optional<std::string> OtherTool::ToBin(const Record& record) {
    std::string bytes;
    return EncodeRecord(record, bytes) ? std::optional(std::move(bytes)) : std::nullopt;
}

}  // namespace game
