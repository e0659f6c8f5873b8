#pragma once

#include <memory>
#include <unordered_map>

#include "base/packages/Package.h"

namespace game {

// Where the game's packages lie, and whose they must be.
struct PackagePlaces {
    std::vector<std::filesystem::path> GetFolders() const;  // that hold packages, the first to be asked first

    std::filesystem::path m_ReadOnly;   // what came with the game
    std::filesystem::path m_ReadWrite;  // what was downloaded since; it goes first
    std::string m_PublicKey{};          // version lists need a signature by this key; empty: they need none
};

// Below both places, and below a server's address. All players' machines use the same packages.
inline constexpr const char* kPackageFolder = "Android";
inline constexpr const char* kVersionList = "Packages.list";
inline constexpr const char* kPackedVersionList = "Packages.list.gz";

std::string FileNameOf(const Archives::Package& package);  // in the package folder

// The first that is not cut off or another one; none when there is no such package.
std::unique_ptr<Package> OpenPackage(const PackagePlaces& places, const Archives::Package& package);

// What travels is signed together with its purpose, so that nothing passes for something else. These throw
// when the bytes are damaged or the signature is not that of the key; an empty key takes any.
inline constexpr std::string_view kForPackages = "packages";
inline constexpr std::string_view kForTables = "tables";
std::string ToBeSigned(std::string_view purpose, std::string_view content);
std::string ReadSigned(std::string_view bytes, std::string_view purpose, const std::string& publicKey);

// The same for a file whose format has no room for a signature: it lies beside it, as "NAME.sig".
inline constexpr const char* kSignatureEnd = ".sig";
std::string ReadSignedFile(const std::filesystem::path& file, std::string_view purpose,
                           const std::string& publicKey);

// Throws when the list is damaged, names files outside of its folder or lacks the signature.
Archives::VersionList ReadVersionList(std::string_view bytes, const std::string& publicKey);

struct KnownVersion {
    std::string m_Bytes;  // as the list travels
    Archives::VersionList m_List;
    bool m_IsDownloaded = false;
};

// The versions on this machine, the one that counts first: what was downloaded goes before what came with the
// game, until the game comes with something else.
std::vector<KnownVersion> FindVersions(const PackagePlaces& places);

// From now on this version counts. All that was downloaded and does not belong to it is removed.
void InstallVersion(const PackagePlaces& places, const KnownVersion& version);

int32_t HashCode(std::string_view bytes);  // that the version file tells of the list

// The packages of one version, open for reading.
class Packages {
public:
    // The first version of which every package is there. Throws when there is none.
    static std::shared_ptr<const Packages> Open(const PackagePlaces& places);
    // The same, but what came with the game goes before what was downloaded.
    static std::shared_ptr<const Packages> OpenShipped(const PackagePlaces& places);

    Packages(const PackagePlaces& places, Archives::VersionList list);  // throws when one is missing

    bool Has(std::string_view name) const { return Find(name) != nullptr; }
    const Archives::File* Find(std::string_view name) const;  // its entry; none when there is no such file
    std::string Read(std::string_view name) const;            // throws when it is missing or damaged
    std::vector<std::string> List(std::string_view folder) const;  // names below it; "" = all

    const PackagePlaces& GetPlaces() const { return m_Places; }
    const Archives::VersionList& GetList() const { return m_List; }

private:
    static std::shared_ptr<const Packages> OpenFirst(const PackagePlaces& places,
                                                     const std::vector<KnownVersion>& versions);

    struct Place {
        const Package* m_Package;
        size_t m_File;
    };

    PackagePlaces m_Places;
    Archives::VersionList m_List;
    std::vector<std::unique_ptr<Package>> m_Packages;
    std::unordered_map<std::string_view, Place> m_Files;  // the names lie in the packages' indexes
};

}  // namespace game
