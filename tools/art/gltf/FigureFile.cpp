#include "art/gltf/FigureFile.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace art {
namespace {

// One vertex as it lies in the file.
struct PackedVertex {
    vec3 place;
    vec3 normal;
    glm::u16vec4 colour;
    glm::u16vec2 light;  // occlusion, edge
    glm::u8vec4 bones;
    glm::u8vec4 weights;
};
static_assert(sizeof(PackedVertex) == 44);

uint16_t Unit(float value) { return uint16_t(std::clamp(value, 0.f, 1.f) * 65535 + .5f); }

template <typename T>
std::string_view BytesOf(const std::vector<T>& items) {
    return {reinterpret_cast<const char*>(items.data()), items.size() * sizeof(T)};
}

class FigurePacker {
public:
    FigurePacker(const Figure& figure, const Model& model)
        : m_Figure(figure), m_Model(model), m_Bind(figure.skeleton.Bind()) {}

    Glb Pack() {
        AddMaterials();
        const bool thing = m_Figure.skeleton.IsThing();
        m_Skinned = m_Figure.skeleton.bones.size() > 1;

        const int top = AddNode(m_Figure.name, mat4(1));
        Json& extras = m_File.json["nodes"][size_t(top)]["extras"];
        extras["metresPerHead"] = Short(m_Figure.metres);
        extras["bounds"] = Bounds();
        if (!m_Figure.lamps.empty()) extras["lamps"] = Lamps();

        // The way of the whole figure has a node of its own; things have their bone Root for that. Turn is
        // for the game, which shows a fighter's face while he looks aside.
        const int root = thing ? top : AddNode("Root", mat4(1), AddNode("Turn", mat4(1), top));
        if (!thing) m_File.json["nodes"][size_t(root)]["extras"]["travels"] = true;
        if (!thing) AddStandingPoints(root);  // before those of what hangs on the bones: the first one counts
        AddBones(root);
        AddPoints();
        if (thing) AddStandingPoints(m_BoneNodes[0]);

        const int skin = m_Skinned ? AddSkin() : -1;
        const int far = AddMeshNode(m_Figure.name + ".far", m_Model.far, skin);
        const int near = AddMeshNode(m_Figure.name + ".near", m_Model.near, skin);
        // Joints alone place a skinned mesh, so it may hang anywhere; things carry theirs with them.
        AddChild(m_Skinned ? top : m_BoneNodes[0], near);
        m_File.Add("scenes", {{"nodes", {top}}});
        // The far mesh stands outside the scene: programs that know no levels of detail show one figure.
        m_File.json["nodes"][size_t(near)]["extensions"]["MSFT_lod"]["ids"] = Json::array({far});
        m_File.json["extensionsUsed"] = Json::array({"MSFT_lod"});
        if (thing) AddPoses();
        return std::move(m_File);
    }

private:
    void AddMaterials() {
        for (const Part& part : m_Figure.parts) {
            const bool metal = part.kind == Kind::Metal, glow = part.kind == Kind::Glow;
            Json material = {{"name", part.name},
                             {"pbrMetallicRoughness",
                              {{"metallicFactor", metal ? .5 : 0}, {"roughnessFactor", metal ? .35 : .8}}}};
            if (glow) {
                const vec3 colour = (part.top + part.bottom) * .5f;
                material["emissiveFactor"] = Short(colour * colour);
            }
            material["extras"] = {{"kind", NameOf(part.kind)}, {"outline", Short(part.outline)}};
            m_File.Add("materials", std::move(material));
        }
    }

    int AddNode(const std::string& name, const mat4& local, int parent = -1) {
        Json node;
        node["name"] = name;
        const vec3 at = Place(local) * m_Figure.metres;
        const quat turn = glm::normalize(glm::quat_cast(mat3(local)));
        if (at != vec3(0)) node["translation"] = Short(at);
        if (std::abs(turn.w) < .9999999f) node["rotation"] = Short(turn);
        const int index = m_File.Add("nodes", std::move(node));
        if (parent >= 0) AddChild(parent, index);
        return index;
    }

    void AddChild(int parent, int child) {
        m_File.json["nodes"][size_t(parent)]["children"].push_back(child);
    }

    void AddBones(int root) {
        for (const Bone& bone : m_Figure.skeleton.bones) {
            const mat4 local = Placed(JointTurn(bone.name, bone.bindAngles), bone.offset);
            m_BoneNodes.push_back(
                AddNode(bone.name, local, bone.parent < 0 ? root : m_BoneNodes[size_t(bone.parent)]));
        }
        const int rig = m_Figure.skeleton.Find("FootR");
        for (size_t bone = size_t(rig + 1); rig >= 0 && bone < m_BoneNodes.size(); bone++)
            m_File.json["nodes"][size_t(m_BoneNodes[bone])]["extras"]["hangs"] = Hanging(int(bone));
    }

