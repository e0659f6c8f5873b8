#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace game {

std::string ReadFile(const std::filesystem::path& path);  // throws when it cannot be read

// Writes beside the file first and renames then, so that nobody ever sees half of it. Makes missing folders.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);

// Whether a name that came from outside stays in the folder it is looked up in.
bool StaysInside(std::string_view name);

// The file that a downloaded list means by a name, which may begin with a slash. Throws when it lies
// elsewhere.
std::filesystem::path FileBelow(const std::filesystem::path& folder, std::string_view name);

// Where the game keeps the player's own files.
std::filesystem::path PersistentFolder();

// The game's files by name, such as "Scenes/Court.scene": each comes from the first of the folders that has
// it.
class Content {
public:
    Content() = default;
    Content(std::string folder) : m_Folders{std::move(folder)} {}
    Content(const char* folder) : Content(std::string(folder)) {}
    Content(std::vector<std::filesystem::path> folders) : m_Folders(std::move(folders)) {}

    bool Has(std::string_view name) const { return !Find(name).empty(); }
    std::string Read(std::string_view name) const;                 // throws when there is none
    std::filesystem::path Find(std::string_view name) const;       // empty when there is none
    std::vector<std::string> List(std::string_view folder) const;  // names below it, sorted; "" = all

private:
    std::vector<std::filesystem::path> m_Folders;
};

}  // namespace game
