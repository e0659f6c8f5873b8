#include "base/Content.h"

#include <algorithm>
#include <stdexcept>

#include "base/Files.h"
#include "base/packages/Packages.h"

namespace game {

namespace fs = std::filesystem;

std::string Content::Find(std::string_view name) const {
    if (!StaysInside(name)) return {};
    for (const fs::path folder : m_Folders)
        if (const fs::path path = folder / name; fs::is_regular_file(path)) return path;
    return {};
}

bool Content::Has(std::string_view name) const {
    return m_Packages ? m_Packages->Has(name) : !Find(name).empty();
}

std::string Content::Read(std::string_view name) const {
    if (m_Packages) return m_Packages->Read(name);
    const std::string path = Find(name);
    if (path.empty()) throw std::runtime_error("there is no such file");
    return ReadFile(path);
}

std::string_view Content::KindOf(std::string_view name) const {
    const Archives::File* packed = m_Packages ? m_Packages->Find(name) : nullptr;
    return packed ? std::string_view(packed->Kind) : KindOfFile(name);
}

std::vector<std::string> Content::GetNeeds(std::string_view name) const {
    const Archives::File* packed = m_Packages ? m_Packages->Find(name) : nullptr;
    if (!packed) return {};
    return {packed->Needs.begin(), packed->Needs.end()};
}

std::vector<std::string> Content::List(std::string_view folder) const {
    std::vector<std::string> names;
    if (m_Packages) names = m_Packages->List(folder);
    if (!folder.empty() && !StaysInside(folder)) return names;
    for (const fs::path root : m_Folders) {
        if (!fs::is_directory(root / folder)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(root / folder))
            if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(root).string());
    }
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

}  // namespace game
