/*
 * Changes how a fighter's body looks by way of its renderers and their materials. m_Parts and
 * m_Materials run in parallel, and the second keeps the body's own materials while another one
 * covers them. A flash, a pulse and a blink run as routines; the flash and the pulse write through
 * SetMaterial, and EndGlow takes their traces away. A covering material is loaded by key and put
 * on only if it is still the wanted one when it arrives. When the model's parts change, RefreshMat
 * has to rebuild the lists.
 */
#include "character/look/BodyLook.h"

#include "action/AnimationEventCallBack.h"
#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "combat/weapons/Weapon.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/ResourcesExtension.h"
#include "effect/EffectManager.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Renderer.h"
#include "framework/ResourceModule.h"

namespace game {
namespace {

constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1};
constexpr float kPulseSeconds = 0.35f;  // after the first time

// The colours between which it pulses while nothing makes it flinch.
constexpr Color kPulseLight[] = {{1, 0.855f, 0, 1}, {1, 0.42f, 0, 1}};
constexpr Color kPulseOutline[] = {{1, 0.322f, 0, 1}, {1, 0.788f, 0, 1}};

// Moves a colour to its target, or a tenth of the way there with isLerp, and leaves its alpha
// alone. A green of 1 on the way to 0.42 becomes 0.942 after one call.
void Blend(Material& material, const std::string& name, Color to, bool isLerp) {
    if (!material.HasProperty(name)) return;
    const Color from = material.GetColor(name);
    const float part = isLerp ? 0.1f : 1.0f;
    material.SetColor(name,
                      {Lerp(from.r, to.r, part), Lerp(from.g, to.g, part), Lerp(from.b, to.b, part), from.a});
}

bool IsWeapon(const EntityLogic& thing) {
    return dynamic_cast<const Weapon*>(&thing) || dynamic_cast<const ServerWeapon*>(&thing);
}

// Switches the renderers and not the objects, so the thing itself stays active.
void Draw(const EntityLogic& thing, bool isShown) {
    for (Renderer* part : thing.GetObject().GetAllBelow<Renderer>()) part->SetEnabled(isShown);
}

}  // namespace

const ClassOf<BodyLook, Component> BodyLook::s_Class{"BodyLook"};

void BodyLook::OnCreated() { m_Owner = GetObject().Get<Character>(); }

// Out of sight its routines have ended.
void BodyLook::OnEnabled() {
    // m_IsPulsing outlives the routine and so tells that the pulse must start again.
    if (m_IsPulsing) StartSetImmuneStraightMaterial(kPulseSeconds);
}

void BodyLook::InitBodyRender() {
    if (!m_OtherMaterial.empty()) return;  // its own are known, and covered now
    const Ptr<Object> model = m_Owner->GetModel();
    // Only the model's direct children count, and only while the list is empty; RefreshMat clears
    // it to have them collected anew.
    if (m_Parts.empty() && model)
        for (const Object* part : model->GetChildren())
            if (const Ptr<Renderer> renderer = part->Get<Renderer>()) m_Parts.push_back(renderer);
    m_Materials.clear();
    // A renderer that is gone still gets an empty entry, so that both lists keep the same indices.
    for (const Ref<Renderer>& renderer : m_Parts)
        m_Materials.push_back(renderer ? renderer->GetMaterials() : std::vector<Shared<Material>>());
}

void BodyLook::RefreshMat() {
    m_Flash.Stop();
    EndGlow(m_IsPulsing);  // the old parts may come back
    // Copies, because ReSetCharacterMaterials clears all three members.
    const std::string other = m_OtherMaterial, wanted = m_WantedMaterial;
    const Shared<Material> covering = m_CoveringMaterial;
    // Puts the own materials back on the old parts. It also empties m_OtherMaterial, without which
    // InitBodyRender would return at once and collect nothing.
    ReSetCharacterMaterials();
    m_Parts.clear();
    InitBodyRender();
    if (covering) SetCharacterMaterials(other, covering.Get());
    // A load still under way is accepted only if its key is the wanted one, so the name has to
    // come back.
    m_WantedMaterial = wanted;
    ShowOwnWeapon();
    m_Owner->HideNewParts();
}

