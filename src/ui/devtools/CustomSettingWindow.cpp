#include "ui/devtools/CustomSettingWindow.h"

#include <ctime>

#include "base/Log.h"
#include "base/Text.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/CreateCharacterData.h"
#include "common/BuiltinDataComponent.h"
#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "engine/device/Notifications.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ProcedureModule.h"
#include "scene/SceneDataManager.h"
#include "ui/devtools/Fields.h"

namespace game {

using devtools::KeptField, StringUtil::ToInt;

static void Command(CommandType command, const std::string& parameter = "") {
    GameEntry::Event->FireNow(kDeveloperCommand, {command, parameter});
}

// One of two buttons; the yellow one takes the switch back. True when it was clicked.
static bool SwitchButton(DeveloperGui& gui, bool& isOn, const char* on, const char* off) {
    if (!gui.Button(isOn ? off : on, {0, DeveloperGui::kHeight, isOn})) return false;
    isOn = !isOn;
    return true;
}

static bool HasMonster(int32_t id) {
    if (DataConfigMonsterInformationInfoList::Singleton().GetInfoById(id)) return true;
    LogWarning("there is no monster " + std::to_string(id));
    return false;
}

// While the fields still say nothing of their own, a monster comes beside the player.
static ConfigModel::SceneTransform PlaceForMonster(int32_t x, int32_t y, int32_t z) {
    constexpr int32_t kUntouched = 300;
    constexpr float kBeside = 2;
    ConfigModel::SceneTransform place;
    place.Postion_X = static_cast<float>(x);
    place.Postion_Y = static_cast<float>(y);
    place.Postion_Z = static_cast<float>(z);
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player || x != kUntouched || y != 0 || z != 0) return place;
    const Vec3 at = player->GetPosition();
    place.Postion_X = at.x + kBeside;
    place.Postion_Y = at.y;
    place.Postion_Z = at.z;
    return place;
}

void CustomSettingWindow::OnDrawScrollableWindow(DeveloperGui& gui) {
    if (m_GameVersion.empty()) m_GameVersion = GameEntry::Builtin->ResourceVersion;
    devtools::DrawPage(gui, "Custom", m_Scroll, [&] {
        DrawSpeeds(gui);
        DrawSwitches(gui);
        if (gui.Button("一键杀怪")) Command(CommandType::KillAllMonster);
        if (gui.Button("回满弹药")) GameEntry::SceneData->ResetPlayerState();
        DrawMonster(gui);
        DrawScript(gui);
        DrawResolution(gui);
    });
}

float CustomSettingWindow::NumberField(DeveloperGui& gui, Edited& text, float value) {
    const std::string shown = text.value_or(NumberToText(value));
    const std::string edited = gui.TextField(shown, 80);
    const float number = StringUtil::ToFloat(edited);
    if (edited != shown) {
        text = edited;
        return number;
    }
    if (number != value) text.reset();  // somebody else has changed it
    return value;
}

void CustomSettingWindow::DrawSpeeds(DeveloperGui& gui) {
    gui.BeginRow();
    gui.Label("版本号");
    m_GameVersion = gui.TextField(m_GameVersion, 80);

    constexpr float kStep = 0.5f;
    BaseModule& base = *GameEntry::Base;
    gui.Label("游戏速度");
    if (gui.Button("+")) base.SetGameSpeed(base.GetGameSpeed() + kStep);
    if (gui.Button("N")) base.ResetGameSpeed();
    if (gui.Button("-")) base.SetGameSpeed(base.GetGameSpeed() - kStep);
    base.SetGameSpeed(NumberField(gui, m_GameSpeed, base.GetGameSpeed()));

    gui.Label("同步速度");
    GlobalConst::SyncFrequencySpan = NumberField(gui, m_SyncSpeed, GlobalConst::SyncFrequencySpan);
    SwitchButton(gui, GameEntry::SceneData->AutoFight, "开启自动战斗", "关闭自动战斗");
    gui.Button("打印角色坐标");  // this one and the next do nothing
    gui.Button("打印角色属性");
    gui.EndRow();
}

