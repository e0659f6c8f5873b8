#pragma once

#include <map>

#include "engine/Asset.h"
#include "engine/Object.h"

namespace game {

// What forms are made of. A stand-in until forms are loaded here: it keeps what it is given.
class UIPrefabLoader {
public:
    static UIPrefabLoader& Singleton() {
        static UIPrefabLoader loader;
        return loader;
    }

    void SetMaskRoot(Ptr<Object> mask) { m_MaskRoot = mask; }
    void SetShader(const std::string& assetName, Asset& shader) { m_Shaders[assetName] = &shader; }

private:
    Ref<Object> m_MaskRoot;
    std::map<std::string, Ref<Asset>> m_Shaders;
};

}  // namespace game