// Writes to whatever the renderers show now. The strength of the rim jumps to its value at once;
// isLerp lets only the colours glide.
void BodyLook::SetMaterial(Color hitColor, float rim, bool changesOutline, Color lineColor, bool isLerp) {
    const auto set = [&](const std::vector<Shared<Material>>& materials) {
        for (const Shared<Material>& material : materials) {
            if (!material) continue;
            material->SetNumber("_HitRim", rim);
            Blend(*material, "_HitRimColor", hitColor, isLerp);
            if (changesOutline) Blend(*material, "_OutLineColor", lineColor, isLerp);
        }
    };
    for (const Ref<Renderer>& renderer : m_Parts)
        if (renderer) set(renderer->GetMaterials());
    if (m_CoveringMaterial) std::ranges::for_each(m_Materials, set);  // they come back as they are now
}

// What covers him has an edge of its own.
void BodyLook::EndGlow(bool ofPulse) {
    SetMaterial(kWhite, 0, ofPulse, kBlack, false);
    // Putting the covering material on afresh drops the rim and outline that the glow has written
    // over it.
    if (m_CoveringMaterial) Cover();
}

void BodyLook::StartSetCharacterMaterial(HitMaterialsType type, float seconds) {
    // An older flash must not live on, or its end would cut the new one short.
    m_Flash.Stop();
    if (!m_Parts.empty()) m_Flash = StartRoutine(Flash(type, seconds));
}

Routine BodyLook::Flash(HitMaterialsType type, float seconds) {
    switch (type) {
        case HitMaterialsType::HIT:
        case HitMaterialsType::BLOCK: SetMaterial(kWhite, 1, false, {}, false); break;
        case HitMaterialsType::Invincible: SetMaterial({1, 0.718f, 0, 1}, 1, false, {}, false); break;
        case HitMaterialsType::ImmunityHardStraight:
            SetMaterial({1, 0.098f, 0.016f, 1}, 1, false, {}, false);
            break;
        default: SetMaterial(kWhite, 0, false, {}, false); break;
    }
    co_await Seconds(seconds);
    // The outline stays as it is, since a flash does not touch it. If a pulse is on, the next
    // OnUpdate lights the rim again.
    EndGlow(false);
}

void BodyLook::StartSetImmuneStraightMaterial(float seconds) {
    m_Pulse.Stop();
    m_IsPulsing = true;
    m_Pulse = StartRoutine(Pulse(seconds));
}

Routine BodyLook::Pulse(float seconds) {
    // The caller's time holds for the first bright and the first dark phase only. Given 1, it is
    // bright for 1 second and dark for 1, and from then on each phase lasts 0.35.
    for (;; seconds = kPulseSeconds) {
        m_IsBright = true;
        co_await Seconds(seconds);
        m_IsBright = false;
        co_await Seconds(seconds);
    }
}

void BodyLook::OnUpdate() {
    // The routine only flips m_IsBright; the colours are written here, a step nearer to those of
    // the phase with each update.
    const size_t phase = m_IsBright ? 0 : 1;
    if (m_IsPulsing) SetMaterial(kPulseLight[phase], 1, true, kPulseOutline[phase], true);
}

void BodyLook::StopImmuneStraightMaterialCoroutine() {
    EndGlow(true);
    m_Pulse.Stop();
    // While this is set, OnUpdate would paint the glow again and OnEnabled would restart the
    // pulse.
    m_IsPulsing = false;
}

void BodyLook::StopRim() {
    m_Flash.Stop();
    EndGlow(false);
    GameEntry::Effect->HideBeHitEffect(*m_Owner);
}

