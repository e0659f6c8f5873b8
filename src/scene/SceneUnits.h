#pragma once

#include <map>

#include "scene/units/Crush.h"
#include "scene/units/Interactive.h"
#include "scene/units/Pickup.h"

namespace game {

// All units of the level, known by their entity's id from their spawning on, also while their models load.
class SceneUnits {
public:
    using Place = ConfigModel::SceneTransform;

    explicit SceneUnits(Component& owner) : m_Owner(owner) {}

    // By the row's id. Gives the entity's id; 0 when nothing can be spawned.
    int32_t Spawn(int32_t rowId, const Place& place, int32_t label = 0, bool isDropped = false,
                  int32_t serverId = 0);
    // With data made by the caller; `T` is what the unit does.
    template <class T>
    int32_t Spawn(const Place& place, const Shared<SceneUnitData>& data) {
        return Spawn(T::s_Class, place, data);
    }
    void Hide(int32_t entityId, const Value& userData = {});
    void Clear();

    // The units on view of exactly this class, in the order of their spawning.
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        for (SceneUnit* unit : GetAll())
            if (unit->GetClass() == &T::s_Class) all.push_back(static_cast<T*>(unit));
        return all;
    }
    std::vector<SceneUnit*> GetAll() const;
    std::vector<Shared<SceneUnitData>> GetAllData() const;

private:
    int32_t Spawn(const ClassInfo& logic, const Place& place, const Shared<SceneUnitData>& data);

    Component& m_Owner;
    std::map<int32_t, Shared<SceneUnitData>> m_Datas;
};

}  // namespace game
