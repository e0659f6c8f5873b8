#pragma once

#include <filesystem>

#include "engine/sound/VoiceMixer.h"

namespace game {

class World;

// Writes down what is heard, frame by frame, as fast as the frames come.
class SoundRecorder {
public:
    void Record(World& world);  // after each step
    const std::vector<float>& GetStereo() const {
        return m_Stereo;
    }                                                    // left and right by turns, 48,000 a second
    void Save(const std::filesystem::path& path) const;  // as WAV

private:
    VoiceMixer m_Mixer;
    std::vector<float> m_Stereo;
    double m_Time = 0;
};

}  // namespace game
