#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace game {

class Packages;

// The game's files by name, such as "Scenes/Court.scene". They lie in packages, or each in the first of some
// folders that has it.
class Content {
public:
    Content() = default;
    Content(std::shared_ptr<const Packages> packages) : m_Packages(std::move(packages)) {}
    Content(std::string folder) : m_Folders{std::move(folder)} {}
    Content(const char* folder) : Content(std::string(folder)) {}
    Content(std::vector<std::string> folders) : m_Folders(std::move(folders)) {}

    bool Has(std::string_view name) const;
    std::string Read(std::string_view name) const;                 // throws when there is none
    std::vector<std::string> List(std::string_view folder) const;  // names below it, sorted; "" = all

    // The class that reads a file when the caller does not say it: "Object" for templates, "Texture" ...,
    // "TextAsset" for all else.
    std::string_view KindOf(std::string_view name) const;

    // The other files that a file names. Only packages know them; with folders there are none.
    std::vector<std::string> GetNeeds(std::string_view name) const;

    const std::shared_ptr<const Packages>& GetPackages() const { return m_Packages; }  // none with folders

private:
    std::string Find(std::string_view name) const;  // empty when there is none

    std::shared_ptr<const Packages> m_Packages;
    std::vector<std::string> m_Folders;
};

}  // namespace game
