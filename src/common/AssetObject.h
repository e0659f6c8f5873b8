#pragma once

#include "framework/ObjectPoolModule.h"

namespace game {

// A loaded asset in a pool. When the pool lets go of it, it is unloaded.
class AssetObject final : public PooledObject {
public:
    static Shared<AssetObject> Create(const std::string& name,
                                      const Value& asset);  // throws without an asset

private:
    AssetObject(const std::string& name, const Value& asset) : PooledObject(name, asset) {}
    void Release(bool isShutdown) override;
};

}  // namespace game
