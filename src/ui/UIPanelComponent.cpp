#include "ui/UIPanelComponent.h"

#include "engine/picture/Camera.h"
#include "framework/ResourceModule.h"
#include "script/Scripts.h"

namespace game {

const ClassOf<UIPanelComponent, Module> UIPanelComponent::s_Class{
    "UIPanelComponent",
    Method("AllUICannotTouch", &UIPanelComponent::AllUICannotTouch),
    Method("AllUICanTouch", &UIPanelComponent::AllUICanTouch),
};

void UIPanelComponent::CallLua(const char* function, std::initializer_list<Value> args) {
    if (Lua* lua = GetWorld().Get<Scripts>().GetLua()) lua->Call("LuaUtil." + std::string(function), args);
}

void UIPanelComponent::TriggerGC() {
    constexpr double kInterval = 60;
    const double now = GetWorld().GetClock().m_RealTime;
    Lua* lua = GetWorld().Get<Scripts>().GetLua();
    if (!lua || now - m_LastCollection < kInterval) return;
    m_LastCollection = now;
    if (const Ptr<ResourceModule> resources = GetModule<ResourceModule>()) resources->ReleaseUnused();
    lua->Collect();
    lua->Call("GameMain.OnLevelWasLoaded");
}

void UIPanelComponent::ActiveUICamera() {
    const Ptr<Object> holder = GetObject().FindChild("UI Root/UICamera_0");
    if (const Ptr<Camera> camera = holder ? holder->Get<Camera>() : nullptr) camera->SetEnabled(true);
}

void UIPanelComponent::DestroyChild(const char* path) {
    if (const Ptr<Object> child = GetObject().FindChild(path)) child->Destroy();
}

}  // namespace game
