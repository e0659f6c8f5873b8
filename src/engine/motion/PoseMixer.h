#pragma once

#include "engine/Object.h"
#include "engine/motion/Clip.h"

namespace game {

struct BonePose {
    Quat m_Rotation;
    Vec3 m_Position, m_Scale{1, 1, 1};
};

// Brings the poses of one or several clips onto their bones.
class PoseMixer {
public:
    using Bones = std::vector<Ref<Object>>;

    // The usual case: one clip that has it all.
    static void Show(const ClipSet& clips, const Clip& clip, float time, const Bones& bones);

    // Several: for each layer, the lowest first, BeginLayer, Add, Add, EndLayer. Then Show.
    void Begin(const ClipSet& clips, const Bones& bones);
    void BeginLayer();
    // The weight now and in the frame before; only bones below `root`, when there is one.
    void Add(const Clip& clip, float time, float weight, float lastWeight, const Object* root);
    void EndLayer();
    void Show() const;

private:
    struct Sum {
        BonePose m_Pose{{0, 0, 0, 0}, {}, {0, 0, 0}};
        float m_Weight = 0, m_LastWeight = 0;
    };

    const ClipSet* m_Clips = nullptr;
    const Bones* m_Bones = nullptr;
    std::vector<Sum> m_Layer;
    std::vector<BonePose> m_Mixed;
    std::vector<bool> m_Covered;
};

}  // namespace game
