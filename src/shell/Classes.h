#pragma once

#include "base/Class.h"

namespace game {

class Lua;

// The classes of the game's own folders, for templates and scripts.
std::span<const ClassInfo* const> ShellClasses();

// Names that are no classes: events and constants. For each new state of the scripts.
void AddShellNames(Lua& lua);

// Tables of functions and variables, each beside what it names.
extern const ClassInfo kAndroidNotificationSender, kAnimationExtension, kDeviceUtils, kLuaExtension,
    kStringUtil, kOtherTool, kCommonFunction, kGlobalCacheValueManager, kGlobalValueManager,
    kObjectPoolExtension, kResourcesExtension, kSceneObjectTool, kSceneObjectUtil;
extern const ClassInfo kAssetUtility[7];

}  // namespace game
