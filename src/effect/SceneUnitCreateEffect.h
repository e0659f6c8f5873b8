#pragma once

#include <set>

#include "engine/Object.h"

namespace game {

class EntityLogic;

// A part of the level, with a BoxCollider: whoever stands in it has an effect, such as mist around his feet.
class SceneUnitCreateEffect final : public Component {
public:
    static const ClassOf<SceneUnitCreateEffect, Component> s_Class;

private:
    void OnStart() override;
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnEntityShown(Ptr<EntityLogic> entity);
    void Refresh(int32_t character);

    float m_Height = 0;
    std::string m_EffectPath;              // its whole key
    std::set<int32_t> m_Characters;        // inside
    std::map<int32_t, int32_t> m_Effects;  // of all who have been there
};

}  // namespace game
