#include "app/Classes.h"

#include "engine/World.h"
#include "engine/model/Classes.h"
#include "engine/physics/Classes.h"
#include "engine/picture/Classes.h"
#include "engine/sound/Classes.h"
#include "engine/video/Classes.h"
#include "framework/Module.h"
#include "script/Classes.h"
#include "shell/Classes.h"
#include "widget/Classes.h"

namespace game {

std::span<const ClassInfo* const> AllClasses() {
    static const ClassInfo* const own[] = {&World::s_Class, &Object::s_Class};
    static const std::vector<const ClassInfo*> classes =
        JoinClasses({own, ModelClasses(), PhysicsClasses(), PictureClasses(), SoundClasses(), VideoClasses(),
                     FrameworkClasses(), ScriptClasses(), WidgetClasses(), GameClasses()});
    return classes;
}

}  // namespace game
