#include "shell/Classes.h"

#include "action/ActionState.h"
#include "chat/IMManager.h"
#include "combat/Attack.h"
#include "combat/SkillData.h"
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
    static const std::vector<const ClassInfo*> classes =
        JoinClasses({CommonClasses(), ConfigClasses(), CharacterClasses(), ActionClasses(), CombatClasses(),
                     BuffClasses(), AIClasses(), SceneClasses(), EffectClasses(), NetClasses(), ChatClasses(),
                     HudClasses(), UiClasses(), ShellClasses()});
    return classes;
}

void AddShellNames(Lua& lua) {
    for (const EventGroup& group : GameEventGroups())
        lua.AddNames(std::string("GameEvent.") + group.m_Name, group.m_Events);

    static const ClassInfo kLayer{
        "Constant.Leyer", nullptr, {Function("GetLayerBits", &Constant::GetLayerBits)}};
    lua.AddClass(kLayer);
    lua.AddEnum<ADDRESSFAM>("ADDRESSFAM");
    lua.AddNames("AppearState", NamesOf(AppearState()));
    lua.AddNames("AttrType_t", NamesOf(AttrType_t()));
    lua.AddNames("CHARACTER_STATE", NamesOf(CHARACTER_STATE()));
    lua.AddNames("CampType", NamesOf(CampType()));
    lua.AddNames("CharacterDirection", NamesOf(CharacterDirection()));
    lua.AddNames("CharacterHitState", NamesOf(CharacterHitState()));
    lua.AddNames("DamageModulusType", NamesOf(DamageModulusType()));
    lua.AddNames("DamageResultType", NamesOf(DamageResultType()));
    lua.AddNames("HitPoint", NamesOf(HitPoint()));
    lua.AddNames("MoveMode", NamesOf(MoveMode()));
    lua.AddNames("MoveType", NamesOf(MoveType()));
    lua.AddNames("PassiveSkillType", NamesOf(PassiveSkillType()));
    lua.AddNames("RelationType", NamesOf(RelationType()));
    lua.AddNames("SceneCharacterFace", NamesOf(SceneCharacterFace()));
    lua.AddNames("SkillDataType", NamesOf(SkillDataType()));
    lua.AddNames("UnitModType", NamesOf(UnitModType()));
    lua.AddNames("IMMessageType", NamesOf(IMMessageType()));
    lua.AddNames("IMRoomType", NamesOf(IMRoomType()));
    lua.AddNames("IMErrorCode", NamesOf(IMErrorCode()));
    for (const Constant::NamedConstant& constant : Constant::ForScripts())
        lua.Set(constant.m_Name, constant.m_Value);
}

}  // namespace game
