#pragma once

#include "engine/sound/AudioClip.h"

namespace game {

// Moving pictures with their sound: a .webm or .mp4. A VideoPlayer shows it.
class Video final : public Asset {
public:
    static const ClassOf<Video, Asset> s_Class;

    static Shared<Video> FromFile(std::string name, std::string bytes);  // throws when it is no video

    float GetLength() const { return m_Length; }                   // in seconds
    const Shared<AudioClip>& GetSound() const { return m_Sound; }  // none when it is silent
    const std::shared_ptr<const std::string>& GetBytes() const { return m_Bytes; }

private:
    void Read(const std::string& bytes, Assets&) override { Open(bytes); }
    void Open(std::string bytes);

    std::shared_ptr<const std::string> m_Bytes;
    Shared<AudioClip> m_Sound;
    float m_Length = 0;
};

}  // namespace game