void BodyLook::SetOwnMaterials(Renderer& part, const std::vector<Shared<Material>>& materials) {
    part.SetMaterials(materials);
    // Recorded while the renderer still wears the new materials, because Cover replaces them next.
    for (size_t i = 0; i < m_Parts.size() && i < m_Materials.size(); ++i)
        if (m_Parts[i].Get() == &part) m_Materials[i] = part.GetMaterials();
    if (m_CoveringMaterial) Cover();
    ShowOutlines();
}

// Does not save what it covers: InitBodyRender must have filled m_Materials before, or the own
// materials cannot come back.
void BodyLook::SetCharacterMaterials(const std::string& name, Ptr<Material> material) {
    if (!material) return;
    m_OtherMaterial = name;
    m_CoveringMaterial = static_cast<Material*>(material);
    Cover();
    ShowOutlines();
}

void BodyLook::Cover() {
    // The one material fills every slot: a renderer with three materials gets it three times.
    for (const Ref<Renderer>& part : m_Parts)
        if (part)
            part->SetMaterials(std::vector<Shared<Material>>(part->GetMaterialCount(), m_CoveringMaterial));
}

void BodyLook::ReSetCharacterMaterials() {
    // This also gives up a load still under way: OnMaterialLoaded will find its key no longer
    // wanted.
    m_WantedMaterial.clear();
    m_CoveringMaterial = nullptr;
    // Without a cover the renderers already wear their own.
    if (std::exchange(m_OtherMaterial, "").empty()) return;
    for (size_t i = 0; i < m_Parts.size() && i < m_Materials.size(); ++i) {
        if (!m_Parts[i]) continue;
        m_Parts[i]->SetMaterials(m_Materials[i]);
        m_Materials[i] = m_Parts[i]->GetMaterials();  // which are copies again
    }
    ShowOutlines();
}

void BodyLook::OnWeapon(const EntityLogic& thing) {
    if (!IsWeapon(thing)) return;
    Draw(thing, true);  // it may have been out of sight in his hand
    m_Owner->HideNewParts();
    ShowOwnWeapon();
    ShowOutlines();
}

// Some figures have one in the hand. It makes way for another, but for their own skills they take it again.
void BodyLook::ShowOwnWeapon() const {
    const Ptr<Object> place = m_Owner->GetHitPoint(HitPoint::Point_R_Weapon);
    const Ptr<Object> hand = place ? place->GetParent() : nullptr;
    if (!hand) return;
    std::vector<Object*> own;
    // A child without EntityLogic belongs to the figure itself; one that has it was hung there.
    for (Object* child : place->GetChildren())
        if (!child->Get<EntityLogic>()) own.push_back(child);
    if (own.empty()) return;
    // The search starts at the parent of the weapon point, so a weapon elsewhere below the same
    // hand counts too.
    std::vector<EntityLogic*> taken = hand->GetAllBelow<EntityLogic>();
    std::erase_if(taken, [](const EntityLogic* thing) { return !IsWeapon(*thing) || !thing->IsVisible(); });
    const Ptr<SkillController> skills = m_Owner->GetSkills();
    const Ptr<Skill> skill =
        skills && m_Owner->IsInState(CHARACTER_STATE::CS_SKILL) ? skills->GetCurrentSkill() : nullptr;
    // A skill of neither the picked-up nor the main weapon is one of the figure's own.
    const bool usesOwn = skill && !skill->IsOfPickedUpWeapon() && !skill->IsOfMainWeapon();
    // With nothing taken up, the own weapon shows. With something taken up, only one of the two is
    // seen: the own one during an own skill, the other at any other time.
    for (Object* thing : own) thing->SetActive(taken.empty() || usesOwn);
    for (const EntityLogic* thing : taken) Draw(*thing, !usesOwn);
    if (!taken.empty()) m_Owner->HideNewParts();
}

// New materials do not know the player's options.
void BodyLook::ShowOutlines() const {
    const Ptr<Animation> player = m_Owner->GetAnimation();
    if (const auto clips = player ? player->GetObject().Get<AnimationEventCallBack>() : nullptr)
        clips->ShowOutlines();
}

