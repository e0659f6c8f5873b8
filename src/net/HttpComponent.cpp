#include "net/HttpComponent.h"

#include <algorithm>

namespace game {

const ClassOf<HttpComponent, Module> HttpComponent::s_Class{
    "HttpComponent",
    Method("AddWebRequest", &HttpComponent::AddWebRequest),
    Method("AddResponseCallBack", &HttpComponent::AddResponseCallBack),
    Method("AddHttpFailedCallBack", &HttpComponent::AddHttpFailedCallBack),
    Method("Shutdown", &HttpComponent::Shutdown),
    Field("OnHttpResponse", &HttpComponent::OnHttpResponse),
};

static std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != text.npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    parts.push_back(text);
    return parts;
}

static WebRequests::Headers ReadHeaders(std::string_view text) {
    WebRequests::Headers headers;
    for (const std::string_view piece : Split(text, '&')) {
        const std::vector<std::string_view> parts = Split(piece, '=');
        if (parts.size() != 2) continue;
        const auto isSame = [&](const auto& header) { return header.first == parts[0]; };
        headers.erase(std::remove_if(headers.begin(), headers.end(), isSame), headers.end());
        headers.emplace_back(parts[0], parts[1]);
    }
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
    for (const HttpPack& pack : std::exchange(m_Waiting, {})) {
        const WebRequests::Headers headers = ReadHeaders(pack.headerParams);
        const std::string url =
            pack.method == HttpMethod::Get && !pack.body.empty() ? pack.url + "?" + pack.body : pack.url;
        if (pack.method == HttpMethod::Get) m_Running.Get(pack.id, url, headers);
        if (pack.method == HttpMethod::Post) m_Running.Post(pack.id, url, headers, pack.body);
    }
}

void HttpManager::UpdateRecvList() {
    for (WebRequests::Result& result : m_Running.TakeFinished()) m_Finished.push_back(std::move(result));
    while (!m_Finished.empty()) {  // a callback may shut all down
        const WebRequests::Result result = std::move(m_Finished.front());
        m_Finished.pop_front();
        OnHttpResponse(result.m_Id, result.m_Code, result.m_Text);
    }
}

void HttpManager::Shutdown() {
    m_Waiting.clear();
    m_Running.AbortAll();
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
