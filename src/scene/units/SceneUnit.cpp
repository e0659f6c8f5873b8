#include "scene/units/SceneUnit.h"

#include "common/GameEntry.h"
#include "scene/SceneDataManager.h"

namespace game {

const ClassOf<SceneUnitData> SceneUnitData::s_Class{
    "SceneUnitData",
    Field("SceneUnitId", &SceneUnitData::SceneUnitId),
    Field("EntityId", &SceneUnitData::EntityId),
    Property("SceneUnitInfo", &SceneUnitData::GetRow),
    Field("Position", &SceneUnitData::Position),
    Field("Rotation", &SceneUnitData::Rotation),
    Field("Scale", &SceneUnitData::Scale),
    Field("IsActive", &SceneUnitData::IsActive),
    Field("CanActiveTarget", &SceneUnitData::CanActiveTarget),
    Field("AutoDestory", &SceneUnitData::AutoDestory),
    Field("Label", &SceneUnitData::Label),
    Field("SoundId", &SceneUnitData::SoundId),
    Field("SoundLabel", &SceneUnitData::SoundLabel),
    Field("ServerId", &SceneUnitData::ServerId),
    Field("ConstantSpeed", &SceneUnitData::ConstantSpeed),
};

const ClassOf<SceneUnit, EntityLogic> SceneUnit::s_Class{
    "SceneUnit",
    Property("m_SceneUnitData", &SceneUnit::GetData),
};

std::span<const EnumName> NamesOf(SceneUnitType) {
    static constexpr EnumName names[] = {
        {"SceneUnit_OnlyShow", 1},   {"SceneUnit_Crush", 2},   {"SceneUnit_Interactive", 3},
        {"SceneUnit_AutoPickup", 4}, {"SceneUnit_Pickup", 5},  {"SceneUnit_Trap", 6},
        {"SceneUnit_Vehicle", 7},    {"SceneUnit_Trigger", 8}, {"SceneUnit_Occupy", 9}};
    return names;
}

void SceneUnit::OnInit(const Value& userData) {
    EntityLogic::OnInit(userData);
    if (const Ptr<Object> model = GetObject().FindChild("Model")) m_Animation = model->Get<Animation>();
}

void SceneUnit::OnShow(const Value& userData) {
    EntityLogic::OnShow(userData);
    m_SceneUnitData = userData.Find<SceneUnitData>();
    if (!m_SceneUnitData) return;
    GetObject().SetPosition(m_SceneUnitData->Position);
    GetObject().SetEuler(m_SceneUnitData->Rotation);
    GetObject().SetScale(m_SceneUnitData->Scale);
}

void SceneUnit::OnUpdate(float seconds, float unscaledSeconds) {
    EntityLogic::OnUpdate(seconds, unscaledSeconds);
}

void SceneUnit::OnHide(bool isShutdown, const Value& userData) { EntityLogic::OnHide(isShutdown, userData); }

bool SceneUnit::IsTargetCanActive(Ptr<Character>) const { return false; }
void SceneUnit::OnActivation(Ptr<Character>) {}

}  // namespace game
