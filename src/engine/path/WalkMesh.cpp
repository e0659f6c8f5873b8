#include "engine/path/WalkMesh.h"

#include <Recast.h>

#include <bit>
#include <cmath>

#include "base/Log.h"
#include "engine/Settings.h"
#include "engine/physics/BoundsTree.h"

// The settings were measured: with a climb of 3 cells of 0.1 some ways led over edges that nobody climbs, and
// eroding by less than the radius left walkers stuck at corners.

namespace game {
namespace {

template <class T>
using Owned = std::unique_ptr<T, void (*)(T*)>;

struct Grid {
    Vec3 m_Low, m_High;
    float m_Cell, m_CellHeight;
    int m_Wide, m_Deep;  // in tiles

    float TileSize(int cells) const { return m_Cell * static_cast<float>(cells); }
};

// What the tiles are built from, and how.
class TileBuilder {
public:
    TileBuilder(const WalkMap::Source& source, float radius, const Grid& grid, int tileCells)
        : m_Source(source), m_Grid(grid), m_TileCells(tileCells) {
        m_Radius = static_cast<int>(std::ceil(radius / grid.m_Cell - 1e-3f));
        m_Border = m_Radius + 3;
        m_Climb = std::max(static_cast<int>(settings::kStepHeight / grid.m_CellHeight + 1e-3f) - 1, 1);
        m_Height = static_cast<int>(std::ceil(settings::kWalkerHeight / grid.m_CellHeight));
        std::vector<Bounds> bounds;
        for (const auto* triangles : {&source.m_Ground, &source.m_Others})
            for (const Triangle& triangle : *triangles) bounds.push_back(triangle.GetBounds());
        m_Tree.Build(bounds);
    }

