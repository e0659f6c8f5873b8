#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

namespace game {

// Finds the rows of a table by a key. Filled once and read very often; a whole table's index is one block.
template <class Key, class Row>
class RowIndex {
public:
    void Clear() { Reset(0); }

    // Forgets all, and makes room for so many rows.
    void Reset(size_t count) {
        m_Places.clear();
        m_Count = 0;
        Grow(count);
    }

    // Makes room for so many more.
    void Grow(size_t more) {
        const size_t count = std::exchange(m_Count, 0) + more;
        size_t size = 8;
        while (size * 3 < count * 4) size *= 2;
        for (const Place& place : std::exchange(m_Places, std::vector<Place>(size)))
            if (place.m_Row) Add(place.m_Key, place.m_Row);
    }

    // False, and no change, when the key is there already.
    bool Add(const Key& key, Row* row) {
        if (m_Count * 4 >= m_Places.size() * 3) Grow(m_Count + 1);
        Place& place = m_Places[Look(key)];
        if (place.m_Row) return false;
        place = {key, row};
        ++m_Count;
        return true;
    }

    Row* Find(const Key& key) const { return m_Places.empty() ? nullptr : m_Places[Look(key)].m_Row; }

private:
    struct Place {
        Key m_Key{};
        Row* m_Row = nullptr;
    };

    static uint64_t Scatter(uint64_t number) { return number * 0x9e3779b97f4a7c15 >> 32; }
    static uint64_t Hash(int32_t key) { return Scatter(static_cast<uint32_t>(key)); }
    static uint64_t Hash(int64_t key) { return Scatter(static_cast<uint64_t>(key)); }
    static uint64_t Hash(std::string_view key) { return std::hash<std::string_view>()(key); }

    // Where the key lies, or the free place where it would.
    size_t Look(const Key& key) const {
        const size_t mask = m_Places.size() - 1;
        size_t at = Hash(key) & mask;
        while (m_Places[at].m_Row && m_Places[at].m_Key != key) at = (at + 1) & mask;
        return at;
    }

    std::vector<Place> m_Places;  // a power of two, at most three quarters of them taken
    size_t m_Count = 0;
};

// The same for keys that several rows share. Groups are walked in the order in which they first came.
template <class Row>
class RowGroups {
public:
    using Group = std::span<Row* const>;

    template <class Rows>
    void Fill(Rows* rows, int32_t Row::*key) {
        const size_t count = rows ? rows->size() : 0;
        m_Index.Clear();  // how many groups there are is not known yet
        m_Groups.clear();
        m_Groups.reserve(count);  // the index points into it
        m_Rows.resize(count);

        std::vector<uint32_t> groupOf(count);
        std::vector<uint32_t> places;  // of each group: its size, then where its next row goes
        for (size_t i = 0; i < count; ++i) {
            const int32_t id = (*rows)[i].*key;
            Group* group = m_Index.Find(id);
            if (!group) {
                group = &m_Groups.emplace_back();
                m_Index.Add(id, group);
                places.push_back(0);
            }
            groupOf[i] = static_cast<uint32_t>(group - m_Groups.data());
            ++places[groupOf[i]];
        }
        uint32_t start = 0;
        for (size_t i = 0; i < places.size(); ++i) {
            m_Groups[i] = {m_Rows.data() + start, places[i]};
            start += std::exchange(places[i], start);
        }
        for (size_t i = 0; i < count; ++i) m_Rows[places[groupOf[i]]++] = &(*rows)[i];
    }

    const Group* Find(int32_t key) const { return m_Index.Find(key); }
    const std::vector<Group>& GetAll() const { return m_Groups; }

private:
    RowIndex<int32_t, Group> m_Index;
    std::vector<Group> m_Groups;
    std::vector<Row*> m_Rows;  // group by group
};

}  // namespace game
