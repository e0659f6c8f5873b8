#include "config/ConfigManager.h"

#include <algorithm>

#include "base/Files.h"
#include "base/Log.h"
#include "base/Xml.h"
#include "common/BuiltinDataComponent.h"
#include "common/Constant.h"
#include "common/FileUtils.h"
#include "common/GameEntry.h"
#include "common/GlobalValueManager.h"
#include "common/StringUtil.h"
#include "config/ConfigBase.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"

namespace game {
namespace {

namespace fs = std::filesystem;

constexpr int kFilesAFrame = 8;  // that are digested
constexpr int kListTries = 7;

struct CheckData {};  // marks the download of the version list

fs::path Folder() { return GameEntry::Resource->GetReadWritePath(); }

// The game may have been shipped with the file.
void CopyPackaged(const std::string& path) {
    const fs::path packaged = FileBelow(GameEntry::Resource->GetReadOnlyPath(), path);
    if (fs::is_regular_file(packaged)) WriteFile(FileBelow(Folder(), path), ReadFile(packaged));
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

void ConfigManager::CheckConfigVersion(const Callback<bool, int32_t, int64_t>& done) {
    const std::string text =
        FileUtils::BinToUtf8(ReadFile(Folder() / Constant::CheckVersion::ConfigVersionFileName));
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
    for (const pugi::xml_node& file : list.document_element().children()) ReadEntry(file);
    m_Marking.Stop();
    m_Marking = StartRoutine(MarkChanged(done));
}

// Of two entries for one file the first counts. The list comes from outside: it must not reach other files.
void ConfigManager::ReadEntry(const pugi::xml_node& file) {
    std::string kind = file.name();
    std::ranges::transform(kind, kind.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + 'a' - 'A') : letter;
    });
    if (kind != "fileversion") return;
    const Shared<ConfigInfo> info = new ConfigInfo;
    info->Name = file.attribute("name").value();
    info->Path = file.attribute("file").value();
    info->Size = file.attribute("size").value();
    info->MD5 = file.attribute("md5").value();
    const auto isSame = [&](const Shared<ConfigInfo>& known) { return known->Path == info->Path; };
    if (std::ranges::any_of(m_Configs, isSame)) return;
    LogErrors("ConfigVersion.xml", [&] {
        FileBelow(Folder(), info->Path);
        m_Configs.push_back(info);
    });
}

Routine ConfigManager::MarkChanged(Callback<bool, int32_t, int64_t> done) {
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
    done(count > 0, count, bytes);
}

void ConfigManager::UpdateConfig(const Callback<bool>& done) {
    m_UpdateConfigResult = done;
    m_IsUpdating = true;
    if (m_NeedUpdateConfigs.empty()) return Report(true);
    for (const Shared<ConfigInfo>& info : m_NeedUpdateConfigs) {
        info->RetryCount = 0;
        Fetch(info);
    }
}

void ConfigManager::Fetch(const Shared<ConfigInfo>& info) {
    GameEntry::Download->Add(FileBelow(Folder(), info->Path),
                             GameEntry::Builtin->RealyResourceVersion() + info->Path, info);
}

// A file is known by its entry: what an earlier check asked for may still come.
auto ConfigManager::Find(const Download& download) -> Infos::iterator {
    const ConfigInfo* info = download.m_Data.Find<ConfigInfo>();
    return std::ranges::find_if(m_NeedUpdateConfigs,
                                [&](const Shared<ConfigInfo>& known) { return known.Get() == info; });
}

void ConfigManager::OnDownLoadSuccess(const Download& download) {
    if (download.m_Data.Find<const CheckData>())
        return CheckConfigVersion(On(&ConfigManager::OnListChecked, this));
    const auto found = Find(download);
    if (found == m_NeedUpdateConfigs.end()) return;
    m_NeedUpdateConfigs.erase(found);
    if (m_NeedUpdateConfigs.empty()) Report(true);
}

void ConfigManager::OnDownLoadFailure(const Download& download) {
    if (download.m_Data.Find<const CheckData>()) {
        if (++m_ListTries < kListTries) return FetchList();
        return m_News(ConfigNews::Nothing);
    }
    const auto found = Find(download);
    if (found == m_NeedUpdateConfigs.end() || !m_IsUpdating) return;
    const Shared<ConfigInfo> info = *found;
    if (info->RetryCount++ < UpdateRetryCount) return Fetch(info);
    LogError(info->Path + " cannot be fetched: " + download.m_Message);
    Report(false);
}

// Once for each update; what comes after a failure is only noted.
void ConfigManager::Report(bool isWhole) {
    if (!std::exchange(m_IsUpdating, false)) return;
    std::exchange(m_UpdateConfigResult, {})(isWhole);
}

void ConfigManager::OnCheckUpdateDisconnection() {
    m_ListTries = 0;
    FetchList();
}

void ConfigManager::FetchList() {
    const std::string name = Constant::CheckVersion::ConfigVersionFileName;
    GameEntry::Download->Add(Folder() / name, GameEntry::Builtin->RealyResourceVersion() + "/" + name,
                             CheckData());
}

void ConfigManager::OnListChecked(bool isNew, int32_t, int64_t) {
    m_News(isNew ? ConfigNews::NewFiles : ConfigNews::Nothing);
}

}  // namespace game
