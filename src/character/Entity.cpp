/*
 * Hands out ids from two running counters and hides entities by id, then offers the same functions
 * to scripts through one class table. The table's entries are thin: apart from the plain hide,
 * they ignore the module passed in and forward to the functions above.
 */
#include "character/Entity.h"

#include "common/GameEntry.h"

namespace game {

const ClassOf<Entity, EntityLogic> Entity::s_Class{"Entity"};

// The counter lives as long as the process and is shared by all callers. It is raised before it is
// returned, so 0 is not handed out at the start.
int32_t EntityExtension::GenerateSerialId() {
    static int32_t last = 0;
    return ++last;
}

int64_t EntityExtension::GenerateCharacterId() {
    static int64_t last = 0;
    return --last;
}

// An id that is neither loading nor found is passed over silently.
void EntityExtension::TryHideEntity(int32_t id, const Value& userData) {
    EntityModule& entities = *GameEntry::Entity;
    if (entities.IsLoading(id) || entities.Find(id)) entities.Hide(id, userData);
}

// Narrower than TryHideEntity: an entity that has finished loading stays as it is.
void EntityExtension::TryHideEntityIsLoading(int32_t id, const Value& userData) {
    if (GameEntry::Entity->IsLoading(id)) GameEntry::Entity->Hide(id, userData);
}

// Scripts hand over the module first, as for every extension.
const ClassInfo kEntityExtension{
    "EntityExtension",
    nullptr,
    {
        Function(
            "GenerateSerialId", +[](EntityModule&) { return EntityExtension::GenerateSerialId(); }),
        Function(
            "GenerateCharacterId", +[](EntityModule&) { return EntityExtension::GenerateCharacterId(); }),
        Function(
            "HideEntity", +[](EntityModule& entities, const EntityLogic& entity,
                              const Value& userData) { entities.Hide(entity.GetId(), userData); }),
        Function(
            "TryHideEntity", +[](EntityModule&, int32_t id,
                                 const Value& userData) { EntityExtension::TryHideEntity(id, userData); }),
        Function(
            "TryHideEntityIsLoading",
            +[](EntityModule&, int32_t id, const Value& userData) {
                EntityExtension::TryHideEntityIsLoading(id, userData);
            }),
    }};

}  // namespace game
