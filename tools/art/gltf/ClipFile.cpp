#include "art/gltf/ClipFile.h"

#include <algorithm>
#include <cmath>

#include "art/gltf/BodyFile.h"
#include "art/motion/Bake.h"
#include "art/motion/Tracks.h"

namespace art {
namespace {

// A millimetre and half a degree, less what is lost when turns are stored in 16 bits.
constexpr float MaxDistance = .0009f;                 // metres
constexpr float MaxAngle = .48f * 3.14159265f / 180;  // radians

class ClipPacker {
public:
    explicit ClipPacker(Glb& file) : m_File(file), m_Body(UnpackBody(file)), m_Metres(MetresPerHead(file)) {
        for (const Bone& bone : m_Body.Bones()) m_Nodes.push_back(FindNode(file, bone.name));
    }

    void Add(const Clip& clip) {
        const std::vector<Frame> frames = Bake(m_Body, clip);
        const std::vector<BoneTrack> tracks =
            ReduceToKeys(m_Body, frames, {MaxDistance / m_Metres, MaxAngle});
        m_Animation = {{"name", clip.name}, {"channels", Json::array()}, {"samplers", Json::array()}};
        AddRoot(frames);
        for (size_t i = 0; i < tracks.size(); i++) {
            const BoneTrack& track = tracks[i];
            if (!track.moves.empty()) AddMoves(m_Nodes[i], track.moveKeys, track.moves);
            AddTurns(m_Nodes[i], track.turnKeys, track.turns);
            if (!track.scales.empty()) {
                AddChannel(m_Nodes[i], "scale", track.scaleKeys, BytesOf(track.scales), Component::Float,
                           "VEC3");
            }
        }
        m_Animation["extras"] = Extras(clip, frames);
        m_File.Add("animations", std::move(m_Animation));
    }

    // One view for the data of all clips.
    void Finish() {
        const int view = m_File.AddView(m_Data);
        for (size_t i = m_FirstAccessor; i < m_File.json["accessors"].size(); i++)
            m_File.json["accessors"][i]["bufferView"] = view;
    }

private:
    template <typename T>
    static std::string BytesOf(const std::vector<T>& items) {
        return {reinterpret_cast<const char*>(items.data()), items.size() * sizeof(T)};
    }

    void AddRoot(const std::vector<Frame>& frames) {
        std::vector<vec3> way;
        for (const Frame& frame : frames) way.push_back(frame.root);
        const std::vector<int> keys = KeysOfWay(way, [&](int) { return MaxDistance * .25f / m_Metres; });
        AddMoves(FindNode(m_File, "Root"), keys, Pick(way, keys));
    }

    void AddMoves(int node, const std::vector<int>& keys, std::vector<vec3> moves) {
        for (vec3& move : moves) move *= m_Metres;
        AddChannel(node, "translation", keys, BytesOf(moves), Component::Float, "VEC3");
    }

    void AddTurns(int node, const std::vector<int>& keys, const std::vector<quat>& turns) {
        std::vector<glm::i16vec4> packed;
        for (const quat turn : turns) {
            const vec4 scaled = glm::round(vec4(turn.x, turn.y, turn.z, turn.w) * 32767.f);
            packed.push_back(glm::i16vec4(scaled));
        }
        AddChannel(node, "rotation", keys, BytesOf(packed), Component::Int16, "VEC4");
    }

    void AddChannel(int node, const char* path, const std::vector<int>& keys, const std::string& values,
                    Component component, const char* type) {
        std::vector<float> times;
        for (const int key : keys) times.push_back(float(key) / FramesPerSecond);
        const int input = AddData(BytesOf(times), times.size(), Component::Float, "SCALAR");
        m_File.json["accessors"][size_t(input)]["min"] = Json::array({Short(times.front())});
        m_File.json["accessors"][size_t(input)]["max"] = Json::array({Short(times.back())});
        const int output = AddData(values, keys.size(), component, type);
        m_Animation["channels"].push_back(
            {{"sampler", m_Animation["samplers"].size()}, {"target", {{"node", node}, {"path", path}}}});
        m_Animation["samplers"].push_back({{"input", input}, {"output", output}});
    }

    // Equal data is stored once: many tracks share their times, and many bones stand still.
    int AddData(const std::string& bytes, size_t count, Component component, const char* type) {
        const auto [known, isNew] = m_Known.try_emplace(type + bytes, 0);
        if (isNew) {
            known->second =
                m_File.AddAccessor(0, m_Data.size(), count, component, type, component == Component::Int16);
            m_FirstAccessor = std::min(m_FirstAccessor, size_t(known->second));
            m_Data += bytes;
        }
        return known->second;
    }

    Json Extras(const Clip& clip, const std::vector<Frame>& frames) const {
        Json extras;
        extras["loop"] = clip.loop;
        if (clip.speed != 0) extras["speed"] = Short(clip.speed * m_Body.LegLength() * m_Metres);
        if (!clip.events.empty()) {
            Json events = Json::array();
            for (const Event& event : clip.events)
                events.push_back({{"time", Short(event.time)}, {"name", event.name}});
            extras["events"] = events;
        }
        vec3 low(1e9f), high(-1e9f);
        for (const Frame& frame : frames) m_Body.Enclose(frame.bones, low, high);
        extras["bounds"] = {{"min", Short(low * m_Metres)}, {"max", Short(high * m_Metres)}};
        return extras;
    }

    Glb& m_File;
    const Body m_Body;
    const float m_Metres;
    std::vector<int> m_Nodes;
    Json m_Animation;
    std::string m_Data;
    std::map<std::string, int> m_Known;
    size_t m_FirstAccessor = size_t(-1);
};

}  // namespace

void PackClips(const std::vector<Clip>& clips, Glb& file) {
    file.DropAnimations();
    ClipPacker packer(file);
    for (const Clip& clip : clips) packer.Add(clip);
    packer.Finish();
}

}  // namespace art
