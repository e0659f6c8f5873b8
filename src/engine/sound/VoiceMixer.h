#pragma once

#include <span>
#include <vector>

#include "engine/sound/Voice.h"

namespace game {

// Turns voices into what two loudspeakers play.
class VoiceMixer {
public:
    static constexpr int kRate = 48000;

    // Fills `stereo`, left and right by turns, and goes on where the last call ended. Voices that are no
    // longer listed fade out.
    void Render(std::span<const Voice> voices, std::span<float> stereo);

private:
    struct Gains {
        float m_Left = 0, m_Right = 0, m_MiddleLeft = 0, m_MiddleRight = 0;
    };
    struct Playing {
        Voice m_Voice;
        double m_At = 0;  // in samples of the clip
        Gains m_Gains;    // reach those of the voice by the end of a block, so that nothing clicks
        float m_Fade = 1;
        float m_FadeStep = 0;  // a sample
        bool m_Listed = true;
        bool m_Ended = false;  // waits to be struck off the list
        bool m_WentRound = false;
    };

    void Match(std::span<const Voice> voices);
    static void Add(Playing& playing, std::span<float> stereo);

    std::vector<Playing> m_Playing;
};

}  // namespace game
