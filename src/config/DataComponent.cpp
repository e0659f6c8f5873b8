#include "config/DataComponent.h"

#include <stdexcept>

#include "scene/LevelData.h"

namespace game {

const ClassOf<DataComponent, Module> DataComponent::s_Class{
    "DataComponent",
    Method("Clear", &DataComponent::Clear),
};

void DataComponent::OnCreated() { Add<LevelData>(); }

void DataComponent::Clear() {
    for (const auto& data : m_Datas) data->Clear();
}

void DataComponent::Shutdown() {
    if (std::exchange(m_IsShutDown, true)) return;
    for (const auto& data : m_Datas) data->Shutdown();
}

void DataComponent::OnUpdate() {
    if (m_IsShutDown) return;
    const Clock& clock = GetWorld().GetClock();
    for (const auto& data : m_Datas) data->OnUpdate(clock.m_FrameTime, clock.m_UnscaledFrameTime);
}

DataBase& DataComponent::Find(const std::type_info& type) const {
    for (const auto& data : m_Datas)
        if (const DataBase& known = *data; typeid(known) == type) return *data;
    throw std::out_of_range("Could find data '" + PlainName(type) + "'");
}

}  // namespace game
