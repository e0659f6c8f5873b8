#include "shell/Classes.h"

#include "script/Lua.h"
#include "shell/BuiltinDataComponent.h"
#include "shell/Constant.h"
#include "shell/GameEntry.h"
#include "shell/GameEvent.h"
#include "shell/HotFixComponent.h"
#include "shell/InitForm.h"
#include "shell/MeshQualityPathSetting.h"
#include "shell/PictureCarousel.h"
#include "shell/SetTextureMipMap.h"
#include "shell/SplashScreenPanel.h"
#include "shell/StandIns.h"
#include "shell/lua/LuaComponent.h"
#include "shell/lua/LuaPanelHelper.h"
#include "shell/platform/DeviceUtils.h"
#include "shell/platform/MovieComponent.h"
#include "shell/platform/Notice.h"
#include "shell/platform/NotificationSender.h"
#include "shell/platform/SDKManager.h"
#include "shell/procedures/Classes.h"

namespace game {

std::span<const ClassInfo* const> ShellClasses() {
    static const ClassInfo* const own[] = {
        &GameEntry::s_Class,
        &BuiltinDataComponent::s_Class,
        &HotFixComponent::s_Class,
        &InitForm::s_Class,
        &LuaComponent::s_Class,
        &LuaPanelHelper::s_Class,
        &PictureCarousel::s_Class,
        &SplashScreenPanel::s_Class,
        &MeshQualityPathSetting::s_Class,
        &MobileDevicenfoComponent::s_Class,
        &MovieComponent::s_Class,
        &NoticeJson::s_Class,
        &NoticeList::s_Class,
        &NotificationInfo::s_Class,
        &NotificationSender::s_Class,
        &SDKManager::s_Class,
        &SetTextureMipMap::s_Class,
        &kAndroidNotificationSender,
        &kAnimationExtension,
        &kDeviceUtils,
        &kLuaExtension,
        &kObjectPoolExtension,
        &kResourcesExtension,
        &kSceneObjectTool,
        &kSceneObjectUtil,
        &kStringUtil,
        &kOtherTool,
        &kCommonFunction,
        &kGlobalCacheValueManager,
        &kGlobalValueManager,
    };
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all = JoinClasses({own, ProcedureClasses(), StandInClasses()});
        for (const ClassInfo& assets : kAssetUtility) all.push_back(&assets);
        return all;
    }();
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
