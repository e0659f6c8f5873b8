#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace game {

// Requests to web servers that run side by side while the frames go on.
class WebRequests {
public:
    using Headers = std::vector<std::pair<std::string, std::string>>;
    struct Result {
        int32_t m_Id = 0;
        int32_t m_Code = 0;  // the server's status; 0 when there was no answer
        std::string m_Text;  // also what came before a failure
    };

    WebRequests();
    ~WebRequests();

    void Get(int32_t id, const std::string& url, const Headers& headers);
    void Post(int32_t id, const std::string& url, const Headers& headers, const std::string& body);
    std::vector<Result> TakeFinished();  // in the order in which they finished
    void AbortAll();

private:
    struct Transfer;
    Transfer& Add(int32_t id, const std::string& url, const Headers& headers);

    void* m_Pump;
    std::vector<std::unique_ptr<Transfer>> m_Transfers;
};

}  // namespace game
