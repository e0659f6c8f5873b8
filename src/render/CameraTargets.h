#pragma once

#include <map>
#include <memory>

#include "engine/Texture.h"
#include "render/Target.h"

namespace game {

// The pictures of cameras that draw into a texture instead of the window.
class CameraTargets {
public:
    Target& Get(const Texture& texture);               // to draw into
    const Target* Find(const Texture& texture) const;  // none when no camera has drawn it
    void Sweep();                                      // lets go of those whose texture is gone

private:
    struct Entry {
        Handle m_Owner;
        Target m_Target;
    };
    std::map<uint32_t, std::unique_ptr<Entry>> m_Entries;  // by the id of their handle
};

}  // namespace game
