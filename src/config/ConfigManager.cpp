#include "config/ConfigManager.h"

#include <algorithm>
#include <unordered_set>

#include "base/Digest.h"
#include "base/Files.h"
#include "base/Log.h"
#include "base/Xml.h"
#include "base/packages/Packages.h"
#include "base/records/Codec.h"
#include "common/BuiltinDataComponent.h"
#include "common/Constant.h"
#include "common/FileUtils.h"
#include "common/GameEntry.h"
#include "common/GlobalValueManager.h"
#include "common/StringUtil.h"
#include "config/ConfigBase.h"
#include "config/ConfigComponent.h"
#include "config/Tables.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"

namespace game {
namespace {

namespace fs = std::filesystem;

constexpr int kFilesAFrame = 8;  // that are digested
constexpr int kListTries = 7;
constexpr int64_t kLongestTable = 64 << 20;

fs::path Folder() { return GameEntry::Resource->GetReadWritePath(); }

std::string ToSmallLetters(std::string text) {
    std::ranges::transform(text, text.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
    });
    return text;
}

// The game may have been shipped with the file.
void CopyPackaged(const std::string& path) {
    const fs::path packaged = FileBelow(GameEntry::Resource->GetReadOnlyPath(), path);
    if (fs::is_regular_file(packaged)) WriteFile(FileBelow(Folder(), path), ReadFile(packaged));
}

// Throws when a file that has come is not the one that the list means, or holds no such table.
void CheckFile(const ConfigInfo& info, const fs::path& file) {
    const std::string bytes = ReadFile(file);
    if (Md5(bytes) != info.MD5) throw std::runtime_error("the file is not the one that the list announced");
    for (const TableKind& kind : AllTables()) {
        if (info.Path != "/Config/" + std::string(kind.m_Name) + ".ZemCfg") continue;
        const OwnedRecord table = CreateRecord(*kind.m_Type);
        if (!DecodeKeptRecord(bytes, *table)) throw std::runtime_error("the file is no such table");
    }
}

}  // namespace

int64_t ConfigInfo::GetBytes() const { return std::max<int64_t>(StringUtil::ToInt(Size), 1) * 1024; }

const ClassOf<ConfigManager, Component> ConfigManager::s_Class{"ConfigManager"};

void ConfigManager::OnStart() {
    EventModule* events = GameEntry::Event;
    if (!events) return;  // the tables alone are read
    events->Subscribe(kDownloadSucceeded, On(&ConfigManager::OnDownLoadSuccess, this));
    events->Subscribe(kDownloadFailed, On(&ConfigManager::OnDownLoadFailure, this));
}

void ConfigManager::Shutdown() {
    if (EventModule* events = GameEntry::Event) {
        events->Unsubscribe(kDownloadSucceeded, On(&ConfigManager::OnDownLoadSuccess, this));
        events->Unsubscribe(kDownloadFailed, On(&ConfigManager::OnDownLoadFailure, this));
    }
    m_Marking.Stop();
    m_Checks.clear();
    m_Configs.clear();
    m_NeedUpdateConfigs.clear();
    m_UpdateConfigResult = {};
    m_IsUpdating = false;
    GetObject().Get<ConfigComponent>()->Clear();
}

// The list

void ConfigManager::FetchList(const Callback<std::string>& done) {
    std::erase(m_ListFetched, done);  // who asks again hears once
    m_ListFetched.push_back(done);
    m_ListTries = 0;
    ++m_ListFetch;
    FetchListFile(false);
}

void ConfigManager::FetchListFile(bool isSignature) {
    const std::string name =
        std::string(Constant::CheckVersion::ConfigVersionFileName) + (isSignature ? kSignatureEnd : "");
    GameEntry::Download->Add(Folder() / name, GameEntry::Builtin->RealyResourceVersion() + "/" + name,
                             ListDownload{m_ListFetch, isSignature}, ForList(m_ListTries));
}

