#include "common/AssetObject.h"

#include <stdexcept>

#include "common/GameEntry.h"
#include "framework/ResourceModule.h"

namespace game {

Shared<AssetObject> AssetObject::Create(const std::string& name, const Value& asset) {
    if (!asset.ToObject()) throw std::invalid_argument("Asset is invalid.");
    return new AssetObject(name, asset);
}

void AssetObject::Release(bool) {
    if (ResourceModule* resources = GameEntry::Resource) resources->Unload(GetTarget());
}

}  // namespace game
