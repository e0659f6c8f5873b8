/*
 * Counts frame times against a delay, then switches objects off or on. DelayTODisable acts on its
 * own object and counts anew each time it is enabled; DelayToEnable acts on a list, and m_IsDone
 * keeps it from acting again.
 */
#include "scene/look/Delays.h"

#include "engine/World.h"

namespace game {

const ClassOf<DelayTODisable, Component> DelayTODisable::s_Class{
    "DelayTODisable",
    Field("DelayTime", &DelayTODisable::m_DelayTime),
};
const ClassOf<DelayToEnable, Component> DelayToEnable::s_Class{
    "DelayToEnable",
    Field("DelayTime", &DelayToEnable::m_DelayTime),
    Field("IgnoreTimeScale", &DelayToEnable::m_IgnoreTimeScale),
    Field("ToActiveObjs", &DelayToEnable::m_ToActiveObjs),
};

void DelayTODisable::OnUpdate() {
    m_Time += GetWorld().GetClock().m_FrameTime;
    if (m_Time > m_DelayTime) GetObject().SetActive(false);
}

void DelayToEnable::OnCreated() {
    // Without a delay the objects appear at creation, not an update later.
    if (m_DelayTime <= 0) Activate();
}

void DelayToEnable::OnUpdate() {
    if (m_IsDone) return;
    const Clock& clock = GetWorld().GetClock();
    m_Time += m_IgnoreTimeScale ? clock.m_UnscaledFrameTime : clock.m_FrameTime;
    if (m_Time > m_DelayTime) Activate();
}

void DelayToEnable::Activate() {
    m_IsDone = true;
    // Empty entries in the list are skipped.
    for (const Ref<Object>& object : m_ToActiveObjs)
        if (object) object->SetActive(true);
}

}  // namespace game
