#pragma once

#include <map>
#include <string>

#include "core/Value.h"

namespace game {

// The assets that a level will need, loaded behind its loading screen and held until the next change.
class Preloads final : public Live {
public:
    bool TryLoad(const std::string& key);  // false when it was asked for already
    // Scripts may load something themselves, for which the level then waits, too.
    bool Has(const std::string& key) const { return m_Records.count(key) > 0; }
    void Add(const std::string& key) { m_Records.emplace(key, Record()); }
    bool Finish(const std::string& key, const Value& asset);  // false when nobody waits for it
    bool IsFinished() const;                                  // failures count as finished
    void Clear();

private:
    struct Record {
        bool m_IsFinished = false;
        Value m_Asset;  // nothing while it loads and after a failure
    };

    void OnLoaded(const std::string& key, const Value& asset);

    std::map<std::string, Record> m_Records;
};

}  // namespace game
