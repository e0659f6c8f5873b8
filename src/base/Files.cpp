#include "base/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <stdexcept>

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
            std::error_code ignored;
            fs::remove(fresh, ignored);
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

}  // namespace game
