/*
 * Changes fighters who are in the level, by the numbers and texts of a script step: their AI,
 * targets, alertness, buffs, camp and life, besides two switches of the level and a message on
 * drops. Fighters are found by label. The plain functions act once on whoever is found and wait
 * for nobody. Several of the classes stay instead until their fighter appears: OnUpdate tries
 * again, and ChangeToNext ends the step once the change is made. Life set to a share goes on to
 * DieWithoutLife, which settles whether the fighter dies.
 */
#include "levelscript/States.h"

#include "action/states/Ground.h"
#include "ai/AIFSM.h"
#include "base/Log.h"
#include "character/kinds/Kinds.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/EffectManager.h"
#include "levelscript/Labels.h"
#include "levelscript/Movement.h"
#include "scene/SceneDataManager.h"

namespace game {
namespace {

// The player's data are there before he is.
std::vector<Shared<CharacterData>> GetDatas(int32_t label) {
    std::vector<Shared<CharacterData>> datas;
    // Label 0 is answered from the manager's player data, so it works without a body; other labels
    // reach those who have one.
    if (label == 0) {
        if (const Ptr<CharacterData> player = GameEntry::Character->GetMainPlayerData())
            datas.emplace_back(player);
    } else {
        for (const Ref<Character>& monster : Labels::GetPlayerOrMonsters(label))
            datas.emplace_back(monster->GetCharacterData());
    }
    return datas;
}

}  // namespace

// ---- minds ----

// Who runs in a direction, not to a point, would run on to the wall.
static void Halt(Character& one) {
    const bool runsAhead = one.IsInState(CHARACTER_STATE::CS_MOVE) &&
                           one.GetAI().Get<MoveState>().GetMoveType() == MoveType::MT_MoveToDir;
    if (runsAhead && !one.m_IsRockerControl) one.GetAI().SendStateMessage(CHARACTER_STATE::CS_IDLE);
}

void ScriptStopAI::OnEnter() {
    const int32_t label = GetInt(2);
    // Labels 0, -1 and -2 are told by an event and end at once. Others, such as 12 or -3, go to
    // OnUpdate, which waits until somebody with that label is there.
    if (label > 0 || label < -2) return OnUpdate(0);
    const bool isStopped = GetInt(1) == 1;
    BGEvent.SendEvent(EVENT_FIGHT_GAME_STOPAI, {isStopped, label});
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(label)) {
        if (!one) continue;
        // Stopping leaves the flag to the event and just halts the run. Release clears the flag
        // here too, so that one who was stopped by his own label gets free with the group.
        if (isStopped) Halt(*one);
        else one->GetAI().IsStopAI = false;
    }
    ChangeToNext();
}

void ScriptStopAI::OnUpdate(float) {
    const CharacterManager::Characters all = GameEntry::Character->GetCharactersByLabel(GetInt(2));
    if (all.empty()) return;
    const bool isStopped = GetInt(1) == 1;
    for (const Ref<Character>& one : all) {
        if (!one) continue;
        one->GetAI().IsStopAI = isStopped;
        if (!isStopped) continue;
        // An errand gives his mind back when it ends, which would undo the stop; it has to be told
        // that he stays stopped.
        if (const auto errand = FindOther(LeadingScript::GetErrand(*one)).As<LeadingScript>())
            errand->StopMind();
        Halt(*one);
    }
    ChangeToNext();
}

// The label is compared as a plain number, so 0 or -1 mean no group here. Monsters without a state
// machine are passed over.
void ChangeAIStage(const LevelScriptBase& script) {
    for (const Ref<Character>& one : GameEntry::Character->GetAllCharacters()) {
        if (!one || !dynamic_cast<CharacterMonster*>(one.Get()) ||
            one->GetCharacterData()->Label != script.GetInt(1) || !one->GetAIFSM())
            continue;
        try {
            one->GetAIFSM()->ChangeState(script.GetInt(2));
        } catch (const std::exception& error) {
            LogError(error.what());  // the others change all the same
        }
    }
}

void ScriptChangeTarget::OnUpdate(float) {
    const Ptr<Character> owner = Labels::Find(GetInt(1));
    const Ptr<Character> target = Labels::Find(GetInt(2));
    // Both must be there in the same frame; until then the step tries again.
    if (!owner || !target) return;
    owner->SetMyCurrentTarget(target);
    ChangeToNext();
}

void ScriptSetTargetAutoChangeTarget::OnUpdate(float) {
    const Ptr<Character> owner = Labels::Find(GetInt(1));
    if (!owner) return;
    // Without a state machine there is nothing to switch, and the step ends all the same.
    if (owner->GetAIFSM()) owner->GetAIFSM()->AutoChangeTarget = GetInt(2) == 1;
    ChangeToNext();
}

