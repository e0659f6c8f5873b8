#pragma once

#include <DetourCommon.h>
#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <DetourNavMeshQuery.h>
#include <DetourTileCache.h>
#include <DetourTileCacheBuilder.h>

#include <cstring>

#include "engine/path/WalkMap.h"

namespace game {

// The library's own things behind a WalkMap.
struct WalkMap::Mesh {
    static constexpr float kCell = 0.2f, kCellHeight = 0.05f;
    static constexpr int kTileCells = 80;

    // Layers of ground are kept as they are: compressing them costs more than it saves.
    struct Plain final : dtTileCacheCompressor {
        int maxCompressedSize(int size) override { return size; }
        dtStatus compress(const unsigned char* from, int size, unsigned char* to, int,
                          int* written) override {
            std::memcpy(to, from, static_cast<size_t>(size));
            *written = size;
            return DT_SUCCESS;
        }
        dtStatus decompress(const unsigned char* from, int size, unsigned char* to, int room,
                            int* written) override {
            if (size > room) return DT_FAILURE;
            std::memcpy(to, from, static_cast<size_t>(size));
            *written = size;
            return DT_SUCCESS;
        }
    };
    struct AllWalkable final : dtTileCacheMeshProcess {
        void process(dtNavMeshCreateParams* mesh, unsigned char* areas, unsigned short* flags) override {
            for (int i = 0; i < mesh->polyCount; ++i) {
                areas[i] = 0;
                flags[i] = 1;
            }
        }
    };

    Mesh(const Source& source, float radius);
    void Refresh() const;  // after cuts

    Plain m_Plain;
    AllWalkable m_AllWalkable;
    dtTileCacheAlloc m_Memory;
    std::unique_ptr<dtTileCache, void (*)(dtTileCache*)> m_Tiles{dtAllocTileCache(), dtFreeTileCache};
    std::unique_ptr<dtNavMesh, void (*)(dtNavMesh*)> m_Mesh{dtAllocNavMesh(), dtFreeNavMesh};
    std::unique_ptr<dtNavMeshQuery, void (*)(dtNavMeshQuery*)> m_Query{dtAllocNavMeshQuery(),
                                                                       dtFreeNavMeshQuery};
    dtQueryFilter m_Filter;
    bool m_IsEmpty = true;
    mutable bool m_Changed = false;
};

}  // namespace game
