#include "levelscript/Conditions.h"

#include "character/kinds/Kinds.h"
#include "combat/Skill.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/StringUtil.h"
#include "framework/EntityModule.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/SceneData.h"

namespace game {

// ---- what happens ----

void ScriptCharacterUseSkill::OnEnter() {
    Hear(EVENT_FIGHT_UIINPUT_ATTACK_SKILL, &ScriptCharacterUseSkill::OnUseSkill);
}

void ScriptCharacterUseSkill::OnUseSkill(Ptr<Skill> skill) {
    const Ptr<Character> owner = skill ? skill->GetOwner() : nullptr;
    if (owner && Labels::IsMeant(*owner, GetInt(1)) && skill->GetSkillID() == GetInt(2)) ChangeToNext();
}

void ScriptHPCondition::OnEnter() {
    Labels::CheckFighters(GetInt(1));
    for (const UnitModType change : {UnitModType::UMT_HP, UnitModType::UMT_HPMax})
        Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + change, &ScriptHPCondition::OnHandleCharacterHPChange);
}

void ScriptHPCondition::OnHandleCharacterHPChange(int32_t entity) {
    const auto character = GameEntry::Entity->Find(entity).As<Character>();
    if (!character || !Labels::IsMeant(*character, GetInt(1))) return;
    const float share = character->GetProperty().GetHPRatio();
    if ((GetInt(3) == 1 && share > GetFloat(2)) || (GetInt(3) == 2 && share < GetFloat(2))) ChangeToNext();
}

void ScriptCharacterDieCount::OnEnter() {
    Labels::CheckFighters(GetInt(1));
    Hear(EVENT_FIGHT_CHARACTER_DIE, &ScriptCharacterDieCount::OnHandleCharacterDie);
}

void ScriptCharacterDieCount::OnHandleCharacterDie(Ptr<CharacterData> dead) {
    if (!dead || (dead->IsOwner ? 0 : dead->Label) != GetInt(1)) return;
    if (++m_Count >= GetInt(2)) ChangeToNext();
}

void ScriptJudgeUnitBrokenCount::OnEnter() {
    Labels::CheckUnits(GetInt(1));
    Hear(EVENT_FIGHT_BROKENSCENEUNIT, &ScriptJudgeUnitBrokenCount::OnHandleBrokenUnit);
}

void ScriptJudgeUnitBrokenCount::OnHandleBrokenUnit(int32_t label) {
    if (label == GetInt(1) && ++m_Count >= GetInt(2)) ChangeToNext();
}

void ScriptJudgeEntityCreateFinish::OnEnter() {
    GameEntry::Event->Subscribe(kEntityShown, On(&ScriptJudgeEntityCreateFinish::OnEntityShown, this));
}

void ScriptJudgeEntityCreateFinish::OnLevel() {
    GameEntry::Event->Unsubscribe(kEntityShown, On(&ScriptJudgeEntityCreateFinish::OnEntityShown, this));
}

void ScriptJudgeEntityCreateFinish::OnEntityShown(Ptr<EntityLogic> entity) {
    if (!IsEnabled()) return;
    const Ptr<SceneUnit> unit = entity.As<SceneUnit>();
    const Ptr<Character> character = entity.As<Character>();
    const bool isUnit = unit && unit->GetData() && unit->GetData()->Label == GetInt(1);
    const bool isPlayer = character && GetInt(1) == 0 && character->IsMainPlayer();
    const bool isMonster = entity.As<CharacterMonster>() && character->GetCharacterData()->Label == GetInt(1);
    if (isUnit || isPlayer || isMonster) ChangeToNext();
}

// ---- what is ----

void ScriptHaveEnemyInScene::OnEnter() {
    if (GetText(1).empty()) m_Camps = {CampType::Enemy};
    else
        for (const int32_t camp : GetInts(1)) m_Camps.push_back(static_cast<CampType>(camp + 1));
}

void ScriptHaveEnemyInScene::OnUpdate(float) {
    for (const Shared<CharacterData>& data : GameEntry::Character->GetAllCharacterDatas()) {
        if (std::ranges::find(m_Camps, data->CampType) == m_Camps.end()) continue;
        const Ptr<Character> character = GameEntry::Character->GetCharacterByCharacterID(data->CharacterID);
        if (!character || character->IsVisible()) return;
    }
    ChangeToNext();
}

