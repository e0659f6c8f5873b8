#include "render/CameraTargets.h"

namespace game {

Target& CameraTargets::Get(const Texture& texture) {
    std::unique_ptr<Entry>& entry = m_Entries[texture.GetHandle().m_Id];
    if (!entry || !(entry->m_Owner == texture.GetHandle())) {
        entry = std::make_unique<Entry>();
        entry->m_Owner = texture.GetHandle();
    }
    return entry->m_Target;
}

const Target* CameraTargets::Find(const Texture& texture) const {
    const auto found = m_Entries.find(texture.GetHandle().m_Id);
    const bool isKnown = found != m_Entries.end() && found->second->m_Owner == texture.GetHandle();
    return isKnown ? &found->second->m_Target : nullptr;
}

void CameraTargets::Sweep() {
    std::erase_if(m_Entries, [](const auto& entry) { return !entry.second->m_Owner.IsAlive(); });
}

}  // namespace game
