#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace game {

// Finds the rows of a table by a key. Filled once and read very often; a whole table's index is one block.
template <class Key, class Row>
class RowIndex {
public:
    using KeyType = Key;

    void Clear() { m_Places.clear(); }

    // Makes room for so many rows in all, before the first Add. Drops what was there.
    void Reset(size_t count) {
        size_t size = 8;
        while (size < 2 * count) size *= 2;
        m_Places.assign(size, {});
    }

    // False, and no change, when the key is there already.
    bool Add(const Key& key, Row* row) {
        Place& place = m_Places[Look(key)];
        if (place.m_Row) return false;
        place = {key, row};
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
    static uint64_t Hash(std::string_view key) { return std::hash<std::string_view>()(key); }

    // Where the key lies, or the free place where it would.
    size_t Look(const Key& key) const {
        const size_t mask = m_Places.size() - 1;
        size_t at = Hash(key) & mask;
        while (m_Places[at].m_Row && m_Places[at].m_Key != key) at = (at + 1) & mask;
        return at;
    }

    std::vector<Place> m_Places;  // a power of two, at most half of them taken
};

// The same for keys that several rows share. Groups are walked in the order in which they first came.
template <class Row>
class RowGroups {
public:
    using Group = std::vector<Row*>;

    void Reset(size_t count) {
        m_Index.Reset(count);
        m_Groups.clear();
        m_Groups.reserve(count);  // the index points into it
    }

    void Add(int32_t key, Row* row) {
        Group* group = m_Index.Find(key);
        if (!group) {
            group = &m_Groups.emplace_back();
            m_Index.Add(key, group);
        }
        group->push_back(row);
    }

    const Group* Find(int32_t key) const { return m_Index.Find(key); }
    const std::vector<Group>& GetAll() const { return m_Groups; }

private:
    RowIndex<int32_t, Group> m_Index;
    std::vector<Group> m_Groups;
};

}  // namespace game
