#pragma once

#include <map>
#include <string>

#include "core/Value.h"

namespace game {

// The assets that a level will need, loaded behind its loading screen and held until the next change.
class Preloads final : public Live {
public:
    bool TryLoad(const std::string& key);  // false when it was asked for already
    bool IsFinished() const;               // failures count as finished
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
