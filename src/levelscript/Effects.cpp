#include "levelscript/Effects.h"

#include "character/Character.h"
#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "levelscript/Labels.h"
#include "scene/units/SceneUnit.h"
#include "ui/UIPanelComponent.h"

namespace game {

void PlayBackgroundMusic(const LevelScriptBase& script) {
    if (script.GetInt(1) == 1) SoundExtension::PlayMusic(*GameEntry::Sound, script.GetInt(2));
    else SoundExtension::StopMusic(*GameEntry::Sound);
}

void ShowEffectOnCharacter(const LevelScriptBase& script) {
    const Ptr<Character> owner = Labels::Find(script.GetInt(1));
    if (!owner) return;
    if (script.GetInt(4) == 1) {
        BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_POINTEFFECT,
                          std::to_string(owner->GetId()) + "|" + std::string(script.GetText(6)));
        return;
    }
    GameEntry::Effect->ShowCommonFollowEffect(AssetUtility::Effect::GetEffectPrefabPath(script.GetText(2)),
                                              *owner, script.GetFloat(3),
                                              owner->GetHitPoint(script.GetInt(5)), script.GetInt(6));
}

void PlaySoundOfUnit(const LevelScriptBase& script) {
    const Ptr<SceneUnit> unit = Labels::FindUnit(script.GetInt(1));
    if (!unit) return;
    SceneUnitData& data = *unit->GetData();
    if (script.GetInt(4) != 0) {
        data.SoundLabel = script.GetInt(3);
        data.SoundId = SoundExtension::PlaySound(*GameEntry::Sound, script.GetInt(2), &*unit);
    } else {
        if (data.SoundId != 0) GameEntry::Sound->StopSound(data.SoundId);
        data.SoundId = data.SoundLabel = 0;
    }
}

void ShowTargetIndicator(const LevelScriptBase& script) {
    std::string text(script.GetText(1));
    for (const int number : {2, 3}) text.append("|").append(script.GetText(number));
    GameEntry::UI->CallLuaShowUITip("UITargetIndicatorPanel", text);
}

}  // namespace game
