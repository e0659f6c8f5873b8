#include "character/Entity.h"

#include "common/GameEntry.h"

namespace game {

const ClassOf<Entity, EntityLogic> Entity::s_Class{"Entity"};

int32_t EntityExtension::GenerateSerialId() {
    static int32_t last = 0;
    return ++last;
}

int64_t EntityExtension::GenerateCharacterId() {
    static int64_t last = 0;
    return --last;
}

void EntityExtension::TryHideEntity(int32_t id, const Value& userData) {
    EntityModule& entities = *GameEntry::Entity;
    if (entities.IsLoading(id) || entities.Find(id)) entities.Hide(id, userData);
}

void EntityExtension::TryHideEntityIsLoading(int32_t id, const Value& userData) {
    if (GameEntry::Entity->IsLoading(id)) GameEntry::Entity->Hide(id, userData);
}

const ClassInfo kEntityExtension{
    "EntityExtension",
    nullptr,
    {
        Function("GenerateSerialId", &EntityExtension::GenerateSerialId),
        Function("GenerateCharacterId", &EntityExtension::GenerateCharacterId),
        Function("TryHideEntity", &EntityExtension::TryHideEntity),
        Function("TryHideEntityIsLoading", &EntityExtension::TryHideEntityIsLoading),
    }};

}  // namespace game
