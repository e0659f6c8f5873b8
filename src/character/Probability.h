#pragma once

#include <vector>

#include "base/Random.h"

namespace game {

// Draws one of several items, each as likely as its weight.
//     Probability<int32_t> skills;
//     skills.Add(1003, 3);
//     skills.Add(1004, 1);
//     const int32_t next = skills.GetRandom();  // 0 when there is none
template <class T>
class Probability {
public:
    void Add(const T& item, int32_t weight) {  // once; its first weight stays
        for (const Range& range : m_Ranges)
            if (range.m_Item == item) return;
        m_Ranges.push_back({item, m_MaxValue, m_MaxValue + weight});
        m_MaxValue += weight;
    }

    T GetRandom() const {
        if (m_MaxValue <= 0) return {};
        const int32_t drawn = GameRandom.Int(0, m_MaxValue);
        for (const Range& range : m_Ranges)
            if (drawn >= range.m_Start && drawn < range.m_End) return range.m_Item;
        return {};
    }

private:
    struct Range {
        T m_Item;
        int32_t m_Start, m_End;
    };
    std::vector<Range> m_Ranges;
    int32_t m_MaxValue = 0;
};

}  // namespace game
