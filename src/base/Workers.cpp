#include "base/Workers.h"

#include <algorithm>

namespace game {

void Workers::Add(std::function<void()> work) {
    // One core is the game's.
    const unsigned count = std::clamp(std::thread::hardware_concurrency(), 2u, 9u) - 1;
    while (m_Threads.size() < count)
        m_Threads.emplace_back([this](const std::stop_token& stop) { Run(stop); });
    {
        const std::lock_guard lock(m_Mutex);
        m_Work.push_back(std::move(work));
    }
    m_Wake.notify_one();
}

void Workers::Run(const std::stop_token& stop) {
    std::unique_lock lock(m_Mutex);
    while (m_Wake.wait(lock, stop, [this] { return !m_Work.empty(); })) {
        const std::function<void()> work = std::move(m_Work.front());
        m_Work.pop_front();
        lock.unlock();
        work();
        lock.lock();
    }
}

}  // namespace game
