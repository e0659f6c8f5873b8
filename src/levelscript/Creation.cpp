#include "levelscript/Creation.h"

#include "character/Character.h"
#include "character/CreateCharacterData.h"
#include "common/GameEntry.h"
#include "config/LuaTables.h"
#include "engine/Layers.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/SceneData.h"

namespace game {
namespace {

Shared<CreateCharacterData> MakeMonster(const LevelScriptBase& script) {
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    const std::string code(script.GetText(2));
    request->nConfigId = GameEntry::SceneData->GetMonsterId(code);
    if (request->nConfigId == 0) LevelScriptBase::Report("the level has no monster " + code);
    else if (!DataConfigMonsterInformationInfoList::Singleton().GetInfoById(request->nConfigId))
        LevelScriptBase::Report("the level's " + code + " is no monster");
    request->nLabel = script.GetInt(1);
    request->nAIInitState = script.GetInt(4);
    request->campType =
        script.GetText(5).empty() ? CampType::Unknown : Labels::GetCampByCode(script.GetInt(5));
    DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*request, true, nullptr);
    return request;
}

}  // namespace

void CreateCharacter(const LevelScriptBase& script) {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    if (!map) return;
    const Shared<CreateCharacterData> request = MakeMonster(script);
    request->SetSceneTransform(Labels::FindPoint(map->MonsterSpawnPosList, script.GetText(3)));
    request->nLayer = request->campType == CampType::Player ? layers::Player : layers::Monster;
    GameEntry::Character->SpawnMonster(*request);
}

void CreateCharacterInCharacterPoint(const LevelScriptBase& script) {
    const Ptr<Character> reference = Labels::GetReference(script.GetInt(3));
    if (!GameEntry::SceneData->GetCurrentSceneData() || !reference) return;
    const Shared<CreateCharacterData> request = MakeMonster(script);
    request->sceneTransform = Labels::GetPlaceBeside(*reference, script.GetText(6));
    GameEntry::Character->SpawnMonster(*request);
}

void CreateCharacterNpc(const LevelScriptBase& script) {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    if (!map) return;
    const Shared<CreateCharacterData> request = new CreateCharacterData;
    request->nConfigId = request->nLabel = script.GetInt(1);
    request->campType = CampType::Neutral;
    request->SetSceneTransform(Labels::FindPoint(map->NpcSpawnPostion, script.GetText(2)));
    GameEntry::Character->SpawnNpc(*request);
}

}  // namespace game
