#include "levelscript/Vehicles.h"

#include "action/appears/Move.h"
#include "action/states/Vehicles.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/ObjectTools.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "framework/EntityModule.h"
#include "levelscript/Labels.h"
#include "levelscript/States.h"
#include "scene/SceneDataManager.h"
#include "scene/units/Vehicle.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"

namespace game {
namespace {

// Whatever guards it.
void Kill(const Ptr<Character>& fighter) {
    if (!fighter || fighter->IsInState(CHARACTER_STATE::CS_DIE)) return;
    fighter->GetProperty().IsLockHP = false;
    fighter->GetProperty().SetCurHP(0);
    DieWithoutLife(*fighter);
}
void KillVisible(const Ptr<Character>& fighter) {
    if (fighter && fighter->IsVisible()) Kill(fighter);
}

// Who is still loading never comes, but counts as dead.
bool RemoveLoading(const Shared<CharacterData>& data) {
    if (!GameEntry::Entity->IsLoading(data->EntityId)) return false;
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_DIE, data.Get());
    GameEntry::Character->HideCharacter(data->CharacterID);
    return true;
}

void SetSizes(CharacterProperty& property, int32_t type, float radius, float width, float high,
              float offset) {
    property.ModelType = type;
    property.Radius = radius;
    property.ModelWidth = width;
    property.High = high;
    property.HighOffset = offset;
}

void GetIn(const LevelScriptBase& script, Character& player) {
    GameEntry::SceneData->ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Vehicle);  // of the ride before
    BGEvent.SendEvent(EVENT_FIGHT_ENTERVEHICLE, script.GetText(4));
    GameEntry::SceneData->SpawnSceneUnit(script.GetInt(3), PlaceAt({}), 0, false, 0);
    player.IsInVehicle = true;
    player.SetCharacterDirection(player.UseFaceType == SceneCharacterFace::Left ? CharacterDirection::Left
                                                                                : CharacterDirection::Right);
    const auto text = [&](int number) { return Value(std::string(script.GetText(number))); };
    const std::vector<Value> ride{"2", text(2), text(2), text(6), text(4)};
    if (player.IsInState(CHARACTER_STATE::CS_DIE)) PrepareRide(player, ride);
    else player.GetAI().SendStateMessage(CHARACTER_STATE::CS_GoIntoVehicle, ride);
    const std::vector<std::string> sizes = OtherTool::SplitToStringList(script.GetText(5));
    if (sizes.size() < 5) return;
    const auto size = [&](size_t index) { return StringUtil::ToFloat(sizes[index]); };
    SetSizes(player.GetProperty(), Truncate(size(0)), size(1), size(2), size(3), size(4));
}

void StepOut(Character& rider, const StateParams& params = {}) {
    if (rider.IsInState(CHARACTER_STATE::CS_DIE)) LeaveVehicle(rider);
    else rider.GetAI().SendStateMessage(CHARACTER_STATE::CS_GoOutVehicle, params);
}

// Of the thing itself: who hangs on it has such points, too.
Ptr<Object> FindPoint(const SceneUnit& unit, const char* name) {
    for (Object* point : unit.GetObject().FindAll(name))
        if (point->GetAbove<EntityLogic>() == &unit) return point;
    return nullptr;
}

}  // namespace

void GetOut(Character& player) {
    StepOut(player);
    for (SceneUnit_Vehicle* vehicle : GameEntry::SceneData->GetUnits().GetAll<SceneUnit_Vehicle>())
        GameEntry::Entity->Detach(vehicle->GetId());
    GameEntry::SceneData->ClearSceneUnitDataByType(SceneUnitType::SceneUnit_Vehicle);
    const auto& row = player.GetRow();
    SetSizes(player.GetProperty(), row.MODEL_TYPE, row.MODEL_RADIUS, row.MODEL_WIDTH, row.MODEL_HIGH,
             row.MODEL_POSTION);
    BGEvent.SendEvent(EVENT_FIGHT_LEVELVEHICLE);
}

void GetUpFrom(const EntityLogic& seat) {
    for (const Ref<Character>& one : GameEntry::Character->GetAllCharacters()) {
        const bool isSeated = one && one->GetAI().IsInAnyState({CHARACTER_STATE::CS_GoIntoVehicle,
                                                                CHARACTER_STATE::CS_StayVehicle});
        if (isSeated && one->GetAI().Get<StayVehicleState>().m_Seat == &seat) StepOut(*one);
    }
}

// ---- things to ride ----

void ScriptGoIntoVehicle::OnEnter() {
    m_Owner = Labels::Find(GetInt(1));
    const std::vector<SceneUnit_OnlyShow*> things =
        GameEntry::SceneData->GetUnits().GetAll<SceneUnit_OnlyShow>();
    const auto thing = std::ranges::find_if(
        things, [&](const SceneUnit_OnlyShow* one) { return one->GetData()->Label == GetInt(2); });
    const Ptr<Object> door = m_Owner && thing != things.end() ? FindPoint(**thing, "Point_Top") : nullptr;
    if (!door) return ChangeToNext();
    m_Seat = *thing;
    m_Door = door->GetPosition();
    BeginErrand();
    const bool isSeated = m_Owner->IsInState(CHARACTER_STATE::CS_StayVehicle);
    const bool isDead = m_Owner->IsInState(CHARACTER_STATE::CS_DIE);  // he gets in once he has risen
    if (GetInt(3) == 1) return isSeated || (IsThere() && !isDead) ? GetIn() : Seek();
    StepOut(*m_Owner, {std::string(GetText(6))});
    ChangeToNext();
}

