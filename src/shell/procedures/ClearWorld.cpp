#include "shell/procedures/ClearWorld.h"

#include "character/CharacterManager.h"
#include "common/GameEntry.h"
#include "effect/EffectManager.h"
#include "effect/sound/TarnSoundComponent.h"
#include "framework/EntityModule.h"
#include "framework/SceneModule.h"
#include "net/GameRealTimeComponent.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "ui/UITipManager.h"

namespace game {

void ClearWorld(ClearFor next) {
    const bool isForLevel = next == ClearFor::NextLevel;
    const auto clear = [](const auto& step) { LogErrors("clearing the world", step); };
    clear([] {
        if (const Ptr<UITipManager> tips = UITipManager::Singleton()) tips->Clear();
    });
    clear([] { GameEntry::SceneData->ClearData(); });
    clear([] { GameEntry::Sound->StopAllLoadingSounds(); });
    // At once would swallow the click of the button that leads on.
    clear([] { GameEntry::Sound->StopAllLoadedSounds(0.3f); });
    clear([] { GameEntry::Effect->HideAllEffect(); });
    if (isForLevel) clear([] { GameEntry::SceneData->ResetPlayerSkill(); });  // while the player is there
    clear([] { GameEntry::Character->ClearAll(); });
    if (isForLevel) clear([] { GameEntry::GameRealTimeComp->ClearAll(); });
    clear([] { GameEntry::Character->ClearUIModel(); });
    clear([] { GameEntry::Entity->HideAllLoading(); });
    clear([] { GameEntry::Entity->HideAllShown(); });
    if (isForLevel) clear([] { GameEntry::Camera->ResetData(); });
    for (const std::string& scene : GameEntry::Scene->GetLoaded())
        clear([&] { GameEntry::Scene->Unload(scene); });
    if (isForLevel) clear([] { GameEntry::SceneData->ClearAllPreLoad(); });
    clear([] { GameEntry::Scene->CancelLoads(); });
}

}  // namespace game
