/*
 * Wraps a loaded asset as a pool entry, settling which copy stays when two loads of one name
 * finish.
 */
#include "common/AssetObject.h"

#include <stdexcept>

#include "common/GameEntry.h"
#include "framework/ResourceModule.h"

namespace game {

Shared<AssetObject> AssetObject::Create(const std::string& name, const Value& asset) {
    if (!asset.ToObject()) throw std::invalid_argument("Asset is invalid.");
    return new AssetObject(name, asset);
}

Ptr<PooledObject> AssetObject::Keep(ObjectPool& pool, const std::string& name, const Value& asset) {
    // The pool's entry wins; the asset that came late is unloaded, as no entry will ever release
    // it.
    if (const Ptr<PooledObject> entry = pool.Spawn(name)) {
        GameEntry::Resource->Unload(asset.ToObject());
        return entry;
    }
    const Shared<AssetObject> loaded = Create(name, asset);
    pool.Register(loaded, true);
    return loaded.Get();
}

void AssetObject::Release(bool) {
    // The resource module may already be gone when the pool lets go.
    if (ResourceModule* resources = GameEntry::Resource) resources->Unload(GetTarget());
}

}  // namespace game
