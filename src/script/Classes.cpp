#include "script/Classes.h"

#include "script/ScriptTable.h"

namespace game {

std::span<const ClassInfo* const> ScriptClasses() {
    static const ClassInfo* const classes[] = {&ScriptTable::s_Class};
    return classes;
}

}  // namespace game
