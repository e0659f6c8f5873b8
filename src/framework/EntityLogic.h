#pragma once

#include "engine/Object.h"
#include "engine/World.h"

namespace game {

// What a shown entity does. EntityModule puts it on a fresh copy of the entity's template and destroys that
// copy after the hide, so it is shown once and hidden once.
// Every callback may show, hide and attach entities, itself too. Derived classes call their base's callback
// first. All entities below an object: object.GetAllBelow<EntityLogic>().
class EntityLogic : public Component {
public:
    static const ClassOf<EntityLogic, Component> s_Class;

    int GetId() const { return m_Id; }

    // From the start of OnShow to the first step of the hide.
    bool IsAvailable() const { return m_State == Life::Shown && IsAlive(); }

    // An invisible entity is inactive: its routines end, and the components beside it stop. But it goes on
    // getting its updates, and hears what it has asked for in OnShow until it is hidden.
    bool IsVisible() const { return IsAvailable() && m_Visible; }
    void SetVisible(bool visible);

    void ChangeMesh() { OnMeshChange(); }  // for those who exchange parts of the model

protected:
    virtual void OnInit(const Value& /*userData*/) {}
    virtual void OnShow(const Value& /*userData*/) {}
    virtual void OnHide(bool /*isShutdown*/, const Value& /*userData*/) {}
    virtual void OnAttached(EntityLogic& /*child*/, Object& /*parentTransform*/, const Value& /*userData*/) {}
    virtual void OnDetached(EntityLogic& /*child*/, const Value& /*userData*/) {}
    virtual void OnAttachTo(EntityLogic& /*parent*/, Object& /*parentTransform*/, const Value& /*userData*/) {
    }
    virtual void OnDetachFrom(EntityLogic& /*parent*/, const Value& /*userData*/) {}
    virtual void OnUpdate(float /*seconds*/, float /*unscaledSeconds*/) {}
    virtual void InternalSetVisible(bool visible) { GetObject().SetActive(visible); }
    virtual void OnMeshChange() {}

private:
    friend class EntityModule;

    enum class Life : uint8_t { New, Shown, Hiding, Hidden };
    void OnUpdate() final {}     // it would stand still while nobody sees it
    void OnDisabled() override;  // whoever destroys what it hangs on hides it
    bool HearsWhenStopped() const final { return m_State == Life::Shown; }

    int m_Id = 0;
    size_t m_Group = 0;
    Life m_State = Life::New;
    bool m_Visible = true;
    Ref<EntityLogic> m_Parent;  // that it is attached to
    std::vector<Ref<EntityLogic>> m_Attached;
};

}  // namespace game
