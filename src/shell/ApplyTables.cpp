#include "shell/ApplyTables.h"

#include "common/GameEntry.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "scene/CameraComponent.h"
#include "ui/devtools/CustomSettingWindow.h"
#include "ui/devtools/NetWindow.h"
#include "ui/devtools/ProtocolWindow.h"

namespace game {
namespace {

// A constant without a row keeps its value, and so do all when the table is damaged.
void ApplyConstants() {
    using StringUtil::ToFloat, StringUtil::ToInt;
    const auto& constants = DataConfigSystemConstantInfoList::Singleton();
    if (!constants.IsWhole()) return;
    if (const auto* row = constants.GetInfoById("JoySticks"))
        GlobalCacheValueManager::JoyRun = ToFloat(row->VALUE1);
    if (const auto* row = constants.GetInfoById("Fight_SkillPower_Value"))
        GlobalCacheValueManager::MPValue = ToInt(row->VALUE1);
    if (const auto* row = constants.GetInfoById("Gravity")) GlobalConst::Gravity = ToInt(row->VALUE1);
    if (const auto* row = constants.GetInfoById("Gravity_Skill")) {
        GlobalConst::Gravity_Fly = ToInt(row->VALUE1);
        GlobalConst::Gravity_Down = ToInt(row->VALUE2);
    }
    CameraComponent* camera = GameEntry::Camera;
    if (const auto* row = constants.GetInfoById("Camera_Offset_Backtime"); row && camera)
        camera->CameraOffsetReturnTime = ToFloat(row->VALUE1);
}

// The windows show the rows of the newest load.
void OpenDeveloperWindows() {
    DebuggerModule* debugger = GameEntry::Debugger;
    if (!debugger) return;
    DebuggerExtension::SetNetWindowHelper(*debugger, std::make_shared<NetWindow>());
    DebuggerExtension::SetCustomSettingWindowHelper(*debugger, std::make_shared<CustomSettingWindow>());
    DebuggerExtension::SetProtocolWindowHelper(*debugger, std::make_shared<ProtocolWindow>());
}

}  // namespace

void ApplyTables() {
    ApplyConstants();
    OpenDeveloperWindows();
}

}  // namespace game
