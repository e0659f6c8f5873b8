/*
 * Brings the packages on the disk to the version that is wanted. A version list is fetched and
 * checked, each of its packages becomes an item, and the items are read through, downloaded where
 * needed, and installed together once all are here. Run drives this frame by frame, while the
 * download events only change states and queue work for it. A finished download still has to pass
 * Inspect before its item counts as here. Items are found by digest, because a new check or list
 * refills m_Items while downloads may still be running.
 */
#include "framework/PackageUpdate.h"

#include <algorithm>

#include "base/Files.h"
#include "base/Gzip.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"

namespace game {
namespace {

// Tries after the first one, so a file that keeps failing is asked for six times.
constexpr int32_t kTotalRetries = 5;
constexpr double kRetrySeconds = 1;            // between a failure and the next try
constexpr int64_t kInspectedAFrame = 4 << 20;  // bytes, some 10 ms
constexpr int32_t kLongestList = 16 << 20;

// The data of our own downloads.
struct ListDownload {
    // The value of m_ListFetch when the download began; a later FetchList raises that number, and
    // this answer is then ignored.
    int32_t m_Fetch;
};
struct PackageDownload {
    // A digest instead of a pointer to the item, which would dangle once m_Items is refilled.
    std::string m_Digest;
};

// Throws unless the bytes are those that the version file tells of.
void CheckList(std::string_view bytes, int32_t length, int32_t hashCode) {
    // A negative length turns into a huge size_t here and so matches no file.
    if (bytes.size() != static_cast<size_t>(length) || HashCode(bytes) != hashCode)
        throw std::runtime_error("the version list is not the one that the server announced");
}

}  // namespace

PackageUpdate::PackageUpdate(World& world, const PackagePlaces& places, const Callback<int32_t>& installed)
    : m_World(world), m_Places(places), m_Installed(installed) {
    const std::vector<KnownVersion> versions = FindVersions(places);
    if (!versions.empty()) m_Version = versions.front();
    EventModule& events = *FindModule<EventModule>(world);
    events.Subscribe(kDownloadStarted, On(&PackageUpdate::OnDownloadStarted, this));
    events.Subscribe(kDownloadChanged, On(&PackageUpdate::OnDownloadChanged, this));
    events.Subscribe(kDownloadSucceeded, On(&PackageUpdate::OnDownloadSucceeded, this));
    events.Subscribe(kDownloadFailed, On(&PackageUpdate::OnDownloadFailed, this));
}

// What came with the game was never compared with a server.
bool PackageUpdate::IsListOld(int32_t version) const {
    // Any other number counts as old, a higher one as well as a lower one.
    return !m_Version.m_IsDownloaded || m_Version.m_List.Version != version;
}

// The list

void PackageUpdate::FetchList(const std::string& folder, const VersionListInfo& info,
                              const VersionListCallbacks& callbacks) {
    m_Folder = folder;
    m_ListInfo = info;
    m_ListCallbacks = callbacks;
    m_ListRetries = 0;
    // Answers to an earlier fetch stop counting here, and its callbacks have just been replaced,
    // so only the newest caller is told.
    ++m_ListFetch;
    DownloadList();
}

void PackageUpdate::DownloadList() {
    // Without this, Run would find the time passed in every frame and add the download again.
    m_NextListTry.reset();
    FindModule<DownloadModule>(m_World)->Add(m_Places.m_ReadWrite / kPackageFolder / kPackedVersionList,
                                             m_Folder + "/" + kPackedVersionList, ListDownload{m_ListFetch},
                                             ForList(m_ListRetries));
}

void PackageUpdate::ReadList(const Download& download) {
    try {
        const std::string packed = ReadFile(download.m_Path);
        // The packed bytes are checked before they are unpacked, and the plain ones before they
        // are parsed. Nothing in the members changes until all steps have passed, so a bad list
        // leaves the wanted version as it was and goes to FailList.
        CheckList(packed, m_ListInfo.m_ZipLength, m_ListInfo.m_ZipHashCode);
        // Unpacking that fails gives an empty text, which goes through the same check of length
        // and hash code.
        const std::string bytes = Gunzip(packed, kLongestList).value_or("");
        CheckList(bytes, m_ListInfo.m_Length, m_ListInfo.m_HashCode);
        const Archives::VersionList list = ReadVersionList(bytes, m_Places.m_PublicKey);
        if (list.Version < m_Version.m_List.Version)
            LogWarning("the server goes back from version " + std::to_string(m_Version.m_List.Version) +
                       " to " + std::to_string(list.Version));
        m_Version = {bytes, list, true};
        m_IsNew = true;
        // These belong to the list before. The next Check or Update fills them from the new one,
        // and downloads still under way for the old items find no item that is downloading.
        m_Items.clear();
        m_Inspections.clear();
    } catch (const std::exception& error) {
        return FailList(download.m_Address, error.what());
    }
    // Outside the try block, so that an exception from the callback is not taken for a damaged
    // list and does not start a retry.
    m_ListCallbacks.m_Success(download.m_Path, download.m_Address);
}

void PackageUpdate::FailList(const std::string& address, const std::string& message) {
    // The count is compared before it is raised: failures one to five see 0 to 4 and set a new
    // time, the sixth sees 5 and is reported.
    if (m_ListRetries++ < kTotalRetries) {
        m_NextListTry = m_World.GetClock().m_RealTime + kRetrySeconds;
        return;
    }
    LogWarning(address + ": " + message);
    m_ListCallbacks.m_Failure(address, message);
}

// What is there

void PackageUpdate::Check(const CheckCallback& done) {
    // Callers add up: a second Check before the first is answered starts the reading anew, and
    // FinishChecks then answers both with the same numbers.
    m_Checks.push_back(done);
    m_Items.clear();
    m_Inspections.clear();
    for (const Archives::Package& package : m_Version.m_List.Packages) {
        // The state starts as Unknown, also for packages that were here before, and FinishChecks
        // waits until none is left in it.
        m_Items.push_back({package});
        m_Inspections.push_back({package.Digest, nullptr, 0});
    }
}

// Reads package after package to its end, since a file may be damaged anywhere.
void PackageUpdate::Inspect() {
    // The budget is tested between files, not inside one. With 1 MiB left a file of 3 MiB is still
    // read whole, and the loop ends at -2 MiB; the next frame starts with the full amount again.
    for (int64_t rest = kInspectedAFrame; rest > 0 && !m_Inspections.empty();) {
        Inspection& next = m_Inspections.front();
        // Each inspection must have its item, since the result is not tested for null. Check and
        // ReadList therefore replace both containers together.
        Item& item = *Find(next.m_Digest);
        std::string fault;
        try {
            // Opened on the first turn and kept in the inspection, so that reading goes on at
            // m_NextFile in a later frame.
            if (!next.m_Package) next.m_Package = OpenPackage(m_Places, item.m_Package);
            if (!next.m_Package) {
                fault = "the package is missing or damaged";
            } else if (next.m_NextFile < next.m_Package->GetFiles().size()) {
                rest -= static_cast<int64_t>(next.m_Package->Read(next.m_NextFile++).size());
                // The inspection stays in front until its last file is read. Falling through
                // instead means that it is over, with an empty fault if all could be read.
                continue;
            }
        } catch (const std::exception& error) {
            fault = error.what();
        }
        // Has to come before Conclude, which may put a new inspection in front that would be
        // popped instead. The reference next is dead from here on, and the package is let go
        // before its file may be removed.
        m_Inspections.pop_front();
        Conclude(item, fault);
    }
}

void PackageUpdate::Conclude(Item& item, const std::string& fault) {
    // Downloading is kept from StartDownloads until this point, so it tells a fetched file from
    // one that a check found.
    const bool wasDownloaded = item.m_State == State::Downloading;
    if (fault.empty()) {
        item.m_State = State::Here;
        if (wasDownloaded) Tell(kResourceUpdateSucceeded, item, item.m_Package.Packed);
        return;
    }
    // With an error code remove does not throw; a file that cannot be removed counts as not
    // removed, like one that is not there.
    std::error_code ignored;
    const bool isRemoved =
        std::filesystem::remove(m_Places.m_ReadWrite / kPackageFolder / FileNameOf(item.m_Package), ignored);
    // A bad download goes to Fail for another try. After a bad local file is removed, the package
    // is looked for once more, and if that fails too there is nothing left to remove, so it ends
    // as Missing instead of going round again.
    if (wasDownloaded) Fail(item, fault);
    else if (isRemoved)
        m_Inspections.push_front({item.m_Package.Digest, nullptr, 0});  // the game may have come with it
    else item.m_State = State::Missing;
}

void PackageUpdate::FinishChecks() {
    const auto isUnknown = [](const Item& item) { return item.m_State == State::Unknown; };
    // One unread package holds back all answers, because the sums below need a result for each.
    if (m_Checks.empty() || std::any_of(m_Items.begin(), m_Items.end(), isUnknown)) return;
    int32_t removed = 0, missing = 0;
    int64_t length = 0, packed = 0;
    for (const Item& item : m_Items) {
        if (item.m_State == State::Here) continue;
        ++missing;
        length += item.m_Package.Length;
        packed += item.m_Package.Packed;
    }
    // Compares names with the packages in use, not with the files on the disk: with a, b and c in
    // use and a, b and d wanted, one is removed. Without packages in use the number stays 0.
    if (const auto& used = m_World.GetAssets().GetContent().GetPackages())
        for (const Archives::Package& old : used->GetList().Packages)
            removed += std::none_of(m_Items.begin(), m_Items.end(),
                                    [&](const Item& item) { return item.m_Package.Name == old.Name; });
    // Nothing has to be fetched, so the version can take effect before the callers hear of it.
    if (missing == 0) Install();
    // The list is emptied first, so a callback may call Check again without disturbing this loop.
    for (const CheckCallback& done : std::exchange(m_Checks, {}))
        LogErrors("resource check", [&] { done(removed, missing, length, packed); });
}

// What is missing

void PackageUpdate::Update(const std::string& folder, const std::string& group, const UpdateCallback& done) {
    m_Folder = folder;
    // An update without a check before it needs the items too; Run downloads nothing until this
    // check is finished.
    if (m_Items.empty()) Check({});
    // A new request gives failed packages another chance: from Missing, StartDownloads takes them
    // up with a retry count of 0.
    for (Item& item : m_Items)
        if (item.m_State == State::GivenUp) item.m_State = State::Missing;
    m_Requests.push_back({group, done});
}

void PackageUpdate::StartDownloads() {
    const double now = m_World.GetClock().m_RealTime;
    const auto isRunning = [](const Item& item) { return item.m_State == State::Downloading; };
    // Includes files that have arrived but are not inspected yet, so they hold their place among
    // the downloads until Conclude.
    auto running = static_cast<size_t>(std::ranges::count_if(m_Items, isRunning));
    for (Item& item : m_Items) {
        const auto isAsked = [&](const Request& request) { return request.Takes(item.m_Package); };
        // Only packages that some request takes are fetched. Their time is set to now, so they can
        // start in this same pass if there is room; otherwise they stay Wanted for a later frame.
        if (item.m_State == State::Missing && std::any_of(m_Requests.begin(), m_Requests.end(), isAsked)) {
            item.m_State = State::Wanted;
            item.m_Retries = 0;
            item.m_NextTry = now;
        }
        if (item.m_State != State::Wanted || item.m_NextTry > now || running >= DownloadModule::kAtOnce)
            continue;
        ++running;
        // Set before Add, since Find accepts a download's events only for an item in this state.
        item.m_State = State::Downloading;
        const std::string file = FileNameOf(item.m_Package);
        FindModule<DownloadModule>(m_World)->Add(
            m_Places.m_ReadWrite / kPackageFolder / file, m_Folder + "/" + file,
            PackageDownload{item.m_Package.Digest}, {.m_Longest = item.m_Package.Packed});
    }
}

void PackageUpdate::AnswerRequests() {
    // The callbacks run after erase_if is done, because one that calls Update adds to m_Requests.
    std::vector<std::pair<Request, bool>> answers;
    std::erase_if(m_Requests, [&](const Request& request) {
        bool isWhole = true;
        for (const Item& item : m_Items) {
            if (!request.Takes(item.m_Package) || item.m_State == State::Here) continue;
            // Anything between Here and GivenUp can still change, so the request stays. One whose
            // group matches no package passes the loop and is answered as whole.
            if (item.m_State != State::GivenUp) return false;
            isWhole = false;
        }
        answers.emplace_back(request, isWhole);
        return true;
    });
    if (answers.empty()) return;
    const auto isHere = [](const Item& item) { return item.m_State == State::Here; };
    // Installing needs every package of the version, not only those asked for. If group A is here
    // and group B is missing, A is answered with true although nothing is installed yet.
    const bool isInstalled = !std::all_of(m_Items.begin(), m_Items.end(), isHere) || Install();
    for (const auto& [request, isWhole] : answers)
        LogErrors("resource update", [&] { request.m_Done(request.m_Group, isWhole && isInstalled); });
}

// False when the disk does not take it; the version before stays in use then.
bool PackageUpdate::Install() {
    if (!m_IsNew) return true;
    try {
        InstallVersion(m_Places, m_Version);
        // Reached only when installing did not throw; otherwise the flag stays set and a later
        // call tries again.
        m_IsNew = false;
    } catch (const std::exception& error) {
        LogError(std::string("resource update: ") + error.what());
        return false;
    }
    m_Installed(m_Version.m_List.Version);
    return true;
}

void PackageUpdate::Run() {
    if (m_NextListTry && *m_NextListTry <= m_World.GetClock().m_RealTime) DownloadList();
    Inspect();
    FinishChecks();
    // While a check is open, states may still be Unknown, and a callback may just have started a
    // new one.
    if (!m_Checks.empty()) return;
    StartDownloads();
    AnswerRequests();
}

// What the downloads tell

void PackageUpdate::OnDownloadStarted(const Download& download) {
    if (const Item* item = Find(download)) Tell(kResourceUpdateStarted, *item, 0);
}

void PackageUpdate::OnDownloadChanged(const Download& download) {
    if (const Item* item = Find(download)) Tell(kResourceUpdateChanged, *item, download.m_Length);
}

void PackageUpdate::OnDownloadSucceeded(const Download& download) {
    if (const auto* list = download.m_Data.Find<const ListDownload>()) {
        if (list->m_Fetch == m_ListFetch) ReadList(download);
        return;
    }
    const Item* item = Find(download);
    if (!item) return;
    // The state stays Downloading while the file waits in the queue, and success is told by
    // Conclude, not here.
    m_Inspections.push_back({item->m_Package.Digest, nullptr, 0});
    // Also needed when the list is unchanged: a package fetched again to replace a damaged one has
    // to be installed too.
    m_IsNew = true;
}

void PackageUpdate::OnDownloadFailed(const Download& download) {
    if (const auto* list = download.m_Data.Find<const ListDownload>()) {
        if (list->m_Fetch == m_ListFetch) FailList(download.m_Address, download.m_Message);
        return;
    }
    if (Item* item = Find(download)) Fail(*item, download.m_Message);
}

void PackageUpdate::Fail(Item& item, const std::string& message) {
    // The copy keeps the retry count from before this failure, so the first one is told with 0. It
    // also outlives m_Items, which a listener may refill.
    const Item failed = item;
    const bool isDead = FindModule<DownloadModule>(m_World)->IsDead();
    // The count is 0 at the first failure, so those with 0 to 4 are tried again and the one with 5
    // gives up.
    item.m_State = isDead || item.m_Retries >= kTotalRetries ? State::GivenUp : State::Wanted;
    item.m_NextTry = m_World.GetClock().m_RealTime + kRetrySeconds;
    ++item.m_Retries;
    if (item.m_State == State::GivenUp)
        LogWarning(FileNameOf(item.m_Package) + " cannot be fetched: " + message);
    // With the download module dead, waiting items would never leave Wanted, and AnswerRequests
    // would keep their requests for ever.
    for (Item& other : m_Items)
        if (isDead && other.m_State == State::Wanted) other.m_State = State::GivenUp;
    // Comes last because listeners run inside FireNow and may call Check, after which item no
    // longer refers to anything.
    Tell(kResourceUpdateFailed, failed, 0, message);
}

PackageUpdate::Item* PackageUpdate::Find(std::string_view digest) {
    const auto found = std::find_if(m_Items.begin(), m_Items.end(),
                                    [&](const Item& item) { return item.m_Package.Digest == digest; });
    return found == m_Items.end() ? nullptr : &*found;
}

// None for other downloads, and for those of a version that is no longer wanted.
PackageUpdate::Item* PackageUpdate::Find(const Download& download) {
    const auto* data = download.m_Data.Find<const PackageDownload>();
    Item* item = data ? Find(data->m_Digest) : nullptr;
    return item && item->m_State == State::Downloading ? item : nullptr;
}

void PackageUpdate::Tell(Event<ResourceUpdate> event, const Item& item, int64_t length,
                         const std::string& message) {
    const Archives::Package& package = item.m_Package;
    FindModule<EventModule>(m_World)->FireNow(
        event, {package.Name, length, package.Packed, item.m_Retries, kTotalRetries, message});
}

}  // namespace game