void ScriptCharacterIsInVehicle::OnEnter() {
    m_Owner = Labels::Find(GetInt(1));
    if (!m_Owner) ChangeToNext();
}

void ScriptCharacterIsInVehicle::OnUpdate(float) {
    if (!m_Owner || !m_Owner->IsAvailable()) StopSelf();
    else if (m_Owner->IsInVehicle == (GetInt(2) == 1)) ChangeToNext();
}

// The dead lie there for a while: who lives comes first.
static Ptr<Character> FindWatched(int32_t label) {
    for (const Ref<Character>& one : Labels::GetPlayerOrMonsters(label))
        if (one && !one->IsInState(CHARACTER_STATE::CS_DIE)) return one.Get();
    return Labels::GetReference(label);
}

void ScriptJudgeDistance::OnEnter() { m_Owner = FindWatched(GetInt(1)); }

std::optional<Vec3> ScriptJudgeDistance::FindTarget() const {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    if (!map) return std::nullopt;
    switch (GetInt(4)) {
        case 0:
            if (const Labels::Point* point = Labels::FindPoint(map->PathFindPos, GetText(5)))
                return Labels::PositionOf(*point);
            break;
        case 1:
            if (const Ptr<Character> target = FindWatched(GetInt(5))) return target->GetPosition();
            break;
        case 2:
            if (const Labels::Point* place = Labels::FindUnitPlace(GetInt(5)))
                return Labels::PositionOf(*place);
            break;
        default: break;
    }
    return std::nullopt;
}

void ScriptJudgeDistance::OnUpdate(float) {
    if (!m_Owner || !m_Owner->IsAvailable()) return StopSelf();
    const std::optional<Vec3> target = FindTarget();
    if (!target) return;
    const float distance = Length(*target - m_Owner->GetPosition());
    if ((GetInt(2) == 0 && distance > GetFloat(3)) || (GetInt(2) == 1 && distance < GetFloat(3)))
        ChangeToNext();
}

void ScriptJudgePlayerJob::Ask() {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player) return;
    if (player->GetProperty().JobId == GetInt(1)) ChangeToNext();
    else StopSelf();
}

void ScriptJudgePlayerCamp::Ask() {
    const Ptr<Character> character = Labels::Find(GetInt(1));
    if (!character) return;
    if (character->GetCharacterData()->CampType == static_cast<CampType>(GetInt(2) + 1)) ChangeToNext();
    else StopSelf();
}

void ScriptCharacterIsAlive::Ask() {
    CharacterManager::Characters all;
    for (const int32_t label : GetInts(1))
        for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(label))
            all.push_back(one);
    const bool wantsLife = GetInt(2) == 1, wantsAll = GetInt(3) == 1;
    const auto isWanted = [&](const Ref<Character>& one) {
        return (one->IsVisible() && !one->IsInState(CHARACTER_STATE::CS_DIE)) == wantsLife;
    };
    if (all.empty() || (wantsAll ? std::ranges::all_of(all, isWanted) : std::ranges::any_of(all, isWanted)))
        ChangeToNext();
    else if (wantsAll && wantsLife) StopSelf();  // a death cannot be undone
}

void ScriptJudgeActivityTimeOut::OnEnter() {
    if (GetInt(1) <= 0) ChangeToNext();
}

void ScriptJudgeActivityTimeOut::OnUpdate(float seconds) {
    if (GameEntry::SceneData->PauseScript || GameEntry::SceneData->PauseGame) return;
    m_Time += seconds;
    if (m_Time >= static_cast<float>(GetInt(1))) ChangeToNext();
}

void ScriptJudgeHaveTarget::Ask() {
    const Ptr<Character> character = Labels::Find(GetInt(1));
    const int32_t wanted = GetInt(2);
    if (character && (wanted == 0 || wanted == 1) && bool(character->GetMyCurrentTarget()) == (wanted == 1))
        ChangeToNext();
}

void ScriptJudgeBuffLayer::Ask() {
    const Ptr<CharacterData> data = GameEntry::Character->GetCharacterDataByLabel(GetInt(1));
    if (data && data->BuffManager->IsHaveBuff(GetInt(2), GetInt(3))) ChangeToNext();
}

}  // namespace game
