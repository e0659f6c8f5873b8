#include "engine/motion/Animation.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/motion/PoseMixer.h"

namespace game {
namespace {

constexpr float kEcho = 0.1f;  // seconds

}  // namespace

const ClassOf<Animation, Component> Animation::s_Class{
    "Animation",
    Property("Clips", &Animation::GetClipSet, &Animation::SetClipSet),
    Field("DefaultClip", &Animation::m_DefaultClip),
    Field("PlaysItself", &Animation::m_PlaysItself),
    Property("Playing", &Animation::GetPlaying),
    Method("GetClip", &Animation::GetClip),
    Method("GetClips", &Animation::GetClips),
    Method("Has", &Animation::Has),
    Method("IsPlaying", Overload<>(&Animation::IsPlaying)),
    Method("IsPlaying", Overload<std::string_view>(&Animation::IsPlaying)),
    Method("Play", &Animation::Play),
    Method("PlayDefault", &Animation::PlayDefault),
    Method("CrossFade", Overload<std::string_view, float>(&Animation::CrossFade)),
    Method("CrossFade", Overload<std::string_view>(&Animation::CrossFade)),
    Method("Stop", &Animation::Stop),
    Method("StopAll", &Animation::StopAll),
    Method("Sample", &Animation::Sample),
};

void Animation::OnEnabled() {
    GetWorld().Get<Animations>().Add(*this);
    if (!m_PlaysItself) return;
    StopAll();
    PlayDefault();
}

void Animation::OnDisabled() { GetWorld().Get<Animations>().Remove(*this); }

void Animation::SetClipSet(Ptr<ClipSet> clips) {
    m_Playing.clear();
    m_Echoes.clear();
    m_States.clear();
    m_Bones.clear();
    m_Springs.clear();
    m_Clips = Shared<ClipSet>(clips);
    if (clips) m_States.resize(clips->GetClips().size());
}

ClipState& Animation::GetState(size_t index) {
    if (!m_States[index]) m_States[index] = std::make_unique<ClipState>(m_Clips->GetClips()[index]);
    return *m_States[index];
}

Ptr<ClipState> Animation::GetClip(std::string_view name) {
    const int index = m_Clips ? m_Clips->Find(name) : -1;
    return index < 0 ? nullptr : &GetState(static_cast<size_t>(index));
}

std::vector<ClipState*> Animation::GetClips() {
    std::vector<ClipState*> clips;
    for (size_t i = 0; i < m_States.size(); ++i) clips.push_back(&GetState(i));
    return clips;
}

Ptr<ClipState> Animation::GetPlaying() const {
    for (const auto& state : m_States)
        if (state && state->m_Playing) return state.get();
    return nullptr;
}

bool Animation::IsPlaying(std::string_view clip) const {
    return std::any_of(m_Playing.begin(), m_Playing.end(),
                       [&](const ClipState* state) { return state->GetName() == clip; });
}

bool Animation::Play(std::string_view clip) {
    const Ptr<ClipState> started = GetClip(clip);
    if (!started) return false;
    for (ClipState* other : m_Playing)
        if (other != started && other->m_Layer == started->m_Layer) other->Stop();
    started->Start();
    started->FadeTo(1, 0);
    ListPlaying();
    return true;
}

bool Animation::CrossFade(std::string_view clip, float seconds) {
    const Ptr<ClipState> started = GetClip(clip);
    if (!started || !(seconds > 0)) return Play(clip);
    for (ClipState* other : m_Playing) {
        if (other == started || other->m_Layer != started->m_Layer) continue;
        if (other->m_Weight > 0) other->FadeTo(0, seconds);
        else other->Stop();
    }
    started->Start();
    started->FadeTo(1, seconds);
    ListPlaying();
    return true;
}

void Animation::Stop(std::string_view clip) {
    if (const Ptr<ClipState> state = GetClip(clip)) End(*state);
    ListPlaying();
}

void Animation::End(ClipState& state) {
    const bool isOver = std::any_of(m_Playing.begin(), m_Playing.end(), [&](const ClipState* other) {
        return other->m_Playing && other->m_Layer < state.m_Layer;
    });
    if (isOver && state.m_Playing && state.m_Weight > 0)
        m_Echoes.push_back({&state.m_Clip, state.m_Time, state.m_Weight, state.m_MixingRoot});
    state.Stop();
}

void Animation::StopAll() {
    for (ClipState* state : m_Playing) state->Stop();
    m_Playing.clear();
    m_Echoes.clear();
}

void Animation::ListPlaying() {
    m_Playing.clear();
    for (const auto& state : m_States)
        if (state && state->m_Playing) m_Playing.push_back(state.get());
}

// Another skin may have taken the place of the bones since then; the old ones live on elsewhere.
bool Animation::IsBound() const {
    return !m_Bones.empty() && m_Bones.front() && m_Bones.front()->IsBelow(GetObject());
}

void Animation::Bind() {
    m_Bones.clear();
    for (const ClipSet::Bone& bone : m_Clips->GetBones())
        m_Bones.push_back(GetObject().FindChild(bone.m_Path));
    m_Springs.clear();
    for (const ClipSet::HangingBone& hanging : m_Clips->GetHanging())
        if (const Ptr<Object> bone = GetObject().FindChild(hanging.m_Path))
            m_Springs.emplace_back(hanging, m_Clips->GetHeadSize(), *bone, GetObject().Find("Head"));
}

void Animation::Sample() {
    if (m_Playing.empty()) return;
    std::sort(m_Playing.begin(), m_Playing.end(), [](const ClipState* a, const ClipState* b) {
        return a->m_Layer != b->m_Layer ? a->m_Layer < b->m_Layer : &a->m_Clip < &b->m_Clip;
    });
    if (!m_Clips->GetBones().empty()) ShowPoses();
    for (size_t i = 0; i < m_Playing.size(); ++i) {  // a field may do anything when it is set
        const ClipState& state = *m_Playing[i];
        const float grown = state.m_Weight - state.m_LastWeight;  // only this much: see PoseMixer::EndLayer()
        const float part = state.m_Weight >= 1 ? 1 : grown / (1 - state.m_LastWeight);
        if (part <= 0) continue;
        for (const ClipTrack& track : state.m_Clip.m_Tracks) track.Show(GetObject(), state.m_Time, part);
    }
}

void Animation::ShowPoses() {
    if (!IsBound()) Bind();
    const ClipState& first = *m_Playing.front();
    if (m_Playing.size() == 1 && first.m_Weight >= 1 && !first.m_MixingRoot && m_Echoes.empty())
        return PoseMixer::Show(*m_Clips, first.m_Clip, first.m_Time, m_Bones);

    static PoseMixer mixer;
    mixer.Begin(*m_Clips, m_Bones);
    for (size_t i = 0; i < m_Playing.size();) {
        const int layer = m_Playing[i]->m_Layer;
        mixer.BeginLayer();
        for (; i < m_Playing.size() && m_Playing[i]->m_Layer == layer; ++i) {
            const ClipState& state = *m_Playing[i];
            mixer.Add(state.m_Clip, state.m_Time, state.m_Weight, state.m_LastWeight, state.m_MixingRoot);
        }
        mixer.EndLayer();
    }
    for (const Echo& echo : m_Echoes) {
        mixer.BeginLayer();
        mixer.Add(*echo.m_Clip, echo.m_Time, echo.m_Weight, echo.m_Weight, echo.m_Root);
        mixer.EndLayer();
    }
    mixer.Show();
}

void Animation::Advance(float seconds, std::vector<ClipEvent>& due) {
    AdvanceClips(seconds, due);
    if (m_Springs.empty()) return;
    const float floor = GetObject().GetPosition().y;
    for (Spring& spring : m_Springs) spring.Advance(seconds, floor);
}

void Animation::AdvanceClips(float seconds, std::vector<ClipEvent>& due) {
    if (m_Playing.empty()) return;
    for (Echo& echo : m_Echoes) echo.m_Weight -= seconds / kEcho;
    std::erase_if(m_Echoes, [](const Echo& echo) { return echo.m_Weight <= 0; });
    bool ends = false;
    for (ClipState* state : m_Playing) {
        state->Advance(seconds, due);
        ends |= state->m_Ending;
    }
    Sample();
    if (!ends) return;
    for (ClipState* state : m_Playing)
        if (state->m_Ending) End(*state);
    ListPlaying();
}

// The events go to whatever stands beside the player and has a method for them.
void Animation::Tell(const ClipEvent& event) {
    const std::vector<Component*> listeners = GetObject().GetComponents();
    for (Component* listener : listeners) {
        if (!listener->IsAlive()) continue;
        const Member* method = listener->GetClass()->Find("AniEventCallback");
        if (!method || method->m_Get.m_ArgCount != 1) continue;
        const bool takesText = method->m_Get.m_Args[0]->m_Kind == Kind::Text;
        if (takesText ? event.m_Text.empty() : event.m_Number == 0) continue;
        const Value argument = takesText ? Value(event.m_Text) : Value(event.m_Number);
        Value none;
        try {
            method->m_Get.Call(listener, &argument, none);
        } catch (const std::exception& error) {
            LogError(GetObject().GetName() + ": " + listener->GetClass()->m_Name +
                     "::AniEventCallback: " + error.what());
        }
    }
}

void Animations::Run(Phase) {
    struct Due {
        Ref<Animation> m_Player;
        ClipEvent m_Event;
    };
    std::vector<Due> due;
    std::vector<ClipEvent> events;
    const float seconds = GetWorld().GetClock().m_FrameTime;
    for (size_t i = 0; i < m_Players.size(); ++i) {
        Animation* player = m_Players[i];
        try {
            player->Advance(seconds, events);
        } catch (const std::exception& error) {  // of a field that a clip sets
            LogError(player->GetObject().GetName() + ": Animation: " + error.what());
        }
        for (ClipEvent& event : events) due.push_back({player, std::move(event)});
        events.clear();
    }
    for (const Due& next : due)
        if (Animation* player = next.m_Player; player && player->IsRunning()) player->Tell(next.m_Event);
}

}  // namespace game
