/*
 * Gives effects their common life: reading the shared data, finding the owner and his points,
 * taking a place and ending. A kind calls the base's OnShow first, because that stores the data
 * which the questions about the owner and the placing methods use. Put then places the effect
 * once, attaches it or remembers a point, and Place copies a remembered point's position late in
 * each frame. DurationEffect adds the time after which an effect hides itself.
 */
#include "effect/EffectBase.h"

#include "character/Character.h"
#include "common/GameEntry.h"
#include "effect/EffectManager.h"
#include "engine/Layers.h"
#include "engine/picture/Renderer.h"
#include "framework/EntityModule.h"

namespace game {

const ClassOf<EffectData> EffectData::s_Class{
    "EffectData",
    Field("Owner", &EffectData::Owner),
    Field("Scale", &EffectData::Scale),
    Property("Character", &EffectData::GetCharacter),
};

// Null when there is no owner or when he is not a Character.
Ptr<Character> EffectData::GetCharacter() const { return dynamic_cast<Character*>(Owner.Get()); }

const ClassOf<DurationEffectData, EffectData> DurationEffectData::s_Class{
    "DurationEffectData",
    Field("Duration", &DurationEffectData::Duration),
    Field("Parent", &DurationEffectData::Parent),
    Field("Label", &DurationEffectData::Label),
};

const ClassOf<EffectBase, Entity> EffectBase::s_Class{"EffectBase"};
const ClassOf<DurationEffect, EffectBase> DurationEffect::s_Class{
    "DurationEffect", Method("ResetEffectElapseSeconds", &DurationEffect::ResetEffectElapseSeconds)};

void EffectBase::OnShow(const Value& data) {
    m_EffectData = data.Find<EffectData>();
    if (m_EffectData) GetObject().SetScale(m_EffectData->Scale);
    // The dark room of a close-up shows what is the player's own; all else belongs to the street.
    if (!IsOfPlayer() && GetObject().GetLayer() == layers::Default) GetObject().SetTreeLayer(layers::Scene);
}

void EffectBase::OnHide(bool, const Value&) {
    // The manager may already be gone when the effect is hidden.
    if (EffectManager* manager = GameEntry::Effect) manager->Forget(GetId());
}

void EffectBase::OnAttachTo(EntityLogic&, Object&, const Value&) {
    // Sets the scale to 1, which replaces the Scale that OnShow took from the data. m_Offset is
    // read here, so a kind must set it before it attaches.
    GetObject().SetLocalPose(m_Offset, {}, {1, 1, 1});
    // Who was hidden since it was asked for shows it with himself again.
    const Ptr<Character> owner = GetCharacter();
    if (!owner || owner->GetCharacterData()->CanShowEffect) return;
    // Only the renderers are switched off. The effect lives on and its time keeps running.
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>()) renderer->SetEnabled(false);
}

void EffectBase::Place() {
    // Copies the position alone; the effect keeps its own rotation.
    if (m_Followed) GetObject().SetPosition(m_Followed->GetPosition());
}

void EffectBase::HideSelf() { GameEntry::Effect->HideEffect(GetId()); }

bool EffectBase::IsOwnerShown() const {
    return m_EffectData && m_EffectData->Owner && m_EffectData->Owner->IsAvailable();
}

bool EffectBase::IsOwnerDead() const {
    const Ptr<Character> character = GetCharacter();
    return character && character->IsInState(CHARACTER_STATE::CS_DIE);
}

bool EffectBase::IsOfPlayer() const {
    const Ptr<Character> character = GetCharacter();
    return character && character->IsMainPlayer();
}

Ptr<Character> EffectBase::GetCharacter() const {
    return m_EffectData ? m_EffectData->GetCharacter() : nullptr;
}

// Ask IsOwnerShown() first: the fallback uses the data and the owner without testing them.
Object& EffectBase::GetOwnerPoint(int32_t hitPoint) const {
    const Ptr<Character> character = GetCharacter();
    const Ptr<Object> point = character ? character->GetHitPoint(hitPoint) : nullptr;
    return point ? *point : m_EffectData->Owner->GetObject();
}

void EffectBase::Put(int32_t placing, Object& point) {
    // Attaching sets position, rotation and scale in OnAttachTo, so nothing is set here.
    if (placing == Attached) return AttachTo(&point);
    if (placing != Once && placing != Following) return;
    GetObject().SetPosition(point.GetPosition());
    GetObject().SetLocalRotation({});
    GetObject().SetScale({1, 1, 1});
    // Place repeats the position from now on; with Once the point is forgotten.
    if (placing == Following) m_Followed = &point;
}

// Unlike Put, this takes over the point's rotation and applies m_Offset, but it does not follow
// afterwards.
void EffectBase::PutOnceBelow(Object& point) {
    GetObject().SetPosition(point.ToWorld(m_Offset));
    GetObject().SetRotation(point.GetRotation());
    GetObject().SetScale({1, 1, 1});
}

// Whoever has changed his clothes since he was asked has other points.
static Ptr<Object> FindPresent(const Entity& owner, const Object& point) {
    const auto* character = dynamic_cast<const Character*>(&owner);
    // Goes from the old point's name to its number in HitPoint, and from there to the point that
    // the character has now. Other owners and unknown names give null.
    for (const EnumName& name : NamesOf(HitPoint()))
        if (character && name.m_Name == point.GetName()) return character->GetHitPoint(name.m_Value);
    return nullptr;
}

void EffectBase::AttachTo(Ptr<Object> point) {
    // An inactive point is exchanged for the owner's present one of the same name. If there is
    // none, the old point is kept. The owner must exist, as he is used untested.
    if (point && !point->IsActive())
        if (const Ptr<Object> present = FindPresent(*m_EffectData->Owner, *point)) point = present;
    GameEntry::Entity->Attach(GetId(), m_EffectData->Owner->GetId(), point);
}

std::vector<Shared<Material>> EffectBase::GetAllMaterials() const {
    std::vector<Shared<Material>> materials;
    const std::vector<Renderer*> renderers = GetObject().GetAllBelow<Renderer>(false);
    // Starts at 1 to leave out the first renderer, so an effect with a single renderer gives an
    // empty list. Of each other renderer only the first material is taken.
    for (size_t i = 1; i < renderers.size(); ++i)
        if (const Ptr<Material> material = renderers[i]->GetMaterial(0)) materials.emplace_back(material);
    return materials;
}

void DurationEffect::OnShow(const Value& data) {
    EffectBase::OnShow(data);
    // With data of another type the duration stays 0, and the effect ends at the first update that
    // lets time pass, unless its kind clears m_HasEnd.
    if (const auto* own = data.Find<DurationEffectData>()) m_Duration = own->Duration;
}

void DurationEffect::OnUpdate(float seconds, float) {
    m_EffectElapseSeconds += seconds;
    // Kinds without an end still count their time. ResetEffectElapseSeconds starts it over: with a
    // duration of 2, a reset after 1.5 seconds makes the effect last about 3.5 in all.
    if (m_HasEnd && m_EffectElapseSeconds > m_Duration) HideSelf();
}

}  // namespace game
