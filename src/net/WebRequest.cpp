/*
 * Runs HTTP requests side by side on one curl multi handle, without a thread of its own. Get() and
 * Post() set up a Transfer and hand it to the pump; the transfers advance when TakeFinished() is
 * called, so it has to be called again and again. That call also returns the finished results and
 * destroys their transfers.
 */
#include "net/WebRequest.h"

#include <curl/curl.h>

#include <algorithm>
#include <new>

namespace game {
namespace {

constexpr long kTimeout = 15;            // seconds
constexpr size_t kLongest = 64'000'000;  // of an answer, in bytes

std::string WithoutSpaces(const std::string& url) {
    std::string plain;
    for (const char c : url) c == ' ' ? plain += "%20" : plain += c;
    return plain;
}

size_t Collect(const char* bytes, size_t, size_t size, void* text) {
    auto& collected = *static_cast<std::string*>(text);
    // Any count other than size makes curl fail the transfer; what was collected before stays in
    // the result.
    if (collected.size() + size > kLongest) return 0;  // ends the transfer
    collected.append(bytes, size);
    return size;
}

}  // namespace

struct WebRequests::Transfer {
    void* m_Pump;
    CURL* m_Request = curl_easy_init();
    curl_slist* m_Headers = nullptr;
    Result m_Result;
    std::string m_Body;

    explicit Transfer(void* pump) : m_Pump(pump) {
        if (!m_Request) throw std::bad_alloc();
    }
    ~Transfer() {
        // The handle has to leave the pump before it is cleaned up, and the headers must outlive
        // the request that uses them.
        curl_multi_remove_handle(m_Pump, m_Request);
        curl_easy_cleanup(m_Request);
        curl_slist_free_all(m_Headers);
    }
    void AddHeader(const std::string& line) { m_Headers = curl_slist_append(m_Headers, line.c_str()); }
};

WebRequests::WebRequests() : m_Pump(curl_multi_init()) {
    if (!m_Pump) throw std::bad_alloc();
}

WebRequests::~WebRequests() {
    // Has to come first, as each Transfer still takes its handle out of m_Pump.
    AbortAll();
    curl_multi_cleanup(m_Pump);
}

WebRequests::Transfer& WebRequests::Add(int32_t id, const std::string& url, const Headers& headers) {
    Transfer& transfer = *m_Transfers.emplace_back(std::make_unique<Transfer>(m_Pump));
    transfer.m_Result.m_Id = id;
    for (const auto& [name, value] : headers) {
        // For curl, "Name;" sends a header without a value, whereas "Name:" would remove it.
        const std::string line = name + (value.empty() ? ";" : ": " + value);
        // Where char is signed, bytes from 0x80 on are negative; the first test lets them pass, so
        // UTF-8 values are kept.
        const bool isPlain = std::none_of(line.begin(), line.end(), [](char c) { return c >= 0 && c < ' '; });
        if (isPlain && !name.empty())
            transfer.AddHeader(line);  // a line's end would smuggle in another header
    }
    CURL* request = transfer.m_Request;
    curl_easy_setopt(request, CURLOPT_URL, WithoutSpaces(url).c_str());
    curl_easy_setopt(request, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(request, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(request, CURLOPT_MAXREDIRS, 32L);
    curl_easy_setopt(request, CURLOPT_ACCEPT_ENCODING, "");
    curl_easy_setopt(request, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(request, CURLOPT_TIMEOUT, kTimeout);
    curl_easy_setopt(request, CURLOPT_WRITEFUNCTION, &Collect);
    // The address stays valid while m_Transfers grows, because each Transfer is allocated on its
    // own.
    curl_easy_setopt(request, CURLOPT_WRITEDATA, &transfer.m_Result.m_Text);
    return transfer;
}

void WebRequests::Get(int32_t id, const std::string& url, const Headers& headers) {
    const Transfer& transfer = Add(id, url, headers);
    curl_easy_setopt(transfer.m_Request, CURLOPT_HTTPHEADER, transfer.m_Headers);
    curl_multi_add_handle(m_Pump, transfer.m_Request);
}

void WebRequests::Post(int32_t id, const std::string& url, const Headers& headers, const std::string& body) {
    Transfer& transfer = Add(id, url, headers);
    // curl does not copy POSTFIELDS, so the transfer keeps the body until it ends.
    transfer.m_Body = body;
    const auto isType = [](const auto& header) {
        return curl_strequal(header.first.c_str(), "Content-Type");
    };
    if (std::none_of(headers.begin(), headers.end(), isType))
        transfer.AddHeader("Content-Type: application/octet-stream");
    // Removes the header with which curl may ask for the server's consent and wait before it sends
    // a larger body.
    transfer.AddHeader("Expect:");
    curl_easy_setopt(transfer.m_Request, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
    curl_easy_setopt(transfer.m_Request, CURLOPT_POSTFIELDS, transfer.m_Body.c_str());
    // Set after the last AddHeader(), as the list has no head until its first line is added.
    curl_easy_setopt(transfer.m_Request, CURLOPT_HTTPHEADER, transfer.m_Headers);
    curl_multi_add_handle(m_Pump, transfer.m_Request);
}

std::vector<WebRequests::Result> WebRequests::TakeFinished() {
    int count = 0;
    curl_multi_perform(m_Pump, &count);
    std::vector<Result> results;
    while (const CURLMsg* message = curl_multi_info_read(m_Pump, &count)) {
        if (message->msg != CURLMSG_DONE) continue;
        const auto found = std::find_if(m_Transfers.begin(), m_Transfers.end(), [&](const auto& transfer) {
            return transfer->m_Request == message->easy_handle;
        });
        // Stays 0 when no response came, for instance after a failed connection.
        long code = 0;
        curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &code);
        // Moved out before erase() destroys the transfer that holds it.
        results.push_back(std::move((*found)->m_Result));
        results.back().m_Code = static_cast<int32_t>(code);
        m_Transfers.erase(found);
    }
    return results;
}

// Aborted requests give no result; the destructor of each Transfer takes it out of the pump.
void WebRequests::AbortAll() { m_Transfers.clear(); }

}  // namespace game
