#pragma once

#include <deque>

#include "base/Http.h"
#include "common/NamedEnum.h"
#include "core/Callback.h"
#include "framework/Module.h"

namespace game {

#define HTTP_METHODS(X) X(Get, 0) X(Post, 1) X(Put, 2)
NAMED_ENUM(HttpMethod, HTTP_METHODS)

// The requests of scripts. Those added in one frame start together in the next and are reported by their
// number, failed ones like the others.
class HttpManager {
public:
    // Gives the number, from 1, or -1 for no address or method. `postData` is what a POST sends, or the query
    // of a GET; `headerParams` are headers, such as "a=x&b=y". A PUT gets a number, but is never sent.
    int32_t AddWebRequest(const std::string& url, HttpMethod method, const std::string& postData,
                          const std::string& headerParams);
    void Update();    // once a frame
    void Shutdown();  // drops all without a report; the numbers begin anew

    Callback<int32_t, int32_t, std::string_view> OnHttpResponse;  // number, status, text
    Callback<int32_t, std::string_view> OnHttpFailed;             // scripts set it; nothing calls it

private:
    struct HttpPack {
        int32_t id;
        std::string url;
        HttpMethod method;
        std::string body;
        std::string headerParams;
    };

    void UpdateSendList();
    void UpdateRecvList();

    int32_t m_MaxId = 0;
    std::vector<HttpPack> m_Waiting;
    HttpClient m_Client;
    std::map<int, int32_t> m_Running;  // our numbers by the client's
    std::deque<HttpAnswer> m_Finished;
};

class HttpComponent final : public Module {
public:
    static const ClassOf<HttpComponent, Module> s_Class;

    int32_t AddWebRequest(const std::string& url, HttpMethod method, const std::string& postData,
                          const std::string& headerParams) {
        return m_Manager.AddWebRequest(url, method, postData, headerParams);
    }
    void AddResponseCallBack(const ScriptRef& callback);
    void AddHttpFailedCallBack(const ScriptRef& callback);
    void Shutdown() { m_Manager.Shutdown(); }
    HttpManager& GetManager() { return m_Manager; }

    ScriptRef OnHttpResponse;  // kept for scripts; nothing calls it

private:
    void OnUpdate() override { m_Manager.Update(); }
    void OnDestroyed() override { Shutdown(); }

    HttpManager m_Manager;
};

}  // namespace game
