#pragma once

#include <tiny_gltf.h>

#include <stdexcept>
#include <string>
#include <vector>

#include "base/Maths.h"

namespace game {

// Files are right-handed, the game is not: x changes its side.
inline Vec3 ToGame(Vec3 v) { return {-v.x, v.y, v.z}; }
inline Quat ToGame(Quat q) { return {q.x, -q.y, -q.z, q.w}; }

// A glTF file. What points outside of it or is of the wrong shape throws.
class GltfFile {
public:
    explicit GltfFile(const std::string& bytes);

    const tinygltf::Model* operator->() const { return &m_File; }

    // The nodes of the scene, parents before what hangs below them. The first one stands for the whole file.
    struct Node {
        int m_Index;   // in the file; -1: the file has several that stand at the top
        int m_Parent;  // in this list; -1: none
        std::string m_Name;
        std::string m_Path;  // from the first one
        Vec3 m_Position;     // in the game's space, like the rest
        Quat m_Rotation;
        Vec3 m_Scale{1, 1, 1};
    };
    const std::vector<Node>& GetNodes() const { return m_Nodes; }
    int FindNode(int index) const;  // its place in this list; -1 when it is not in the scene

    template <class T>
    static const T& At(const std::vector<T>& list, int index, const char* what) {
        if (index >= 0 && static_cast<size_t>(index) < list.size()) return list[static_cast<size_t>(index)];
        throw std::runtime_error("it has no " + (what + (" " + std::to_string(index))));
    }

    // All numbers of an accessor as they are stored, `width` for each element.
    std::vector<float> ReadFloats(int accessor, size_t width) const;
    std::vector<uint32_t> ReadIndexes(int accessor, size_t limit) const;  // all below the limit

    // What programs add to the standard; a missing entry is empty.
    static const tinygltf::Value& Extra(const tinygltf::Value& extras, const std::string& name);

private:
    void ListNodes();
    void AddNode(int index, int parent, int depth);
    bool IsPlainRoot(int index) const;
    struct Data {
        const unsigned char* m_Start;
        size_t m_Stride;
        size_t m_Count;
        int m_Component;
        bool m_Normalized;
    };
    Data Find(int accessor, size_t width) const;

    tinygltf::Model m_File;
    std::vector<Node> m_Nodes;
    std::vector<int> m_Places;  // of the file's nodes in the list
};

}  // namespace game
