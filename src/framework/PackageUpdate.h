#pragma once

#include <deque>

#include "base/packages/Packages.h"
#include "core/Callback.h"
#include "engine/World.h"
#include "framework/Events.h"

namespace game {

// What a server's version file tells of its version list.
struct VersionListInfo {
    int32_t m_Length = 0;
    int32_t m_HashCode = 0;
    int32_t m_ZipLength = 0;
    int32_t m_ZipHashCode = 0;
};

struct VersionListCallbacks {
    Callback<std::string_view, std::string_view> m_Success{};  // the list's path and address
    Callback<std::string_view, std::string_view> m_Failure{};  // its address, and why
};

// How many packages are no longer wanted, how many are to be fetched, and the length of those, plain and as
// they travel.
using CheckCallback = Callback<int32_t, int32_t, int64_t, int64_t>;
using UpdateCallback = Callback<std::string_view, bool>;  // the group, and whether all of it is there now

// The work behind ResourceModule's updates. New packages are put beside those in use, and their version
// counts once all of them are there; so whenever this ends, what is installed is whole.
class PackageUpdate final : public Live {
public:
    PackageUpdate(World& world, const PackagePlaces& places, const Callback<int32_t>& installed);

    bool IsListOld(int32_t version) const;
    void FetchList(const std::string& folder, const VersionListInfo& info,
                   const VersionListCallbacks& callbacks);
    void Check(const CheckCallback& done);
    void Update(const std::string& folder, const std::string& group, const UpdateCallback& done);

    void Run();  // once a frame

private:
    enum class State : uint8_t { Unknown, Here, Missing, Wanted, Downloading, GivenUp };
    struct Item {
        Archives::Package m_Package;
        State m_State = State::Unknown;
        int32_t m_Retries = 0;
        double m_NextTry = 0;  // in real time
    };
    struct Inspection {
        std::string m_Digest;  // of the item
        std::unique_ptr<Package> m_Package;
        size_t m_NextFile = 0;
    };
    struct Request {
        std::string m_Group;
        UpdateCallback m_Done;

        bool Takes(const Archives::Package& package) const {
            return m_Group.empty() || package.Group == m_Group;
        }
    };

    void DownloadList();
    void ReadList(const Download& download);
    void FailList(const std::string& address, const std::string& message);

    void Inspect();
    void Conclude(Item& item, const std::string& fault);
    void FinishChecks();
    void StartDownloads();
    void AnswerRequests();
    bool Install();

    void OnDownloadStarted(const Download& download);
    void OnDownloadChanged(const Download& download);
    void OnDownloadSucceeded(const Download& download);
    void OnDownloadFailed(const Download& download);
    void Fail(Item& item, const std::string& message);

    Item* Find(std::string_view digest);
    Item* Find(const Download& download);
    void Tell(Event<ResourceUpdate> event, const Item& item, int64_t length, const std::string& message = {});

    World& m_World;
    PackagePlaces m_Places;
    Callback<int32_t> m_Installed;  // with the version
    std::string m_Folder;           // on the server

    KnownVersion m_Version;  // that is wanted
    bool m_IsNew = false;    // it, or some package of it, is still to be installed
    VersionListInfo m_ListInfo;
    VersionListCallbacks m_ListCallbacks;
    int32_t m_ListFetch = 0;  // the number of the newest; answers to others no longer count
    int32_t m_ListRetries = 0;
    std::optional<double> m_NextListTry;  // in real time

    std::vector<Item> m_Items;  // the packages of the version
    std::deque<Inspection> m_Inspections;
    std::vector<CheckCallback> m_Checks;
    std::vector<Request> m_Requests;
};

}  // namespace game
