#pragma once

#include "engine/Object.h"
#include "engine/motion/Clip.h"

namespace game {

// A clip as one player plays it. What is set here stays over later starts.
class ClipState final : public Live {
public:
    static const ClassOf<ClipState> s_Class;

    explicit ClipState(const Clip& clip);

    const std::string& GetName() const { return m_Clip.m_Name; }
    float GetLength() const { return m_Clip.m_Length; }
    bool IsPlaying() const { return m_Playing; }  // also while it fades out, and at speed 0
    bool IsFadingOut() const { return m_FadeRate < 0; }

    bool Loops() const { return m_Loops; }
    void SetLoops(bool loops) { m_Loops = loops; }
    float GetTime() const { return m_Time; }
    void SetTime(float seconds);
    float GetSpeed() const { return m_Speed; }  // below 0 it plays backwards
    void SetSpeed(float speed);

    // Clips of higher layers cover those of lower ones, below the mixing root alone when they have one.
    int GetLayer() const { return m_Layer; }
    void SetLayer(int layer) { m_Layer = layer; }
    Ptr<Object> GetMixingRoot() const { return m_MixingRoot.Get(); }
    void SetMixingRoot(Ptr<Object> root) { m_MixingRoot = root; }

    const std::vector<ClipEvent>& GetEvents() const { return m_Events; }  // this player's own, by time
    void SetEvents(const std::vector<ClipEvent>& events);
    void AddEvent(float time, const std::string& text) { AddEvent({time, text}); }
    void AddEvent(const ClipEvent& event);

private:
    friend class Animation;

    void Start();
    void Stop();
    void FadeTo(float weight, float seconds);
    // Goes on by so much game time and adds the events that it passes.
    void Advance(float seconds, std::vector<ClipEvent>& due);
    void Pass(float from, float to, std::vector<ClipEvent>& due);

    const Clip& m_Clip;
    std::vector<ClipEvent> m_Events;
    Ref<Object> m_MixingRoot;
    float m_Time = 0;
    float m_Speed = 1;
    float m_Weight = 0, m_LastWeight = 0;
    float m_FadeRate = 0;  // of the weight, a second
    int m_Layer = 0;
    bool m_Loops;
    bool m_Playing = false;
    bool m_Fresh = true;  // events at the present time are still to come
    bool m_Ending = false;
};

}  // namespace game
