// The tables of all components that only stand in for what comes later. Each goes with its component.

#include "shell/StandIns.h"

#include "character/CharacterManager.h"
#include "chat/IMTcpComponent.h"
#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/WeaponComponent.h"
#include "effect/EffectManager.h"
#include "effect/TarnSoundComponent.h"
#include "hud/UIHUDManager.h"
#include "net/GameRealTimeComponent.h"
#include "net/TcpComponent.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "ui/Texture2DComponent.h"
#include "ui/UIAtlasComponent.h"
#include "ui/UIPanelComponent.h"
#include "ui/UITipManager.h"
#include "widget/Sprite.h"

namespace game {

// A table with just a name describes no members of its own. A field or method added to such a
// class has to be listed in its table before it can be reached by name.
const ClassOf<BattleManager, Module> BattleManager::s_Class{"BattleManager"};
const ClassOf<BulletComponent, Module> BulletComponent::s_Class{"BulletComponent"};
const ClassOf<WeaponComponent, Module> WeaponComponent::s_Class{"WeaponComponent"};
const ClassOf<CharacterManager, Module> CharacterManager::s_Class{"CharacterManager"};
const ClassOf<EffectManager, Module> EffectManager::s_Class{"EffectManager"};
const ClassOf<TarnSoundComponent, Module> TarnSoundComponent::s_Class{"TarnSoundComponent"};
const ClassOf<UIAtlasComponent, Module> UIAtlasComponent::s_Class{"UIAtlasComponent"};
const ClassOf<GameRealTimeComponent, Module> GameRealTimeComponent::s_Class{"GameRealTimeComponent"};
const ClassOf<TcpComponent, Module> TcpComponent::s_Class{"TcpComponent"};
const ClassOf<IMTcpComponent, Module> IMTcpComponent::s_Class{"IMTcpComponent"};
// This class and UITipManager have Component as their base rather than Module, and both keep a
// singleton, defined below.
const ClassOf<UIHUDManager, Component> UIHUDManager::s_Class{"UIHUDManager"};
const ClassOf<UITipManager, Component> UITipManager::s_Class{"UITipManager"};
// The table gives a getter and no setter, so it offers the camera for reading only.
const ClassOf<CameraComponent, Module> CameraComponent::s_Class{
    "CameraComponent",
    Property("MainCamera", &CameraComponent::GetMainCamera),
};
// Both are given as member pointers, so the table reaches the fields themselves with no getter or
// setter between.
const ClassOf<SceneDataManager, Module> SceneDataManager::s_Class{
    "SceneDataManager",
    Field("PauseProcedure", &SceneDataManager::PauseProcedure),
    Field("IsUseLuaScript", &SceneDataManager::IsUseLuaScript),
};
const ClassOf<Texture2DComponent, Module> Texture2DComponent::s_Class{
    "Texture2DComponent",
    Method("SetImage", &Texture2DComponent::SetImage),
    Method("SetTargetImageEmpty", &Texture2DComponent::SetTargetImageEmpty),
};
const ClassOf<UIPanelComponent, Module> UIPanelComponent::s_Class{
    "UIPanelComponent",
    Method("AllUICannotTouch", &UIPanelComponent::AllUICannotTouch),
    Method("AllUICanTouch", &UIPanelComponent::AllUICanTouch),
};

// Both singletons start out empty: whoever reads one before it is assigned finds no object.
Ref<UIHUDManager> UIHUDManager::s_Singleton;
Ref<UITipManager> UITipManager::s_Singleton;

// Hands out all sixteen tables defined above. A new one must be added to this list by hand too, or
// whoever goes through the span will not meet it.
std::span<const ClassInfo* const> StandInClasses() {
    // Holds only addresses, which are fixed before the tables are constructed. The list itself can
    // be had early, but what a table contains must wait for its constructor.
    static const ClassInfo* const classes[] = {
        &BattleManager::s_Class,    &BulletComponent::s_Class,    &CameraComponent::s_Class,
        &CharacterManager::s_Class, &EffectManager::s_Class,      &GameRealTimeComponent::s_Class,
        &IMTcpComponent::s_Class,   &SceneDataManager::s_Class,   &TarnSoundComponent::s_Class,
        &TcpComponent::s_Class,     &Texture2DComponent::s_Class, &UIAtlasComponent::s_Class,
        &UIHUDManager::s_Class,     &UIPanelComponent::s_Class,   &UITipManager::s_Class,
        &WeaponComponent::s_Class,
    };
    // The array is static, so the span stays valid after the return.
    return classes;
}

}  // namespace game
