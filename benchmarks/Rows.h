#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>
#include <vector>

// One line of the summary: what was measured, the figure, and the bound it should keep.
struct Row {
    const char* m_Name;
    double m_Figure;
    const char* m_Unit;  // "times as fast", "of its time"
    double m_Target;
    enum class Bound { AtLeast, AtMost } m_Bound = Bound::AtLeast;
};

// Every measured part; Main.cpp calls them in this order.
using Rows = std::vector<Row>;
void BenchTables(Rows& rows);
void BenchEvents(Rows& rows);
void BenchScripts(Rows& rows);
void BenchRecords(Rows& rows);
void BenchMoves(Rows& rows);
void BenchFrames(Rows& rows);
void BenchCourt(Rows& rows);
void BenchPackets(Rows& rows);
void BenchStart(Rows& rows);
void BenchBrawl(Rows& rows);
void BenchStretch(Rows& rows);
void BenchOnline(Rows& rows);

// Seconds that one call takes.
template <class F>
double Seconds(const F& run) {
    const auto start = std::chrono::steady_clock::now();
    run();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The same of the processor's time alone, which others on the machine do not change. For one thread's work.
template <class F>
double ThreadSeconds(const F& run) {
    const auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const double start = now();
    run();
    return now() - start;
}

inline double Median(std::vector<double> values) {
    std::nth_element(values.begin(), values.begin() + values.size() / 2, values.end());
    return values[values.size() / 2];
}

// Runs both in turn, since the machine's speed drifts; gives the median of first / second.
template <class F, class G>
double Ratio(int rounds, const F& first, const G& second) {
    std::vector<double> ratios;
    for (int i = 0; i < rounds; ++i) {
        const double a = Seconds(first);
        ratios.push_back(a / Seconds(second));
    }
    return Median(std::move(ratios));
}
