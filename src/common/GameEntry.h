#pragma once

#include "framework/Module.h"

namespace game {

class BaseModule;
class DebuggerModule;
class DownloadModule;
class EntityModule;
class EventModule;
class FsmModule;
class NetworkModule;
class ObjectPoolModule;
class ProcedureModule;
class ResourceModule;
class SceneModule;
class SettingModule;
class WebRequestModule;

class BattleManager;
class BuiltinDataComponent;
class BulletComponent;
class CameraComponent;
class CharacterManager;
class ConfigComponent;
class DataComponent;
class EffectManager;
class GameRealTimeComponent;
class HotFixComponent;
class HttpComponent;
class IMTcpComponent;
class LuaComponent;
class MobileDevicenfoComponent;
class MovieComponent;
class SceneDataManager;
class TarnSoundComponent;
class TcpComponent;
class Texture2DComponent;
class UIAtlasComponent;
class UIPanelComponent;
class WeaponComponent;

// Where everybody finds the framework's modules and the game's own components:
//     GameEntry::Scene->Load(key);
// It stands first in the main scene and binds them once, when all of the scene have been created. What the
// scene does not hold stays none.
class GameEntry final : public Component {
public:
    static const ClassOf<GameEntry, Component> s_Class;

    static Ref<BaseModule> Base;
    static Ref<DebuggerModule> Debugger;
    static Ref<DownloadModule> Download;
    static Ref<EntityModule> Entity;
    static Ref<EventModule> Event;
    static Ref<FsmModule> Fsm;
    static Ref<NetworkModule> Network;
    static Ref<ObjectPoolModule> ObjectPool;
    static Ref<ProcedureModule> Procedure;
    static Ref<ResourceModule> Resource;
    static Ref<SceneModule> Scene;
    static Ref<SettingModule> Setting;
    static Ref<WebRequestModule> WebRequest;

    static Ref<BuiltinDataComponent> Builtin;
    static Ref<BattleManager> Battle;
    static Ref<BulletComponent> Bullet;
    static Ref<CameraComponent> Camera;
    static Ref<CharacterManager> Character;
    static Ref<ConfigComponent> Config;
    static Ref<DataComponent> Data;
    static Ref<EffectManager> Effect;
    static Ref<LuaComponent> Lua;
    static Ref<MovieComponent> Movie;
    static Ref<SceneDataManager> SceneData;
    static Ref<Texture2DComponent> Texture;
    static Ref<UIPanelComponent> UI;
    static Ref<UIAtlasComponent> UIAtlas;
    static Ref<WeaponComponent> Weapon;
    static Ref<MobileDevicenfoComponent> MobileDevice;
    static Ref<TarnSoundComponent> Sound;
    static Ref<HotFixComponent> HotFix;
    static Ref<HttpComponent> HttpComp;
    static Ref<TcpComponent> TcpComp;
    static Ref<GameRealTimeComponent> GameRealTimeComp;
    static Ref<IMTcpComponent> IMTcpComp;

    static bool IsShutdown() { return s_IsShutdown; }

private:
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override { s_IsShutdown = true; }

    static bool s_IsShutdown;
    Ref<game::Object> m_gobjInitForm;  // the start-up screen; inactive in the scene
};

}  // namespace game