    // A hanging bone's rest turn, and its tip: twice as far as the middle of what it carries.
    Json Hanging(int bone) const {
        const mat4 toBone = glm::inverse(m_Bind[size_t(bone)]);
        vec3 sum(0);
        float weight = 0;
        for (const PartMesh& part : m_Model.near) {
            for (const uvec3& triangle : part.triangles) {
                const Vertex* corners[] = {&part.vertices[triangle.x], &part.vertices[triangle.y],
                                           &part.vertices[triangle.z]};
                const float area = glm::length(
                    glm::cross(corners[1]->place - corners[0]->place, corners[2]->place - corners[0]->place));
                for (const Vertex* corner : corners) {
                    for (int k = 0; k < 4; k++) {
                        const float share = corner->bones[k] == bone ? area * float(corner->weights[k]) : 0;
                        sum += Transform(toBone, corner->place) * share;
                        weight += share;
                    }
                }
            }
        }
        vec3 rest(0);
        if (const auto idle = m_Figure.poses.find("idle"); idle != m_Figure.poses.end()) {
            const auto angles = idle->second.find(m_Figure.skeleton.bones[size_t(bone)].name);
            rest = angles == idle->second.end() ? rest : angles->second;
        }
        return {{"tip", Short(sum * (2 * m_Figure.metres / std::max(weight, 1e-6f)))},
                {"rest", Short(glm::quat_cast(Euler(rest)))}};
    }

    void AddPoints() {
        for (const AttachPoint& point : m_Figure.points) {
            const bool right = IsRight(point.bone);
            const vec3 side = right ? vec3(-1, 1, 1) : vec3(1);
            const vec3 turn = right ? vec3(1, -1, -1) : vec3(1);
            const int bone = m_BoneNodes[size_t(m_Figure.skeleton.Find(point.bone))];
            const int node = AddNode(point.name, Placed(Euler(point.angles * turn), point.at * side), bone);
            Json& entry = m_File.json["nodes"][size_t(node)];
            if (std::abs(point.scale - 1) > 1e-5f) entry["scale"] = Short(vec3(point.scale));
            if (!point.holds.empty()) {
                entry["extras"]["holds"] = point.holds;
                entry["extras"]["reach"] = {Short(point.reach.x * m_Figure.metres),
                                            Short(point.reach.y * m_Figure.metres)};
            }
        }
    }

    // These follow the whole figure and not its bones, so that a sign above the head does not nod with it.
    void AddStandingPoints(int root) {
        float top = 0;
        for (const PartMesh& part : m_Model.near)
            for (const Vertex& vertex : part.vertices) top = std::max(top, vertex.place.y);
        const std::pair<const char*, float> heights[] = {
            {"Point_Top", top}, {"Point_Center", top / 2}, {"Point_Bottom", 0.f}};
        for (const auto& [name, height] : heights)
            if (!HasPoint(name)) AddNode(name, Moved(vec3(0, height, 0)), root);
    }

    bool HasPoint(const std::string& name) const {
        return std::any_of(m_Figure.points.begin(), m_Figure.points.end(),
                           [&](const AttachPoint& point) { return point.name == name; });
    }

    int AddSkin() {
        std::vector<mat4> toBone;
        for (const mat4& placed : m_Bind) {
            mat4 metric = placed;
            metric[3] = vec4(Place(placed) * m_Figure.metres, 1);
            toBone.push_back(glm::inverse(metric));
            for (int column = 0; column < 4; column++)
                toBone.back()[column][3] = column == 3 ? 1.f : 0.f;  // the standard wants this row exact
        }
        const int view = m_File.AddView(BytesOf(toBone));
        const int accessor = m_File.AddAccessor(view, 0, toBone.size(), Component::Float, "MAT4", false);
        return m_File.Add("skins", {{"joints", m_BoneNodes}, {"inverseBindMatrices", accessor}});
    }

    int AddMeshNode(const std::string& name, const std::vector<PartMesh>& parts, int skin) {
        std::vector<PackedVertex> vertices;
        std::vector<uint16_t> indices;
        for (const PartMesh& part : parts) {
            for (const Vertex& v : part.vertices) {
                vertices.push_back({v.place * m_Figure.metres, v.normal,
                                    glm::u16vec4(Unit(v.colour.x), Unit(v.colour.y), Unit(v.colour.z), 65535),
                                    glm::u16vec2(Unit(v.occlusion), Unit(v.edge)), v.bones, v.weights});
            }
            for (const uvec3& triangle : part.triangles)
                for (int k = 0; k < 3; k++) indices.push_back(uint16_t(triangle[k]));
            if (part.vertices.size() > 65535)
                throw std::runtime_error(m_Figure.name + " has a part with too many points");
        }
        const int vertexView = m_File.AddView(BytesOf(vertices), sizeof(PackedVertex));
        const int indexView = m_File.AddView(BytesOf(indices));
        Json primitives = Json::array();
        size_t vertex = 0, index = 0;
        for (size_t i = 0; i < parts.size(); i++) {
            const size_t count = parts[i].vertices.size();
            if (parts[i].triangles.empty()) continue;
            Json attributes = AddAttributes(vertexView, vertex, std::span(vertices).subspan(vertex, count));
            const size_t corners = parts[i].triangles.size() * 3;
            const int triangles = m_File.AddAccessor(indexView, index * sizeof(uint16_t), corners,
                                                     Component::Uint16, "SCALAR", false);
            primitives.push_back({{"attributes", attributes}, {"indices", triangles}, {"material", i}});
            vertex += count;
            index += corners;
        }
        const int mesh = m_File.Add("meshes", {{"name", name}, {"primitives", primitives}});
        Json node = {{"name", name}, {"mesh", mesh}};
        if (skin >= 0) node["skin"] = skin;
        return m_File.Add("nodes", std::move(node));
    }