void CustomSettingWindow::DrawSwitches(DeveloperGui& gui) {
    Preferences& kept = GameEntry::Base->GetWorld().Get<Preferences>();
    gui.BeginRow();
    bool& noGuide = GlobalCacheValueManager::IsCloseGuide;
    if (SwitchButton(gui, noGuide, "关闭引导", "开启引导"))
        kept.SetInt("CustomSettingWindow_开启引导", noGuide);
    bool& showsPaths = GlobalCacheValueManager::IsAStarCheck;
    if (SwitchButton(gui, showsPaths, "开启A*", "关闭A*"))
        kept.SetInt(showsPaths ? "CustomSettingWindow_开启A" : "CustomSettingWindow_关闭A", showsPaths);
    DrawNotification(gui);

    const std::string level = KeptField(gui, "关卡Id", "CustomSettingWindow_快速关卡", "", 80);
    if (gui.Button("快速关卡")) QucikLevel(level);
    gui.EndRow();
}

void CustomSettingWindow::DrawNotification(DeveloperGui& gui) {
    const std::string seconds = KeptField(gui, "CustomSettingWindow_推送时间", "10", 60);
    if (!gui.Button("秒后推送")) return;
    constexpr const char* kChannel = "developer";
    Notifications& notifications = GameEntry::Base->GetWorld().Get<Notifications>();
    notifications.RegisterChannel({kChannel, "测试", ""});
    notifications.Schedule({"测试", "个鬼！", std::time(nullptr) + ToInt(seconds)}, kChannel);
}

void CustomSettingWindow::QucikLevel(const std::string& levelId) {
    const std::optional<double> level = TextToNumber(levelId);
    const Ptr<Procedure> now = GameEntry::Procedure->GetCurrent();
    const bool isRunning = now && std::string_view(now->GetClass()->m_Name) == "ProcedureMain";
    if (!isRunning || !level || *level != ToInt(levelId)) return;
    SceneExtension::StartLoadLevel("ProcedureLevel", ToInt(levelId), 0);
}

void CustomSettingWindow::DrawMonster(DeveloperGui& gui) {
    gui.BeginBox();
    gui.BeginRow();
    const auto field = [&](const char* caption, const char* fallback) {
        return ToInt(
            KeptField(gui, caption, "CustomSettingWindow_怪物" + std::string(caption), fallback, 60));
    };
    const int32_t id = ToInt(KeptField(gui, "怪物Id", "CustomSettingWindow_怪物Id", "", 60));
    const int32_t label = ToInt(KeptField(gui, "怪物标签", "CustomSettingWindow_怪物标签", "99", 60));
    const int32_t x = field("坐标x", "300"), y = field("坐标y", "0"), z = field("坐标z", "0");
    if (gui.Button("刷怪") && HasMonster(id)) {
        const Shared<CreateCharacterData> monster = new CreateCharacterData;
        monster->nConfigId = id;
        monster->nLabel = label;
        monster->campType = CampType::Enemy;
        monster->nAIInitState = 1;
        monster->sceneTransform = PlaceForMonster(x, y, z);
        DataConfigMonsterLevelPropertyInfoList::Singleton().SetSingleMonsterAttr(*monster, true, nullptr);
        GameEntry::Character->SpawnMonster(*monster);
    }
    gui.EndRow();
    gui.EndBox();
}

void CustomSettingWindow::DrawScript(DeveloperGui& gui) {
    constexpr int kParameters = 6, kInRow = 3;
    gui.BeginBox();
    std::string parameters;
    for (int i = 1; i <= kParameters; ++i) {
        if (i % kInRow == 1) gui.BeginRow();
        const std::string place = std::to_string(i);
        parameters +=
            "$" + KeptField(gui, ("参数" + place).c_str(), "CustomSettingWindow_m_Param" + place, "", 120);
        if (i % kInRow == 0) gui.EndRow();
    }
    gui.BeginRow();
    const std::string kind = KeptField(gui, "脚本类型", "CustomSettingWindow_脚本类型", "", 80);
    gui.EndRow();
    if (gui.Button("执行上述参数的脚本")) Command(CommandType::ExecuteScript, kind + parameters);
    gui.EndBox();
}

void CustomSettingWindow::DrawResolution(DeveloperGui& gui) {
    gui.BeginRow();
    gui.Label("分辨率宽");
    m_SceneWidth = gui.TextField(m_SceneWidth, 80);
    gui.Label("分辨率高");
    m_SceneHigh = gui.TextField(m_SceneHigh, 80);
    if (gui.Button("设置分辨率"))
        GameEntry::Base->GetWorld().Get<Picture>().SetResolution(
            {static_cast<float>(ToInt(m_SceneWidth)), static_cast<float>(ToInt(m_SceneHigh))}, false);
    gui.EndRow();
}

}  // namespace game
