#pragma once

#include "framework/ObjectPoolModule.h"

namespace game {

// A loaded asset in a pool. When the pool lets go of it, it is unloaded.
//     const Ptr<PooledObject> entry = AssetObject::Keep(pool, key, asset);    // as soon as it has come
class AssetObject final : public PooledObject {
public:
    static Shared<AssetObject> Create(const std::string& name,
                                      const Value& asset);  // throws without an asset
    // Spawned already. Where another load of it was quicker, that one's is taken.
    static Ptr<PooledObject> Keep(ObjectPool& pool, const std::string& name, const Value& asset);

private:
    AssetObject(const std::string& name, const Value& asset) : PooledObject(name, asset) {}
    void Release(bool isShutdown) override;
};

}  // namespace game
