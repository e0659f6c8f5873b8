#pragma once

#include "engine/Object.h"

namespace game {

// Its object vanishes some time after each appearance.
class DelayTODisable final : public Component {
public:
    static const ClassOf<DelayTODisable, Component> s_Class;

private:
    void OnEnabled() override { m_Time = 0; }
    void OnUpdate() override;

    float m_DelayTime = 1;  // seconds of game time
    float m_Time = 0;
};

// Makes other objects appear, once, some time after its own.
class DelayToEnable final : public Component {
public:
    static const ClassOf<DelayToEnable, Component> s_Class;

private:
    void OnCreated() override;
    void OnUpdate() override;
    void Activate();

    float m_DelayTime = 1;
    bool m_IgnoreTimeScale = true;
    std::vector<Ref<Object>> m_ToActiveObjs;
    float m_Time = 0;
    bool m_IsDone = false;
};

}  // namespace game