    Owned<rcHeightfieldLayerSet> Build(int x, int z) {
        const float size = m_Grid.TileSize(m_TileCells), border = m_Grid.TileSize(m_Border);
        const Vec3 corner =
            m_Grid.m_Low + Vec3{size * static_cast<float>(x), 0, size * static_cast<float>(z)};
        const Vec3 low = corner - Vec3{border, 0, border};
        const Vec3 high{corner.x + size + border, m_Grid.m_High.y, corner.z + size + border};
        const int cells = m_TileCells + 2 * m_Border;

        Owned<rcHeightfield> field(rcAllocHeightfield(), rcFreeHeightField);
        rcCreateHeightfield(&m_Context, *field, cells, cells, &low.x, &high.x, m_Grid.m_Cell,
                            m_Grid.m_CellHeight);
        Draw({low, high}, *field);
        rcFilterLedgeSpans(&m_Context, m_Height, m_Climb, *field);
        rcFilterWalkableLowHeightSpans(&m_Context, m_Height, *field);

        Owned<rcCompactHeightfield> open(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
        rcBuildCompactHeightfield(&m_Context, m_Height, m_Climb, *field, *open);
        for (const Block& block : m_Source.m_Blocks) Fill(block, {low, high}, *open);
        if (m_Radius) rcErodeWalkableArea(&m_Context, m_Radius, *open);

        Owned<rcHeightfieldLayerSet> layers(rcAllocHeightfieldLayerSet(), rcFreeHeightfieldLayerSet);
        rcBuildHeightfieldLayers(&m_Context, *open, m_Border, m_Height, *layers);
        return layers;
    }

private:
    void Draw(const Bounds& region, rcHeightfield& field) {
        const auto steepest = std::cos(settings::kSteepestSlope * 0.0174532925f);
        m_Corners.clear();
        m_Indexes.clear();
        m_Areas.clear();
        m_Tree.Find(region, [&](uint32_t found) {
            const size_t index = m_Tree.Order()[found], ground = m_Source.m_Ground.size();
            const bool isGround = index < ground;
            const Triangle& triangle =
                isGround ? m_Source.m_Ground[index] : m_Source.m_Others[index - ground];
            for (const Vec3 corner : triangle.m_Corners) {
                m_Indexes.push_back(static_cast<int>(m_Corners.size()));
                m_Corners.push_back(corner);
            }
            m_Areas.push_back(isGround && triangle.m_Normal.y >= steepest ? RC_WALKABLE_AREA : RC_NULL_AREA);
        });
        if (!m_Areas.empty())
            rcRasterizeTriangles(&m_Context, &m_Corners[0].x, static_cast<int>(m_Corners.size()),
                                 m_Indexes.data(), m_Areas.data(), static_cast<int>(m_Areas.size()), field,
                                 m_Climb);
    }

    // Nobody walks inside a block; low ones are climbed. Its footprint counts, so tilted ones fill a bit
    // more.
    void Fill(const Block& block, const Bounds& region, rcCompactHeightfield& open) {
        const Bounds bounds = block.GetBounds();
        if (!bounds.Meets(region) || bounds.m_High.y - bounds.m_Low.y <= settings::kStepHeight) return;
        const Vec3 x = block.m_Half[0], z = block.m_Half[2], centre = block.m_Centre;
        const Vec3 corners[] = {centre - x - z, centre - x + z, centre + x + z, centre + x - z};
        rcMarkConvexPolyArea(&m_Context, &corners[0].x, 4, bounds.m_Low.y - settings::kWalkerHeight,
                             bounds.m_High.y - 2 * m_Grid.m_CellHeight, RC_NULL_AREA, open);
    }

    const WalkMap::Source& m_Source;
    const Grid m_Grid;
    const int m_TileCells;
    int m_Radius, m_Border, m_Climb, m_Height;  // in cells
    BoundsTree m_Tree;
    rcContext m_Context{false};
    std::vector<Vec3> m_Corners;
    std::vector<int> m_Indexes;
    std::vector<unsigned char> m_Areas;
};

// Of huge worlds the cells grow.
Grid MakeGrid(const WalkMap::Source& source, float cell, float cellHeight, int tileCells) {
    constexpr int kMostTiles = 4096;
    constexpr float kMostHeights = 8000;
    Bounds all;
    for (const Triangle& triangle : source.m_Ground) all.Add(triangle.GetBounds());
    Grid grid{all.m_Low - Vec3{0, 1, 0}, all.m_High + Vec3{0, 3, 0}, cell, cellHeight, 0, 0};
    grid.m_CellHeight = std::max(cellHeight, (grid.m_High.y - grid.m_Low.y) / kMostHeights);
    const auto count = [&](float length) {
        return static_cast<int>(std::min(std::ceil(length / grid.TileSize(tileCells)), 1e6f));
    };
    while (true) {
        grid.m_Wide = std::max(count(all.m_High.x - all.m_Low.x), 1);
        grid.m_Deep = std::max(count(all.m_High.z - all.m_Low.z), 1);
        if (int64_t{grid.m_Wide} * grid.m_Deep <= kMostTiles) return grid;
        grid.m_Cell *= 2;
    }
}

}  // namespace

WalkMap::Mesh::Mesh(const Source& source, float radius) {
    if (source.m_Ground.empty()) return;
    const Grid grid = MakeGrid(source, kCell, kCellHeight, kTileCells);
    TileBuilder builder(source, radius, grid, kTileCells);
    struct Layer {
        unsigned char* m_Data;
        int m_Size;
    };
    std::vector<Layer> layers;
    for (int z = 0; z < grid.m_Deep; ++z)
        for (int x = 0; x < grid.m_Wide; ++x) {
            const auto set = builder.Build(x, z);
            for (int i = 0; i < set->nlayers; ++i) {
                const rcHeightfieldLayer& layer = set->layers[i];
                dtTileCacheLayerHeader header{};
                header.magic = DT_TILECACHE_MAGIC;
                header.version = DT_TILECACHE_VERSION;
                header.tx = x;
                header.ty = z;
                header.tlayer = i;
                std::memcpy(header.bmin, layer.bmin, sizeof header.bmin);
                std::memcpy(header.bmax, layer.bmax, sizeof header.bmax);
                header.width = static_cast<unsigned char>(layer.width);
                header.height = static_cast<unsigned char>(layer.height);
                header.minx = static_cast<unsigned char>(layer.minx);
                header.maxx = static_cast<unsigned char>(layer.maxx);
                header.miny = static_cast<unsigned char>(layer.miny);
                header.maxy = static_cast<unsigned char>(layer.maxy);
                header.hmin = static_cast<unsigned short>(layer.hmin);
                header.hmax = static_cast<unsigned short>(layer.hmax);
                Layer made{};
                if (dtStatusSucceed(dtBuildTileCacheLayer(&m_Plain, &header, layer.heights, layer.areas,
                                                          layer.cons, &made.m_Data, &made.m_Size)))
                    layers.push_back(made);
            }
        }

    // A polygon's number holds its tile in some bits and its place there in the rest of 22.
    const int tileBits = std::max(static_cast<int>(std::bit_width(layers.size())), 1);
    dtTileCacheParams tiles{};
    std::memcpy(tiles.orig, &grid.m_Low, sizeof tiles.orig);
    tiles.cs = grid.m_Cell;
    tiles.ch = grid.m_CellHeight;
    tiles.width = tiles.height = kTileCells;
    tiles.walkableHeight = settings::kWalkerHeight;
    tiles.walkableRadius = radius;
    tiles.walkableClimb = settings::kStepHeight;
    tiles.maxSimplificationError = 1.1f;
    tiles.maxTiles = 1 << tileBits;
    tiles.maxObstacles = 1024;
    dtNavMeshParams mesh{};
    std::memcpy(mesh.orig, &grid.m_Low, sizeof mesh.orig);
    mesh.tileWidth = mesh.tileHeight = grid.TileSize(kTileCells);
    mesh.maxTiles = 1 << tileBits;
    mesh.maxPolys = 1 << std::min(22 - tileBits, 16);
    const bool made = dtStatusSucceed(m_Tiles->init(&tiles, &m_Memory, &m_Plain, &m_AllWalkable)) &&
                      dtStatusSucceed(m_Mesh->init(&mesh)) &&
                      dtStatusSucceed(m_Query->init(m_Mesh.get(), 8192));
    for (const Layer& layer : layers)
        if (!made || dtStatusFailed(
                         m_Tiles->addTile(layer.m_Data, layer.m_Size, DT_COMPRESSEDTILE_FREE_DATA, nullptr)))
            dtFree(layer.m_Data);
    if (!made) {
        LogError("the walkable ground of this map cannot be built");
        return;
    }
    for (int z = 0; z < grid.m_Deep; ++z)
        for (int x = 0; x < grid.m_Wide; ++x) m_Tiles->buildNavMeshTilesAt(x, z, m_Mesh.get());
    m_IsEmpty = layers.empty();
}

void WalkMap::Mesh::Refresh() const {
    bool done = !m_Changed;
    while (!done)
        if (dtStatusFailed(m_Tiles->update(0, m_Mesh.get(), &done))) break;
    m_Changed = false;
}

}  // namespace game
