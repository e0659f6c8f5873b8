#include "shell/Classes.h"

#include "common/Classes.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "script/Lua.h"
#include "shell/HotFixComponent.h"
#include "shell/InitForm.h"
#include "shell/MeshQualityPathSetting.h"
#include "shell/PictureCarousel.h"
#include "shell/SplashScreenPanel.h"
#include "shell/lua/LuaComponent.h"
#include "shell/lua/LuaPanelHelper.h"
#include "shell/platform/DeviceUtils.h"
#include "shell/platform/MovieComponent.h"
#include "shell/platform/Notice.h"
#include "shell/platform/NotificationSender.h"
#include "shell/platform/SDKManager.h"
#include "shell/procedures/Classes.h"

namespace game {

static std::span<const ClassInfo* const> ShellClasses() {
    static const ClassInfo* const own[] = {
        &GameEntry::s_Class,
        &HotFixComponent::s_Class,
        &InitForm::s_Class,
        &LuaComponent::s_Class,
        &LuaPanelHelper::s_Class,
        &MeshQualityPathSetting::s_Class,
        &MobileDevicenfoComponent::s_Class,
        &MovieComponent::s_Class,
        &NoticeJson::s_Class,
        &NoticeList::s_Class,
        &NotificationInfo::s_Class,
        &NotificationSender::s_Class,
        &PictureCarousel::s_Class,
        &SDKManager::s_Class,
        &SplashScreenPanel::s_Class,
        &kAndroidNotificationSender,
        &kDeviceUtils,
        &kLuaExtension,
    };
    static const std::vector<const ClassInfo*> classes = JoinClasses({own, ProcedureClasses()});
    return classes;
}

std::span<const ClassInfo* const> GameClasses() {
    static const std::vector<const ClassInfo*> classes = JoinClasses(
        {CommonClasses(), ConfigClasses(), CharacterClasses(), CombatClasses(), SceneClasses(),
         EffectClasses(), NetClasses(), ChatClasses(), HudClasses(), UiClasses(), ShellClasses()});
    return classes;
}

void AddShellNames(Lua& lua) {
    for (const EventGroup& group : GameEventGroups())
        lua.AddNames(std::string("GameEvent.") + group.m_Name, group.m_Events);

    static const ClassInfo kLayer{
        "Constant.Leyer", nullptr, {Function("GetLayerBits", &Constant::GetLayerBits)}};
    lua.AddClass(kLayer);
    lua.AddEnum<ADDRESSFAM>("ADDRESSFAM");
    for (const Constant::NamedConstant& constant : Constant::ForScripts())
        lua.Set(constant.m_Name, constant.m_Value);
}

}  // namespace game
