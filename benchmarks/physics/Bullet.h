#pragma once

#include <btBulletDynamicsCommon.h>

#include <BulletCollision/CollisionDispatch/btGhostObject.h>
#include <BulletDynamics/Character/btKinematicCharacterController.h>

#include "Arena.h"

// The same arena for Bullet, to compare with.
class BulletArena {
public:
    explicit BulletArena(const Arena& arena);
    ~BulletArena();

    btDiscreteDynamicsWorld& GetWorld() { return m_World; }

private:
    void Add(btCollisionShape& shape, const btTransform& place);
    void AddMesh(const std::vector<game::Vec3>& corners);

    btDefaultCollisionConfiguration m_Configuration;
    btCollisionDispatcher m_Dispatcher{&m_Configuration};
    btDbvtBroadphase m_Broadphase;
    btDiscreteDynamicsWorld m_World{&m_Dispatcher, &m_Broadphase, nullptr, &m_Configuration};
    std::vector<std::unique_ptr<btTriangleMesh>> m_Meshes;
    std::vector<std::unique_ptr<btCollisionShape>> m_Shapes;
    std::vector<std::unique_ptr<btCollisionObject>> m_Objects;
};

inline btVector3 ToBullet(game::Vec3 v) { return {v.x, v.y, v.z}; }
