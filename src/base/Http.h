#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

namespace game {

// What is asked of a server. An absolute path instead of its address is answered from the disk.
struct HttpRequest {
    std::string m_Address;
    std::string m_Method = "GET";
    std::string m_Body{};                  // sent as it is
    std::vector<std::string> m_Headers{};  // "Content-Type: application/json"
    std::filesystem::path m_File{};        // takes the answer; without it the answer stays in memory
    int64_t m_LongestAnswer = 64 << 20;    // more than this ends the request
    float m_TimeLimit = 0;  // seconds for the whole request; 0 = it may last while bytes arrive
    int m_Patience = 15;    // seconds: a server that sends next to nothing for so long is given up
};

struct HttpAnswer {
    int m_Request = 0;
    int m_Status = 0;       // such as 404; 0 when the server did not answer, and for files
    int64_t m_Length = 0;   // bytes that came
    std::string m_Bytes{};  // also those of a refusal; empty when a file takes them
    std::string m_Error{};  // why there is no whole answer; empty when there is

    bool IsGood() const { return m_Error.empty() && m_Status < 400; }
    std::string GetFault() const;  // what to tell of an answer that is not good
};

// Requests under way, any number at once. All work happens in Serve(), which the owner calls each frame and
// which never waits.
class HttpClient {
public:
    HttpClient();
    ~HttpClient();

    // Gives its number, from 1 on. Throws when the file cannot be written.
    int Start(const HttpRequest& request);
    void Abort(int request);          // no answer comes
    std::vector<HttpAnswer> Serve();  // those that have ended, in the order of their ends

    int64_t GetReceived(int request) const;  // bytes so far

private:
    struct Transfer;
    static size_t Take(char* bytes, size_t one, size_t count, void* transfer);
    HttpAnswer Finish(Transfer& transfer, int result);

    void* m_Multi;
    std::vector<std::unique_ptr<Transfer>> m_Transfers;
    int m_LastNumber = 0;
};

}  // namespace game
