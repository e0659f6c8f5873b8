#include "common/Classes.h"

#include "common/AssetUtility.h"
#include "common/BuiltinDataComponent.h"
#include "common/CommonFunction.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalValueManager.h"
#include "common/ObjectTools.h"
#include "common/OtherTool.h"
#include "common/ResourcesExtension.h"
#include "common/SetTextureMipMap.h"
#include "common/StringUtil.h"

namespace game {

std::span<const ClassInfo* const> CommonClasses() {
    static const ClassInfo* const classes[] = {
        &BuiltinDataComponent::s_Class,
        &SetTextureMipMap::s_Class,
        &kAssetUtility[0],
        &kAssetUtility[1],
        &kAssetUtility[2],
        &kAssetUtility[3],
        &kAssetUtility[4],
        &kAssetUtility[5],
        &kAssetUtility[6],
        &kCommonFunction,
        &kGlobalCacheValueManager,
        &kGlobalValueManager,
        &kObjectPoolExtension,
        &kOtherTool,
        &kResourcesExtension,
        &kSceneObjectTool,
        &kSceneObjectUtil,
        &kStringUtil,
    };
    return classes;
}

}  // namespace game
