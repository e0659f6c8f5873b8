#include "engine/motion/ClipReader.h"

#include <algorithm>
#include <map>
#include <optional>

namespace game {
namespace {

constexpr float kLongest = 600;  // seconds

// The keys of one value of one bone.
class Track {
public:
    Track(const GltfFile& file, const tinygltf::Animation& clip, const tinygltf::AnimationChannel& channel)
        : m_Width(channel.target_path == "rotation" ? 4 : 3) {
        const tinygltf::AnimationSampler& sampler = GltfFile::At(clip.samplers, channel.sampler, "sampler");
        m_Steps = sampler.interpolation == "STEP";
        m_Curves = sampler.interpolation == "CUBICSPLINE";
        m_Times = file.ReadFloats(sampler.input, 1);
        m_Values = file.ReadFloats(sampler.output, m_Width);
        if (m_Times.empty() || m_Values.size() < m_Times.size() * m_Width * (m_Curves ? 3 : 1))
            throw std::runtime_error("clip " + clip.name + " has a track without values");
    }

    float GetEnd() const { return m_Times.back(); }

    Vec3 GetVector(float time) const {
        float v[4];
        Get(time, v);
        return {v[0], v[1], v[2]};
    }
    Quat GetQuat(float time) const {
        float q[4];
        Get(time, q);
        return Quat{q[0], q[1], q[2], q[3]}.Unit();
    }

private:
    void Get(float time, float* value) const {
        const auto after = std::upper_bound(m_Times.begin(), m_Times.end(), time);
        const size_t next = static_cast<size_t>(after - m_Times.begin());
        const size_t to = std::min(next, m_Times.size() - 1), from = next == 0 ? 0 : next - 1;
        const float span = m_Times[to] - m_Times[from], part = span > 0 ? (time - m_Times[from]) / span : 0;
        const float *a = GetKey(from), *b = GetKey(to);
        if (m_Curves) return GetCurve(a, b, span, part, value);
        if (m_Steps || part <= 0) b = a;
        if (m_Width == 4) {
            const Quat q =
                Slerp(Quat{a[0], a[1], a[2], a[3]}.Unit(), Quat{b[0], b[1], b[2], b[3]}.Unit(), part);
            value[0] = q.x, value[1] = q.y, value[2] = q.z, value[3] = q.w;
        } else {
            for (size_t k = 0; k < m_Width; ++k) value[k] = a[k] + (b[k] - a[k]) * part;
        }
    }

    const float* GetKey(size_t index) const {
        return m_Values.data() + (m_Curves ? index * 3 + 1 : index) * m_Width;
    }
    // Beside each key stand the slopes at which the curve arrives there and leaves.
    void GetCurve(const float* a, const float* b, float span, float t, float* value) const {
        const float *leaves = a + m_Width, *arrives = b - m_Width;
        const float t2 = t * t, t3 = t2 * t;
        for (size_t k = 0; k < m_Width; ++k)
            value[k] = a[k] * (2 * t3 - 3 * t2 + 1) + leaves[k] * span * (t3 - 2 * t2 + t) +
                       b[k] * (3 * t2 - 2 * t3) + arrives[k] * span * (t3 - t2);
    }

