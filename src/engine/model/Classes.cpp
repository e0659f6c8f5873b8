#include "engine/model/Classes.h"

#include "engine/model/MeshRenderer.h"
#include "engine/model/Model.h"
#include "engine/motion/Animation.h"

namespace game {

std::span<const ClassInfo* const> ModelClasses() {
    static const ClassInfo* const classes[] = {
        &Animation::s_Class,    &ClipEvent::s_Class, &ClipSet::s_Class,         &ClipState::s_Class,
        &MeshRenderer::s_Class, &Model::s_Class,     &SkinnedRenderer::s_Class,
    };
    return classes;
}

}  // namespace game
