#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_OccupyData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_OccupyData, SceneUnitData> s_Class;
    SceneUnit_OccupyData(const SceneUnitRow& row, int32_t label)
        : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Occupy, row, label) {
        IsActive = true;
    }

    int32_t EffectId = 0;     // the ring's entity, which looks here for its colour
    bool IsOccupied = false;  // somebody stands in it
};

// A ring on the ground that is taken by standing in it. Online the server counts the progress.
class SceneUnit_Occupy final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Occupy, SceneUnit> s_Class;

private:
    void OnShow(const Value& userData) override;
    void OnHide(bool isShutdown, const Value& userData) override;
    void OnUpdate(float seconds, float unscaledSeconds) override;

    SceneUnit_OccupyData& GetOccupyData() const {
        return static_cast<SceneUnit_OccupyData&>(*m_SceneUnitData);
    }
    void ShowRing();
    void Report(bool isInside);
    void Count(bool isInside, float seconds);
    void OnHandleNotifyObjectScheduleChangeResp(std::string_view text);
    void RefreshHudShow(bool isOccupying);
    void Take();

    float m_OccupyValue = 0;  // from 0 to 1
    bool m_IsTaken = false;
    bool m_IsReportedInside = false;  // what the server was told
    Ref<Character> m_Occupier;        // who was in it last
    Ref<Object> m_BarHud;
};

}  // namespace game
