#pragma once

#include <map>

#include "render/CameraTargets.h"

namespace game {

// The copies of textures on the graphics card, brought up to date when they are used.
class TextureCache {
public:
    enum class Use { World, Interface };  // the interface is never far away: no smaller copies, no repetition
    TextureCache(const CameraTargets& targets, Use use) : m_Targets(targets), m_Use(use) {}

    void Bind(int unit, const Texture* texture);  // none = white
    void Sweep();                                 // lets go of those whose texture is gone

private:
    struct Copy {
        unsigned m_Name = 0;
        uint32_t m_Version = 0;
        Handle m_Owner;
    };
    void Send(const Texture& texture, Copy& copy, bool isNew);

    const CameraTargets& m_Targets;
    Use m_Use;
    std::map<uint32_t, Copy> m_Copies;  // by the id of their handle
    unsigned m_White = 0;
};

}  // namespace game
