/*
 * Ties script steps to places on the map: volumes that fighters enter or leave, walls that block
 * the way, and the clearing of a scene. The volume steps look first at who is inside and then
 * listen for events, comparing the volume's id and the fighter's label with the script's numbers.
 * Both kinds of wall are set through SetWall, which reports a wall the map lacks.
 */
#include "levelscript/Triggers.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/EffectManager.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/SceneTriggerData.h"

namespace game {
namespace {

bool IsMeant(const Ref<Object>& object, int32_t label) {
    const Ptr<Character> character = object ? object->Get<Character>() : nullptr;
    // An object that is no character is never meant.
    return character && Labels::IsMeant(*character, label);
}

std::vector<Ref<Object>> GetInside(int32_t volume) {
    const auto inside = GameEntry::SceneData->GetTriggerObjById(volume);
    // A missing volume is reported and then counts as empty, so the callers go on to listen.
    if (!inside) LevelScriptBase::Report("the map has no volume " + std::to_string(volume));
    return inside.value_or(std::vector<Ref<Object>>());
}

void SetWall(int32_t wall, int32_t type, bool isTrigger, bool cutsPaths, int32_t openSide,
             bool swallowsBullets) {
    SceneDataManager& scene = *GameEntry::SceneData;
    scene.ProgressNodeLock(wall, type, isTrigger, cutsPaths, openSide, swallowsBullets);
    // Type 0 asks for no wall, so finding none afterwards is no error.
    if (type != 0 && !scene.GetNodeLock(wall))
        LevelScriptBase::Report("the map has no wall " + std::to_string(wall));
}

bool IsVolume(const OnTriggerInfo& info, int32_t id) {
    return info.triggerData && info.triggerData->TriggerID == id;
}

}  // namespace

void ScriptEnterTrigger::OnEnter() {
    // Whoever stands inside already would send no new event on entering, so he is looked for
    // before the step begins to listen.
    for (const Ref<Object>& object : GetInside(GetInt(2)))
        if (IsMeant(object, GetInt(1))) return ChangeToNext();
    Hear(EVENT_FIGHT_TRIGGER_ENTER, &ScriptEnterTrigger::OnTrigger);
}

void ScriptEnterTrigger::OnTrigger(const OnTriggerInfo& info) {
    if (IsVolume(info, GetInt(2)) && IsMeant(info.triggeredObj, GetInt(1))) ChangeToNext();
}

void ScriptLoopTrigger::OnEnter() {
    for (const Ref<Object>& object : GetInside(GetInt(3)))
        if (IsMeant(object, GetInt(1))) Start(GetInt(2));
    // The stages just started may have ended this very script; it must not listen after that.
    if (!IsEnabled()) return;
    Hear(EVENT_FIGHT_TRIGGER_ENTER, &ScriptLoopTrigger::OnEntered);
    Hear(EVENT_FIGHT_TRIGGER_EXIT, &ScriptLoopTrigger::OnLeft);
}

void ScriptLoopTrigger::OnEntered(const OnTriggerInfo& info) {
    if (IsVolume(info, GetInt(3)) && IsMeant(info.triggeredObj, GetInt(1))) Start(GetInt(2));
}

void ScriptLoopTrigger::OnLeft(const OnTriggerInfo& info) {
    if (IsVolume(info, GetInt(3)) && IsMeant(info.triggeredObj, GetInt(1))) Start(GetInt(4));
}

void ScriptLoopTrigger::Start(int32_t stage) {
    // Entering and leaving share one run: a new one stops the former, so the two sets of stages do
    // not work against each other.
    if (m_Working) m_Working->StopSelf();
    if (GetTable()) m_Working = GameEntry::SceneData->DoLevelScripts(GetTable(), stage);
}

void LockRoad(const LevelScriptBase& script) {
    const int32_t type = script.GetInt(1), wall = script.GetInt(2);
    SetWall(wall, type, false, script.GetInt(4) == 1, script.GetInt(5), script.GetInt(6) == 1);
    const std::string look(script.GetText(3));
    // The wall itself is already set or taken away by now; just the effects are left out.
    if (type == 0 || look.empty()) return;
    GameEntry::Effect->ShowWallEffect(wall, look + "_Blue");
    // A second effect is added if number 5 is not 0: the look Gate then shows Gate_Blue and
    // Gate_Green.
    if (script.GetText(5) != "0") GameEntry::Effect->ShowWallEffect(wall, look + "_Green", true);
}

void ScriptCreateDestroyWall::OnEnter() {
    const bool isOn = GetInt(1) != 0;
    // Listens before the wall is set, so that a touch during the setting is not missed.
    Hear(EVENT_FIGHT_NODETRIGGER_ENTER, &ScriptCreateDestroyWall::OnTrigger);
    SetWall(GetInt(2), GetInt(1), true, false, 0, false);
    if (isOn && !GetText(3).empty()) GameEntry::Effect->ShowWallEffect(GetInt(2), std::string(GetText(3)));
    // A standing wall keeps the script alive to hear who touches it, while the next step begins;
    // taking one away leaves nothing to hear.
    if (isOn) GoToNext();
    else ChangeToNext();
}

void ScriptCreateDestroyWall::OnTrigger(const OnTriggerInfo& info) {
    if (info.triggerID != GetInt(2) || GetInt(1) == 0 || !IsMeant(info.triggeredObj, GetInt(1))) return;
    // IsMeant has found a character on this object, so the lookup gives one here.
    GameEntry::Character->HideCharacter(info.triggeredObj->Get<Character>()->GetCharacterData()->CharacterID);
}

void ClearScene(const LevelScriptBase& script) {
    SceneDataManager& scene = *GameEntry::SceneData;
    // Units of kinds not listed here stay in the scene.
    for (const SceneUnitType type :
         {SceneUnitType::SceneUnit_Crush, SceneUnitType::SceneUnit_Interactive,
          SceneUnitType::SceneUnit_OnlyShow, SceneUnitType::SceneUnit_Pickup, SceneUnitType::SceneUnit_Trap})
        scene.ClearSceneUnitDataByType(type);
    scene.ClearSceneLock();
    scene.ClearTriggers();
    // Enemies stay unless the text is exactly 1; the rest is cleared in either case.
    if (script.GetText(1) == "1") GameEntry::Character->HideEnemyCharacter();
}

}  // namespace game
