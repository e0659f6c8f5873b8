#include "base/packages/Packages.h"

#include <zlib.h>

#include <algorithm>
#include <set>
#include <stdexcept>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/records/Codec.h"

namespace game {
namespace {

namespace fs = std::filesystem;

// Names become names of files.
bool IsPlain(std::string_view name) {
    return !name.empty() && name.size() < 100 && std::all_of(name.begin(), name.end(), [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
               (letter >= '0' && letter <= '9');
    });
}

}  // namespace

std::vector<fs::path> PackagePlaces::GetFolders() const {
    std::vector<fs::path> folders;
    for (const fs::path& place : {m_ReadWrite, m_ReadOnly})
        if (!place.empty()) folders.push_back(place / kPackageFolder);
    return folders;
}

std::string FileNameOf(const Archives::Package& package) {
    return package.Name + "-" + package.Digest.substr(0, 16) + ".pack";
}

std::unique_ptr<Package> OpenPackage(const PackagePlaces& places, const Archives::Package& package) {
    std::unique_ptr<Package> opened;
    for (const fs::path& folder : places.GetFolders()) {
        const fs::path path = folder / FileNameOf(package);
        if (opened || !fs::is_regular_file(path)) continue;
        LogErrors(path.string(), [&] { opened = std::make_unique<Package>(path, package.Digest); });
    }
    return opened;
}

std::string ToBeSigned(std::string_view purpose, std::string_view content) {
    return std::string(purpose) + "\n" + std::string(content);
}

std::string ReadSigned(std::string_view bytes, std::string_view purpose, const std::string& publicKey) {
    Archives::Signed file;
    if (!DecodeRecord(bytes, file)) throw std::runtime_error("the file is damaged");
    std::string content = std::move(file.Content).value_or("");
    if (!publicKey.empty() &&
        !IsSignedBy(publicKey, ToBeSigned(purpose, content), file.Signature.value_or("")))
        throw std::runtime_error("the file is not signed by the game's makers");
    return content;
}

std::string ReadSignedFile(const fs::path& file, std::string_view purpose, const std::string& publicKey) {
    std::string content = ReadFile(file);
    if (publicKey.empty()) return content;
    const fs::path signature = file.string() + kSignatureEnd;
    if (!fs::exists(signature) || !IsSignedBy(publicKey, ToBeSigned(purpose, content), ReadFile(signature)))
        throw std::runtime_error("the file is not signed by the game's makers");
    return content;
}

Archives::VersionList ReadVersionList(std::string_view bytes, const std::string& publicKey) {
    Archives::VersionList list;
    if (!DecodeRecord(ReadSigned(bytes, kForPackages, publicKey), list))
        throw std::runtime_error("the version list is damaged");
    std::set<std::string_view> digests;
    for (const Archives::Package& package : list.Packages)
        if (!IsPlain(package.Name) || !IsPlain(package.Digest) || package.Length < 0 || package.Packed < 0 ||
            !digests.insert(package.Digest).second)
            throw std::runtime_error("the version list has a damaged entry");
    return list;
}

std::vector<KnownVersion> FindVersions(const PackagePlaces& places) {
    std::vector<KnownVersion> versions;
    std::string shipped;
    const fs::path first = places.m_ReadOnly / kPackageFolder / kVersionList;
    if (fs::exists(first))
        LogErrors(first.string(), [&] {
            const std::string bytes = ReadFile(first);
            shipped = Sha256(bytes);
            versions.push_back({bytes, ReadVersionList(bytes, places.m_PublicKey)});
        });
    const fs::path later = places.m_ReadWrite / kPackageFolder / kVersionList;
    if (!places.m_ReadWrite.empty() && fs::exists(later))
        LogErrors(later.string(), [&] {
            Archives::Installed installed;
            if (!DecodeRecord(ReadFile(later), installed))
                throw std::runtime_error("the version list is damaged");
            if (installed.Before != shipped) return;
            const std::string bytes = installed.List.value_or("");
            versions.insert(versions.begin(), {bytes, ReadVersionList(bytes, places.m_PublicKey), true});
        });
    return versions;
}

void InstallVersion(const PackagePlaces& places, const KnownVersion& version) {
    const fs::path shipped = places.m_ReadOnly / kPackageFolder / kVersionList;
    const fs::path folder = places.m_ReadWrite / kPackageFolder;
    Archives::Installed installed;
    installed.List = version.m_Bytes;
    installed.Before = fs::exists(shipped) ? Sha256(ReadFile(shipped)) : "";
    std::string bytes;
    EncodeRecord(installed, bytes);
    WriteFile(folder / kVersionList, bytes);

    std::set<std::string> wanted{kVersionList};
    for (const Archives::Package& package : version.m_List.Packages) wanted.insert(FileNameOf(package));
    for (const auto& entry : fs::directory_iterator(folder))
        if (!wanted.count(entry.path().filename().string())) fs::remove(entry.path());
}

int32_t HashCode(std::string_view bytes) {
    return static_cast<int32_t>(
        crc32_z(0, reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size()));
}

std::shared_ptr<const Packages> Packages::Open(const PackagePlaces& places) {
    return OpenFirst(places, FindVersions(places));
}

std::shared_ptr<const Packages> Packages::OpenShipped(const PackagePlaces& places) {
    std::vector<KnownVersion> versions = FindVersions(places);
    std::reverse(versions.begin(), versions.end());
    return OpenFirst(places, versions);
}

std::shared_ptr<const Packages> Packages::OpenFirst(const PackagePlaces& places,
                                                    const std::vector<KnownVersion>& versions) {
    for (const KnownVersion& version : versions) {
        std::shared_ptr<const Packages> packages;
        LogErrors("version " + std::to_string(version.m_List.Version),
                  [&] { packages = std::make_shared<Packages>(places, version.m_List); });
        if (packages) return packages;
    }
    throw std::runtime_error("there are no complete packages in " + places.m_ReadOnly.string());
}

Packages::Packages(const PackagePlaces& places, Archives::VersionList list)
    : m_Places(places), m_List(std::move(list)) {
    for (const Archives::Package& entry : m_List.Packages) {
        const Package* package = m_Packages.emplace_back(OpenPackage(places, entry)).get();
        if (!package) throw std::runtime_error(FileNameOf(entry) + " is missing");
        for (size_t i = 0; i < package->GetFiles().size(); ++i)
            m_Files.emplace(package->GetFiles()[i].Name, Place{package, i});
    }
}

const Archives::File* Packages::Find(std::string_view name) const {
    const auto found = m_Files.find(name);
    return found == m_Files.end() ? nullptr : &found->second.m_Package->GetFiles()[found->second.m_File];
}

std::string Packages::Read(std::string_view name) const {
    const auto found = m_Files.find(name);
    if (found == m_Files.end()) throw std::runtime_error("there is no such file");
    return found->second.m_Package->Read(found->second.m_File);
}

std::vector<std::string> Packages::List(std::string_view folder) const {
    std::vector<std::string> names;
    for (const auto& [name, place] : m_Files)
        if (folder.empty() || (name.starts_with(folder) && name.substr(folder.size()).starts_with('/')))
            names.emplace_back(name);
    return names;
}

}  // namespace game
