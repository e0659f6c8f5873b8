#include "base/packages/Package.h"

#include <stdexcept>

#include "base/Digest.h"
#include "base/Gzip.h"
#include "base/records/Codec.h"

namespace game {
namespace {

// A package begins with this and the length of its index in four bytes, the lowest first.
constexpr std::string_view kStart = "SVP1";
constexpr uint32_t kLongestIndex = 64 << 20;

constexpr std::pair<std::string_view, std::string_view> kKinds[] = {
    {".template", "Object"}, {".png", "Texture"},   {".mat", "Material"},
    {".shader", "Shader"},   {".ogg", "AudioClip"}, {".atlas", "Atlas"},
};

[[noreturn]] void Refuse(const std::string& why) { throw std::runtime_error(why); }

}  // namespace

// Errors leave the path to the caller, who names it.
Package::Package(const std::filesystem::path& path, std::string_view digest) : m_File(path) {
    const std::string head = m_File.Read(0, kStart.size() + 4);
    uint32_t length = 0;
    for (size_t i = 0; i < 4; ++i)
        length |= static_cast<uint32_t>(static_cast<uint8_t>(head[kStart.size() + i])) << (8 * i);
    if (!head.starts_with(kStart) || length > kLongestIndex) Refuse("this is no package");
    const std::string index = m_File.Read(static_cast<int64_t>(head.size()), length);
    if (Sha256(index) != digest) Refuse("this is another package than expected");
    if (!DecodeRecord(index, m_Index)) Refuse("the index is damaged");
    int64_t start = static_cast<int64_t>(head.size() + index.size());
    for (const Archives::File& file : m_Index.Files) {
        if (file.Length < 0 || file.Packed < 0) Refuse("the index is damaged");
        m_Starts.push_back(start);
        start += file.Packed;
    }
    if (start != m_File.GetLength()) Refuse("the package is cut off");
}

std::string Package::Read(size_t file) const {
    const Archives::File& entry = m_Index.Files[file];
    std::string bytes = m_File.Read(m_Starts[file], static_cast<size_t>(entry.Packed));
    if (entry.Packed != entry.Length) bytes = Gunzip(bytes, static_cast<size_t>(entry.Length)).value_or("");
    if (Sha256(bytes) != entry.Digest) Refuse("the package is damaged here");
    return bytes;
}

std::string_view KindOfFile(std::string_view name) {
    for (const auto& [ending, kind] : kKinds)
        if (name.ends_with(ending)) return kind;
    return "TextAsset";
}

std::string MakePackage(std::span<PackedFile> files, Archives::Package& package) {
    Archives::Index index;
    std::string packed;
    for (PackedFile& file : files) {
        const std::string smaller = Gzip(file.m_Bytes);
        // Pictures and sounds hardly shrink, and are read quicker as they are.
        const std::string& bytes = smaller.size() < file.m_Bytes.size() / 8 * 7 ? smaller : file.m_Bytes;
        if (file.m_Bytes.size() > INT32_MAX) Refuse(file.m_Entry.Name + " is too large for a package");
        file.m_Entry.Length = static_cast<int32_t>(file.m_Bytes.size());
        file.m_Entry.Packed = static_cast<int32_t>(bytes.size());
        file.m_Entry.Digest = Sha256(file.m_Bytes);
        index.Files.push_back(file.m_Entry);
        package.Length += file.m_Entry.Length;
        packed += bytes;
    }
    std::string head;
    EncodeRecord(index, head);
    package.Digest = Sha256(head);
    std::string bytes(kStart);
    for (int i = 0; i < 4; ++i) bytes += static_cast<char>(head.size() >> (8 * i));
    bytes += head;
    bytes += packed;
    package.Packed = static_cast<int64_t>(bytes.size());
    return bytes;
}

}  // namespace game
