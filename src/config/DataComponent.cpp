#include "config/DataComponent.h"

#include <stdexcept>

#include "scene/LevelData.h"

namespace game {

const ClassOf<LevelData> LevelData::s_Class{"LevelData", Field("CharacterData", &LevelData::CharacterData)};
const ClassOf<DataComponent, Module> DataComponent::s_Class{
    "DataComponent",
    Property("Datas", &DataComponent::GetDatas),
    Method("GetData", &DataComponent::GetDataByName),
    Method("Clear", &DataComponent::Clear),
    Method("Shutdown", &DataComponent::Shutdown),
};

void DataComponent::OnCreated() { Add<LevelData>(); }

void DataComponent::Clear() {
    if (m_IsShutDown) return;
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

std::vector<DataBase*> DataComponent::GetDatas() const {
    std::vector<DataBase*> all;
    for (const auto& data : m_Datas) all.push_back(data.get());
    return all;
}

DataBase& DataComponent::GetDataByName(const std::string& name) const {
    for (const auto& data : m_Datas)
        if (data->GetClass() && data->GetClass()->m_Name == name) return *data;
    throw std::out_of_range("Could find data '" + name + "'");
}

DataBase& DataComponent::Find(const std::type_info& type) const {
    for (const auto& data : m_Datas)
        if (const DataBase& known = *data; typeid(known) == type) return *data;
    throw std::out_of_range("Could find data '" + PlainName(type) + "'");
}

}  // namespace game
