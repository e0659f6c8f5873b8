#pragma once

#include <span>

#include "buff/BuffBase.h"
#include "buff/BuffManager.h"

namespace game {

// The column BUFF_Type names the kind.
struct BuffKind {
    int32_t m_Type;
    Shared<BuffBase> (*m_Make)();
};
template <class Kind>
Shared<BuffBase> MakeBuff() {
    return new Kind;
}

std::span<const BuffKind> AttributeBuffs();  // 101 to 203
std::span<const BuffKind> DamageBuffs();     // 301 to 305
std::span<const BuffKind> ControlBuffs();    // 401 to 508
std::span<const BuffKind> GuardBuffs();      // 601 to 903

namespace BuffHelper {
Shared<BuffBase> GetBuff(int32_t type);  // none when there is no such kind
}

// The active ones of one kind, the oldest first. What several of them hold, only the last one gives back.
template <class Kind>
std::vector<Kind*> FindActive(const BuffManager& manager) {
    std::vector<Kind*> found;
    for (const Shared<BuffBase>& buff : manager.GetAllBuffs())
        if (auto* one = buff->IsEnabled() ? dynamic_cast<Kind*>(buff.Get()) : nullptr) found.push_back(one);
    return found;
}

// Executes at its start, and then after each Affect_Gap seconds.
class PeriodicBuff : public BuffBase {
protected:
    bool ExecuteIfDue(float seconds);
    void OnUpdate(float seconds) override {
        if (ExecuteIfDue(seconds)) InfectionBuff();
    }
};

}  // namespace game
