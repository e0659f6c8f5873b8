#include "shell/procedures/ProcedureUpdateResource.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "common/AssetUtility.h"
#include "common/BuiltinDataComponent.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "config/ConfigComponent.h"
#include "config/ConfigManager.h"
#include "config/UILanguage.h"
#include "framework/BaseModule.h"
#include "framework/DownloadModule.h"
#include "framework/EventModule.h"
#include "framework/ResourceModule.h"
#include "shell/InitForm.h"
#include "shell/lua/LuaComponent.h"
#include "shell/procedures/FirstSteps.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "ui/UIPanelComponent.h"
#include "ui/UITipManager.h"

namespace game {

const ClassOf<ProcedureUpdateResource, Procedure> ProcedureUpdateResource::s_Class{"ProcedureUpdateResource"};

void ProcedureUpdateResource::OnInit(ProcedureModule& machine) {
    m_ProcedureOwner = &machine;
    if (const Ptr<ConfigComponent> config = GameEntry::Config.Get())
        config->GetManager().m_News = On(&ProcedureUpdateResource::OnConfigNews, this);
}

void ProcedureUpdateResource::OnEnter(ProcedureModule&) {
    needUpdateConfig = needUpdateResource = m_UpdateConfigComplete = m_UpdateAllComplete = m_HasFailed =
        false;
    checkState = m_RunningSides = 0;
    m_UpdateTotalZipLength = 0;
    m_UpdateLengthData.clear();

    Listen(true);
    if (!GameEntry::Builtin->HasServer()) {
        m_UpdateConfigComplete = m_UpdateAllComplete = true;
        return;
    }
    try {
        GameEntry::Config->GetManager().CheckConfigVersion(
            On(&ProcedureUpdateResource::OnCheckConfigXmlComplete, this));
    } catch (const std::exception& error) {
        LogWarning("version check: " + std::string(error.what()));
        return Fail("Cannot look for updates.");
    }
    if (GameEntry::Base->IsDeveloperResourceMode()) OnCheckResourcesComplete(0, 0, 0, 0);
    else GameEntry::Resource->CheckResources(On(&ProcedureUpdateResource::OnCheckResourcesComplete, this));
}

void ProcedureUpdateResource::OnLeave(ProcedureModule&, bool) { Listen(false); }

void ProcedureUpdateResource::Listen(bool on) {
    const auto listen = [on](const auto& event, const auto& handler) {
        if (on) GameEntry::Event->Subscribe(event, handler);
        else GameEntry::Event->Unsubscribe(event, handler);
    };
    listen(kResourceUpdateStarted, On(&ProcedureUpdateResource::OnResourceUpdateStart, this));
    listen(kResourceUpdateChanged, On(&ProcedureUpdateResource::OnResourceUpdateChanged, this));
    listen(kResourceUpdateSucceeded, On(&ProcedureUpdateResource::OnResourceUpdateSuccess, this));
    listen(kResourceUpdateFailed, On(&ProcedureUpdateResource::OnResourceUpdateFailure, this));
    listen(kDownloadStarted, On(&ProcedureUpdateResource::OnDownloadStart, this));
    listen(kDownloadSucceeded, On(&ProcedureUpdateResource::OnDownloadSuccess, this));
    listen(kDownloadFailed, On(&ProcedureUpdateResource::OnDownloadFailure, this));
}

void ProcedureUpdateResource::OnUpdate(ProcedureModule& machine, float, float unscaledSeconds) {
    WatchConnection(unscaledSeconds);
    if (!m_UpdateAllComplete || !m_UpdateConfigComplete) return;
    m_HasAgreed = false;
    // The start used what the game came with, so that no update can break it before it asks for the next one.
    if (GameEntry::Builtin->HasServer()) GameEntry::Resource->Initialize(GameEntry::Resource->GetMode());
    machine.ChangeTo<ProcedureLoadHotFix>();
}

// What there is to fetch

void ProcedureUpdateResource::OnCheckConfigXmlComplete(bool, int32_t count, int64_t size) {
    m_UpdateTotalZipLength += size;
    needUpdateConfig = count > 0;
    m_UpdateConfigComplete = !needUpdateConfig;
    ++checkState;
    CheckUpdate();
}

void ProcedureUpdateResource::OnCheckResourcesComplete(int32_t, int32_t updateCount, int64_t,
                                                       int64_t totalZipLength) {
    m_UpdateTotalZipLength += totalZipLength;
    needUpdateResource = updateCount > 0;
    m_UpdateAllComplete = !needUpdateResource;
    ++checkState;
    CheckUpdate();
}

void ProcedureUpdateResource::CheckUpdate() {
    if (checkState < 2 || (!needUpdateConfig && !needUpdateResource)) return;
    if (m_HasAgreed) StartUpdate();
    else AskToUpdate();
}

static std::string FillIn(const std::string& key, const std::string& size) {
    return StringUtil::Replace(UILanguage::GetText(key), "{0}", size);
}

void ProcedureUpdateResource::AskToUpdate() {
    const std::string size = GetLengthString(m_UpdateTotalZipLength);
    if (const Ptr<InitForm> screen = InitForm::Instance())
        return screen->OpenDialog(
            "发现更新了",
            FillIn("英雄, 我们的世界又有{0}的新内容,请立即下载更新。(取消更新将会退出游戏)", size),
            On(&ProcedureUpdateResource::StartUpdate, this), On(&ProcedureUpdateResource::GameQuit, this));

    // The game runs already: it has to start again. When nobody can tell the player, it goes on as it is.
    if (!UITipManager::Singleton()) return m_ProcedureOwner->ChangeTo<ProcedureLoadHotFix>();
    GameEntry::Base->SetIsNeedInitStart(true);
    OpenLastDialog("UPDATE_NEW", FillIn("UPDATE_TEXT_NEW", size), "UPDATE_BUTTON_YES");
}

// Also while another procedure is current.
void ProcedureUpdateResource::OnConfigNews(ConfigNews news) {
    if (news == ConfigNews::OldClient) {
        const std::string title = "客户端检查", text = "客户端版本过旧请重新下载";
        if (const Ptr<InitForm> screen = InitForm::Instance())
            return screen->OpenDialog(title, text, On(&ProcedureUpdateResource::GameQuit, this), {});
        OpenLastDialog(title, UILanguage::GetText(text), "UPDATE_YES");
    } else if (news == ConfigNews::NewFiles) {
        OpenLastDialog("UPDATE_NEW", UILanguage::GetText("UPDATE_TEXT_NEW"), "UPDATE_BUTTON_YES");
    }
}

// While the game runs: nothing is left but its one button, which ends the game.
void ProcedureUpdateResource::OpenLastDialog(const std::string& title, const std::string& text,
                                             const std::string& button) {
    const Ptr<UITipManager> tips = UITipManager::Singleton();
    if (!tips) return;
    tips->ForceQuit = false;
    tips->OpenDialogTips({UILanguage::GetText(title),
                          text,
                          {UILanguage::GetText(button)},
                          On(&ProcedureUpdateResource::GameQuit, this)});
    tips->ForceQuit = true;
}

void ProcedureUpdateResource::GameQuit() { GameEntry::Base->Quit(); }

// The update

void ProcedureUpdateResource::StartUpdate() {
    m_HasAgreed = true;
    m_RunningSides = needUpdateConfig + needUpdateResource;
    RefreshProgress();
    if (needUpdateConfig)
        GameEntry::Config->GetManager().UpdateConfig(
            On(&ProcedureUpdateResource::OnUpdateConfigComplete, this));
    if (needUpdateResource)
        GameEntry::Resource->UpdateResources(On(&ProcedureUpdateResource::OnUpdateResourcesComplete, this));
}

void ProcedureUpdateResource::OnUpdateConfigComplete(bool result) {
    m_UpdateConfigComplete = result;
    EndSide(result);
}

void ProcedureUpdateResource::OnUpdateResourcesComplete(const std::string& resourceGroup, bool result) {
    const auto goOn = On(&ProcedureUpdateResource::OnUpdateResourcesComplete, this);
    if (result && resourceGroup == "Base") return GameEntry::Resource->UpdateResources("Music", goOn);
    if (result && resourceGroup == "Music") return GameEntry::Resource->UpdateResources(goOn);
    m_UpdateAllComplete = result;
    EndSide(result);
}

// The player is asked when nothing is under way any more.
void ProcedureUpdateResource::EndSide(bool result) {
    m_HasFailed |= !result;
    if (--m_RunningSides > 0 || !m_HasFailed) return;
    std::error_code unknown;  // there is room then
    const auto room = std::filesystem::space(GameEntry::Resource->GetReadWritePath(), unknown).available;
    const bool isFull =
        room < static_cast<uintmax_t>(std::max<int64_t>(m_UpdateTotalZipLength - GetFetched(), 0));
    Fail(isFull ? "The disk has no room for the new version." : "The download broke off.");
}

void ProcedureUpdateResource::Fail(const std::string& problem) {
    LogWarning("update: " + problem);
    if (!InitForm::Instance()) return m_ProcedureOwner->ChangeTo<ProcedureLoadHotFix>();  // the game goes on
    InitForm::AskToRetry(problem, On(&ProcedureUpdateResource::OnRetry, this));
}

// From the lists on, since the server may have newer ones now.
void ProcedureUpdateResource::OnRetry() { m_ProcedureOwner->ChangeTo<ProcedureCheckVersion>(); }

// What the downloads tell

void ProcedureUpdateResource::OnResourceUpdateChanged(const ResourceUpdate& update) {
    Follow(update.m_Name, update.m_Length);
}
void ProcedureUpdateResource::OnResourceUpdateSuccess(const ResourceUpdate& update) {
    Follow(update.m_Name, update.m_ZipLength);
}
void ProcedureUpdateResource::OnResourceUpdateFailure(const ResourceUpdate& update) {
    ++DownLoadFailCheckCount;
    if (update.m_RetryCount < update.m_TotalRetryCount) Drop(update.m_Name);
    else Follow(update.m_Name, 0);
}

void ProcedureUpdateResource::OnDownloadStart(const Download& download) {
    if (const auto* config = download.m_Data.Find<ConfigInfo>()) Begin(config->Name);
}
void ProcedureUpdateResource::OnDownloadSuccess(const Download& download) {
    if (DownLoadFailState) {
        if (const Ptr<InitForm> screen = InitForm::Instance()) screen->CloseUIDialog();
        DownLoadFailState = false;
        RetryCheckTime = 0;
        DownLoadFailCheckCount = 0;
    }
    if (const auto* config = download.m_Data.Find<ConfigInfo>()) Follow(config->Name, config->GetBytes());
}
void ProcedureUpdateResource::OnDownloadFailure(const Download& download) {
    if (const auto* config = download.m_Data.Find<ConfigInfo>()) Drop(config->Name);
}

void ProcedureUpdateResource::Begin(const std::string& name) {
    Drop(name);
    m_UpdateLengthData.push_back({name, 0});
}

void ProcedureUpdateResource::Follow(const std::string& name, int64_t length) {
    for (UpdateLengthData& file : m_UpdateLengthData)
        if (file.Name == name) file.Length = length;
    RefreshProgress();
}

void ProcedureUpdateResource::Drop(const std::string& name) {
    std::erase_if(m_UpdateLengthData, [&](const UpdateLengthData& file) { return file.Name == name; });
    RefreshProgress();
}

int64_t ProcedureUpdateResource::GetFetched() const {
    int64_t sum = 0;
    for (const UpdateLengthData& file : m_UpdateLengthData) sum += file.Length;
    return sum;
}

// The bar follows each event; the text below it changes once a second, so that it can be read.
void ProcedureUpdateResource::RefreshProgress() {
    const int64_t sum = GetFetched();
    const double now = m_ProcedureOwner->GetWorld().GetClock().m_RealTime;
    if (now - m_LastUpdateTime > 1) {
        m_LastUpdateTime = now;
        const auto speed = static_cast<int64_t>(GameEntry::Download->GetSpeed());
        const int64_t rest = speed > 0 ? std::max<int64_t>(m_UpdateTotalZipLength - sum, 0) / speed : 0;
        char time[16];
        std::snprintf(time, sizeof time, "%02d:%02d", static_cast<int>(rest / 60 % 60),
                      static_cast<int>(rest % 60));
        m_UpdateProgress =
            UILanguage::GetText("剩余时间") + " " + time + "(" + GetLengthString(speed) + "/s)";
    }
    const Ptr<InitForm> screen = InitForm::Instance();
    if (!screen || m_UpdateTotalZipLength <= 0) return;
    const float part = static_cast<float>(sum) / static_cast<float>(m_UpdateTotalZipLength);
    screen->SetProgress("正在下载高清资源", m_UpdateProgress, static_cast<int32_t>(part * 100));
}

std::string ProcedureUpdateResource::GetLengthString(int64_t length) {
    if (length < 1024) return std::to_string(length) + " Bytes";
    float size = static_cast<float>(length) / 1024;
    const char* unit = "KB";
    if (length >= 1 << 30) size /= 1 << 20, unit = "GB";
    else if (length >= 1 << 20) size /= 1 << 10, unit = "MB";
    char text[32];
    std::snprintf(text, sizeof text, "%.2f %s", static_cast<double>(size), unit);
    return text;
}

void ProcedureUpdateResource::WatchConnection(float seconds) {
    constexpr float kLooksEvery = 3;
    constexpr int32_t kMostFailures = 100;
    if (DownLoadFailState) return;
    RetryCheckTime += seconds;
    if (RetryCheckTime < kLooksEvery) return;
    RetryCheckTime = 0;
    DownLoadFailState = std::exchange(DownLoadFailCheckCount, 0) >= kMostFailures;
    if (const Ptr<InitForm> screen = InitForm::Instance(); screen && DownLoadFailState)
        screen->OpenDialog("断开连接", "网络连接断开，请重启游戏。",
                           On(&ProcedureUpdateResource::GameQuit, this), {});
}

// The start-up screen while the game runs

void ProcedureUpdateResource::InstantiateInitForm() {
    GameEntry::UI->AllUICannotTouch();
    GameEntry::Resource->Load(AssetUtility::UI::GetInitFormPath(), 0,
                              {On(&ProcedureUpdateResource::OnInitFormLoaded, this)});
}

// The screen is a root of its own, like the first one. What the scripts heard ends with their state; all
// others go on listening.
void ProcedureUpdateResource::OnInitFormLoaded(const std::string&, Object& screen) {
    screen.Copy(GameEntry::Base->GetObject());
    GameEntry::UI->CallLuaHideUI("UILoginLogicServerPanel");
    GameEntry::UI->ActiveUICamera();
    StartUpdate();
    GameEntry::UI->AllUICanTouch();
    GameEntry::Lua->CallMainClose();
    GameEntry::Lua->ClearLuaVM();
}

}  // namespace game
