#pragma once

#include <unordered_map>
#include <unordered_set>

#include "framework/EntityLogic.h"
#include "framework/Module.h"

namespace game {

enum class LoadStatus : uint8_t;

// All fighters, bullets, effects, weapons and scene units. Each is known by the id that its caller chose;
// hold that id, not the logic, and ask Find when you need it.
//     entities.Show(id, CharacterPlayer::s_Class, key, "Role", 90, true, data);
//     if (Ptr<EntityLogic> entity = entities.Find(id)) ...
class EntityModule final : public Module {
public:
    static const ClassOf<EntityModule, Module> s_Class;

    // OnShow runs when the template has come, never inside the call. Every show makes a new instance, so the
    // flag changes nothing.
    void Show(int id, const ClassInfo& logic, const std::string& asset, const std::string& group,
              int priority, bool newInstance, const Value& userData = {});

    // OnHide has run when the call returns, for those attached to it first. A load is cancelled, and nothing
    // is called. Unknown ids do nothing.
    void Hide(int id, const Value& userData = {});
    void Hide(EntityLogic& entity, const Value& userData = {}) { Hide(entity.GetId(), userData); }
    void HideAllLoading();
    void HideAllShown();

    bool IsLoading(int id) const { return m_Loading.count(id) > 0; }
    Ptr<EntityLogic> Find(int id) const;  // from inside OnShow to the end of OnHide

    // The child hangs below that part of the parent from now on, or below the parent itself, and keeps its
    // place in the world. Does nothing unless both are available.
    void Attach(int child, int parent, Ptr<Object> parentTransform = nullptr, const Value& userData = {});
    void Detach(int child, const Value& userData = {});
    void DetachChildren(int parent, const Value& userData = {});

private:
    friend class Framework;
    friend class EntityLogic;
    using State = EntityLogic::Life;

    struct Request {
        uint64_t m_Serial;  // an id may be asked for again after a cancelled load
        const ClassInfo* m_Logic;
        size_t m_Group;
        Value m_UserData;
    };
    struct Ticket {
        int m_Id;
        uint64_t m_Serial;
    };
    struct Group {
        std::string m_Name;
        Ref<Object> m_Root;
        std::vector<Ref<EntityLogic>> m_Entities{};  // in the order they were shown
    };

    void OnCreated() override;
    void Update();
    void Shutdown();

    size_t FindGroup(const std::string& name);
    void OnTemplateLoaded(const std::string& key, Object& original, float seconds, const Ticket& ticket);
    void OnTemplateFailed(const std::string& key, LoadStatus status, const std::string& message,
                          const Ticket& ticket);
    bool IsWanted(const Ticket& ticket) const;
    void Begin(const Ticket& ticket, Object& original);
    void Fail(int id, const std::string& message, const Value& userData);
    void End(EntityLogic& entity, const Value& userData);
    void Unlink(EntityLogic& child, const Value& userData);
    void MoveHome(EntityLogic& entity);
    Ptr<EntityLogic> FindAvailable(int id) const;

    std::vector<Group> m_Groups;  // in the order of their updates
    std::unordered_map<int, Request> m_Loading;
    std::unordered_map<int, Ref<EntityLogic>> m_Entities;
    Ref<Object> m_Nursery;                       // inactive: instances are put together in it
    std::unordered_set<std::string> m_Problems;  // that the log has told of
    uint64_t m_LastSerial = 0;
    bool m_IsShutdown = false;
};

}  // namespace game
