/*
 * Keeps one record for each asset key from the request until Clear, so that a level can wait for
 * all of them and hold what was loaded.
 */
#include "scene/Preloads.h"

#include "common/GameEntry.h"
#include "common/ResourcesExtension.h"
#include "framework/ResourceModule.h"

namespace game {

bool Preloads::TryLoad(const std::string& key) {
    if (key.empty() || Has(key)) return false;
    Add(key);
    ResourcesExtension::LoadAsset(key, On(&Preloads::OnLoaded, this));
    return true;
}

bool Preloads::Finish(const std::string& key, const Value& asset) {
    const auto record = m_Records.find(key);
    // A second result for the same key is refused, so the first asset stays held.
    if (record == m_Records.end() || record->second.m_IsFinished) return false;
    record->second = {true, asset};
    return true;
}

void Preloads::OnLoaded(const std::string& key, const Value& asset) {
    if (!Finish(key, asset) && asset) GameEntry::Resource->Unload(asset.ToObject());  // the level has changed
}

bool Preloads::IsFinished() const {
    return std::ranges::all_of(m_Records, [](const auto& record) { return record.second.m_IsFinished; });
}

void Preloads::Clear() {
    // The map is emptied first, so a load that ends later finds no record, and OnLoaded unloads
    // its asset.
    for (const auto& [key, record] : std::exchange(m_Records, {}))
        if (record.m_Asset) GameEntry::Resource->Unload(record.m_Asset.ToObject());
}

}  // namespace game
