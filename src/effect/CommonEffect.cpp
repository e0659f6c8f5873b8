/*
 * Places effects in the world or on an owner, and takes them away when their time is over, at a
 * death or on request. Showing runs the base first, then looks up the effect's own data and hides
 * the effect when that data or a needed owner is missing; the handlers and Place read m_Data
 * without asking again. After that, events drive hiding and the colour of rings, OnUpdate drives
 * fading and the end, and Place moves the effect late in the frame. OwnedEffect holds what
 * attached and armour effects share.
 */
#include "effect/CommonEffect.h"

#include <algorithm>

#include "character/CharacterData.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "engine/picture/EffectRenderer.h"
#include "scene/units/Occupy.h"

namespace game {
namespace {

// Seconds for fading in, and as many for fading out before the end.
constexpr float kFadeTime = 0.2f;

}  // namespace

const ClassOf<CommonEffectData, DurationEffectData> CommonEffectData::s_Class{
    "CommonEffectData",
    Field("Position", &CommonEffectData::Position),
    Field("Rotation", &CommonEffectData::Rotation),
    Field("SetAlpha", &CommonEffectData::SetAlpha),
    Field("IsHideInDie", &CommonEffectData::IsHideInDie),
};
const ClassOf<CommonFollowEffectData, DurationEffectData> CommonFollowEffectData::s_Class{
    "CommonFollowEffectData",
    Field("IsHideInDie", &CommonFollowEffectData::IsHideInDie),
    Field("IsInGround", &CommonFollowEffectData::IsInGround),
};
const ClassOf<SpeicalFollowEffectData, DurationEffectData> SpeicalFollowEffectData::s_Class{
    "SpeicalFollowEffectData", Field("Height", &SpeicalFollowEffectData::Height)};

const ClassOf<CommonEffect, DurationEffect> CommonEffect::s_Class{"CommonEffect"};
const ClassOf<OwnedEffect, DurationEffect> OwnedEffect::s_Class{"OwnedEffect"};
const ClassOf<CommonFollowEffect, OwnedEffect> CommonFollowEffect::s_Class{"CommonFollowEffect"};
const ClassOf<ArmorEffect, OwnedEffect> ArmorEffect::s_Class{"ArmorEffect"};
const ClassOf<SpeicalFollowEffect, DurationEffect> SpeicalFollowEffect::s_Class{"SpeicalFollowEffect"};

void CommonEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<CommonEffectData>();
    const bool isOwned = m_Data && !m_Data->Owner.Is({});  // he may have gone since
    // An effect that was never given an owner may stand alone, but one that was given an owner
    // needs him to be shown still.
    if (!m_Data || (isOwned && !IsOwnerShown()) || (m_Data->IsHideInDie && IsOwnerDead())) return HideSelf();
    GetObject().SetPosition(m_Data->Position);
    GetObject().SetEuler(m_Data->Rotation);
    Hear(EVENT_FIGHT_CHARACTER_DIE, &CommonEffect::OnCharacterDie);
    Hear(EVENT_OCCUPY_EFFECT_COLOR_CHANGE, &CommonEffect::OnOccupyChange);
    if (!m_Data->SetAlpha || m_Duration < 0) return;  // what has no end never fades
    // Collected once here, so that OnUpdate need not search the renderers each frame. Without
    // SetAlpha the list stays empty and the fading code changes nothing.
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(false)) {
        if (dynamic_cast<EffectRenderer*>(renderer)) continue;  // particles fade by themselves
        for (const Shared<Material>& material : renderer->GetMaterials())
            if (material) m_Fading.push_back(material);
    }
}

void CommonEffect::OnUpdate(float seconds, float unscaledSeconds) {
    // m_HasEnd stays true in this kind, so the base would hide an effect with a negative duration
    // at its first update.
    if (m_Duration < 0) return;
    DurationEffect::OnUpdate(seconds, unscaledSeconds);
    // The base may just have hidden it because its time is over.
    if (!IsAvailable()) return;
    const bool fadesIn = m_EffectElapseSeconds < kFadeTime;
    // Rises from the start and falls towards the end, cut off at 1. With a duration of 1, alpha is
    // 0.5 after 0.1 seconds, 1 after 0.5 (0.5 / 0.2 = 2.5, cut to 1) and 0.5 again after 0.9.
    const float time = fadesIn ? m_EffectElapseSeconds : m_Duration - m_EffectElapseSeconds;
    SetMaterialsColor(std::min(time / kFadeTime, 1.0f));
}