void BodyLook::ChangeCharacterMat(const std::string& name) {
    if (!name.empty()) LoadCharacterMatAsset(AssetUtility::Character::GetCharacterMatPath(name));
}

void BodyLook::LoadCharacterMatAsset(const std::string& key) {
    // Already worn or already on its way, so a second load would be wasted.
    if (key.empty() || key == m_OtherMaterial || key == m_WantedMaterial) return;
    // Set before the load starts, since OnMaterialLoaded compares the key with it.
    m_WantedMaterial = key;
    ResourcesExtension::LoadAsset(key, On(&BodyLook::OnMaterialLoaded, this), 0, &Material::s_Class);
}

void BodyLook::OnMaterialLoaded(std::string_view key, const Value& asset) {
    auto* material = asset.Find<Material>();
    if (!material) LogError("there is no material " + std::string(key));
    // A newer request or a reset has overtaken this one. The asset goes back, and the newer name
    // stays wanted.
    if (key != m_WantedMaterial) {  // something else by now
        if (material) GameEntry::Resource->Unload(material);
        return;
    }
    // Cleared after a failure too, or the same key could not be asked for again.
    m_WantedMaterial.clear();
    if (!material) return;
    ReSetCharacterMaterials();
    SetCharacterMaterials(std::string(key), material);
    GameEntry::Resource->Unload(material);  // the body holds it now
}

// ---- it blinks away ----

void BodyLook::HideCharacter(float delay) {
    // The blink is left out for an inactive object, and the mesh is hidden at once.
    if (!GetObject().IsActive()) return m_Owner->SetMeshState(false);
    m_Blinking.Stop();
    m_Blinking = StartRoutine(Blink(delay, false));
}

void BodyLook::DestroyCharacter(float delay) {
    if (GetObject().IsActive()) m_Leaving = StartRoutine(Blink(delay, true));
    else GameEntry::Character->HideCharacter(m_Owner->GetCharacterData()->CharacterID);
}

bool BodyLook::StopBlinking() {
    const bool blinks = m_Blinking.IsRunning();
    m_Blinking.Stop();
    return blinks;
}

bool BodyLook::Settle() {
    // Asked before Stop, after which the flash would no longer count as running. Its end is made
    // up for here, as is the hidden mesh that a blink would have left.
    if (m_Flash.IsRunning()) EndGlow(false);
    m_Flash.Stop();
    if (m_Blinking.IsRunning()) m_Owner->SetMeshState(false);
    // Only reported: the caller has to finish the removal that the routine was to make.
    return m_Leaving.IsRunning();
}

// Blinks for about a second, faster and faster.
Routine BodyLook::Blink(float delay, bool isDestroyed) {
    m_Owner->SetHudActive(false);
    // A negative delay counts as none: 1 waits 1.5 seconds, -1 waits 0.5.
    co_await Seconds(0.5f + std::max(delay, 0.0f));
    // Held as Refs, because a renderer may go while the routine waits.
    std::vector<Ref<Renderer>> parts;
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>()) parts.push_back(renderer);
    const auto show = [&parts](bool isShow) {
        for (const Ref<Renderer>& part : parts)
            if (part) part->SetEnabled(isShow);
    };
    // Time advances at half speed, so 0.5 here lasts about a second of frames.
    for (float time = 0; time < 0.5f; time += GetWorld().GetClock().m_FrameTime * 0.5f) {
        // The frequency climbs from 15 at the start to about 16.5 at time 0.5, where the cosine is
        // about 0.71.
        const double frequency = 15 + 5 * Clamp(1 - std::cos(time * 1.5707963f), 0, 1);
        show(std::sin(frequency * GetWorld().GetClock().m_GameTime) > 0);
        co_await NextFrame();
    }
    // The last frame of the blink may have left the parts visible.
    show(false);
    if (isDestroyed) GameEntry::Character->HideCharacter(m_Owner->GetCharacterData()->CharacterID);
    else m_Owner->SetMeshState(false);
}

}  // namespace game
