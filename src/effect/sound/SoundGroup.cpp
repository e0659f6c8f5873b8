/*
 * Shares out the limited agents of a group among new sounds and passes mute and volume on to them.
 * PlaySound picks an agent with Choose, gives it the asset and prepares it; the caller must then
 * give it a position or an entity before it is heard. Agents have to be added first, since a group
 * without them refuses what it is asked to play.
 */
#include "effect/sound/SoundGroup.h"

#include "core/PlainMembers.h"

namespace game {

const ClassOf<SoundGroup, Component> SoundGroup::s_Class{
    "SoundGroup",
    Field("Name", &SoundGroup::m_Name),
    Field("AvoidBeingReplacedBySamePriority", &SoundGroup::m_AvoidBeingReplacedBySamePriority),
    Property("SoundAgentCount", &SoundGroup::GetSoundAgentCount),
    Property(
        "Helper", +[](const SoundGroup& self) -> Ptr<Object> { return &self.GetObject(); }),
    Property("Mute", &SoundGroup::IsMuted, &SoundGroup::SetMute),
    Property("Volume", &SoundGroup::GetVolume, &SoundGroup::SetVolume),
    Method("StopAllLoadedSounds", &SoundGroup::StopAllLoadedSounds),
};

void SoundGroup::AddAgent(SoundAgent& agent) {
    m_Agents.push_back(&agent);
    agent.SetGroup(*this);
}

void SoundGroup::SetMute(bool mute) {
    m_Mute = mute;
    for (const Ref<SoundAgent>& agent : m_Agents) agent->Refresh();
}

void SoundGroup::SetVolume(float volume) {
    m_Volume = volume;
    for (const Ref<SoundAgent>& agent : m_Agents) agent->Refresh();
}

Ptr<SoundAgent> SoundGroup::Find(int32_t serialId) const {
    // 0 is the number of an agent that has had no sound yet, so it finds none.
    for (const Ref<SoundAgent>& agent : m_Agents)
        if (serialId != 0 && agent->GetSerialId() == serialId) return agent.Get();
    return nullptr;
}

void SoundGroup::StopAllLoadedSounds(float fadeOutSeconds) {
    for (const Ref<SoundAgent>& agent : m_Agents)
        if (agent->IsPlaying()) agent->Stop(fadeOutSeconds);
}

// With priorities 5 and 2 playing, a newcomer of 3 takes the place of the 2, and one of 1 gets
// null.
Ptr<SoundAgent> SoundGroup::Choose(int32_t priority) const {
    SoundAgent* chosen = nullptr;
    for (const Ref<SoundAgent>& known : m_Agents) {
        SoundAgent* agent = known;
        // A free agent ends the search at once, so no playing sound is cut off while a place is
        // left.
        if (!agent->IsPlaying()) return agent;
        const int32_t own = agent->GetPriority();
        if (own < priority) {
            if (!chosen || own < chosen->GetPriority()) chosen = agent;
        } else if (own == priority && !m_AvoidBeingReplacedBySamePriority) {
            if (!chosen || agent->GetStart() < chosen->GetStart()) chosen = agent;
        }
    }
    return chosen;
}

SoundGroup::Answer SoundGroup::PlaySound(int32_t serialId, Live& asset, const PlaySoundParams& params) {
    const Ptr<SoundAgent> agent = Choose(params.m_Priority);
    if (!agent) return {nullptr, PlaySoundError::IgnoredDueToLowPriority};
    if (!agent->SetSoundAsset(serialId, asset)) return {nullptr, PlaySoundError::SetSoundAssetFailure};
    agent->Prepare(params);
    return {agent};
}

}  // namespace game
