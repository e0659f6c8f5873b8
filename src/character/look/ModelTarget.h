#pragma once

#include "engine/Object.h"

namespace game {

// Whose looks are changed: a character by its entity, or a model in a form by its own number.
struct ChangeSkinData {
    static const ClassOf<ChangeSkinData> s_Class;
    int32_t EntityId = 0;
    int32_t WeaponEntityId = 0;  // of a model in a form: the one that shows its weapon
    bool IsUIModel = false;
};
struct ChangeHandSkinData {
    static const ClassOf<ChangeHandSkinData> s_Class;
    int32_t EntityId = 0;
    bool IsUIModel = false;
};

// The object that holds "Model"; none when it is not on view.
Ptr<Object> FindDressed(int32_t id, bool isUIModel);

void TellOutlines();  // new parts take the outlines that the player's options ask for

}  // namespace game
