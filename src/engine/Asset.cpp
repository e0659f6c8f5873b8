#include "engine/Asset.h"

#include <atomic>
#include <exception>
#include <stdexcept>

#include "base/Log.h"
#include "base/Workers.h"

namespace game {

const ClassOf<Asset> Asset::s_Class{"Asset", Property("Name", &Asset::GetName)};

// A file that becomes an asset. Whoever comes first decodes it: a worker, or the game's thread when it cannot
// go on without. The asset itself begins and ends on the game's thread.
class Assets::Reading {
public:
    Reading(const ClassInfo& kind, const std::string& name, const Content& content) : m_Content(content) {
        if (!kind.m_Create || !kind.Is(Asset::s_Class))
            throw std::logic_error(std::string(kind.m_Name) + " is no asset");
        m_Asset = static_cast<Asset*>(kind.m_Create());
        m_Asset->m_Class = &kind;
        m_Asset->m_Name = name;
    }

    void Decode() {
        if (m_IsTaken.exchange(true)) return;
        try {
            m_Bytes = m_Content.Read(m_Asset->m_Name);
            m_Asset->Decode(m_Bytes);
        } catch (...) {
            m_Error = std::current_exception();
        }
        m_IsDone = true;
        m_IsDone.notify_all();
    }
    bool IsDone() const { return m_IsDone; }

    Shared<Asset> Finish(Assets& assets) {
        Decode();
        const Shared<Asset> asset = Drop();
        if (m_Error) std::rethrow_exception(m_Error);
        asset->Read(m_Bytes, assets);
        return asset;
    }
    Shared<Asset> Drop() {
        if (m_IsTaken.exchange(true)) m_IsDone.wait(false);
        return std::exchange(m_Asset, nullptr);
    }

    bool m_IsOld = false;  // was there at the last release

private:
    Content m_Content;
    Shared<Asset> m_Asset;
    std::string m_Bytes;
    std::exception_ptr m_Error;
    std::atomic<bool> m_IsTaken = false, m_IsDone = false;
};

Assets::Assets(Content content) : m_Content(std::move(content)), m_Workers(std::make_unique<Workers>()) {}

Assets::~Assets() { DropPrepared(); }

void Assets::DropPrepared() {
    for (const auto& [key, reading] : std::exchange(m_Prepared, {})) reading->Drop();
}

bool Assets::Prepare(const ClassInfo& kind, const std::string& name) {
    const Key key(name, &kind);
    if (m_Loaded.contains(key)) return true;
    std::shared_ptr<Reading>& reading = m_Prepared[key];
    if (reading) return reading->IsDone();
    reading = std::make_shared<Reading>(kind, name, m_Content);
    m_Workers->Add([reading] { reading->Decode(); });
    return false;
}

Shared<Asset> Assets::Load(const ClassInfo& kind, const std::string& name) {
    const Key key(name, &kind);
    if (const auto loaded = m_Loaded.find(key); loaded != m_Loaded.end()) return loaded->second;
    Shared<Asset> asset;
    try {
        const auto prepared = m_Prepared.extract(key);
        asset =
            (prepared ? prepared.mapped() : std::make_shared<Reading>(kind, name, m_Content))->Finish(*this);
    } catch (const std::exception& error) {
        LogError(name + ": " + error.what());
    }
    return m_Loaded[key] = asset;
}

void Assets::SetContent(Content content) {
    m_Content = std::move(content);
    m_Loaded.clear();
    DropPrepared();
}

// One asset may hold another, so this goes on until nothing more falls. What has been prepared since the last
// release may still be on its way to a load.
void Assets::Release() {
    std::erase_if(m_Prepared, [](const auto& entry) {
        const bool isUnwanted = std::exchange(entry.second->m_IsOld, true);
        if (isUnwanted) entry.second->Drop();
        return isUnwanted;
    });
    while (std::erase_if(m_Loaded,
                         [](const auto& entry) { return !entry.second || entry.second->m_Uses == 1; })) {
    }
}

}  // namespace game
