/*
 * Asks the server for two things at once, the list of config tables and the resource version file,
 * and goes on to ProcedureUpdateResource when both are settled. The version file is downloaded,
 * read and compared, and only an old version list is fetched anew. The successful callbacks just
 * set flags, which OnUpdate looks at. Fail either offers a retry, which enters this procedure
 * again, or moves on to ProcedureLoadHotFix; after it, the callbacks of the config list and of the
 * download do nothing.
 */
#include "shell/procedures/ProcedureCheckVersion.h"

#include "base/Files.h"
#include "base/packages/Packages.h"
#include "common/BuiltinDataComponent.h"
#include "common/Constant.h"
#include "common/FileUtils.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "config/ConfigComponent.h"
#include "config/ConfigManager.h"
#include "framework/BaseModule.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"
#include "shell/InitForm.h"
#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/ProcedureUpdateResource.h"

namespace game {

const ClassOf<ProcedureCheckVersion, Procedure> ProcedureCheckVersion::s_Class{"ProcedureCheckVersion"};

void ProcedureCheckVersion::OnEnter(ProcedureModule&) {
    InitForm::ShowProgress("正在检查更新", 20);
    // Subscribed before any download is added below, so that no result can come too early to be
    // heard.
    GameEntry::Event->Subscribe(kDownloadSucceeded, On(&ProcedureCheckVersion::OnDownloadSuccess, this));
    GameEntry::Event->Subscribe(kDownloadFailed, On(&ProcedureCheckVersion::OnDownloadFailure, this));
    m_CheckVersionFailure = m_UpdateResourceVersionFlag = false;
    m_CurrDownLoadResourceVersionCount = 0;

    const BuiltinDataComponent& builtin = *GameEntry::Builtin;
    m_LatestConfigComplete = !builtin.HasServer();
    // Without a server both flags begin true, and the first update goes on. In developer resource
    // mode only the version file is skipped, and the config list is still fetched.
    m_LatestVersionComplete = !builtin.HasServer() || GameEntry::Base->IsDeveloperResourceMode();
    // Has to come before DownLoadResourceVersion, which builds its address from this one.
    GameEntry::Resource->SetUpdateAddress(builtin.RealyResourceVersion() + "/" + kPackageFolder);
    if (!m_LatestConfigComplete)
        GameEntry::Config->GetManager().FetchList(On(&ProcedureCheckVersion::OnConfigList, this));
    if (!m_LatestVersionComplete) DownLoadResourceVersion();
}

void ProcedureCheckVersion::OnLeave(ProcedureModule&, bool) {
    GameEntry::Event->Unsubscribe(kDownloadSucceeded, On(&ProcedureCheckVersion::OnDownloadSuccess, this));
    GameEntry::Event->Unsubscribe(kDownloadFailed, On(&ProcedureCheckVersion::OnDownloadFailure, this));
}

void ProcedureCheckVersion::OnUpdate(ProcedureModule& machine, float, float) {
    // The two answers may come in either order; the later one opens the way.
    if (m_LatestConfigComplete && m_LatestVersionComplete) machine.ChangeTo<ProcedureUpdateResource>();
}

void ProcedureCheckVersion::OnConfigList(const std::string& problem) {
    // An answer that comes after a failure must not complete a check that the player may be about
    // to repeat.
    if (m_CheckVersionFailure) return;
    if (problem.empty()) m_LatestConfigComplete = true;
    else Fail(problem);
}

void ProcedureCheckVersion::DownLoadResourceVersion() {
    const std::string file = Constant::CheckVersion::ResourceVersionFileName;
    GameEntry::Download->Add(std::filesystem::path(GameEntry::Resource->GetReadWritePath()) / file,
                             GameEntry::Resource->GetUpdateAddress() + "/" + file, CheckData(),
                             ForList(m_CurrDownLoadResourceVersionCount));
}

void ProcedureCheckVersion::OnDownloadSuccess(const Download& download) {
    if (m_CheckVersionFailure || !download.m_Data.Find<const CheckData>()) return;
    // The flag is raised as it is tested, so a second success report does not read the file again.
    if (!std::exchange(m_UpdateResourceVersionFlag, true)) ReadResourceVersion(download.m_Path);
}

void ProcedureCheckVersion::OnDownloadFailure(const Download& download) {
    constexpr int32_t kMostRetries = 5;
    if (m_CheckVersionFailure || !download.m_Data.Find<const CheckData>()) return;
    if (m_CurrDownLoadResourceVersionCount++ > kMostRetries) return Fail(download.m_Message);
    DownLoadResourceVersion();
}

// "3|1024|55|512|66": the version, then length and hash of its list, plain and as it travels.
void ProcedureCheckVersion::ReadResourceVersion(const std::string& path) {
    const auto fields = StringUtil::Split(FileUtils::BinToUtf8(ReadFile(path)), "|");
    // Further fields are ignored, but with fewer than five the indices used below would run past
    // the end.
    if (fields.size() < 5) return Fail("ResourceVersion.txt: " + std::to_string(fields.size()) + " fields");
    const auto field = [&](size_t i) { return StringUtil::ToInt(fields[i]); };
    // In the example, 3 is compared first. If the list is not old the check is complete at once;
    // otherwise 1024, 55, 512 and 66 go along to fetch the new one.
    if (!GameEntry::Resource->IsVersionListOld(field(0))) return OnUpdateVersionListSuccess();
    GameEntry::Resource->UpdateVersionList({field(1), field(2), field(3), field(4)},
                                           {On(&ProcedureCheckVersion::OnUpdateVersionListSuccess, this),
                                            On(&ProcedureCheckVersion::OnUpdateVersionListFailure, this)});
}

void ProcedureCheckVersion::OnUpdateVersionListFailure(const std::string&, const std::string& message) {
    // After an earlier failure this would only log and ask a second time.
    if (!m_CheckVersionFailure) Fail(message);
}

// A game that runs already goes on as it is.
void ProcedureCheckVersion::Fail(const std::string& problem) {
    m_CheckVersionFailure = true;
    LogWarning("version check: " + problem);
    if (!InitForm::Instance()) return m_ProcedureOwner->ChangeTo<ProcedureLoadHotFix>();
    // The retry enters the procedure anew, so OnEnter resets the flags and the count and starts
    // both requests again.
    InitForm::AskToRetry("Cannot look for updates.", On(&ProcedureCheckVersion::OnRetry, this));
}

}  // namespace game
