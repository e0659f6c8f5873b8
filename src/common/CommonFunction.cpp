#include "common/CommonFunction.h"

#include "core/Class.h"

namespace game {

int32_t CommonFunction::CheckStringIsNew(std::optional<std::string_view> a,
                                         std::optional<std::string_view> b) {
    return (a > b) - (a < b);
}
int32_t CommonFunction::GetSingleBuildMaxLV(int32_t) { return 1; }

const ClassInfo kCommonFunction{"CommonFunction",
                                nullptr,
                                {
                                    Function("Split", &CommonFunction::Split<std::string>),
                                    Function("CheckStringIsNew", &CommonFunction::CheckStringIsNew),
                                    Function("GetSingleBuildMaxLV", &CommonFunction::GetSingleBuildMaxLV),
                                }};

}  // namespace game
