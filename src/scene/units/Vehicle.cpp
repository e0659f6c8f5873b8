#include "scene/units/Vehicle.h"

#include "buff/TriggerPassiveSkill.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "effect/sound/SoundExtension.h"
#include "engine/Layers.h"
#include "framework/EntityModule.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

static constexpr float kStop = 0.15f;  // seconds without a move: a blow takes less

const ClassOf<SceneUnit_VehicleData, SceneUnitData> SceneUnit_VehicleData::s_Class{"SceneUnit_VehicleData"};
const ClassOf<SceneUnit_Vehicle, SceneUnit> SceneUnit_Vehicle::s_Class{"SceneUnit_Vehicle"};
const ClassOf<SceneUnit_OnlyShowData, SceneUnitData> SceneUnit_OnlyShowData::s_Class{
    "SceneUnit_OnlyShowData"};
const ClassOf<SceneUnit_OnlyShow, SceneUnit> SceneUnit_OnlyShow::s_Class{"SceneUnit_OnlyShow"};
const ClassOf<SceneUnitAnimation, Component> SceneUnitAnimation::s_Class{
    "SceneUnitAnimation",
    Field("ID", &SceneUnitAnimation::m_ID),
    Field("m_ID", &SceneUnitAnimation::m_ID),
};

void SceneUnit_Vehicle::OnShow(const Value& userData) {
    SceneUnit::OnShow(userData);
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player) return;
    GameEntry::Entity->Attach(GetId(), player->GetId());
    GetObject().SetLocalPosition({});
    GetObject().SetLocalEuler({});
    if (const Ptr<Object> seat = GetObject().Find("Point_Top")) {
        player->GetModel()->SetPosition(seat->GetPosition());
        player->SetDriverAnim(m_Animation.Get());
    }
    player->AddTriggerPassiveSkill(player->GetRow().Collider_Position_Driver,
                                   player->GetRow().Collider_Area_Driver);
    GetObject().SetTreeLayer(layers::Player);
    m_LastPlace = GetPosition();
    m_StillTime = kStop;
}

void SceneUnit_Vehicle::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    const Vec3 place = GetPosition();
    m_StillTime = std::exchange(m_LastPlace, place) == place ? m_StillTime + seconds : 0;
    SetRolling(m_StillTime < kStop);
}

void SceneUnit_Vehicle::SetRolling(bool isRolling) {
    if (isRolling == (m_Sound != 0) || (isRolling && GetRow().SOUND_ACTION == 0)) return;
    if (isRolling) m_Sound = SoundExtension::PlaySound(*GameEntry::Sound, GetRow().SOUND_ACTION, this);
    else GameEntry::Sound->StopSound(std::exchange(m_Sound, 0));
}

void SceneUnit_Vehicle::OnHide(bool isShutdown, const Value& userData) {
    if (!isShutdown) SetRolling(false);
    SceneUnit::OnHide(isShutdown, userData);
    const Ptr<Character> player = isShutdown ? nullptr : GameEntry::Character->GetMainPlayer();
    if (!player) return;
    player->GetModel()->SetLocalPosition({});
    player->SetDriverAnim(nullptr);
    // On foot nobody has such a box.
    if (const Ptr<TriggerPassiveSkill> box = player->GetObject().GetBelow<TriggerPassiveSkill>())
        box->GetObject().Destroy();
}

}  // namespace game
