#include "base/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

#include "base/packages/Packages.h"

namespace game {

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& path) {
    std::ifstream stream(path, std::ios::binary);
    if (!stream || fs::is_directory(path)) throw std::runtime_error("cannot read " + path.string());
    std::error_code none;
    const std::uintmax_t size = fs::file_size(path, none);  // a guess: files of the system tell 0 or too much
    std::string bytes(none ? 0 : size, '\0');
    stream.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    bytes.resize(static_cast<size_t>(stream.gcount()));
    if (stream) bytes.append(std::istreambuf_iterator<char>(stream), {});
    if (stream.bad()) throw std::runtime_error("cannot read " + path.string());
    return bytes;
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    if (path.has_parent_path()) fs::create_directories(path.parent_path());
    const fs::path fresh = path.string() + "." + std::to_string(getpid()) + ".new";
    {
        std::ofstream stream(fresh, std::ios::binary);
        stream.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
        stream.close();
        if (!stream) {
            fs::remove(fresh);
            throw std::runtime_error("cannot write " + path.string());
        }
    }
    fs::rename(fresh, path);
}

OpenFile::OpenFile(const fs::path& path) : m_File(open(path.c_str(), O_RDONLY | O_CLOEXEC)) {
    if (m_File < 0) throw std::runtime_error("cannot read " + path.string());
}

OpenFile::~OpenFile() { close(m_File); }

int64_t OpenFile::GetLength() const { return lseek(m_File, 0, SEEK_END); }

std::string OpenFile::Read(int64_t start, size_t length) const {
    std::string bytes(length, '\0');
    for (size_t done = 0; done < length;) {
        const ssize_t count = pread(m_File, &bytes[done], length - done, start + static_cast<int64_t>(done));
        if (count <= 0) throw std::runtime_error("the file is cut off");
        done += static_cast<size_t>(count);
    }
    return bytes;
}

bool StaysInside(std::string_view name) {
    if (name.empty() || name.find('\0') != name.npos) return false;
    const fs::path path(name);
    return !path.is_absolute() && std::find(path.begin(), path.end(), "..") == path.end();
}

fs::path FileBelow(const fs::path& folder, std::string_view name) {
    while (name.starts_with('/')) name.remove_prefix(1);
    if (!StaysInside(name)) throw std::invalid_argument("'" + std::string(name) + "' leaves its folder");
    return folder / name;
}

fs::path PersistentFolder() {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    if (data && *data == '/') return fs::path(data) / "sorvendal";
    return fs::path(home && *home ? home : ".") / ".local/share/sorvendal";
}

fs::path PackagedFolder() { return GAME_PACKAGES; }
fs::path DataFolder() { return GAME_CONTENT; }

fs::path Content::Find(std::string_view name) const {
    if (!StaysInside(name)) return {};
    for (const fs::path& folder : m_Folders)
        if (fs::path path = folder / name; fs::is_regular_file(path)) return path;
    return {};
}

bool Content::Has(std::string_view name) const {
    return m_Packages ? m_Packages->Has(name) : !Find(name).empty();
}

std::string Content::Read(std::string_view name) const {
    if (m_Packages) return m_Packages->Read(name);
    const fs::path path = Find(name);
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
    for (const fs::path& root : m_Folders) {
        if (!fs::is_directory(root / folder)) continue;
        for (const auto& entry : fs::recursive_directory_iterator(root / folder))
            if (entry.is_regular_file()) names.push_back(entry.path().lexically_relative(root).string());
    }
    std::sort(names.begin(), names.end());
    names.erase(std::unique(names.begin(), names.end()), names.end());
    return names;
}

}  // namespace game
