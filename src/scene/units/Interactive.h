#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

struct InteractionInfo;

class SceneUnit_InteractiveData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_InteractiveData, SceneUnitData> s_Class;
    SceneUnit_InteractiveData(const SceneUnitRow& row, int32_t label)
        : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Interactive, row, label) {
        IsActive = true;
    }
};

// A chest, a lever: the player stands at it and holds a button for a while. It only opens and closes the
// panel for that; the fighter's own state tells when the work begins and ends. Its clips are "Idle", "Active"
// and "Complete".
class SceneUnit_Interactive final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Interactive, SceneUnit> s_Class;

    const ConfigModel::ActionConfigInfo* GetActionConfigInfo() const { return m_Action; }  // or none
    bool IsCanInteraction(Ptr<Character> character) const;                                 // now

private:
    enum class Condition : int32_t { None, Buff, Item = 3 };

    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerStay(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    void OnStartInteractive(int32_t label);
    void OnStopInteractive(const InteractionInfo& info);
    void OnServerDestoryInteractive(double serverId);

    Condition GetCondition() const;
    bool IsReady() const { return m_Waited >= GetRow().Param2; }
    void ShowIconTips(bool isShow);
    void FollowCondition();
    bool HasPanel() const { return s_WithPanel.Get() == this; }
    void OpenPanel(Ptr<Character> character);
    bool IsNearerThan(const SceneUnit_Interactive& other, const Character& character) const;
    void ClosePanel();
    void Finish(Ptr<Character> owner);
    void Remove();

    const ConfigModel::ActionConfigInfo* m_Action = nullptr;
    int32_t m_NeedItemID = 0, m_NeedCount = 0;
    float m_Waited = 0;         // seconds since the show, until it can be used
    float m_StayTime = 0;       // that somebody has stood in it
    float m_BusyTime = 0;       // that the player has done something else there
    float m_CacheDuration = 0;  // work done before it was interrupted
    std::optional<bool> m_IsInUse;  // as its beginning told
    Ref<Object> m_IconHud;

    static Ref<SceneUnit_Interactive> s_WithPanel;  // there is one panel for all
};

}  // namespace game