void ConfigManager::OnListCame(const std::string& problem) {
    for (const auto& done : std::exchange(m_ListFetched, {}))
        LogErrors("version list", [&] { done(problem); });
}

void ConfigManager::CheckConfigVersion(const Callback<bool, int32_t, int64_t>& done) {
    const std::string text =
        FileUtils::BinToUtf8(ReadSignedFile(Folder() / Constant::CheckVersion::ConfigVersionFileName,
                                            kForTables, GameEntry::Resource->GetPublicKey()));
    pugi::xml_document list;
    std::vector<std::string> version;
    try {
        list = ReadXml(text);
        const pugi::xml_node root = list.document_element();
        version = StringUtil::Split(root.attribute("ClientVersion").value(), ".");
        if (std::string_view(root.name()) != "Root" || version.size() < 2)
            throw std::invalid_argument("there is no Root with a ClientVersion of two parts");
    } catch (const std::exception& error) {
        throw std::invalid_argument("解析配置文件出错，请检查！！errormessage:'" + std::string(error.what()) +
                                    "'");
    }
    if (version[0] != GameEntry::Builtin->MainVersion || version[1] != GameEntry::Builtin->ChildVersion)
        return m_News(ConfigNews::OldClient);

    IConfig::SetFolder(Folder());  // from now on the tables come from here
    m_Configs.clear();
    std::unordered_set<std::string_view> paths;  // of two entries for one file the first counts
    for (const pugi::xml_node& file : list.document_element().children())
        if (ToSmallLetters(file.name()) == "fileversion")
            LogErrors(Constant::CheckVersion::ConfigVersionFileName, [&] {
                const Shared<ConfigInfo> info = ReadEntry(file);
                if (paths.insert(info->Path).second) m_Configs.push_back(info);
            });
    std::erase(m_Checks, done);
    m_Checks.push_back(done);
    m_Marking.Stop();
    m_Marking = StartRoutine(MarkChanged());
}

// The list comes from outside: it must not reach the player's other files.
Shared<ConfigInfo> ConfigManager::ReadEntry(const pugi::xml_node& file) const {
    const Shared<ConfigInfo> info = new ConfigInfo;
    info->Name = file.attribute("name").value();
    info->Path = file.attribute("file").value();
    info->Size = file.attribute("size").value();
    info->MD5 = ToSmallLetters(file.attribute("md5").value());
    FileBelow(Folder(), info->Path);
    if (!info->Path.starts_with("/Config/")) throw std::invalid_argument(info->Path + " is no config file");
    return info;
}

Routine ConfigManager::MarkChanged() {
    m_NeedUpdateConfigs.clear();
    const bool isFirstRun = !GlobalValueManager::GetHadMoveABs();
    int64_t bytes = 0;
    const Infos infos = m_Configs;
    for (size_t i = 0; i < infos.size(); ++i) {
        if (i % kFilesAFrame == 0) co_await NextFrame();
        const ConfigInfo& info = *infos[i];
        const fs::path local = FileBelow(Folder(), info.Path);
        if (isFirstRun && !fs::exists(local)) LogErrors(info.Path, [&] { CopyPackaged(info.Path); });
        if (FileUtils::MD5ByPathName(local) == info.MD5) continue;
        m_NeedUpdateConfigs.push_back(infos[i]);
        bytes += info.GetBytes();
    }
    GlobalValueManager::SetHadMoveABs(true);
    const auto count = static_cast<int32_t>(m_NeedUpdateConfigs.size());
    const bool wasUpdating = std::exchange(m_IsUpdating, false);
    const Callback<bool> updated = m_UpdateConfigResult;
    for (const auto& done : std::exchange(m_Checks, {}))
        LogErrors("version check", [&] { done(count > 0, count, bytes); });
    if (wasUpdating && !m_IsUpdating) UpdateConfig(updated);  // the files it waits for may be others now
}

// The files

