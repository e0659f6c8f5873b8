#include "script/Beat.h"

#include <algorithm>
#include <stdexcept>

#include "base/Log.h"

namespace game {

const ClassOf<Beat> Beat::s_Class{"Beat", Method("Add", &Beat::Add), Method("Remove", &Beat::Remove)};

void Beat::Add(const ScriptRef& function, const ScriptRef& self) {
    if (!function) throw std::invalid_argument("a beat takes a function");
    const Hearer hearer{function, self};
    // Who asks for each next beat anew would double its calls with every one.
    if (std::ranges::find(m_Hearers, hearer) == m_Hearers.end()) m_Hearers.push_back(hearer);
}

void Beat::Remove(const ScriptRef& function, const ScriptRef& self) {
    std::ranges::replace(m_Hearers, Hearer{function, self}, Hearer{});
}

void Beat::Clear() {
    for (Hearer& hearer : m_Hearers) hearer = {};
}

// Functions may add and remove meanwhile; new ones wait for the next beat.
void Beat::Run(const char* name, std::initializer_list<Value> args) {
    for (size_t i = 0, count = m_Hearers.size(); i < count; ++i) {
        const Hearer hearer = m_Hearers[i];
        if (!hearer.m_Function) continue;
        std::vector<Value> values;
        if (hearer.m_Self) values.emplace_back(hearer.m_Self);
        values.insert(values.end(), args);
        try {
            hearer.m_Function->Call(values);
        } catch (const std::exception& error) {
            LogError(std::string(name) + ": " + error.what());
        }
    }
    std::erase_if(m_Hearers, [](const Hearer& hearer) { return !hearer.m_Function; });
}

}  // namespace game
