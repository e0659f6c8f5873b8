#include "common/GameEntry.h"

#include "character/CharacterManager.h"
#include "chat/IMTcpComponent.h"
#include "combat/BattleManager.h"
#include "combat/BulletComponent.h"
#include "combat/WeaponComponent.h"
#include "common/BuiltinDataComponent.h"
#include "config/ConfigComponent.h"
#include "config/DataComponent.h"
#include "effect/EffectManager.h"
#include "effect/sound/TarnSoundComponent.h"
#include "framework/BaseModule.h"
#include "framework/DebuggerModule.h"
#include "framework/DownloadModule.h"
#include "framework/EntityModule.h"
#include "framework/EventModule.h"
#include "framework/ObjectPoolModule.h"
#include "framework/PlainModules.h"
#include "framework/ProcedureModule.h"
#include "framework/ResourceModule.h"
#include "framework/SceneModule.h"
#include "framework/SettingModule.h"
#include "framework/WebRequestModule.h"
#include "net/GameRealTimeComponent.h"
#include "net/HttpComponent.h"
#include "net/TcpComponent.h"
#include "scene/CameraComponent.h"
#include "scene/SceneDataManager.h"
#include "shell/HotFixComponent.h"
#include "shell/lua/LuaComponent.h"
#include "shell/platform/DeviceUtils.h"
#include "shell/platform/MovieComponent.h"
#include "ui/Texture2DComponent.h"
#include "ui/UIAtlasComponent.h"
#include "ui/UIPanelComponent.h"

// In binding order: the framework's modules, then the game's components.
#define GAME_ENTRY_COMPONENTS(X)               \
    X(Base, BaseModule)                        \
    X(Debugger, DebuggerModule)                \
    X(Download, DownloadModule)                \
    X(Entity, EntityModule)                    \
    X(Event, EventModule)                      \
    X(Fsm, FsmModule)                          \
    X(Network, NetworkModule)                  \
    X(ObjectPool, ObjectPoolModule)            \
    X(Procedure, ProcedureModule)              \
    X(Resource, ResourceModule)                \
    X(Scene, SceneModule)                      \
    X(Setting, SettingModule)                  \
    X(WebRequest, WebRequestModule)            \
    X(Builtin, BuiltinDataComponent)           \
    X(Battle, BattleManager)                   \
    X(Bullet, BulletComponent)                 \
    X(Camera, CameraComponent)                 \
    X(Character, CharacterManager)             \
    X(Config, ConfigComponent)                 \
    X(Data, DataComponent)                     \
    X(Effect, EffectManager)                   \
    X(Lua, LuaComponent)                       \
    X(Movie, MovieComponent)                   \
    X(SceneData, SceneDataManager)             \
    X(Texture, Texture2DComponent)             \
    X(UI, UIPanelComponent)                    \
    X(UIAtlas, UIAtlasComponent)               \
    X(Weapon, WeaponComponent)                 \
    X(MobileDevice, MobileDevicenfoComponent)  \
    X(Sound, TarnSoundComponent)               \
    X(HotFix, HotFixComponent)                 \
    X(HttpComp, HttpComponent)                 \
    X(TcpComp, TcpComponent)                   \
    X(GameRealTimeComp, GameRealTimeComponent) \
    X(IMTcpComp, IMTcpComponent)

namespace game {

#define DEFINE(name, type) Ref<type> GameEntry::name;
GAME_ENTRY_COMPONENTS(DEFINE)

bool GameEntry::s_IsShutdown = false;

#define PROPERTY(name, type) \
    Property(                \
        #name, +[]() -> Ptr<type> { return GameEntry::name.Get(); }),
const ClassOf<GameEntry, Component> GameEntry::s_Class{
    "GameEntry",
    GAME_ENTRY_COMPONENTS(PROPERTY)  //
    Property("IsShutdown", &GameEntry::IsShutdown),
    Field("gobjInitForm", &GameEntry::m_gobjInitForm),
};

void GameEntry::OnCreated() {
    if (m_gobjInitForm) m_gobjInitForm->SetActive(true);
    BGEvent.Init();
}

void GameEntry::OnStart() {
    s_IsShutdown = false;
#define BIND(name, type) name = FindModule<type>(GetWorld());
    GAME_ENTRY_COMPONENTS(BIND)
}

}  // namespace game