void ConfigManager::UpdateConfig(const Callback<bool>& done) {
    m_UpdateConfigResult = done;
    m_IsUpdating = true;
    if (m_NeedUpdateConfigs.empty()) return Report(true);
    for (const Shared<ConfigInfo>& info : m_NeedUpdateConfigs) info->RetryCount = 0;
    FetchNext();
}

// No more at once than can travel: once the line is dead, the player waits for each that was handed over.
void ConfigManager::FetchNext() {
    auto running = static_cast<size_t>(
        std::ranges::count_if(m_NeedUpdateConfigs, [](const auto& info) { return info->IsUnderWay; }));
    for (const Shared<ConfigInfo>& info : m_NeedUpdateConfigs) {
        if (info->IsUnderWay || running >= DownloadModule::kAtOnce) continue;
        ++running;
        Fetch(info);
    }
}

void ConfigManager::Fetch(const Shared<ConfigInfo>& info) {
    info->IsUnderWay = true;
    DownloadRules rules{.m_Longest = kLongestTable};
    rules.m_Check = [info](const fs::path& file) { CheckFile(*info, file); };
    GameEntry::Download->Add(FileBelow(Folder(), info->Path),
                             GameEntry::Builtin->RealyResourceVersion() + info->Path, info, rules);
}

// A file is known by its entry: what an earlier check asked for may still come.
auto ConfigManager::Find(const Download& download) -> Infos::iterator {
    const ConfigInfo* info = download.m_Data.Find<ConfigInfo>();
    return std::ranges::find_if(m_NeedUpdateConfigs,
                                [&](const Shared<ConfigInfo>& known) { return known.Get() == info; });
}

void ConfigManager::OnDownLoadSuccess(const Download& download) {
    if (const auto* list = download.m_Data.Find<const ListDownload>()) {
        if (list->m_Fetch != m_ListFetch) return;
        if (list->m_IsSignature || GameEntry::Resource->GetPublicKey().empty()) return OnListCame("");
        m_ListTries = 0;
        return FetchListFile(true);
    }
    const auto found = Find(download);
    if (found == m_NeedUpdateConfigs.end()) return;
    m_NeedUpdateConfigs.erase(found);
    if (m_NeedUpdateConfigs.empty()) Report(true);
    else if (m_IsUpdating) FetchNext();
}

void ConfigManager::OnDownLoadFailure(const Download& download) {
    if (const auto* list = download.m_Data.Find<const ListDownload>()) {
        if (list->m_Fetch != m_ListFetch) return;
        return ++m_ListTries < kListTries ? FetchListFile(list->m_IsSignature)
                                          : OnListCame(download.m_Message);
    }
    const auto found = Find(download);
    if (found == m_NeedUpdateConfigs.end()) return;
    const Shared<ConfigInfo> info = *found;
    info->IsUnderWay = false;
    if (!m_IsUpdating) return;
    if (!GameEntry::Download->IsDead() && info->RetryCount++ < UpdateRetryCount) return Fetch(info);
    LogError(info->Path + " cannot be fetched: " + download.m_Message);
    Report(false);
}

// Once for each update; what comes after a failure is only noted.
void ConfigManager::Report(bool isWhole) {
    if (!std::exchange(m_IsUpdating, false)) return;
    std::exchange(m_UpdateConfigResult, {})(isWhole);
}

// While the game runs

void ConfigManager::OnCheckUpdateDisconnection() {
    if (!Folder().empty()) FetchList(On(&ConfigManager::OnListFetched, this));
}

void ConfigManager::OnListFetched(const std::string& problem) {
    try {
        if (!problem.empty()) throw std::runtime_error(problem);
        CheckConfigVersion(On(&ConfigManager::OnListChecked, this));
    } catch (const std::exception& error) {
        LogWarning("version check: " + std::string(error.what()));
        m_News(ConfigNews::Nothing);
    }
}

void ConfigManager::OnListChecked(bool isNew, int32_t, int64_t) {
    m_News(isNew ? ConfigNews::NewFiles : ConfigNews::Nothing);
}

}  // namespace game
