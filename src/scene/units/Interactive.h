#pragma once

#include "scene/units/SceneUnit.h"

namespace game {

class SceneUnit_InteractiveData final : public SceneUnitData {
public:
    static const ClassOf<SceneUnit_InteractiveData, SceneUnitData> s_Class;
    SceneUnit_InteractiveData(const SceneUnitRow& row, int32_t label)
        : SceneUnitData(s_Class, SceneUnitType::SceneUnit_Interactive, row, label) {}
};

// A chest, a lever: the player stands at it and holds a button for a while.
class SceneUnit_Interactive final : public SceneUnit {
public:
    static const ClassOf<SceneUnit_Interactive, SceneUnit> s_Class;

    const ConfigModel::ActionConfigInfo* GetActionConfigInfo() const { return m_Action; }  // or none
    bool IsCanInteraction(Ptr<Character> character) const;                                 // now

private:
    void OnShow(const Value& userData) override;

    const ConfigModel::ActionConfigInfo* m_Action = nullptr;
};

}  // namespace game
