#include "art/motion/Tracks.h"

#include <algorithm>
#include <cmath>

namespace art {
namespace {

constexpr float StandingShare = .1f;

float AngleBetween(quat a, quat b) {
    // Twice the chord: exact enough for the small angles that matter here.
    return 2 * std::min(glm::length(a - b), glm::length(a + b));
}

template <typename T>
void DropIfStill(std::vector<int>& keys, std::vector<T>& values) {
    if (std::all_of(values.begin(), values.end(), [&](const T& value) { return value == values[0]; })) {
        keys.resize(1);
        values.resize(1);
    }
}

float Share(int from, int to, int frame) { return float(frame - from) / float(to - from); }

// Works from the hips outwards. Each bone is keyed against the reduced motion of its parent, so it makes up
// for the parent's error instead of adding to it.
class KeyPicker {
public:
    KeyPicker(const Body& body, const std::vector<Frame>& frames, Tolerance tolerance)
        : m_Body(body),
          m_Frames(frames),
          m_Tolerance(tolerance),
          m_Last(int(frames.size()) - 1),
          m_Reduced(frames.size(), std::vector<mat4>(body.Bones().size())),
          m_Turns(frames.size()) {}

    std::vector<BoneTrack> Run() {
        const std::vector<Bone>& bones = m_Body.Bones();
        std::vector<float> above(bones.size(), 1), below(bones.size(), 0);
        for (size_t i = 1; i < bones.size(); i++) above[i] = above[size_t(bones[i].parent)] + 1;
        for (size_t i = bones.size(); i-- > 1;) {
            float& parent = below[size_t(bones[i].parent)];
            parent = std::max(parent, below[i] + 1);
        }
        std::vector<BoneTrack> tracks;
        for (size_t i = 0; i < bones.size(); i++) {
            // All joints of a chain share the allowed distance; the last one may use it up.
            const float share = above[i] / (above[i] + std::max(below[i] - 1, 0.f));
            tracks.push_back(ReduceBone(i, m_Tolerance.distance * std::sqrt(share)));
        }
        return tracks;
    }

private:
    BoneTrack ReduceBone(size_t bone, float distance) {
        BoneTrack track;
        if (bone == 0) ReduceMoves(distance, track);
        ReduceScales(bone, track);
        for (int frame = 0; frame <= m_Last; frame++) {
            quat turn = TurnOnParent(bone, frame);
            if (frame > 0 && glm::dot(turn, m_Turns[size_t(frame) - 1]) < 0) turn = -turn;
            m_Turns[size_t(frame)] = turn;
            PlaceJoint(bone, track, frame);
        }
        const std::vector<vec3> ends = Ends(bone);
        track.turnKeys =
            KeysOf(m_Last, [&](int from, int to) { return IsStraight(bone, ends, from, to, distance); });
        track.turns = Pick(m_Turns, track.turnKeys);
        Apply(bone, track);
        DropIfStill(track.turnKeys, track.turns);
        return track;
    }

    // What the bone must do on its reduced parent to stand as in the exact motion.
    quat TurnOnParent(size_t bone, int frame) const {
        const mat3 exact = WithoutScale(m_Frames[size_t(frame)].bones[bone]);
        const quat turn = glm::normalize(glm::quat_cast(glm::transpose(ParentTurn(bone, frame)) * exact));
        return Straightened(bone, frame, turn);
    }

    mat3 ParentTurn(size_t bone, int frame) const {
        const int parent = m_Body.Bones()[bone].parent;
        return parent < 0 ? mat3(1) : WithoutScale(m_Reduced[size_t(frame)][size_t(parent)]);
    }

    // A squashed head squashes what hangs on it too. At least that still points where it should.
    quat Straightened(size_t bone, int frame, quat turn) const {
        for (const HangingBone& hanging : m_Body.Hanging()) {
            if (size_t(hanging.bone) == bone) {
                const mat3 parent(m_Reduced[size_t(frame)][size_t(m_Body.Bones()[bone].parent)]);
                const vec3 tip = glm::normalize(hanging.tip);
                const vec3 wanted = WithoutScale(m_Frames[size_t(frame)].bones[bone]) * tip;
                return Between(turn * tip, glm::normalize(glm::inverse(parent) * wanted)) * turn;
            }
        }
        return turn;
    }

