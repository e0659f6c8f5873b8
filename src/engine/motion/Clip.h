#pragma once

#include "engine/Asset.h"
#include "engine/motion/ClipTrack.h"

namespace game {

// Something that happens at a moment of a clip. It reaches the method AniEventCallback of the components
// beside the player: the text those that take a text, the number those that take a number.
struct ClipEvent {
    static const ClassOf<ClipEvent> s_Class;

    float m_Time = 0;
    std::string m_Text;
    float m_Number = 0;
};

// A motion: poses of a figure's bones at 60 moments a second, or a text's tracks.
struct Clip {
    static constexpr float kRate = 60;

    std::string m_Name;
    float m_Length = 0;
    bool m_Loops = false;
    std::vector<ClipEvent> m_Events;  // by time
    std::vector<float> m_Poses;       // see ClipSet::GetBones()
    std::vector<ClipTrack> m_Tracks;
};

// Clips that belong together: those of a model (".glb"), which move the same bones, or of a text (".motion"):
//     Enter:
//       length: 0.5                                  # else the time of the last value
//       loop: false
//       events: {0.2: thud}
//       Black/Sprite.Alpha: {0: 0, 0.4: 1}           # a component's field
//       Title.position: {0: [0, 0, 0], 0.4: [0, 40, 0]}
class ClipSet final : public Asset {
public:
    static const ClassOf<ClipSet, Asset> s_Class;

    // A pose holds four numbers of its turn for each bone, then its place and size where any clip changes
    // them.
    struct Bone {
        std::string m_Path;  // from the player's object
        bool m_Moves = false;
        bool m_Scales = false;
    };

    // Hair and cloth, which no clip moves: they swing by themselves.
    struct HangingBone {
        std::string m_Path;
        Vec3 m_Tip;   // where it ends, in its own space
        Quat m_Rest;  // how it is turned when all is still
    };

    const std::vector<Clip>& GetClips() const { return m_Clips; }  // in the order of the file
    const std::vector<Bone>& GetBones() const { return m_Bones; }  // parents before what hangs below them
    const std::vector<HangingBone>& GetHanging() const { return m_Hanging; }
    float GetHeadSize() const { return m_HeadSize; }
    size_t GetPoseSize() const { return m_PoseSize; }
    int Find(std::string_view clip) const;  // -1 when there is none

private:
    friend class ClipReader;
    void Read(const std::string& bytes, Assets& assets) override;
    void ReadText(const std::string& text);

    std::vector<Clip> m_Clips;
    std::vector<Bone> m_Bones;
    std::vector<HangingBone> m_Hanging;
    float m_HeadSize = 0.5f;
    size_t m_PoseSize = 0;
};

}  // namespace game
