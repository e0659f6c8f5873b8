#pragma once

#include "core/Callback.h"
#include "engine/Routine.h"
#include "framework/Events.h"

namespace pugi {
class xml_node;
}

namespace game {

// One file of the version list.
class ConfigInfo final : public Counted {
public:
    int64_t GetBytes() const;  // about; never 0

    std::string Name;  // of the table
    std::string Path;  // below the folder: "/Config/BuffConfig.ZemCfg"
    std::string Size;  // in kilobytes
    std::string MD5;
    int32_t RetryCount = 0;
    bool IsUnderWay = false;
};

// What a check may find that its caller does not hear.
enum class ConfigNews : uint8_t { Nothing, NewFiles, OldClient };

// Brings the config files up to date with the server's "ConfigVersion.xml", which lies in the same folder.
// ConfigComponent passes its calls on.
class ConfigManager final : public Component {
public:
    static const ClassOf<ConfigManager, Component> s_Class;

    int32_t UpdateRetryCount = 5;  // how often a file that failed is asked for again

    // Whoever tells the player: of a list for another version of the game, with which there is nothing left
    // but to quit, and of what OnCheckUpdateDisconnection has found.
    Callback<ConfigNews> m_News;

    // Fetches the list. `done` hears why it does not come; nothing when it has. Who asks while it is under
    // way lets it be fetched anew, and all hear of the newest; so it is with CheckConfigVersion, too.
    void FetchList(const Callback<std::string>& done);

    // `done` hears whether files are to be fetched, how many, and how many bytes. When the list is for
    // another version of the game only m_News hears. Throws when the list cannot be read, or is not that of
    // the game's makers.
    void CheckConfigVersion(const Callback<bool, int32_t, int64_t>& done);

    // Fetches what the check has found; `done` hears whether all of it has come. It may be called again after
    // a failure. A file takes the old one's place only when it is the one that the list means.
    void UpdateConfig(const Callback<bool>& done);

    // While the game runs: fetches the list again and checks it. The answer goes to m_News.
    void OnCheckUpdateDisconnection();

    void Shutdown();  // hears of no download any more, and forgets files and tables

private:
    using Infos = std::vector<Shared<ConfigInfo>>;

    void OnStart() override;
    Shared<ConfigInfo> ReadEntry(const pugi::xml_node& file) const;
    Routine MarkChanged();

    void FetchListFile(bool isSignature);
    void OnListCame(const std::string& problem);
    void OnListFetched(const std::string& problem);
    void OnListChecked(bool isNew, int32_t count, int64_t bytes);
    void FetchNext();
    void Fetch(const Shared<ConfigInfo>& info);
    Infos::iterator Find(const Download& download);
    void OnDownLoadSuccess(const Download& download);
    void OnDownLoadFailure(const Download& download);
    void Report(bool isWhole);

    Infos m_Configs;            // as they stand in the list
    Infos m_NeedUpdateConfigs;  // still to come
    RoutineRef m_Marking;
    std::vector<Callback<bool, int32_t, int64_t>> m_Checks;  // that wait for it
    Callback<bool> m_UpdateConfigResult;
    bool m_IsUpdating = false;

    struct ListDownload {  // the data of our own downloads
        int32_t m_Fetch;
        bool m_IsSignature;
    };
    std::vector<Callback<std::string>> m_ListFetched;
    int32_t m_ListFetch = 0;  // the number of the newest
    int32_t m_ListTries = 0;  // of one file
};

}  // namespace game
