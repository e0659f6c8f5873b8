#pragma once

#include "framework/Events.h"
#include "framework/ProcedureModule.h"

namespace game {

enum class ConfigNews : uint8_t;
class Object;

// Compares config tables and packages with the server's lists, asks the player once for both, and fetches
// them side by side.
class ProcedureUpdateResource final : public Procedure {
public:
    static const ClassOf<ProcedureUpdateResource, Procedure> s_Class;

    static std::string GetLengthString(int64_t length);  // "1.50 KB"

    // Brings the start-up screen back while the game runs, updates, and closes the scripts.
    void InstantiateInitForm();

private:
    // One file on its way, or fetched.
    struct UpdateLengthData {
        std::string Name;
        int64_t Length;  // bytes that have come
    };

    void OnInit(ProcedureModule& machine) override;
    void OnEnter(ProcedureModule&) override;
    void OnUpdate(ProcedureModule& machine, float, float unscaledSeconds) override;
    void OnLeave(ProcedureModule&, bool) override;
    void Listen(bool on);  // to what downloads and packages tell

    void OnConfigNews(ConfigNews news);
    void OpenLastDialog(const std::string& title, const std::string& text, const std::string& button);
    void OnCheckConfigXmlComplete(bool result, int32_t count, int64_t size);
    void OnCheckResourcesComplete(int32_t removedCount, int32_t updateCount, int64_t totalLength,
                                  int64_t totalZipLength);
    void CheckUpdate();
    void AskToUpdate();

    void StartUpdate();
    void OnUpdateConfigComplete(bool result);
    void OnUpdateResourcesComplete(const std::string& resourceGroup, bool result);
    void EndSide(bool result);
    void Fail(const std::string& problem);
    void OnRetry();
    void GameQuit();

    void OnResourceUpdateStart(const ResourceUpdate& update) { Begin(update.m_Name); }
    void OnResourceUpdateChanged(const ResourceUpdate& update);
    void OnResourceUpdateSuccess(const ResourceUpdate& update);
    void OnResourceUpdateFailure(const ResourceUpdate& update);
    void OnDownloadStart(const Download& download);
    void OnDownloadSuccess(const Download& download);
    void OnDownloadFailure(const Download& download);

    void Begin(const std::string& name);
    void Follow(const std::string& name, int64_t length);
    void Drop(const std::string& name);
    int64_t GetFetched() const;  // bytes of this update that have come
    void RefreshProgress();
    void WatchConnection(float seconds);

    void OnInitFormLoaded(const std::string& key, Object& screen);

    Ref<ProcedureModule> m_ProcedureOwner;
    bool needUpdateConfig = false, needUpdateResource = false;
    int32_t checkState = 0;                                            // answers so far, of two
    bool m_UpdateConfigComplete = false, m_UpdateAllComplete = false;  // tables; packages
    int32_t m_RunningSides = 0;
    bool m_HasFailed = false;
    bool m_HasAgreed = false;  // the player, who is not asked again after a retry

    int64_t m_UpdateTotalZipLength = 0;
    std::vector<UpdateLengthData> m_UpdateLengthData;
    double m_LastUpdateTime = 0;
    std::string m_UpdateProgress;

    // Many failures in a short time: the line is dead.
    float RetryCheckTime = 0;
    int32_t DownLoadFailCheckCount = 0;
    bool DownLoadFailState = false;
};

}  // namespace game
