#pragma once

#include <span>
#include <vector>

#include "base/Files.h"
#include "schema/Archives.h"

namespace game {

// One file that holds many: an index, and the files behind it. Whoever trusts the index's digest can trust
// all that comes out, since the index has the digests of the files.
class Package {
public:
    // Throws when the file is no package or has another index than this.
    Package(const std::filesystem::path& path, std::string_view digest);

    const List<Archives::File>& GetFiles() const { return m_Index.Files; }
    std::string Read(size_t file) const;  // throws when it is damaged

private:
    OpenFile m_File;
    Archives::Index m_Index;
    std::vector<int64_t> m_Starts;  // of the files, in the order of the index
};

// What Content::KindOf gives, and the packages' index says, of a file with such a name.
std::string_view KindOfFile(std::string_view name);

// A file for the content's build to pack. Of its entry the caller gives Name, Kind and Needs.
struct PackedFile {
    Archives::File m_Entry;
    std::string m_Bytes;
};

// The package's bytes; the same files give the same. `package` becomes its entry for a version list, but for
// name and group.
std::string MakePackage(std::span<PackedFile> files, Archives::Package& package);

}  // namespace game
