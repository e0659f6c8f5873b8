#include "common/OtherTool.h"

#include "base/Text.h"
#include "common/ChatText.h"
#include "common/FileUtils.h"
#include "common/Geometry.h"
#include "common/NullTexts.h"
#include "common/ObjectTools.h"
#include "common/StringUtil.h"
#include "config/tables/SmallTables.h"
#include "core/Class.h"
#include "scene/CameraComponent.h"
#include "schema/ConfigModel/SceneTransform.h"
#include "script/Lua.h"
#include "shell/platform/DeviceUtils.h"
#include "shell/platform/Notice.h"
#include "ui/Texture2DComponent.h"
#include "widget/Controls.h"
#include "widget/Label.h"

namespace game {
namespace OtherTool {
namespace {

// What scripts hand over may be numbers as well.
std::optional<std::string> FormatForScript(std::optional<std::string> text,
                                           std::optional<std::vector<Value>> values) {
    if (!values || values->empty()) return text;
    std::vector<std::string> texts;
    for (const Value& value : *values) {
        const Kind kind = value ? value.GetType()->m_Kind : Kind::Text;
        if (kind == Kind::Bool) texts.emplace_back(value.ToBool() ? "True" : "False");
        else if (kind == Kind::Signed || kind == Kind::Enum) texts.push_back(std::to_string(value.ToInt()));
        else if (value.IsNumber()) texts.push_back(NumberToText(value.ToDouble()));
        else texts.emplace_back(value ? value.ToText() : std::string_view());
    }
    return GetFormatStringText(text.value(), texts);
}

std::optional<std::string> GetVerticalForScript(std::optional<std::string_view> text) {
    return text ? std::optional(GetStringTextInVertical(*text)) : std::nullopt;
}

std::tuple<bool, std::string> ContainForbiddenWords(const std::string& text) {
    return DataConfigForbiddenStrList::Singleton().ContainForbiddenWords(text);
}

// Sets of layers that reach the topmost bit are numbers beyond an int32_t.
int32_t GetBitForScript(int64_t value, int32_t number) { return GetBit(static_cast<int32_t>(value), number); }
int64_t SetBitForScript(int64_t value, int32_t number, int32_t bit) {
    const int32_t result = SetBit(static_cast<int32_t>(value), number, bit);
    return value > INT32_MAX ? int64_t{static_cast<uint32_t>(result)} : result;
}

std::vector<Ref<Object>> GetChildWithNameForScript(const std::string& name, Object& tree,
                                                   const ScriptRef& list) {
    const std::vector<Ref<Object>> found = GetChildWithNameOutList(name, tree, {});
    FillList(list, found, Fill::AtTheEnd);
    return found;
}

}  // namespace

}  // namespace OtherTool

const ClassInfo kOtherTool{
    "OtherTool",
    nullptr,
    {
        Function("SplitToInt", EmptyIsNone<&OtherTool::SplitToInt>),
        Function("SplitToUInt", EmptyIsNone<&OtherTool::SplitToUInt>),
        Function("SplitToFloat", EmptyIsNone<&OtherTool::SplitToFloat>),
        Function("SplitToString", EmptyIsNone<&OtherTool::SplitToString>),
        Function("SplitToIntList", EmptyIsNone<&OtherTool::SplitToIntList>),
        Function("SplitTofloatList", EmptyIsNone<&OtherTool::SplitTofloatList>),
        Function("SplitToStringList", EmptyIsNone<&OtherTool::SplitToStringList>),
        Function("SplitToFloatArrayList", EmptyIsNone<&OtherTool::SplitToFloatArrayList>),
        Function("SplitToStringArrayList", EmptyIsNone<&OtherTool::SplitToStringArrayList>),
        Function("SplitToVector3", NullIsEmpty<&OtherTool::SplitToVector3>),
        Function("IsInStringList", NullIsEmpty<&OtherTool::IsInStringList>),
        Function("GetIndexInList", NullIsEmpty<&OtherTool::GetIndexInList>),
        Function("GetNumberString", &OtherTool::GetNumberString),
        Function("GetTimeToMinutesAndSeconds", &OtherTool::GetTimeToMinutesAndSeconds),
        Function("GetTimeToHourAndMinutesAndSeconds", &OtherTool::GetTimeToHourAndMinutesAndSeconds),
        Function("GetTimeToHourAndMinutes", &OtherTool::GetTimeToHourAndMinutes),
        Function("GetNowTickTime", &OtherTool::GetNowTickTime),
        Function("GetFormatStringText", &OtherTool::FormatForScript),
        Function("GetStringTextInVertical", &OtherTool::GetVerticalForScript),
        Function("ConvertColorToWidgetColor", Overload<const Color&>(&OtherTool::ConvertColorToWidgetColor)),
        Function("ConvertColorToWidgetColor",
                 Overload<float, float, float, float>(&OtherTool::ConvertColorToWidgetColor)),
        Function("ConvertByteValueToX", &OtherTool::ConvertByteValueToX),
        Function("ConvertBitToX", &OtherTool::ConvertBitToX),
        Function("GetIPAdressFormInt", &OtherTool::GetIPAdressFormInt),
        Function("GuidToInt64", &OtherTool::GuidToInt64),
        Function("Round", &OtherTool::Round),
        Function("GetBit", &OtherTool::GetBitForScript),
        Function("SetBit", &OtherTool::SetBitForScript),
        Function("RandomIntRange", &OtherTool::RandomIntRange),
        Function("GetBallSliderRealRatio", &OtherTool::GetBallSliderRealRatio),
        Function("GetCircleRatioByAngle", &OtherTool::GetCircleRatioByAngle),
        Function("ContainForbiddenWords", &OtherTool::ContainForbiddenWords),
        Function("FileReadAllBytes", &OtherTool::FileReadAllBytes),
        Function("GetPointOnGround", &OtherTool::GetPointOnGround),
        Function("GetPointOnGround_Y", &OtherTool::GetPointOnGround_Y),
        Function("GetPointOnCameraArea", &OtherTool::GetPointOnCameraArea),
        Function("GetObstacleMask", &OtherTool::GetObstacleMask),
        Function("GetAngle", &OtherTool::GetAngle),
        Function("GetPositiveAngle", &OtherTool::GetPositiveAngle),
        Function("GetAngleByTwoVecter3", &OtherTool::GetAngleByTwoVecter3),
        Function("TrueAngle", &OtherTool::TrueAngle),
        Function("RotateVector3", &OtherTool::RotateVector3),
        Function("GetVecter2DRotate", &OtherTool::GetVecter2DRotate),
        Function("GetDirByAngle", &OtherTool::GetDirByAngle),
        Function("ConvertVector3To2", &OtherTool::ConvertVector3To2),
        Function("CalculateAlivePoint", &OtherTool::CalculateAlivePoint),
        Function("GetFrezzeModeDirection", &OtherTool::GetFrezzeModeDirection),
        Function("WorldToUI", &OtherTool::WorldToUI),
        Function("CheckIsReachDestPos", &OtherTool::CheckIsReachDestPos),
        Function("ScreenGeometryWidth", &OtherTool::ScreenGeometryWidth),
        Function("ScreenGeometryHeight", &OtherTool::ScreenGeometryHeight),
        Function("ScreenGeometryDiagonal", &OtherTool::ScreenGeometryDiagonal),
        Function("GetPosAndRotationAndScale", &OtherTool::GetPosAndRotationAndScale),
        Function("FixTransformParent", &OtherTool::FixTransformParent),
        Function("InstantSceneObject", NullIsEmpty<&OtherTool::InstantSceneObject>),
        Function("SetLayer", &OtherTool::SetLayer),
        Function("GetChildWithName", &OtherTool::GetChildWithName),
        Function("GetChildWithNameOutList", &OtherTool::GetChildWithNameForScript),
        Function("GetChildTransform", &OtherTool::GetChildTransform),
        Function("GetComponentInParent", &OtherTool::GetComponentInParent),
        Function("GetTargetUICamera", &OtherTool::GetTargetUICamera),
        Function("GetTargetItemPath", &OtherTool::GetTargetItemPath),
        Function("GetBatteryLevel", &OtherTool::GetBatteryLevel),
        Function("GetNotice", &OtherTool::GetNotice),
        Function("ShowExChatContent", NullIsEmpty<&OtherTool::ShowExChatContent>),
        Function("ShowChatContentWithExpr", NullIsEmpty<&OtherTool::ShowChatContentWithExpr>),
    }};

const ClassInfo kSceneObjectTool{
    "SceneObjectTool",
    nullptr,
    {
        Function("AttachToFatherWithRestore", &SceneObjectTool::AttachToFatherWithRestore),
        Function("FindClosestSceneObjectBranchDown", &SceneObjectTool::FindClosestSceneObjectBranchDown),
        Function("FindClosestComponentBranchDown", &SceneObjectTool::FindClosestComponentBranchDown),
        Function("FindClosestComponentBranchUp", &SceneObjectTool::FindClosestComponentBranchUp),
        Function("GetAddComponent", &SceneObjectTool::GetAddComponent),
    }};
const ClassInfo kSceneObjectUtil{"SceneObjectUtil",
                                 nullptr,
                                 {
                                     Function("SetParent", &SceneObjectUtil::SetParent),
                                     Function("SetTexture", &SceneObjectUtil::SetTexture),
                                     Function("SetNull", &SceneObjectUtil::SetNull),
                                     Function("ToValue", &SceneObjectUtil::ToValue),
                                 }};
const ClassInfo kObjectPoolExtension{
    "ObjectPoolExtension",
    nullptr,
    {Function("RelaseAllCanRelease", &ObjectPoolExtension::RelaseAllCanRelease)}};

}  // namespace game
