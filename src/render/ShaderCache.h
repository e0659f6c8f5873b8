#pragma once

#include <map>

#include "engine/picture/Material.h"
#include "render/TextureCache.h"

namespace game {

// A pass of a shader, ready to draw.
struct ShaderPass {
    unsigned m_Program = 0;  // 0 = damaged, draws nothing
    int m_Place = -1, m_Actor = -1;
    int m_Lightmap = -1, m_LightmapPart = -1;
    struct Place {
        int m_Value, m_Tiling, m_Bias;  // the last two of textures
    };
    std::vector<Place> m_Values;  // where the shader's properties go
};

// Compiles what shaders say when it is first drawn. A damaged one is named once in the log and draws nothing.
class ShaderCache {
public:
    // `bones`: how many a mesh has, 0 for one that moves as one.
    const ShaderPass& Get(const Shader& shader, size_t pass, size_t bones, bool hasLightmap = false);
    void SetValues(const ShaderPass& pass, const Material& material, TextureCache& textures) const;
    void Sweep();  // lets go of those whose shader is gone

    // The blocks and textures that every program knows by these numbers.
    static constexpr unsigned kFrameBlock = 0, kBonesBlock = 1;
    static constexpr int kSpheresUnit = 0, kShadowUnit = 1, kLightmapUnit = 2, kFirstUnit = 5;
    static constexpr size_t kFewBones = 64, kManyBones = 256;  // room in the block
    static size_t GetRoom(size_t bones) {
        return bones == 0 ? 0 : bones <= kFewBones ? kFewBones : kManyBones;
    }

private:
    ShaderPass Make(const Shader& shader, const Shader::Pass& pass, size_t room, bool hasLightmap) const;

    struct Key {
        Handle m_Shader;
        size_t m_Pass, m_Room;
        bool m_HasLightmap;
        bool operator<(const Key& o) const {
            return std::tie(m_Shader.m_Id, m_Shader.m_Generation, m_Pass, m_Room, m_HasLightmap) <
                   std::tie(o.m_Shader.m_Id, o.m_Shader.m_Generation, o.m_Pass, o.m_Room, o.m_HasLightmap);
        }
    };
    std::map<Key, ShaderPass> m_Passes;
};

}  // namespace game
