#pragma once

#include "engine/model/Classes.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"

namespace game {

inline std::vector<const ClassInfo*> EngineClasses() {
    std::vector<const ClassInfo*> classes;
    for (const auto& some : {PictureClasses(), PhysicsClasses(), ModelClasses()})
        classes.insert(classes.end(), some.begin(), some.end());
    return classes;
}

}  // namespace game
