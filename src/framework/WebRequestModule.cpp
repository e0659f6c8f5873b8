/*
 * Starts requests on the client and keeps an entry for each until its answer comes. Update matches
 * answers to entries by number and fires success or failure with the address, the bytes and the
 * caller's data.
 */
#include "framework/WebRequestModule.h"

#include <algorithm>

#include "framework/EventModule.h"

namespace game {

const ClassOf<WebRequestModule, Module> WebRequestModule::s_Class{"WebRequestModule"};

int WebRequestModule::Add(const std::string& address, const Value& data) {
    HttpRequest request;
    request.m_Address = address;
    const int number = m_Client.Start(request);
    m_Running.push_back({number, address, {}, {}, data});
    return number;
}

void WebRequestModule::Update() {
    for (HttpAnswer& answer : m_Client.Serve()) {
        const auto found = std::find_if(m_Running.begin(), m_Running.end(), [&](const WebAnswer& running) {
            return running.m_Request == answer.m_Request;
        });
        WebAnswer done = std::move(*found);
        // Removed before the event, so a handler can call Add without disturbing this entry.
        m_Running.erase(found);
        done.m_Bytes = std::move(answer.m_Bytes);
        // The message stays empty when the request succeeded.
        if (!answer.IsGood()) done.m_Message = answer.GetFault();
        LogErrors(done.m_Address, [&] {
            GetModule<EventModule>()->FireNow(answer.IsGood() ? kWebRequestSucceeded : kWebRequestFailed,
                                              done);
        });
    }
}

}  // namespace game
