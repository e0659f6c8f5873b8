#pragma once

#include "framework/Events.h"
#include "framework/ProcedureModule.h"

namespace game {

// Fetches the server's lists: that of the config tables, and that of the packages. Without a server there is
// nothing newer than what came with the game.
class ProcedureCheckVersion final : public Procedure {
public:
    static const ClassOf<ProcedureCheckVersion, Procedure> s_Class;

private:
    struct CheckData {};  // marks our own download

    void OnInit(ProcedureModule& machine) override { m_ProcedureOwner = &machine; }
    void OnEnter(ProcedureModule& machine) override;
    void OnUpdate(ProcedureModule& machine, float, float) override;
    void OnLeave(ProcedureModule&, bool) override;

    void OnConfigList(const std::string& problem);
    void DownLoadResourceVersion();
    void OnDownloadSuccess(const Download& download);
    void OnDownloadFailure(const Download& download);
    void ReadResourceVersion(const std::string& path);
    void OnUpdateVersionListSuccess() { m_LatestVersionComplete = true; }
    void OnUpdateVersionListFailure(const std::string& address, const std::string& message);
    void Fail(const std::string& problem);
    void OnRetry() { m_ProcedureOwner->ChangeTo<ProcedureCheckVersion>(); }

    Ref<ProcedureModule> m_ProcedureOwner;
    bool m_LatestConfigComplete = false;
    bool m_LatestVersionComplete = false;
    bool m_UpdateResourceVersionFlag = false;  // the version file has been read
    bool m_CheckVersionFailure = false;
    int32_t m_CurrDownLoadResourceVersionCount = 0;
};

}  // namespace game
