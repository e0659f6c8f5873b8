#include "scene/SceneDataManager.h"

namespace game {

const ClassOf<SceneDataManager, Module> SceneDataManager::s_Class{
    "SceneDataManager",
    Field("PauseProcedure", &SceneDataManager::PauseProcedure),
    Field("IsUseLuaScript", &SceneDataManager::IsUseLuaScript),
};

}  // namespace game
