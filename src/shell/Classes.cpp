#include "shell/Classes.h"

#include "action/ActionState.h"
#include "buff/BuffBase.h"
#include "chat/IMManager.h"
#include "combat/Attack.h"
#include "combat/Skill.h"
#include "combat/SkillData.h"
#include "common/Classes.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "hud/DamageNumbers.h"
#include "hud/controls/SkillInfo.h"
#include "net/HttpComponent.h"
#include "net/TcpNetClient.h"
#include "scene/camera/Follow.h"
#include "scene/units/SceneUnit.h"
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
#include "ui/UIProperty.h"

namespace game {

static std::span<const ClassInfo* const> ShellClasses() {
    static const ClassInfo* const own[] = {
        &ASD::s_Class,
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
        &kLuaConst,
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
    static const ClassInfo kSetting{
        "Constant.Setting", nullptr, {Function("GetNormal", &Constant::Setting::GetNormal)}};
    lua.AddClass(kSetting);
    lua.AddEnum<ADDRESSFAM>("ADDRESSFAM");
    static constexpr EnumName kDistances[] = {{"ADS_Null", 0}, {"ADS_Near", 1}, {"ADS_Far", 2}};
    lua.AddNames("AIDistanceStage", kDistances);
    lua.AddEnum<CampType>("CampType");  // a number hides one character, a camp its enemies
#define NAMES(type) lua.AddNames(#type, NamesOf(type()))
    NAMES(AppearState);
    NAMES(AttrType_t);
    NAMES(BENetState);
    NAMES(BuffResultType);
    NAMES(CHARACTER_STATE);
    NAMES(CharacterDirection);
    NAMES(CharacterHitState);
    NAMES(CloseUIType);
    NAMES(CommandType);
    NAMES(DamageModulusType);
    NAMES(DamagePrefabType);
    NAMES(DamageResultType);
    NAMES(EShowUIAction);
    NAMES(EShowUIScene);
    NAMES(HUDType);
    NAMES(HitMaterialsType);
    NAMES(HitPoint);
    NAMES(HttpMethod);
    NAMES(IMErrorCode);
    NAMES(IMMessageType);
    NAMES(IMRoomType);
    NAMES(LockCameraLeftRight);
    NAMES(LockCameraUpDown);
    NAMES(MainCameraState);
    NAMES(MoveMode);
    NAMES(MoveType);
    NAMES(PassiveSkillType);
    NAMES(RelationType);
    NAMES(SceneCharacterFace);
    NAMES(SceneUnitType);
    NAMES(SkillBtnType);
    NAMES(SkillCanNotCastReason);
    NAMES(SkillDataType);
    NAMES(UnitModType);
#undef NAMES
    lua.Set("SkillStage.ST_None", Skill::ST_None);
    for (int stage = 1; stage <= 12; ++stage) lua.Set("SkillStage.ST_Stage" + std::to_string(stage), stage);
    for (const char* none : {"CharacterHitState.NULL", "HitMaterialsType.NULL"}) lua.Set(none, 0);
    for (const Constant::NamedConstant& constant : Constant::ForScripts())
        lua.Set(constant.m_Name, constant.m_Value);
}

}  // namespace game
