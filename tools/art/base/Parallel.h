#pragma once

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <exception>
#include <thread>
#include <vector>

namespace art {

// Calls work(0) ... work(count - 1) on all processors. The first exception ends it and reaches the caller.
template <typename Work>
void ParallelFor(size_t count, const Work& work) {
    std::atomic<size_t> next = 0;
    std::atomic<bool> failed = false;
    std::exception_ptr error;
    const auto run = [&] {
        for (size_t i = next++; i < count && !failed; i = next++) {
            try {
                work(i);
            } catch (...) {
                if (!failed.exchange(true)) error = std::current_exception();
            }
        }
    };
    std::vector<std::jthread> threads;
    for (size_t i = 1; i < std::min<size_t>(count, std::thread::hardware_concurrency()); i++)
        threads.emplace_back(run);
    run();
    threads.clear();
    if (error) std::rethrow_exception(error);
}

}  // namespace art
