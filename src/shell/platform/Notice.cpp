#include "shell/platform/Notice.h"

#include <nlohmann/json.hpp>

#include "base/Files.h"
#include "base/Log.h"
#include "common/GameEntry.h"
#include "framework/EventModule.h"
#include "framework/WebRequestModule.h"

namespace game {

const ClassOf<NoticeJson> NoticeJson::s_Class{
    "NoticeJson",
    Field("SendTime", &NoticeJson::SendTime),
    Field("NoticeType", &NoticeJson::NoticeType),
    Field("MainTitle", &NoticeJson::MainTitle),
    Field("Content", &NoticeJson::Content),
};
// What is missing or null is an empty text.
static std::string GetText(const nlohmann::json& notice, const char* key) {
    const nlohmann::json text = notice.value(key, nlohmann::json());
    return text.is_null() ? "" : text.get<std::string>();
}

const ClassOf<NoticeList> NoticeList::s_Class{"JsonList", Field("list", &NoticeList::list)};

NoticeList OtherTool::GetNotice(const std::string& json) {
    NoticeList notices;
    try {
        const nlohmann::json root = nlohmann::json::parse(json);
        for (const nlohmann::json& notice : root.at("list"))
            notices.list.push_back({GetText(notice, "SendTime"), GetText(notice, "NoticeType"),
                                    GetText(notice, "MainTitle"), GetText(notice, "Content")});
        return notices;
    } catch (const nlohmann::json::exception& error) {
        LogError(std::string("the list of notices: ") + error.what());
        return {};
    }
}

const ClassOf<ASD, Component> ASD::s_Class{"ASD"};

void ASD::OnUpdate() {
    const Input& input = GetWorld().GetInput();
    if (input.WentUp(Key::A)) GameEntry::Event->Subscribe(kWebRequestSucceeded, On(&ASD::OnAnswer, this));
    if (input.WentUp(Key::B)) GameEntry::WebRequest->Add(DataFolder() / "Notice.txt", Ref<ASD>(this));
}

void ASD::OnAnswer(const WebAnswer& answer) {
    if (answer.m_Data.Find<ASD>() == this) OtherTool::GetNotice(answer.m_Bytes);
}

}  // namespace game
