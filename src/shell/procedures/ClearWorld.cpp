#include "shell/procedures/ClearWorld.h"

#include "action/AnimationEventCallBack.h"
#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "effect/EffectManager.h"
#include "effect/TarnSoundComponent.h"
#include "framework/EntityModule.h"
#include "framework/SceneModule.h"
#include "net/GameRealTimeComponent.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "ui/UITipManager.h"

namespace game {

void ClearWorld(ClearFor next) {
    const bool isForLevel = next == ClearFor::NextLevel;
    if (const Ptr<UITipManager> tips = UITipManager::Singleton()) tips->Clear();
    GameEntry::SceneData->ClearData();
    GameEntry::Sound->StopAllLoadingSounds();
    GameEntry::Sound->StopAllLoadedSounds();
    GameEntry::Effect->HideAllEffect();
    if (isForLevel) GameEntry::SceneData->ResetPlayerSkill();  // while the player is still there
    GameEntry::Character->ClearAll();
    if (isForLevel) GameEntry::GameRealTimeComp->ClearAll();
    GameEntry::Character->ClearUIModel();
    GameEntry::Entity->HideAllLoading();
    GameEntry::Entity->HideAllShown();
    if (isForLevel) {
        GameEntry::Camera->ResetData();
        AnimationEventCallBack::ClearAllEvent();
    }
    for (const std::string& scene : GameEntry::Scene->GetLoaded()) GameEntry::Scene->Unload(scene);
    if (isForLevel) GameEntry::SceneData->ClearAllPreLoad();
    GameEntry::Scene->CancelLoads();
}

}  // namespace game