// Runs again from OnUpdate as long as m_Mark is 0, so a fighter who comes later still gets his
// values.
void ScriptChangeCharacterAlertType::OnEnter() {
    m_Owner = Labels::Find(GetInt(1));
    if (!m_Owner) return;  // not yet
    CharacterProperty& property = m_Owner->GetProperty();
    property.AlertType = GetInt(2);
    property.AlertDistance = static_cast<float>(GetInt(3));
    property.AlertAngle = static_cast<float>(GetInt(4));
    // Without an effect to show, or with a rival already found, no mark is needed and the step
    // ends here.
    if (GetText(5).empty() || m_Owner->GetMyCurrentTarget()) return ChangeToNext();
    m_Mark =
        GameEntry::Effect->ShowCommonFollowEffect(AssetUtility::Effect::GetEffectPrefabPath(GetText(5)),
                                                  *m_Owner, -1, m_Owner->GetHitPoint(GetInt(6)), 0, true);
    // The next step begins, while this one lives on to watch over the mark.
    GoToNext();
}

void ScriptChangeCharacterAlertType::OnUpdate(float) {
    if (m_Mark == 0) return OnEnter();
    // The mark has done its work once he has a target, and has nobody to follow once he is gone.
    if (!m_Owner || m_Owner->GetMyCurrentTarget()) StopSelf();
}

void ScriptChangeCharacterAlertType::OnLevel() {
    // 0 means that no mark was put up, as when the step ended early.
    if (m_Mark != 0) GameEntry::Effect->HideEffect(m_Mark);
}

// ---- bodies ----

void ScriptAddBuff::OnEnter() {
    const std::vector<int32_t> buffs = GetInts(2);
    // Checked before the owner is looked up, so an empty list never makes the step wait.
    if (buffs.empty()) return ChangeToNext();
    const Ptr<Character> owner = Labels::Find(GetInt(1));
    if (!owner) return;  // it waits for nobody, and does not end
    const Shared<CharacterData> data = owner->GetCharacterData();
    for (const int32_t buff : buffs) data->BuffManager->AddBuff(buff, data.Get(), data.Get());
    ChangeToNext();
}

void ChangeCamp(const LevelScriptBase& script) {
    for (const Shared<CharacterData>& data : GetDatas(script.GetInt(1))) {
        // Scripts count camps from one lower than CampType: 0 in the script becomes the value 1.
        data->CampType = static_cast<CampType>(script.GetInt(2) + 1);
        // Sent after the data have changed, so that listeners who read them find the new camp.
        BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_CHANGECAMPTYPE, data.Get());
    }
    // Either the player or his target may have changed sides. If both now share a camp he lets the
    // target go; the targets of other fighters stay as they are.
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    const Ptr<Character> target = player ? player->GetMyCurrentTarget() : nullptr;
    if (target && target->GetCharacterData()->CampType == player->GetCharacterData()->CampType)
        player->SetMyCurrentTarget(nullptr);
}

void LockCharacterHP(const LevelScriptBase& script) {
    // A value besides 0 and 1 leaves the lock as it was.
    if (script.GetInt(3) != 0 && script.GetInt(3) != 1) return;
    for (const Shared<CharacterData>& data : GetDatas(script.GetInt(1)))
        data->SetLockHP(script.GetInt(3) == 1, script.GetFloat(2));
}

void SetNotAsTarget(const LevelScriptBase& script) {
    for (const Ref<Character>& one : Labels::GetPlayerOrMonsters(script.GetInt(1)))
        one->GetProperty().SetBeAttack(script.GetInt(2));
}

void SetCharacterHP(const LevelScriptBase& script) {
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(script.GetInt(1))) {
        if (!one) continue;
        // The share is of the greatest life: 0.25 of 2000 sets 500, and 0 leaves none, which the
        // next call deals with.
        one->GetProperty().SetCurHP(one->GetProperty().GetMaxHP() * script.GetFloat(2));
        DieWithoutLife(*one);
    }
}

void DieWithoutLife(Character& fighter) {
    const Ref<Character> one = &fighter;  // his death may take him away
    // Read before the death is judged, since he may be gone afterwards; for the same reason the
    // reference is tested again before his data are used.
    const bool isFighter = one->GetSkills();
    if (one->JudgeIsDie() && one && !isFighter)  // only fighters fall
        GameEntry::Character->HideCharacter(one->GetCharacterData()->CharacterID);
}

// ---- the level ----

void SetAutoFindPoint(const LevelScriptBase& script) {
    // The number is kept even if the map has no such point; 0 stands for none and is not looked
    // up.
    GameEntry::SceneData->AutoFindPoint = script.GetInt(1);
    if (script.GetInt(1) != 0) Labels::FindPathPoint(script.GetInt(1));  // tells when there is none
}

void SetAutoFight(const LevelScriptBase& script) {
    BGEvent.SendEvent(EVENT_FIGHT_IS_Show_AutoFightBtn, script.GetInt(1) == 0);
}

void TellDropCount(const LevelScriptBase& script) {
    std::string text(script.GetText(1));
    // Joins the three texts with bars: 3, 5 and 10 are sent as 3|5|10.
    for (const int number : {2, 3}) text.append("|").append(script.GetText(number));
    BGEvent.SendEvent(EVENT_FIGHT_SetSceneDropMonsterCount, text);
}

void DoNothing(const LevelScriptBase&) {}

}  // namespace game
