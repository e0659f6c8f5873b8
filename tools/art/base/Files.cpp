#include "art/base/Files.h"

#include <fstream>
#include <sstream>
#include <stdexcept>

namespace art {

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& path) {
    std::ifstream in(path, std::ios::binary);
    if (!in || fs::is_directory(path)) throw std::runtime_error("cannot read " + path.string());
    std::ostringstream text;
    text << in.rdbuf();
    return std::move(text).str();
}

void WriteFile(const fs::path& path, std::string_view bytes) {
    const fs::path fresh = path.string() + ".new";
    std::ofstream out(fresh, std::ios::binary);
    out.write(bytes.data(), std::streamsize(bytes.size()));
    out.close();
    if (!out) throw std::runtime_error("cannot write " + path.string());
    fs::rename(fresh, path);
}

uint64_t Digest(std::string_view bytes, uint64_t before) {
    for (const char c : bytes) before = (before ^ uint8_t(c)) * 1099511628211u;
    return before;
}

uint64_t ProgramDigest() {
    static const uint64_t digest = Digest(ReadFile("/proc/self/exe"));
    return digest;
}

Stamp::Stamp(const fs::path& output, const std::string& step)
    : m_Output(output),
      m_Stamp(output.parent_path() / ".stamps" / (output.filename().string() + "." + step)) {}

bool Stamp::Matches(uint64_t inputs) const {
    return fs::exists(m_Output) && fs::exists(m_Stamp) && ReadFile(m_Stamp) == std::to_string(inputs);
}

void Stamp::Set(uint64_t inputs) const {
    fs::create_directories(m_Stamp.parent_path());
    WriteFile(m_Stamp, std::to_string(inputs));
}

void Stamp::Forget() const { fs::remove(m_Stamp); }

std::vector<fs::path> ListMade(const fs::path& folder, const std::string& step) {
    std::vector<fs::path> files;
    if (!fs::exists(folder / ".stamps")) return files;
    for (const auto& stamp : fs::directory_iterator(folder / ".stamps"))
        if (stamp.path().extension() == "." + step) files.push_back(folder / stamp.path().stem());
    return files;
}

void KeepOnly(const std::set<fs::path>& files, const fs::path& folder, const std::string& step) {
    for (const fs::path& file : ListMade(folder, step)) {
        if (files.contains(file)) continue;
        fs::remove(file);
        Stamp(file, step).Forget();
    }
}

}  // namespace art
