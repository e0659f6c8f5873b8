#pragma once

#include "base/OrderedMap.h"
#include "engine/Object.h"
#include "engine/physics/Collider.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class Character;

// A volume of the map that tells who enters and who leaves.
class SceneTrigger final : public Component {
public:
    static const ClassOf<SceneTrigger, Component> s_Class;

    void InitTrigger(const ConfigModel::SceneTriggerData& data) { m_Data = &data; }
    std::vector<Ref<Object>> GetInside() const;  // in the order in which they came

private:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    void OnUpdate() override;

    const ConfigModel::SceneTriggerData* m_Data = nullptr;
    std::vector<Ref<Collider>> m_Inside;  // for a frame also some who have gone without leaving
};

// The same for a node lock that stops nobody. It keeps no list.
class SceneNodeTrigger final : public Component {
public:
    static const ClassOf<SceneNodeTrigger, Component> s_Class;
    void InitID(int32_t id) { m_Id = id; }

private:
    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;

    int32_t m_Id = 0;
};

// Marks an air wall that stops fighters from one side only.
class TriggerTag final : public Component {
public:
    static const ClassOf<TriggerTag, Component> s_Class;
    void Init(bool left, bool right) {
        CheckCollisionOnLeft = left;
        CheckCollisionOnRight = right;
    }

    bool CheckCollisionOnLeft = false;
    bool CheckCollisionOnRight = false;
};

// Makes a solid box a gate that the player passes in one direction only.
class LockPlayerCheck final : public Component {
public:
    static const ClassOf<LockPlayerCheck, Component> s_Class;

    void Init(int32_t id, int32_t type);  // 1: toward +x, 2: toward -x, 0: it is none
    bool CanWalk() const { return m_CanWalk; }
    // The server says where the others are; walls must not hold them.
    void SetNetPlayerCanWalk(Character& character);
    void SetNetPlayerNotCanWalk(Character& character);

private:
    void OnUpdate() override;
    void SetOpen(BoxCollider& box, bool isOpen);

    int32_t m_Id = 0, m_Type = 0;
    bool m_CanWalk = false;
};

// The boxes of a level: trigger volumes, air walls that scripts switch, and locks that fighters carry along.
class LevelVolumes {
public:
    explicit LevelVolumes(Component& owner) : m_Owner(owner) {}

    Ptr<Object> AddBox(const ConfigModel::SceneTransform& place, Object& parent, bool isTrigger,
                       bool isAirWall) const;

    void AddTriggers(const ConfigModel::SceneData& map);
    void RemoveTriggers(const ConfigModel::SceneData& map);
    std::optional<std::vector<Ref<Object>>> GetInside(int32_t trigger) const;  // nothing: no such volume
    void ClearTriggers();

    struct LockOptions {
        bool m_IsTrigger = false;  // it stops nobody, but tells who comes
        bool m_CutsPaths = false;
        int32_t m_OpenSide = 0;  // 1, 2: it stops only those on its left, on its right
        bool m_SwallowsBullets = false;
    };
    void AddLock(const ConfigModel::SceneData& map, int32_t id, int32_t type, const LockOptions& options);
    void RemoveLock(int32_t id);
    Ptr<Object> GetLock(int32_t id) const;
    std::optional<std::vector<Ref<TriggerTag>>> GetWallTags() const;  // nothing: there is no lock at all
    void ClearLocks();

    void AddCharacterLock(Character& character, int32_t type, Vec3 position, Vec3 scale);
    void RemoveCharacterLock(Character& character);
    void ClearCharacterLocks();

    static int GetLayer(int32_t lockType);

private:
    struct Trigger {
        const ConfigModel::SceneTriggerData* m_Data;
        Ref<Object> m_Box;
    };
    struct CharacterLock {
        Ref<Character> m_Character;
        Ref<Object> m_Box;
    };

    Component& m_Owner;               // the boxes hang below its object
    std::vector<Trigger> m_Triggers;  // two maps may use the same id: the first one is found
    OrderedMap<int32_t, Ref<Object>> m_Locks;
    std::vector<CharacterLock> m_CharacterLocks;
};

}  // namespace game
