#pragma once

#include "core/Event.h"

namespace game {

// A call that scripts hear each frame: UpdateBeat:Add(Shop.Update, shop). An error is logged, and the others
// go on.
class Beat final : public Live {
public:
    static const ClassOf<Beat> s_Class;
    Beat() : Live(&s_Class) {}

    void Add(const ScriptRef& function, const ScriptRef& self);  // self, if any, comes as first argument
    void Remove(const ScriptRef& function, const ScriptRef& self);
    void Run(const char* name, std::initializer_list<Value> args);
    void Clear();

private:
    struct Hearer {
        ScriptRef m_Function, m_Self;
        bool operator==(const Hearer&) const = default;
    };
    std::vector<Hearer> m_Hearers;  // removed ones are empty until the beat is over
};

}  // namespace game
