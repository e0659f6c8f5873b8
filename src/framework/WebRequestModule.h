#pragma once

#include "base/Http.h"
#include "framework/Events.h"
#include "framework/Module.h"

namespace game {

// Reads what a server, or an absolute path, gives into memory. kWebRequestSucceeded brings it.
class WebRequestModule final : public Module {
public:
    static const ClassOf<WebRequestModule, Module> s_Class;

    int Add(const std::string& address, const Value& data = {});  // gives the request's number

private:
    friend class Framework;
    void Update();

    HttpClient m_Client;
    std::vector<WebAnswer> m_Running;
};

}  // namespace game
