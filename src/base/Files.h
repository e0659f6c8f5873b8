#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace game {

std::string ReadFile(const std::filesystem::path& path);  // throws when it cannot be read

// Writes beside the file first and renames then, so that nobody ever sees half of it. Makes missing folders.
void WriteFile(const std::filesystem::path& path, std::string_view bytes);

// A file that is read here and there. It stays as it is for the reader when another takes its place.
class OpenFile {
public:
    explicit OpenFile(const std::filesystem::path& path);  // throws when it cannot be read
    ~OpenFile();
    OpenFile(const OpenFile&) = delete;
    OpenFile& operator=(const OpenFile&) = delete;

    int64_t GetLength() const;
    std::string Read(int64_t start, size_t length) const;  // throws when it ends before

private:
    int m_File;
};

// Whether a name that came from outside stays in the folder it is looked up in.
bool StaysInside(std::string_view name);

// The file that a downloaded list means by a name, which may begin with a slash. Throws when it lies
// elsewhere.
std::filesystem::path FileBelow(const std::filesystem::path& folder, std::string_view name);

// Where the game keeps the player's own files.
std::filesystem::path PersistentFolder();
// Where the packages lie that came with the game, and where developers keep its sources.
std::filesystem::path PackagedFolder();
std::filesystem::path DataFolder();

}  // namespace game