// However high the door is.
float ScriptGoIntoVehicle::GetWay() const {
    const Vec3 way = m_Door - m_Owner->GetPosition();
    return std::hypot(way.x, way.z);
}

// A large thing keeps him away from its middle: he gets in from where it does.
bool ScriptGoIntoVehicle::IsBlocked(float seconds) {
    constexpr float kBeside = 3, kStep = 0.01f, kLong = 0.3f;
    const float way = GetWay();
    const bool isStanding = IsOnHisWay() && way < kBeside && std::abs(way - m_Last) < kStep;
    m_Blocked = isStanding ? m_Blocked + seconds : 0;
    m_Last = way;
    return m_Blocked > kLong;
}

bool ScriptGoIntoVehicle::MayWalk() const {
    return m_Owner->GetAI().IsInAnyState(
        {CHARACTER_STATE::CS_IDLE, CHARACTER_STATE::CS_MOVE, CHARACTER_STATE::CS_DriveVehicle});
}

// The stick or his own mind may lead him elsewhere.
bool ScriptGoIntoVehicle::IsOnHisWay() const {
    return !m_Owner->m_IsRockerControl &&
           (!m_Owner->IsInState(CHARACTER_STATE::CS_MOVE) || m_Owner->m_MoveAppear->m_MovePoint == m_End);
}

void ScriptGoIntoVehicle::Seek() {
    m_Owner->MoveToPoint(m_Door, On(&ScriptGoIntoVehicle::OnPath, this), true);
}

void ScriptGoIntoVehicle::OnPath(bool found, Vec3 end) {
    if (!IsEnabled() || !found || IsGone() || !MayWalk()) return;
    m_End = end;
    m_Owner->m_MoveAppear->SetMoveMode(MoveMode::ForwardRun);
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_MOVE, {MoveType::MT_MoveToPos, end, 1.0f});
}

void ScriptGoIntoVehicle::OnUpdate(float seconds) {
    if (IsGone() || m_Owner->IsInState(CHARACTER_STATE::CS_StayVehicle)) return ChangeToNext();
    if (IsTaskTaken(GetErrand()) || !MayWalk()) return;  // he is led elsewhere, flinches, or flies by
    if (IsThere() || IsBlocked(seconds)) return GetIn();
    if (IsWaiting()) Seek();
}

void ScriptGoIntoVehicle::GetIn() {
    m_Owner->IsInVehicle = true;
    m_Owner->SetCharacterDirection(CharacterDirection::Right);
    m_Owner->GetAI().Get<StayVehicleState>().m_Seat = m_Seat.Get();
    m_Owner->GetAI().SendStateMessage(CHARACTER_STATE::CS_GoIntoVehicle,
                                      {"1", std::string(GetText(4)), std::string(GetText(5))});
    ChangeToNext();
}

// ---- things to hang on ----

void ScriptAttachCharacterToSceneUnit::OnEnter() {
    static constexpr const char* kPoints[] = {"Point_Top", "Point_Center", "Point_Bottom"};
    m_Owner = Labels::Find(GetInt(1));
    const Ptr<SceneUnit> unit = Labels::FindUnit(GetInt(2));
    const auto which = static_cast<size_t>(GetInt(4));
    if (!m_Owner || !unit || which >= std::size(kPoints)) return StopSelf();
    m_Point = FindPoint(*unit, kPoints[which]);
    if (!m_Point) return StopSelf();
    if (GetInt(3) == 1) {
        GameEntry::Entity->Attach(m_Owner->GetId(), unit->GetId(), m_Point.Get());
        return GoToNext();
    }
    GameEntry::Entity->Detach(m_Owner->GetId());
    ChangeToNext();
}

// He glides onto it.
void ScriptAttachCharacterToSceneUnit::OnUpdate(float seconds) {
    if (!m_Owner || !m_Point || m_Owner->GetObject().GetParent() != m_Point.Get()) return StopSelf();
    m_Time += seconds;
    Object& object = m_Owner->GetObject();
    object.SetLocalPosition(object.GetLocalPosition() * (1 - std::min(1.0f, 2 * m_Time)));
    if (m_Time > 0.5f) StopSelf();
}

// ---- deaths ----

void KillAllMonsters(const LevelScriptBase&) {
    const Ptr<CharacterData> player = GameEntry::Character->GetMainPlayerData();
    if (!player) return;
    for (const Shared<CharacterData>& data :
         GameEntry::Character->GetCharacterDatasByType(-2, player->CampType))
        if (!RemoveLoading(data)) Kill(GameEntry::Character->GetCharacterByCharacterID(data->CharacterID));
}

void KillCharacters(const LevelScriptBase& script) {
    const int32_t label = script.GetInt(1);
    if (label < -2) return;
    for (const Ref<Character>& one : Labels::GetMonsterSet(label)) KillVisible(one.Get());
    if (label == 0) return;
    for (const Shared<CharacterData>& data :
         GameEntry::Character->GetCharacterDatasByType(label < 0 ? -2 : -1, CampType::Player))
        if (label < 0 || (data->Label == label && dynamic_cast<CharacterMonsterData*>(data.Get())))
            RemoveLoading(data);
}

void ChangePlayerModel(const LevelScriptBase& script) {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player) return;
    if (script.GetInt(1) == 1) GetIn(script, *player);
    else GetOut(*player);
}

}  // namespace game
