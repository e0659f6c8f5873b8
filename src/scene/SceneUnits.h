#pragma once

#include <map>

#include "scene/units/Crush.h"
#include "scene/units/Interactive.h"
#include "scene/units/Pickup.h"

namespace game {

ConfigModel::SceneTransform PlaceAt(Vec3 position);  // unturned, at full size

// All units of the level, known by their entity's id from their spawning on, also while their models load.
//     units.Spawn(301, place);                                                  // as its row says
//     units.Spawn<SceneUnit_Pickup>(place, new SceneUnit_PickupData(row, 0, true, 12));
class SceneUnits {
public:
    using Place = ConfigModel::SceneTransform;

    // By the row's id. Gives the entity's id; 0 when nothing can be spawned.
    int32_t Spawn(int32_t rowId, const Place& place, int32_t label = 0, bool isDropped = false,
                  int32_t serverId = 0);
    // As another kind than its row says.
    int32_t SpawnAs(SceneUnitType type, const SceneUnitRow& row, const Place& place, int32_t label,
                    bool isDropped, int32_t serverId);
    // With data made by the caller; `T` is what the unit does.
    template <class T>
    int32_t Spawn(const Place& place, const Shared<SceneUnitData>& data) {
        return Spawn(T::s_Class, place, data);
    }

    // Every spawn ends here. It drifts as fast as scripts have said for the label.
    int32_t Spawn(std::string_view model, const ClassInfo& logic, const Place& place,
                  const Shared<SceneUnitData>& data, int32_t speedLabel);

    void Hide(int32_t entityId, const Value& userData = {});
    void Clear(SceneUnitType type);
    void Clear();  // what goes leaves nothing behind, until the clearing has ended
    bool IsClearing() const { return m_IsClearing; }
    void EndClearing() { m_IsClearing = false; }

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
    template <class F>
    void HideIf(const F& isMeant);

    std::map<int32_t, Shared<SceneUnitData>> m_Datas;
    bool m_IsClearing = false;
};

}  // namespace game