    size_t m_Width;
    bool m_Steps, m_Curves;
    std::vector<float> m_Times, m_Values;
};

// The motion of one bone in one clip; a value without keys stands as the file has it.
struct BoneTracks {
    std::optional<Track> m_Position, m_Rotation, m_Scale;
};

void Append(std::vector<float>& numbers, Vec3 v) { numbers.insert(numbers.end(), {v.x, v.y, v.z}); }

// Neighbours in a row of turns must not lie on opposite sides: q and -q are the same turn.
void Append(std::vector<float>& numbers, Quat q, const float* before) {
    if (before && q.x * before[0] + q.y * before[1] + q.z * before[2] + q.w * before[3] < 0)
        q = {-q.x, -q.y, -q.z, -q.w};
    numbers.insert(numbers.end(), {q.x, q.y, q.z, q.w});
}

std::vector<ClipEvent> ReadEvents(const tinygltf::Value& extras) {
    std::vector<ClipEvent> events;
    const tinygltf::Value& list = GltfFile::Extra(extras, "events");
    for (size_t i = 0; i < list.ArrayLen(); ++i) {
        const tinygltf::Value& event = list.Get(static_cast<int>(i));
        const tinygltf::Value& name = GltfFile::Extra(event, "name");
        const double time = GltfFile::Extra(event, "time").GetNumberAsDouble();
        if (name.IsString()) events.push_back({static_cast<float>(time), name.Get<std::string>()});
    }
    std::stable_sort(events.begin(), events.end(),
                     [](const ClipEvent& a, const ClipEvent& b) { return a.m_Time < b.m_Time; });
    return events;
}

}  // namespace

void ClipReader::Read(ClipSet& set) {
    for (const GltfFile::Node& node : m_File.GetNodes()) {
        if (ReadHanging(node, set)) continue;
        ClipSet::Bone bone{node.m_Path};
        bool isMoved = false;
        for (const tinygltf::Animation& clip : m_File->animations)
            for (const tinygltf::AnimationChannel& channel : clip.channels) {
                if (channel.target_node != node.m_Index || node.m_Parent < 0) continue;
                isMoved = true;
                bone.m_Moves |= channel.target_path == "translation";
                bone.m_Scales |= channel.target_path == "scale";
            }
        if (!isMoved) continue;
        m_Nodes.push_back(&node);
        set.m_Bones.push_back(bone);
        set.m_PoseSize += 4u + (bone.m_Moves ? 3 : 0) + (bone.m_Scales ? 3 : 0);
    }
    for (const tinygltf::Animation& clip : m_File->animations) set.m_Clips.push_back(ReadClip(clip, set));
}

// The clips of the file move such bones too, for programs that let nothing swing.
bool ClipReader::ReadHanging(const GltfFile::Node& node, ClipSet& set) const {
    if (node.m_Index < 0) return false;
    const tinygltf::Value& extras = m_File->nodes[static_cast<size_t>(node.m_Index)].extras;
    if (const tinygltf::Value& size = GltfFile::Extra(extras, "metresPerHead"); size.IsNumber())
        set.m_HeadSize = Clamp(static_cast<float>(size.GetNumberAsDouble()), 0.01f, 100);
    const tinygltf::Value& hangs = GltfFile::Extra(extras, "hangs");
    const tinygltf::Value &tip = GltfFile::Extra(hangs, "tip"), &rest = GltfFile::Extra(hangs, "rest");
    if (tip.ArrayLen() != 3 || rest.ArrayLen() != 4) return false;
    const auto number = [](const tinygltf::Value& list, int i) {
        return static_cast<float>(list.Get(i).GetNumberAsDouble());
    };
    const Quat turn{number(rest, 0), number(rest, 1), number(rest, 2), number(rest, 3)};
    set.m_Hanging.push_back(
        {node.m_Path, ToGame(Vec3{number(tip, 0), number(tip, 1), number(tip, 2)}), ToGame(turn.Unit())});
    return true;
}

Clip ClipReader::ReadClip(const tinygltf::Animation& source, const ClipSet& set) const {
    Clip clip;
    clip.m_Name = source.name;
    clip.m_Events = ReadEvents(source.extras);
    const tinygltf::Value& loop = GltfFile::Extra(source.extras, "loop");
    clip.m_Loops = loop.IsBool() && loop.Get<bool>();

    std::map<int, BoneTracks> tracks;  // by node
    for (const tinygltf::AnimationChannel& channel : source.channels) {
        BoneTracks& bone = tracks[channel.target_node];
        std::optional<Track>* track = channel.target_path == "translation" ? &bone.m_Position
                                      : channel.target_path == "rotation"  ? &bone.m_Rotation
                                      : channel.target_path == "scale"     ? &bone.m_Scale
                                                                           : nullptr;
        if (!track) continue;
        track->emplace(m_File, source, channel);
        clip.m_Length = std::max(clip.m_Length, (*track)->GetEnd());
    }
    if (clip.m_Length > kLongest) throw std::runtime_error("clip " + clip.m_Name + " is too long");

    const size_t count = static_cast<size_t>(std::ceil(clip.m_Length * Clip::kRate - 0.01f)) + 1;
    clip.m_Poses.reserve(count * set.m_PoseSize);
    for (size_t i = 0; i < count; ++i) {
        const float time = std::min(static_cast<float>(i) / Clip::kRate, clip.m_Length);
        for (size_t k = 0; k < m_Nodes.size(); ++k) {
            const GltfFile::Node& node = *m_Nodes[k];
            const BoneTracks& bone = tracks[node.m_Index];
            const Quat rotation = bone.m_Rotation ? ToGame(bone.m_Rotation->GetQuat(time)) : node.m_Rotation;
            Append(clip.m_Poses, rotation, i > 0 ? &*clip.m_Poses.end() - set.m_PoseSize : nullptr);
            if (set.m_Bones[k].m_Moves) {
                Vec3 position = bone.m_Position ? ToGame(bone.m_Position->GetVector(time)) : node.m_Position;
                if (Travels(node)) position = {node.m_Position.x, position.y, node.m_Position.z};
                Append(clip.m_Poses, position);
            }
            if (set.m_Bones[k].m_Scales)
                Append(clip.m_Poses, bone.m_Scale ? bone.m_Scale->GetVector(time) : node.m_Scale);
        }
    }
    return clip;
}

// The way of the whole figure. The game itself moves it over the ground; the clip shows only the height.
bool ClipReader::Travels(const GltfFile::Node& node) const {
    const tinygltf::Node& source = m_File->nodes[static_cast<size_t>(node.m_Index)];
    return GltfFile::Extra(source.extras, "travels").IsBool();
}

}  // namespace game