    // Even a millimetre shows as trembling where a foot stands, so all that carries it is kept closer then.
    float Care(size_t bone, int frame) const {
        const std::string& name = m_Body.Bones()[bone].name;
        const bool leg = name.starts_with("Thigh") || name.starts_with("Shin") || name.starts_with("Foot");
        for (const Side side : {Left, Right}) {
            const bool carries = bone == 0 || (leg && IsRight(name) == (side == Right));
            const Frame& now = m_Frames[size_t(frame)];
            if (carries && now.stands[side] > .99f && now.lifted[side] < .003f) return StandingShare;
        }
        return 1;
    }

    void ReduceMoves(float distance, BoneTrack& track) {
        std::vector<vec3> way;
        for (const Frame& frame : m_Frames) way.push_back(Place(frame.bones[0]));
        track.moveKeys = KeysOfWay(way, [&](int frame) { return distance * .5f * Care(0, frame); });
        track.moves = Pick(way, track.moveKeys);
    }

    void ReduceScales(size_t bone, BoneTrack& track) {
        std::vector<vec3> scales;
        bool squashed = false;
        for (const Frame& frame : m_Frames) {
            const mat4& m = frame.bones[bone];
            scales.push_back(vec3(glm::length(vec3(m[0])), glm::length(vec3(m[1])), glm::length(vec3(m[2]))));
            squashed |= glm::distance(scales.back(), vec3(1)) > 1e-3f;
        }
        if (!squashed) return;
        track.scaleKeys = KeysOfWay(scales, [&](int) { return m_Tolerance.distance * .5f; });
        track.scales = Pick(scales, track.scaleKeys);
    }

    // Where the reduced motion of the parents brings this bone's joint.
    void PlaceJoint(size_t bone, const BoneTrack& track, int frame) {
        std::vector<mat4>& reduced = m_Reduced[size_t(frame)];
        if (bone == 0) {
            const auto next = std::upper_bound(track.moveKeys.begin(), track.moveKeys.end() - 1, frame);
            const size_t to = size_t(next - track.moveKeys.begin());
            const float share = Share(track.moveKeys[to - 1], track.moveKeys[to], frame);
            reduced[0] = Moved(glm::mix(track.moves[to - 1], track.moves[to], share));
        } else {
            const Bone& own = m_Body.Bones()[bone];
            reduced[bone] = Moved(Transform(reduced[size_t(own.parent)], own.offset));
        }
    }

    std::vector<vec3> Ends(size_t bone) const {
        std::vector<vec3> ends;
        for (const Bone& child : m_Body.Bones())
            if (child.parent == int(bone)) ends.push_back(child.offset);
        return ends;
    }

    mat4 Turned(size_t bone, int frame, quat turn) const {
        const mat4& exact = m_Frames[size_t(frame)].bones[bone];
        const mat3 scale = glm::transpose(WithoutScale(exact)) * mat3(exact);
        const vec3 joint = Place(m_Reduced[size_t(frame)][bone]);
        return Placed(ParentTurn(bone, frame) * glm::mat3_cast(turn) * scale, joint);
    }

    bool IsStraight(size_t bone, const std::vector<vec3>& ends, int from, int to, float distance) const {
        for (int frame = from + 1; frame < to; frame++) {
            const quat turn = Slerp(m_Turns[size_t(from)], m_Turns[size_t(to)], Share(from, to, frame));
            const float care = Care(bone, frame);
            if (AngleBetween(turn, m_Turns[size_t(frame)]) > m_Tolerance.angle * care) return false;
            const mat4 reduced = Turned(bone, frame, turn);
            const mat4& exact = m_Frames[size_t(frame)].bones[bone];
            for (const vec3 end : ends)
                if (glm::distance(Transform(reduced, end), Transform(exact, end)) > distance * care)
                    return false;
        }
        return true;
    }

    void Apply(size_t bone, const BoneTrack& track) {
        for (size_t key = 0; key + 1 < track.turnKeys.size(); key++) {
            const int from = track.turnKeys[key], to = track.turnKeys[key + 1];
            for (int frame = from; frame <= to; frame++) {
                const quat turn = Slerp(track.turns[key], track.turns[key + 1], Share(from, to, frame));
                m_Reduced[size_t(frame)][bone] = Turned(bone, frame, turn);
            }
        }
    }

    const Body& m_Body;
    const std::vector<Frame>& m_Frames;
    const Tolerance m_Tolerance;
    const int m_Last;
    std::vector<std::vector<mat4>> m_Reduced;  // by frame and bone
    std::vector<quat> m_Turns;                 // of the bone at work, against its reduced parent
};

}  // namespace

std::vector<BoneTrack> ReduceToKeys(const Body& body, const std::vector<Frame>& frames, Tolerance tolerance) {
    return KeyPicker(body, frames, tolerance).Run();
}

}  // namespace art
