#pragma once

#include <memory>

#include "engine/World.h"
#include "engine/motion/ClipState.h"
#include "engine/motion/Spring.h"

namespace game {

// Plays clips, which move the objects below its own, on game time:
//     - Animation: {Clips: Figures/hero.glb, DefaultClip: idle, PlaysItself: true}
// A start never rewinds a clip that plays, and it keeps the time that was set before. A clip that has ended
// or was stopped stands at time 0 again, while the objects stay as it has left them.
class Animation final : public Component {
public:
    static const ClassOf<Animation, Component> s_Class;

    // These start a clip over the others of its layer; false when there is no such clip.
    bool Play(std::string_view clip);
    bool CrossFade(std::string_view clip, float seconds);
    bool CrossFade(std::string_view clip) { return CrossFade(clip, 0.3f); }
    bool PlayDefault() { return Play(m_DefaultClip); }
    void Stop(std::string_view clip);
    void StopAll();
    void Sample();  // moves the objects now, as the clips stand

    bool Has(std::string_view clip) const { return m_Clips && m_Clips->Find(clip) >= 0; }
    Ptr<ClipState> GetClip(std::string_view name);  // none when there is no such clip
    std::vector<ClipState*> GetClips();             // in the order of the file
    Ptr<ClipState> GetPlaying() const;              // the first one in that order
    bool IsPlaying() const { return !m_Playing.empty(); }
    bool IsPlaying(std::string_view clip) const;

    Ptr<ClipSet> GetClipSet() const { return m_Clips.Get(); }
    void SetClipSet(Ptr<ClipSet> clips);
    const std::string& GetDefaultClip() const { return m_DefaultClip; }

private:
    friend class Animations;
    template <class T, class Parent>
    friend struct ClassOf;

    void OnEnabled() override;
    void OnDisabled() override;

    // The last pose of a clip that has left a higher layer. It fades, so that the bones go back softly.
    struct Echo {
        const Clip* m_Clip;
        float m_Time, m_Weight;
        Ref<Object> m_Root;
    };

    ClipState& GetState(size_t index);
    void End(ClipState& state);
    void Advance(float seconds, std::vector<ClipEvent>& due);
    void AdvanceClips(float seconds, std::vector<ClipEvent>& due);
    void ListPlaying();
    void Tell(const ClipEvent& event);
    void ShowPoses();
    bool IsBound() const;
    void Bind();

    Shared<ClipSet> m_Clips;
    std::string m_DefaultClip;
    bool m_PlaysItself = false;  // the default clip, from its start, whenever the player begins to run
    std::vector<std::unique_ptr<ClipState>> m_States;  // made when first asked for
    std::vector<ClipState*> m_Playing;
    std::vector<Echo> m_Echoes;
    std::vector<Ref<Object>> m_Bones;  // as the clips number them
    std::vector<Spring> m_Springs;
};

// Moves all players on in their place of the frame. Their events follow when every object stands.
class Animations final : public System {
public:
    explicit Animations(World& world) : System(world, {Phase::Clips}) {}

    void Add(Animation& player) { m_Players.push_back(&player); }
    void Remove(Animation& player) { std::erase(m_Players, &player); }

private:
    void Run(Phase phase) override;

    std::vector<Animation*> m_Players;  // those that run
};

}  // namespace game
