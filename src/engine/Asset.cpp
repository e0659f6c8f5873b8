#include "engine/Asset.h"

#include <stdexcept>

#include "base/Log.h"

namespace game {

const ClassOf<Asset> Asset::s_Class{"Asset", Property("Name", &Asset::GetName)};

Shared<Asset> Assets::Load(const ClassInfo& kind, const std::string& name) {
    const auto key = std::pair(name, &kind);
    if (const auto loaded = m_Loaded.find(key); loaded != m_Loaded.end()) return loaded->second;
    Shared<Asset> asset;
    try {
        if (!kind.m_Create || !kind.Is(Asset::s_Class))
            throw std::logic_error(std::string(kind.m_Name) + " is no asset");
        const std::string bytes = m_Content.Read(name);
        asset = static_cast<Asset*>(kind.m_Create());
        asset->m_Class = &kind;
        asset->m_Name = name;
        asset->Read(bytes, *this);
    } catch (const std::exception& error) {
        LogError(name + ": " + error.what());
        asset = nullptr;
    }
    return m_Loaded[key] = asset;
}

void Assets::SetContent(Content content) {
    m_Content = std::move(content);
    m_Loaded.clear();
}

// One asset may hold another, so this goes on until nothing more falls.
void Assets::Release() {
    while (std::erase_if(m_Loaded,
                         [](const auto& entry) { return !entry.second || entry.second->m_Uses == 1; })) {
    }
}

}  // namespace game
