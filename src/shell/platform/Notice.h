#pragma once

#include "framework/Events.h"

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

// Tries the list of notices out: letting go of A makes it listen, of B lets it read "Notice.txt" in the
// game's data. It is there for whoever names it.
class ASD final : public Component {
public:
    static const ClassOf<ASD, Component> s_Class;

private:
    void OnUpdate() override;
    void OnAnswer(const WebAnswer& answer);
};

}  // namespace game
