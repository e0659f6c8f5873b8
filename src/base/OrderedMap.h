#pragma once

#include <algorithm>
#include <utility>
#include <vector>

namespace game {

// A map that is walked in the order in which its keys came. It looks through all to find one: for some
// dozens of entries.
template <class K, class V>
class OrderedMap {
public:
    using key_type = K;
    using mapped_type = V;
    using Entry = std::pair<K, V>;

    size_t size() const { return m_Entries.size(); }
    bool empty() const { return m_Entries.empty(); }
    auto begin() { return m_Entries.begin(); }
    auto begin() const { return m_Entries.begin(); }
    auto end() { return m_Entries.end(); }
    auto end() const { return m_Entries.end(); }

    auto find(const K& key) {
        return std::find_if(begin(), end(), [&](const Entry& entry) { return entry.first == key; });
    }
    auto find(const K& key) const {
        return std::find_if(begin(), end(), [&](const Entry& entry) { return entry.first == key; });
    }
    V& operator[](const K& key) {
        const auto found = find(key);
        return found != end() ? found->second : m_Entries.emplace_back(key, V()).second;
    }
    void erase(const K& key) {
        if (const auto found = find(key); found != end()) m_Entries.erase(found);
    }
    void clear() { m_Entries.clear(); }

private:
    std::vector<Entry> m_Entries;
};

}  // namespace game
