#pragma once

#include "framework/Events.h"
#include "framework/ProcedureModule.h"

namespace game {

// Leads from one level to the next. It tells the scripts first, and begins when they raise
// EVENT_SCENE_STARTLOADED: clears the world, loads the level's maps, and goes on when all is there. Whatever
// cannot be had leads back to the login.
class ProcedureChangeScene final : public Procedure {
public:
    static const ClassOf<ProcedureChangeScene, Procedure> s_Class;

private:
    struct LoadSceneData {
        bool IsCommonMap;
    };

    void OnInit(ProcedureModule& machine) override { m_ProcedureOwner = &machine; }
    void OnEnter(ProcedureModule&) override;
    void OnUpdate(ProcedureModule&, float, float) override;
    void OnLeave(ProcedureModule&, bool) override;

    void ReadSceneInfo();
    void OnStartLoadScene();
    void StartLoad();
    void LoadLevel();
    bool LoadMap(int32_t mapId, bool isCommon);  // false while it has to wait for the old one to go
    void OnSceneLoaded(const SceneLoaded& scene);
    void OnSceneLoadFailed(const SceneLoadFailed& scene);
    void OnSceneUnloaded() { StartLoad(); }
    void OnLoadNextLevel(const Value& request);
    void OnBackToLogin();
    template <class F>
    void Attempt(const F& work);
    void Fail(const std::string& why);
    bool Follow(int32_t sixtieths);
    void Finish();
    bool IsWaitingForPlayer() const;

    Ref<ProcedureModule> m_ProcedureOwner;
    std::string m_NextProcedureName, m_NextSceneName;
    int32_t m_NextLevelId = 0, m_NextMapId = 0;
    int32_t m_LoadingProgress = 0;
    bool m_IsStarted = false;  // the scripts let the old level go
    bool m_IsChangeSceneComplete = false, m_CommonMapComplete = false, m_PrestrainRoleComplete = false;
    bool m_IsNeedReUnLoad = false;  // another level was asked for meanwhile
    bool m_IsCheckMainPlayer = true;
    std::string m_Problem;
};

}  // namespace game
