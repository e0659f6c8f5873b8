#pragma once

#include "engine/Object.h"

namespace game {

// Carries a script's table and calls its functions OnEnable, OnDisable and OnDestroy, each with the table
// itself, if it has them.
class ScriptTable final : public Component {
public:
    static const ClassOf<ScriptTable, Component> s_Class;

    const ScriptRef& GetTable() const { return m_Table; }
    void SetTable(const ScriptRef& table);  // OnEnable follows at once when the component runs

private:
    void OnEnabled() override { Forward("OnEnable"); }
    void OnDisabled() override { Forward("OnDisable"); }
    void OnDestroyed() override { Forward("OnDestroy"); }
    void Forward(const char* function);

    ScriptRef m_Table;
};

}  // namespace game
