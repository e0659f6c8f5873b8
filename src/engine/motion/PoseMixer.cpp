#include "engine/motion/PoseMixer.h"

namespace game {
namespace {

// Reads a pose between two stored ones, bone by bone.
class PoseReader {
public:
    PoseReader(const ClipSet& clips, const Clip& clip, float time) {
        const size_t size = clips.GetPoseSize(), last = clip.m_Poses.size() / size - 1;
        const float moment = Clamp(time * Clip::kRate, 0, static_cast<float>(last));
        const size_t index = static_cast<size_t>(moment);
        m_From = clip.m_Poses.data() + index * size;
        m_To = index < last ? m_From + size : m_From;
        m_Part = moment - static_cast<float>(index);
    }

    BonePose Read(const ClipSet::Bone& bone) {
        BonePose pose;
        pose.m_Rotation = Quat{Next(), Next(), Next(), Next()}.Unit();  // neighbours: a line will do
        if (bone.m_Moves) pose.m_Position = {Next(), Next(), Next()};
        if (bone.m_Scales) pose.m_Scale = {Next(), Next(), Next()};
        return pose;
    }

private:
    float Next() {
        const float from = *m_From++;
        return from + (*m_To++ - from) * m_Part;
    }

    const float* m_From;
    const float* m_To;
    float m_Part;
};

void Put(const BonePose& pose, const ClipSet::Bone& bone, Object& object) {
    object.SetLocalPose(bone.m_Moves ? pose.m_Position : object.GetLocalPosition(), pose.m_Rotation,
                        bone.m_Scales ? pose.m_Scale : object.GetScale());
}

// a * from + b * to, by the shorter way round; not normalised.
Quat Mix(Quat a, float from, Quat b, float to) {
    if (a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w < 0) to = -to;
    return {a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to, a.w * from + b.w * to};
}

}  // namespace

void PoseMixer::Show(const ClipSet& clips, const Clip& clip, float time, const Bones& bones) {
    PoseReader reader(clips, clip, time);
    for (size_t i = 0; i < bones.size(); ++i) {
        const ClipSet::Bone& bone = clips.GetBones()[i];
        const BonePose pose = reader.Read(bone);
        if (Object* object = bones[i]) Put(pose, bone, *object);
    }
}

void PoseMixer::Begin(const ClipSet& clips, const Bones& bones) {
    m_Clips = &clips;
    m_Bones = &bones;
    m_Mixed.resize(bones.size());
    m_Covered.assign(bones.size(), false);
}

void PoseMixer::BeginLayer() { m_Layer.assign(m_Bones->size(), {}); }

void PoseMixer::Add(const Clip& clip, float time, float weight, float lastWeight, const Object* root) {
    PoseReader reader(*m_Clips, clip, time);
    for (size_t i = 0; i < m_Layer.size(); ++i) {
        const BonePose pose = reader.Read(m_Clips->GetBones()[i]);
        const Ref<Object>& bone = (*m_Bones)[i];
        if (root && !(bone && bone->IsBelow(*root))) continue;
        Sum& sum = m_Layer[i];
        sum.m_Pose.m_Rotation = Mix(sum.m_Pose.m_Rotation, 1, pose.m_Rotation, weight);
        sum.m_Pose.m_Position += pose.m_Position * weight;
        sum.m_Pose.m_Scale += pose.m_Scale * weight;
        sum.m_Weight += weight;
        sum.m_LastWeight += lastWeight;
    }
}

void PoseMixer::EndLayer() {
    for (size_t i = 0; i < m_Layer.size(); ++i) {
        const auto& [pose, weight, lastWeight] = m_Layer[i];
        const Object* object = (*m_Bones)[i];
        if (weight <= 0 || !object) continue;
        BonePose& mixed = m_Mixed[i];
        float part = weight < 0.999f ? weight : 1;
        if (!m_Covered[i]) {
            // Nothing lies below, so the rest is the pose as it stands. That holds already what the layer has
            // shown before, hence only what has grown since then counts.
            mixed = {object->GetLocalRotation(), object->GetLocalPosition(), object->GetScale()};
            if (part < 1) part = std::max(0.0f, (weight - lastWeight) / (1 - lastWeight));
        }
        m_Covered[i] = true;
        mixed.m_Rotation = Mix(mixed.m_Rotation, 1 - part, pose.m_Rotation.Unit(), part).Unit();
        mixed.m_Position = Lerp(mixed.m_Position, pose.m_Position * (1 / weight), part);
        mixed.m_Scale = Lerp(mixed.m_Scale, pose.m_Scale * (1 / weight), part);
    }
}

void PoseMixer::Show() const {
    for (size_t i = 0; i < m_Mixed.size(); ++i)
        if (Object* object = (*m_Bones)[i]; object && m_Covered[i])
            Put(m_Mixed[i], m_Clips->GetBones()[i], *object);
}

}  // namespace game
