/*
 * Rebuilds an Arena's triangles and crates as static objects in a Bullet collision world.
 */
#include "Bullet.h"

using game::Vec3;

BulletArena::BulletArena(const Arena& arena) {
    AddMesh(arena.m_Ground);
    AddMesh(arena.m_Walls);
    for (const Arena::Crate& crate : arena.m_Crates) {
        // Bullet's box takes half the size, and the turn takes radians.
        m_Shapes.push_back(std::make_unique<btBoxShape>(ToBullet(crate.m_Size * 0.5f)));
        const btQuaternion turn({0, 1, 0}, btRadians(crate.m_Yaw));
        Add(*m_Shapes.back(), btTransform(turn, ToBullet(crate.m_At)));
    }
}

BulletArena::~BulletArena() {
    // The world holds bare pointers, so the objects leave it before they are destroyed.
    for (const auto& object : m_Objects) m_World.removeCollisionObject(object.get());
}

void BulletArena::Add(btCollisionShape& shape, const btTransform& place) {
    m_Objects.push_back(std::make_unique<btCollisionObject>());
    m_Objects.back()->setCollisionShape(&shape);
    m_Objects.back()->setWorldTransform(place);
    // Static objects collide with everything except each other.
    m_World.addCollisionObject(m_Objects.back().get(), btBroadphaseProxy::StaticFilter,
                               btBroadphaseProxy::AllFilter ^ btBroadphaseProxy::StaticFilter);
}

void BulletArena::AddMesh(const std::vector<Vec3>& corners) {
    m_Meshes.push_back(std::make_unique<btTriangleMesh>());
    for (size_t i = 0; i < corners.size(); i += 3)
        m_Meshes.back()->addTriangle(ToBullet(corners[i]), ToBullet(corners[i + 1]),
                                     ToBullet(corners[i + 2]));
    // The shape refers to the triangle mesh without copying it, so m_Meshes has to keep it as long
    // as the shape is used.
    m_Shapes.push_back(std::make_unique<btBvhTriangleMeshShape>(m_Meshes.back().get(), true));
    Add(*m_Shapes.back(), btTransform::getIdentity());
}
