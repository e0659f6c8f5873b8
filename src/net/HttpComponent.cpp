#include "net/HttpComponent.h"

#include <strings.h>

#include <algorithm>
#include <map>

#include "base/Log.h"
#include "core/PlainMembers.h"

namespace game {

const ClassOf<HttpComponent, Module> HttpComponent::s_Class{
    "HttpComponent",
    Method(
        "AddWebRequest",
        +[](HttpComponent& self, std::optional<std::string> url, HttpMethod method,
            std::optional<std::string> postData, std::optional<std::string> headers) {
            return self.AddWebRequest(url.value_or(""), method, postData.value_or(""), headers.value_or(""));
        }),
    Method("AddResponseCallBack", &HttpComponent::AddResponseCallBack),
    Method("AddHttpFailedCallBack", &HttpComponent::AddHttpFailedCallBack),
    Method("Shutdown", &HttpComponent::Shutdown),
    Method("OnDestroy", &HttpComponent::Shutdown),
    Field("OnHttpResponse", &HttpComponent::OnHttpResponse),
};

static std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

// From "a=x&b=y". A name that comes twice keeps its last value.
static std::vector<std::string> ReadHeaders(std::string_view text) {
    std::map<std::string_view, std::string_view> values;
    for (const std::string_view piece : Split(text, '&')) {
        const std::vector<std::string_view> parts = Split(piece, '=');
        // The end of a line would smuggle in another header.
        const auto isControl = [](char c) { return c >= 0 && c < ' '; };
        if (parts.size() != 2 || parts[0].empty() || std::any_of(piece.begin(), piece.end(), isControl))
            continue;
        values[parts[0]] = parts[1];
    }
    std::vector<std::string> headers;
    for (const auto& [name, value] : values)
        headers.push_back(std::string(name) + (value.empty() ? ";" : ": ") + std::string(value));
    return headers;
}

int32_t HttpManager::AddWebRequest(const std::string& url, HttpMethod method, const std::string& postData,
                                   const std::string& headerParams) {
    if (url.empty() || method < HttpMethod::Get) return -1;
    m_Waiting.push_back({++m_MaxId, url, method, postData, headerParams});
    return m_MaxId;
}

void HttpManager::Update() {
    UpdateSendList();
    UpdateRecvList();
}

void HttpManager::UpdateSendList() {
    constexpr float kTimeLimit = 15;
    for (const HttpPack& pack : std::exchange(m_Waiting, {})) {
        if (pack.method > HttpMethod::Post) continue;
        HttpRequest request{pack.url};
        request.m_Headers = ReadHeaders(pack.headerParams);
        request.m_TimeLimit = kTimeLimit;
        if (pack.method == HttpMethod::Post) {
            request.m_Method = "POST";
            request.m_Body = pack.body;
            const auto isType = [](const std::string& header) {
                constexpr std::string_view kName = "Content-Type";
                return strncasecmp(header.c_str(), kName.data(), kName.size()) == 0 &&
                       header.find_first_of(":;") == kName.size();
            };
            if (std::none_of(request.m_Headers.begin(), request.m_Headers.end(), isType))
                request.m_Headers.push_back("Content-Type: application/octet-stream");
        } else if (!pack.body.empty()) {
            request.m_Address += "?" + pack.body;
        }
        LogErrors(pack.url, [&] { m_Running[m_Client.Start(request)] = pack.id; });
    }
}

void HttpManager::UpdateRecvList() {
    for (HttpAnswer& answer : m_Client.Serve()) m_Finished.push_back(std::move(answer));
    while (!m_Finished.empty()) {  // a callback may shut all down
        const HttpAnswer answer = std::move(m_Finished.front());
        m_Finished.pop_front();
        const int32_t id = m_Running[answer.m_Request];
        m_Running.erase(answer.m_Request);
        OnHttpResponse(id, answer.m_Status, answer.m_Bytes);
    }
}

void HttpManager::Shutdown() {
    for (const auto& [request, id] : m_Running) m_Client.Abort(request);
    m_Running.clear();
    m_Waiting.clear();
    m_Finished.clear();
    m_MaxId = 0;
}

void HttpComponent::AddResponseCallBack(const ScriptRef& callback) {
    if (callback) m_Manager.OnHttpResponse = On(callback);
}

void HttpComponent::AddHttpFailedCallBack(const ScriptRef& callback) {
    if (callback) m_Manager.OnHttpFailed = On(callback);
}

}  // namespace game
