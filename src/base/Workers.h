#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace game {

// Threads that work beside the game's own. Pieces of work begin in the order in which they were given.
class Workers {
public:
    void Add(std::function<void()> work);  // which must not throw

private:
    void Run(const std::stop_token& stop);

    std::mutex m_Mutex;
    std::condition_variable_any m_Wake;
    std::deque<std::function<void()>> m_Work;
    std::vector<std::jthread> m_Threads;  // none before there is work; the first to be destroyed
};

}  // namespace game
