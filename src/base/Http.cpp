#include "base/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <stdexcept>

namespace game {
namespace {

constexpr long kNextToNothing = 30;  // bytes a second

std::string AddressOf(const std::string& address) {
    const bool isFile = address.starts_with('/');
    std::string url = isFile ? "file://" : "";
    for (const char letter : address) {
        constexpr std::string_view digits = "0123456789ABCDEF";
        const auto byte = static_cast<unsigned char>(letter);
        if (byte > ' ' && byte < 127 && !(isFile && std::strchr("%?#", letter))) url += letter;
        else (url += '%') += {digits[byte >> 4], digits[byte & 15]};
    }
    return url;
}

}  // namespace

struct HttpClient::Transfer {
    ~Transfer() {
        curl_easy_cleanup(m_Curl);
        curl_slist_free_all(m_Headers);
    }

    int m_Number = 0;
    CURL* m_Curl = curl_easy_init();
    curl_slist* m_Headers = nullptr;
    char m_Error[CURL_ERROR_SIZE] = "";
    std::string m_Bytes;
    std::ofstream m_File;
    int64_t m_Received = 0;
    int64_t m_Longest = 0;
};

std::string HttpAnswer::GetFault() const {
    return !m_Error.empty() ? m_Error : "the server answered " + std::to_string(m_Status);
}

HttpClient::HttpClient() {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    m_Multi = ready == CURLE_OK ? curl_multi_init() : nullptr;
    if (!m_Multi) throw std::runtime_error("web requests do not work on this machine");
}

HttpClient::~HttpClient() {
    for (const auto& transfer : m_Transfers) curl_multi_remove_handle(m_Multi, transfer->m_Curl);
    m_Transfers.clear();
    curl_multi_cleanup(m_Multi);
}

size_t HttpClient::Take(char* bytes, size_t, size_t count, void* taker) {
    Transfer& transfer = *static_cast<Transfer*>(taker);
    transfer.m_Received += static_cast<int64_t>(count);
    if (transfer.m_Received > transfer.m_Longest) return 0;
    if (!transfer.m_File.is_open()) transfer.m_Bytes.append(bytes, count);
    else if (!transfer.m_File.write(bytes, static_cast<std::streamsize>(count))) return 0;
    return count;
}

int HttpClient::Start(const HttpRequest& request) {
    auto transfer = std::make_unique<Transfer>();
    transfer->m_Longest = request.m_LongestAnswer;
    if (!request.m_File.empty()) {
        transfer->m_File.open(request.m_File, std::ios::binary | std::ios::trunc);
        if (!transfer->m_File) throw std::runtime_error("cannot write " + request.m_File.string());
    }
    CURL* curl = transfer->m_Curl;
    const auto set = [curl](CURLoption option, auto value) {
        if (curl_easy_setopt(curl, option, value) != CURLE_OK)
            throw std::invalid_argument("this is no web request");
    };
    for (const std::string& header : request.m_Headers)
        transfer->m_Headers = curl_slist_append(transfer->m_Headers, header.c_str());
    set(CURLOPT_URL, AddressOf(request.m_Address).c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https,file");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, 5L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_CONNECTTIMEOUT, static_cast<long>(request.m_Patience));
    set(CURLOPT_LOW_SPEED_LIMIT, kNextToNothing);
    set(CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.m_Patience));
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.m_TimeLimit * 1000));
    set(CURLOPT_HTTPHEADER, transfer->m_Headers);
    set(CURLOPT_ERRORBUFFER, transfer->m_Error);
    set(CURLOPT_WRITEFUNCTION, &HttpClient::Take);
    set(CURLOPT_WRITEDATA, transfer.get());
    if (request.m_Method != "GET") {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.m_Body.size()));
        set(CURLOPT_COPYPOSTFIELDS, request.m_Body.c_str());
        // A redirected POST becomes a GET, unless its name is set.
        if (request.m_Method != "POST") set(CURLOPT_CUSTOMREQUEST, request.m_Method.c_str());
    }
    if (curl_multi_add_handle(m_Multi, curl) != CURLM_OK)
        throw std::runtime_error("cannot start a web request");
    transfer->m_Number = ++m_LastNumber;
    m_Transfers.push_back(std::move(transfer));
    return m_LastNumber;
}

void HttpClient::Abort(int request) {
    std::erase_if(m_Transfers, [&](const auto& transfer) {
        if (transfer->m_Number != request) return false;
        curl_multi_remove_handle(m_Multi, transfer->m_Curl);
        return true;
    });
}

std::vector<HttpAnswer> HttpClient::Serve() {
    std::vector<HttpAnswer> answers;
    int running = 0, waiting = 0;
    curl_multi_perform(m_Multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(m_Multi, &waiting)) {
        if (message->msg != CURLMSG_DONE) continue;
        const CURLcode result = message->data.result;
        const auto done = std::find_if(m_Transfers.begin(), m_Transfers.end(), [&](const auto& transfer) {
            return transfer->m_Curl == message->easy_handle;
        });
        answers.push_back(Finish(**done, result));
        Abort((*done)->m_Number);
    }
    return answers;
}

HttpAnswer HttpClient::Finish(Transfer& transfer, int result) {
    long status = 0;
    curl_easy_getinfo(transfer.m_Curl, CURLINFO_RESPONSE_CODE, &status);
    HttpAnswer answer{transfer.m_Number, static_cast<int>(status), transfer.m_Received,
                      std::move(transfer.m_Bytes)};
    if (transfer.m_File.is_open()) transfer.m_File.close();
    if (transfer.m_Received > transfer.m_Longest) answer.m_Error = "the answer is too long";
    else if (!transfer.m_File) answer.m_Error = "the disk does not take the answer";
    else if (result != CURLE_OK)
        answer.m_Error =
            *transfer.m_Error ? transfer.m_Error : curl_easy_strerror(static_cast<CURLcode>(result));
    return answer;
}

int64_t HttpClient::GetReceived(int request) const {
    for (const auto& transfer : m_Transfers)
        if (transfer->m_Number == request) return transfer->m_Received;
    return 0;
}

}  // namespace game
