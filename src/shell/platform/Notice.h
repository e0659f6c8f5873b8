#pragma once

#include "core/Class.h"

namespace game {

// Announcements that the server sends. What their texts mean is the scripts' business.
struct NoticeJson {
    static const ClassOf<NoticeJson> s_Class;
    std::string SendTime, NoticeType, MainTitle, Content;
};
struct NoticeList {
    static const ClassOf<NoticeList> s_Class;
    std::vector<NoticeJson> list;
};

namespace OtherTool {

NoticeList GetNotice(const std::string& json);  // empty, and one line in the log, for a damaged text

}  // namespace OtherTool
}  // namespace game
