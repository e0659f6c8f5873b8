#include "action/Appear.h"
#include "action/states/Ground.h"
#include "character/Character.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Renderer.h"

namespace game {

void Character::ChangeAppear(Appear& next, bool cross) {
    const Ptr<Appear> old = m_CurAppear.Get();
    if (old && old != &next) {
        old->DeActive();
        if (m_CharacterAnimation && m_CharacterAnimation->IsPlaying(next.animationName))
            m_CharacterAnimation->Stop(next.animationName);
        if (old == m_MoveAppear.get() || &next == m_MoveAppear.get()) cross = true;
    }
    m_CurAppear = &next;
    next.crossAnimation = cross;
    next.Active();
    AppearChanged();
}

bool Character::PlayAnimation(const std::string& clip, bool crossFade, float fadeTime) {
    if (!m_CharacterAnimation || !m_CharacterAnimation->Has(clip)) return false;
    return crossFade ? m_CharacterAnimation->CrossFade(clip, fadeTime) : m_CharacterAnimation->Play(clip);
}

void Character::SetAnimationTime(const std::string& clip, float seconds) {
    if (const Ptr<ClipState> state = m_CharacterAnimation->GetClip(clip); state && seconds > 0)
        state->SetSpeed(state->GetLength() / seconds);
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
std::string Character::GetCurrentDriverAnimation() const { return PlayingClipOf(m_DriverAnim.Get()); }

bool Character::GetHaveAnimation(int32_t animationId) const {
    const std::string clip = Appear::GetName(animationId);
    return m_CharacterAnimation && !clip.empty() && m_CharacterAnimation->Has(clip);
}

Ptr<Object> Character::GetHitPoint(int32_t point) const {
    const auto found = m_HitPoints.find(point);
    return found == m_HitPoints.end() ? nullptr : found->second.Get();
}

void Character::InitCharacterHitPoint() {
    m_HitPoints.clear();
    for (const EnumName& point : NamesOf(HitPoint()))
        if (const Ptr<Object> place = GetObject().Find(point.m_Name))
            m_HitPoints[static_cast<int32_t>(point.m_Value)] = place;
}

// Each character has materials of its own, so that a flash touches nobody else.
void Character::InitBodyRender() {
    if (m_BodyMeshRenderers.empty() && m_CharacterModel)
        for (const Object* part : m_CharacterModel->GetChildren())
            if (const Ptr<Renderer> renderer = part->Get<Renderer>()) m_BodyMeshRenderers.push_back(renderer);
    m_BodyMaterials.clear();
    for (const Ref<Renderer>& renderer : m_BodyMeshRenderers)
        m_BodyMaterials.push_back(renderer ? renderer->GetMaterials() : std::vector<Shared<Material>>());
}

Ptr<Object> Character::GetWeaponLight() const { return nullptr; }

void Character::ShowRealtimeShadow(bool isShow) {
    if (m_StaticShadow) m_StaticShadow->SetActive(!IsInVehicle && !isShow);
}

}  // namespace game
