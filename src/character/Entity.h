#pragma once

#include "framework/EntityModule.h"

namespace game {

// The base of everything that the game shows through the entity module: fighters, bullets, effects, weapons,
// scene units. Whoever keeps one keeps its id or a Ref.
class Entity : public EntityLogic {
public:
    static const ClassOf<Entity, EntityLogic> s_Class;
};

// Ids for entities and characters, and ways to hide one that may not be there yet.
namespace EntityExtension {

int32_t GenerateSerialId();     // 1, 2, 3 ... over the whole run
int64_t GenerateCharacterId();  // -1, -2 ...: those of servers are positive
void TryHideEntity(int32_t id, const Value& userData = {});
void TryHideEntityIsLoading(int32_t id, const Value& userData = {});

}  // namespace EntityExtension

extern const ClassInfo kEntityExtension;  // for scripts

}  // namespace game
