#include "scene/units/Vehicle.h"

#include "buff/TriggerPassiveSkill.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "effect/sound/SoundExtension.h"
#include "engine/Layers.h"
#include "framework/EntityModule.h"
#include "levelscript/Vehicles.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {

static constexpr float kStop = 0.15f;  // seconds without a move: a blow takes less

const ClassOf<SceneUnit_VehicleData, SceneUnitData> SceneUnit_VehicleData::s_Class{
    "SceneUnit_VehicleData", MadeFromRow<SceneUnit_VehicleData>("SceneUnit_VehicleData")};
const ClassOf<SceneUnit_Vehicle, SceneUnit> SceneUnit_Vehicle::s_Class{"SceneUnit_Vehicle"};
const ClassOf<SceneUnit_OnlyShowData, SceneUnitData> SceneUnit_OnlyShowData::s_Class{
    "SceneUnit_OnlyShowData", MadeFromRow<SceneUnit_OnlyShowData>("SceneUnit_OnlyShowData")};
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
    if (const std::string_view area = player->GetRow().Collider_Area_Driver; !area.empty()) {
        player->AddTriggerPassiveSkill(player->GetRow().Collider_Position_Driver, area);
        m_Box = player->GetObject().GetAllBelow<TriggerPassiveSkill>().back();  // he may have one of his own
    }
    GetObject().SetTreeLayer(layers::Player);
    m_LastPlace = GetPosition();
    m_StillTime = kStop;
}

void SceneUnit_Vehicle::OnUpdate(float seconds, float unscaledSeconds) {
    SceneUnit::OnUpdate(seconds, unscaledSeconds);
    if (!IsAvailable()) return;
    const Vec3 place = GetPosition();
    m_StillTime = std::exchange(m_LastPlace, place) == place ? m_StillTime + seconds : 0;
    SetRolling(seconds > 0 && m_StillTime < kStop);  // not in a pause
    Ram(seconds);
}

// What breaks takes its touch for a blow, or it would push the driver back.
void SceneUnit_Vehicle::Ram(float seconds) {
    constexpr float kBetweenBlows = 0.3f;
    m_RamTime -= seconds;
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player || !m_Box || m_RamTime > 0) return;
    const Vec3 middle = m_Box->GetObject().GetPosition(),
               size = m_Box->GetObject().Get<BoxCollider>()->GetSize();
    for (SceneUnit_Crush* thing : GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Crush>()) {
        const Vec3 way = thing->GetObject().GetPosition() - middle;
        const bool isTouched = std::abs(way.x) <= size.x / 2 && std::abs(way.z) <= size.z / 2;
        if (!isTouched || !thing->GetData()->IsActive || !thing->IsTargetCanActive(player)) continue;
        m_RamTime = kBetweenBlows;
        return thing->BeAttack(*player);  // it may end this ride
    }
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
    if (m_Box) m_Box->GetObject().Destroy();
    const bool isDriving =
        player->IsAvailable() && player->IsInVehicle && !player->IsInState(CHARACTER_STATE::CS_GoOutVehicle);
    if (isDriving && !GameEntry::SceneData->IsClearing()) GetOut(*player);
}

}  // namespace game
