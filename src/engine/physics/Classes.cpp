#include "engine/physics/Classes.h"

#include "engine/path/Paths.h"
#include "engine/physics/CharacterController.h"

namespace game {

std::span<const ClassInfo* const> PhysicsClasses() {
    static const ClassInfo* const classes[] = {
        &BoxCollider::s_Class, &CharacterController::s_Class, &MeshCollider::s_Class,
        &PathCut::s_Class,     &PathGraph::s_Class,           &RigidBody::s_Class,
    };
    return classes;
}

}  // namespace game
