#include "shell/platform/Notice.h"

#include <nlohmann/json.hpp>

#include "base/Log.h"

namespace game {

const ClassOf<NoticeJson> NoticeJson::s_Class{
    "NoticeJson",
    Field("SendTime", &NoticeJson::SendTime),
    Field("NoticeType", &NoticeJson::NoticeType),
    Field("MainTitle", &NoticeJson::MainTitle),
    Field("Content", &NoticeJson::Content),
};
const ClassOf<NoticeList> NoticeList::s_Class{"JsonList", Field("list", &NoticeList::list)};

NoticeList OtherTool::GetNotice(const std::string& json) {
    NoticeList notices;
    try {
        const nlohmann::json root = nlohmann::json::parse(json);
        for (const nlohmann::json& notice : root.at("list"))
            notices.list.push_back({notice.value("SendTime", ""), notice.value("NoticeType", ""),
                                    notice.value("MainTitle", ""), notice.value("Content", "")});
        return notices;
    } catch (const nlohmann::json::exception& error) {
        LogError(std::string("the list of notices: ") + error.what());
        return {};
    }
}

}  // namespace game