void CommonEffect::OnCharacterDie(Ptr<CharacterData> data) {
    if (m_Data->IsHideInDie && m_Data->Owner && data->EntityId == m_Data->Owner->GetId()) HideSelf();
}

// The ring of a place that can be taken shows whether somebody stands in it.
void CommonEffect::OnOccupyChange(Ptr<SceneUnitData> ring) {
    const Ptr<SceneUnit_OccupyData> data = ring.As<SceneUnit_OccupyData>();
    // The event reaches every effect of this kind that listens, so a ring answers only when the
    // data carries its own id.
    if (!data || data->EffectId != GetId()) return;
    const Color color = data->IsOccupied ? Color{0, 1, 0, 1} : Color{0, 0, 1, 1};
    // Remembers the new colour and compares it with the last one, so the materials are touched
    // only on a change. The first event always colours, as nothing is remembered yet.
    if (std::exchange(m_RingColor, color) == color) return;
    for (const Shared<Material>& material : GetAllMaterials()) material->SetColor("_Color", color);
}

void CommonEffect::SetMaterialsColor(float alpha) {
    for (const Shared<Material>& material : m_Fading) {
        // Only alpha changes; red, green and blue are read back and kept.
        Color color = material->GetColor("_Color");
        color.a = alpha;
        material->SetColor("_Color", color);
    }
}

void OwnedEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<CommonFollowEffectData>();
    if (!m_Data || !IsOwnerShown() || (m_Data->IsHideInDie && IsOwnerDead())) return HideSelf();
    // A negative duration means no end. This must follow the base's OnShow, which fills
    // m_Duration.
    m_HasEnd = m_Duration >= 0;
    Hear(EVENT_UI_CLEAR_CHARACTER_POINTEFFECT, &OwnedEffect::OnClearPointEffect);
    Hear(EVENT_FIGHT_CHARACTER_DIE, &OwnedEffect::OnCharacterDie);
}

void OwnedEffect::OnCharacterDie(Ptr<CharacterData> data) {
    if (m_Data->IsHideInDie && m_Data->Owner && data->EntityId == m_Data->Owner->GetId()) HideSelf();
}

void OwnedEffect::OnClearPointEffect(std::string_view request) {
    // The request is the owner's id and a label with a bar between them: "12|3" clears the effects
    // of owner 12 that have label 3. Requests with fewer than two parts are ignored, and parts
    // after the second are not read.
    const std::vector<std::string> parts = StringUtil::Split(request, "|");
    if (parts.size() >= 2 && m_Data->Owner && StringUtil::ToInt(parts[0]) == m_Data->Owner->GetId() &&
        StringUtil::ToInt(parts[1]) == m_Data->Label)
        HideSelf();
}

void CommonFollowEffect::OnShow(const Value& data) {
    OwnedEffect::OnShow(data);
    // OwnedEffect::OnShow may have hidden the effect already, and then its data or owner may be
    // missing, which AttachTo needs.
    if (IsAvailable()) AttachTo(m_Data->Parent.Get());
}

void CommonFollowEffect::Place() {
    if (!m_Data->IsInGround) return;
    // Below the place where it hangs: its own would wander off with each step of a leaning bone.
    const Vec3 place = GetObject().GetParent()->GetPosition();
    // Where no ground is found below, it stays at the height of the place where it hangs.
    const auto [isGround, point] = OtherTool::GetPointOnGround(place.x, place.z);
    GetObject().SetPosition(isGround ? point : place);
}

void ArmorEffect::Place() {
    // It is not attached but copies the position alone, so it never turns with the chest. When
    // Parent is gone it stays where it was last.
    if (m_HasEnd && m_Data->Parent) GetObject().SetPosition(m_Data->Parent->GetPosition());
}

void SpeicalFollowEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<SpeicalFollowEffectData>();
    if (!m_Data || !IsOwnerShown()) HideSelf();
}

// Leaves out the base's OnUpdate on purpose of its rule: no time is counted, so Duration has no
// effect and only the owner's going ends it.
void SpeicalFollowEffect::OnUpdate(float, float) {
    if (!IsOwnerShown()) HideSelf();
}

void SpeicalFollowEffect::Place() {
    // The owner can go between OnUpdate and this late call, and his position is read next.
    if (!IsOwnerShown()) return;
    GetObject().SetPosition(m_Data->Owner->GetObject().GetPosition());
    // The owner gives x and z; the height is then overwritten in local space, so Height counts
    // from the effect's parent and not from the owner. An owner who jumps does not lift it.
    Vec3 place = GetObject().GetLocalPosition();
    place.y = m_Data->Height;
    GetObject().SetLocalPosition(place);
}

}  // namespace game
