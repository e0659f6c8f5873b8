/*
 * Switches a fighter from one appearance to the next and plays the clips and the sound that go
 * with it. ChangeAppear ends the old appearance, makes the new one current and then activates it.
 * The clip methods look a clip up by name on an animation player and do nothing when the player or
 * the clip is missing. A sound begun by PlayRoundSound is tied to the clip of the appearance
 * current at that moment, so a change of clip here can end it.
 */
#include "action/appears/Idle.h"
#include "action/appears/Move.h"
#include "character/AnimationExtension.h"
#include "character/Character.h"
#include "combat/SkillAppear.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/GameEntry.h"
#include "effect/sound/SoundExtension.h"
#include "scene/CameraComponent.h"

// What this fighter shows: appearances and their clips. Its body is in CharacterBody.cpp.

namespace game {

// A type derived from one of those listed counts as well.
template <class... A>
static bool IsAny(const Appear& appear) {
    return (dynamic_cast<const A*>(&appear) || ...);
}

void Character::ChangeAppear(Appear& next, bool cross) {
    const Ptr<Appear> old = m_CurAppear.Get();
    const auto stop = [this](const std::string& clip) {
        if (m_CharacterAnimation && m_CharacterAnimation->IsPlaying(clip)) m_CharacterAnimation->Stop(clip);
    };
    // The same appearance again gets no DeActive, just another Active.
    if (old == &next) {
        if (IsAny<MagicSkillAppear>(next)) stop(next.animationName);
    } else if (old) {
        // Scripts may cast a skill that he has no more, or take it from him as they hear that it ends.
        const auto stage = old.As<SkillAppear>();
        const Shared<Skill> keep = stage ? &stage->GetSkill() : nullptr;
        old->DeActive();
        if (m_CurAppear != old) return;  // whoever heard of it has begun something else
        // Going from a skill to a move sends the camera back; going to idle or to another skill
        // leaves it as it is.
        if (BelongsToPlayer() && IsAny<SkillAppear>(*old) && !IsAny<SkillAppear, IdleAppear>(next))
            GameEntry::Camera->CameraStopAndReturn();
        stop(next.animationName);
        // A blend is forced when either side is a move or a turn, even if the caller asked for
        // none.
        cross =
            cross || IsAny<MoveAppear, TurnAroundAppear>(*old) || IsAny<MoveAppear, TurnAroundAppear>(next);
        if (IsAny<MagicSkillAppear>(*old) && old->animationName != next.animationName)
            SetRoundSoundSerialID(0);
    }
    // Set before Active, because PlayRoundSound takes the clip name from the current appearance.
    m_CurAppear = &next;
    next.crossAnimation = cross;
    next.Active();
    AppearChanged();
}

// ---- clips ----

bool Character::PlayAnimation(const std::string& clip, bool crossFade, float fadeTime) {
    const Ptr<ClipState> next = m_CharacterAnimation ? m_CharacterAnimation->GetClip(clip) : nullptr;
    if (!next) return false;
    if (m_RoundSoundID != 0 && clip != m_RoundSoundClip) {  // legs and arms may play different ones
        // A new clip on another layer leaves the sound running; one on the same layer displaces
        // the sounding clip and so ends it.
        const Ptr<ClipState> sounding = m_CharacterAnimation->GetClip(m_RoundSoundClip);
        if (!sounding || sounding->GetLayer() == next->GetLayer()) SetRoundSoundSerialID(0);
    }
    return crossFade ? m_CharacterAnimation->CrossFade(clip, fadeTime) : m_CharacterAnimation->Play(clip);
}

void Character::SetAnimationTime(const std::string& clip, float seconds) {
    const Ptr<ClipState> state = m_CharacterAnimation ? m_CharacterAnimation->GetClip(clip) : nullptr;
    // A clip of 2 seconds that should last 0.5 gets speed 4; zero or less is ignored, which also
    // avoids a division by zero.
    if (state && seconds > 0) state->SetSpeed(state->GetLength() / seconds);
}

void Character::SetAnimationSpeed(const std::string& clip, float speed) {
    if (clip.empty() || !m_CharacterAnimation) return;
    if (const Ptr<ClipState> state = m_CharacterAnimation->GetClip(clip)) state->SetSpeed(speed);
}

static std::string PlayingClipOf(Ptr<Animation> player) {
    const Ptr<ClipState> playing = player ? player->GetPlaying() : nullptr;
    return playing ? playing->GetName() : "";
}

std::string Character::GetCurrentPlayingAnimationClip() const {
    return PlayingClipOf(m_CharacterAnimation.Get());
}
void Character::SetDriverAnim(Ptr<Animation> player) { m_DriverAnim = player; }
std::string Character::GetCurrentDriverAnimation() const { return PlayingClipOf(m_DriverAnim.Get()); }

void Character::PlayDriverAnimation(const std::string& clip) {
    const Ptr<ClipState> state = m_DriverAnim ? m_DriverAnim->GetClip(clip) : nullptr;
    // A clip that is already running is not started over, unless it is fading out.
    if (state && (!state->IsPlaying() || state->IsFadingOut())) m_DriverAnim->CrossFade(clip);
}

bool Character::GetHaveAnimation(int32_t animationId) const {
    return m_CharacterAnimation && AnimationExtension::HaveAnimation(*m_CharacterAnimation, animationId);
}

void Character::PlayRoundSound(int32_t sound) {
    if (sound == 0 || sound == m_RoundSoundID) return;
    SetRoundSoundSerialID(SoundExtension::PlaySound(*GameEntry::Sound, sound, this));
    // Stored after the call above, which zeroes m_RoundSoundID when it stops an earlier sound.
    m_RoundSoundID = sound;
    m_RoundSoundClip = m_CurAppear ? m_CurAppear->animationName : "";
}

// Passing 0 stops the current sound and leaves none.
void Character::SetRoundSoundSerialID(int32_t id) {
    if (m_RoundSoundSerialID != 0) {
        m_RoundSoundID = 0;
        GameEntry::Sound->StopSound(m_RoundSoundSerialID);
    }
    m_RoundSoundSerialID = id;
}

}  // namespace game