    Json AddAttributes(int view, size_t first, std::span<const PackedVertex> vertices) {
        const auto add = [&](size_t field, Component component, const char* type, bool normalized) {
            return m_File.AddAccessor(view, first * sizeof(PackedVertex) + field, vertices.size(), component,
                                      type, normalized);
        };
        vec3 low(1e9f), high(-1e9f);
        for (const PackedVertex& vertex : vertices) {
            low = glm::min(low, vertex.place);
            high = glm::max(high, vertex.place);
        }
        Json attributes;
        const int places = add(offsetof(PackedVertex, place), Component::Float, "VEC3", false);
        m_File.json["accessors"][size_t(places)]["min"] = Short(low);
        m_File.json["accessors"][size_t(places)]["max"] = Short(high);
        attributes["POSITION"] = places;
        attributes["NORMAL"] = add(offsetof(PackedVertex, normal), Component::Float, "VEC3", false);
        attributes["COLOR_0"] = add(offsetof(PackedVertex, colour), Component::Uint16, "VEC4", true);
        attributes["_LIGHT"] = add(offsetof(PackedVertex, light), Component::Uint16, "VEC2", true);
        if (m_Skinned) {
            attributes["JOINTS_0"] = add(offsetof(PackedVertex, bones), Component::Uint8, "VEC4", false);
            attributes["WEIGHTS_0"] = add(offsetof(PackedVertex, weights), Component::Uint8, "VEC4", true);
        }
        return attributes;
    }

    // The states of a thing - a lid open or closed - are animations of a single moment.
    void AddPoses() {
        for (const auto& [name, pose] : m_Figure.poses) {
            Json animation = {{"name", name}, {"channels", Json::array()}, {"samplers", Json::array()}};
            for (size_t i = 0; i < m_BoneNodes.size(); i++) {
                const Bone& bone = m_Figure.skeleton.bones[i];
                if (const auto angles = pose.find(bone.name); angles != pose.end()) {
                    const quat turn = glm::quat_cast(JointTurn(bone.name, angles->second));
                    AddMoment(m_BoneNodes[i], "rotation", {turn.x, turn.y, turn.z, turn.w}, animation);
                }
                if (const auto move = pose.find(bone.name + "+"); move != pose.end()) {
                    const vec3 at = (bone.offset + move->second) * m_Figure.metres;
                    AddMoment(m_BoneNodes[i], "translation", {at.x, at.y, at.z}, animation);
                }
            }
            if (!animation["channels"].empty()) m_File.Add("animations", std::move(animation));
        }
    }

    void AddMoment(int node, const char* path, std::vector<float> value, Json& animation) {
        const char* type = value.size() == 4 ? "VEC4" : "VEC3";
        value.insert(value.begin(), 0.f);  // its time
        const int view = m_File.AddView(BytesOf(value));
        const int input = m_File.AddAccessor(view, 0, 1, Component::Float, "SCALAR", false);
        m_File.json["accessors"][size_t(input)]["min"] = Json::array({0});
        m_File.json["accessors"][size_t(input)]["max"] = Json::array({0});
        const int output = m_File.AddAccessor(view, sizeof(float), 1, Component::Float, type, false);
        animation["channels"].push_back(
            {{"sampler", animation["samplers"].size()}, {"target", {{"node", node}, {"path", path}}}});
        animation["samplers"].push_back({{"input", input}, {"output", output}});
    }

    Json Bounds() const {
        vec3 low(1e9f), high(-1e9f);
        for (const PartMesh& part : m_Model.near) {
            for (const Vertex& vertex : part.vertices) {
                low = glm::min(low, vertex.place);
                high = glm::max(high, vertex.place);
            }
        }
        return {{"min", Short(low * m_Figure.metres)}, {"max", Short(high * m_Figure.metres)}};
    }

    Json Lamps() const {
        Json lamps = Json::array();
        for (const Lamp& lamp : m_Figure.lamps) {
            lamps.push_back({{"at", Short(lamp.at * m_Figure.metres)},
                             {"radius", Short(lamp.radius * m_Figure.metres)},
                             {"strength", Short(lamp.strength)},
                             {"colour", Short(lamp.colour * lamp.colour)}});
        }
        return lamps;
    }

    const Figure& m_Figure;
    const Model& m_Model;
    const std::vector<mat4> m_Bind;
    std::vector<int> m_BoneNodes;
    bool m_Skinned = false;
    Glb m_File;
};

}  // namespace

Glb PackFigure(const Figure& figure, const Model& model) { return FigurePacker(figure, model).Pack(); }

}  // namespace art
