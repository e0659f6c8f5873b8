#include "levelscript/Units.h"

#include "character/Character.h"
#include "common/GameEntry.h"
#include "engine/motion/Animation.h"
#include "framework/EntityModule.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

void RemoveFirst(int32_t label) {
    for (const Shared<SceneUnitData>& data : GameEntry::SceneData->GetAllSceneUnitData())
        if (data->Label == label) return GameEntry::SceneData->HideSceneUnit(data->EntityId);
}

void Spawn(const LevelScriptBase& script, const Labels::Point& place) {
    if (!GameEntry::SceneData->SpawnSceneUnit(script.GetInt(2), place, script.GetInt(1), false, 0))
        LevelScriptBase::Report("there is no thing " + std::to_string(script.GetInt(2)));
}

Ptr<Animation> GetPlayer(const EntityLogic& unit) {
    const Ptr<Object> model = unit.GetObject().Find("Model");
    return model ? model->Get<Animation>() : nullptr;
}

}  // namespace

void CreateSceneUnit(const LevelScriptBase& script) {
    if (!GameEntry::SceneData->GetCurrentSceneData()) return;
    if (script.GetInt(4) == 0) return RemoveFirst(script.GetInt(1));
    if (const Labels::Point* place = Labels::FindUnitPlace(script.GetInt(3))) Spawn(script, *place);
}

void CreateSceneUnitInCharacterPoint(const LevelScriptBase& script) {
    if (!GameEntry::SceneData->GetCurrentSceneData()) return;
    if (script.GetInt(4) == 0) return RemoveFirst(script.GetInt(1));
    if (const Ptr<Character> reference = Labels::GetReference(script.GetInt(3)))
        Spawn(script, Labels::GetPlaceBeside(*reference, script.GetText(5)));
}

void SetCrushActive(const LevelScriptBase& script) {
    for (const Shared<SceneUnitData>& data : GameEntry::SceneData->GetAllSceneUnitData())
        if (data->SceneUnitType == SceneUnitType::SceneUnit_Crush &&
            data->SceneUnitInfo.ID == script.GetInt(2))
            data->IsActive = script.GetInt(1) == 1;
}

void SetDriftOfSceneUnits(const LevelScriptBase& script) {
    const float speed = std::abs(script.GetFloat(3));
    GameEntry::SceneData->SetSceneUnitSpeed(script.GetInt(1), script.GetInt(2) == 1 ? -speed : speed,
                                            script.GetInt(4));
}

void ScriptSceneUnitPlayAnimation::OnEnter() {
    const Ptr<SceneUnit> unit = Labels::FindUnit(GetInt(1));
    const Ptr<Animation> player = unit ? GetPlayer(*unit) : nullptr;
    if (!player || !player->Play(GetText(2)) || GetInt(3) == 0) return ChangeToNext();
    m_Unit = unit->GetId();
    GoToNext();
}

void ScriptSceneUnitPlayAnimation::OnUpdate(float) {
    const Ptr<EntityLogic> unit = GameEntry::Entity->Find(m_Unit);
    const Ptr<Animation> player = unit ? GetPlayer(*unit) : nullptr;
    if (player && player->IsPlaying()) return;
    if (unit) GameEntry::SceneData->HideSceneUnit(m_Unit);
    StopSelf();
}

}  // namespace game
