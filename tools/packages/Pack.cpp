/*
 * Writes content out in the form that the rules give each file. PackContent first copies the files
 * that lie beside the packages, signed where asked, then lets Sort gather the rest by package and
 * group, writes the packages, and describes them in a signed list. The list of the last run
 * decides whether the version rises. The paths that belong to this run go into one set, and old
 * packages and tables that are not in it are removed at the end.
 */
#include "packages/Pack.h"

#include <algorithm>
#include <map>
#include <set>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Gzip.h"
#include "base/packages/Packages.h"
#include "base/records/Codec.h"

namespace game {
namespace {

namespace fs = std::filesystem;

using Place = std::pair<std::string, std::string>;  // package and group

std::map<Place, std::vector<PackedFile>> Sort(const Content& content, const PackageRules& rules) {
    // Sorted by package and group, so that the list comes in the same order each time and can be
    // compared with the last.
    std::map<Place, std::vector<PackedFile>> packages;
    for (const std::string& name : content.List("")) {
        const PackageRules::Place place = rules.Find(name);
        if (place.m_Package.empty()) continue;
        PackedFile& file = packages[{place.m_Package, place.m_Group}].emplace_back();
        file.m_Bytes = content.Read(name);
        file.m_Entry.Name = name;
        file.m_Entry.Kind = KindOfFile(name);
        for (std::string& needed : FindNeeds(name, file.m_Bytes, content))
            file.m_Entry.Needs.push_back(std::move(needed));
    }
    return packages;
}

// None when there is no list yet, or one of an older format.
Archives::VersionList ReadLastList(const fs::path& file) {
    try {
        return ReadVersionList(ReadFile(file), "");
    } catch (const std::exception&) {
        return {};
    }
}

void WriteList(const Archives::VersionList& list, const Signer& signer, const fs::path& folder) {
    std::string text;
    EncodeRecord(list, text);
    const std::string bytes = signer.Wrap(kForPackages, text);
    const std::string packed = Gzip(bytes);
    WriteFile(folder / kVersionList, bytes);
    WriteFile(folder / kPackedVersionList, packed);
    // The version, then size and hash of the plain list, then those of the packed one, as in
    // 7|1200|HASH|400|HASH.
    std::string version = std::to_string(list.Version);
    for (const std::string& file : {bytes, packed})
        version += "|" + std::to_string(file.size()) + "|" + std::to_string(HashCode(file));
    WriteFile(folder / "ResourceVersion.txt", version);
}

// What the content no longer has: a package, or a table that goes beside them.
void RemoveOld(const fs::path& folder, const std::set<fs::path>& written, std::string_view end) {
    if (!fs::exists(folder)) return;
    // The entries are collected first, since removing files while the iterator runs could change
    // what it still finds.
    const std::vector<fs::directory_entry> entries(fs::directory_iterator(folder), {});
    for (const auto& entry : entries)
        if (entry.path().string().ends_with(end) && !written.count(entry.path())) fs::remove(entry.path());
}

}  // namespace

std::vector<std::string> FindNeeds(const std::string& name, std::string_view bytes, const Content& content) {
    std::set<std::string> needs;
    if (name.ends_with(".atlas")) needs.insert(fs::path(name).replace_extension(".png"));
    // A zero byte is taken as the sign of a binary file, which is not searched for names.
    if (bytes.find('\0') != bytes.npos) return {};
    // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the folder is empty.
    const std::string folder = name.substr(0, name.rfind('/') + 1);
    constexpr std::string_view letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-/.";
    for (size_t start = 0; (start = bytes.find_first_of(letters, start)) != bytes.npos;) {
        const size_t end = std::min(bytes.find_first_not_of(letters, start), bytes.size());
        const std::string word(bytes.substr(start, end - start));
        start = end;
        if (word.find('.') == word.npos) continue;
        // In UI/Form.txt the word icon.png is looked for as icon.png and as UI/icon.png.
        for (const std::string& file : {word, folder + word})
            if (file != name && content.Has(file)) needs.insert(file);
    }
    return {needs.begin(), needs.end()};
}

void PackContent(const Content& content, const PackageRules& rules, const Signer& signer,
                 const fs::path& out) {
    const fs::path folder = out / kPackageFolder;
    const Archives::VersionList last = ReadLastList(folder / kVersionList);
    Archives::VersionList list;
    std::set<fs::path> written;
    const auto write = [&](const std::string& name, const std::string& bytes) {
        WriteFile(out / name, bytes);
        written.insert(out / name);
    };
    for (const std::string& name : content.List("")) {
        const PackageRules::Place place = rules.Find(name);
        if (!place.m_IsBeside) continue;
        const std::string bytes = content.Read(name);
        write(name, bytes);
        if (place.m_IsSigned) write(name + kSignatureEnd, signer.Sign(kForTables, bytes));
    }
    for (auto& [place, files] : Sort(content, rules)) {
        Archives::Package package;
        package.Name = place.first;
        package.Group = place.second;
        const std::string bytes = MakePackage(files, package);
        const fs::path file = folder / FileNameOf(package);
        if (!fs::exists(file) || ReadFile(file) != bytes) WriteFile(file, bytes);
        // Also for a package that was left untouched, or RemoveOld would delete it.
        written.insert(file);
        list.Packages.push_back(std::move(package));
    }
    list.Version = last.Version;
    // With the old version copied in, the comparison is about the packages alone: if they are the
    // same, 7 stays 7, and any difference makes it 8.
    if (!(list == last)) ++list.Version;
    WriteList(list, signer, folder);
    // Last of all, so a run that fails earlier has removed nothing.
    RemoveOld(folder, written, ".pack");
    RemoveOld(out / "Config", written, "");
}

}  // namespace game
