/*
 * Dresses a figure in the mesh of a loaded model and hangs effects on it, with one entry in
 * m_Hands for each entity and slot. Change records the request and starts the load; OnLoaded
 * stores the asset and has Wear put on everything that the entity has loaded so far. Wear then
 * lets LoadEffects fetch the effects. Loads may finish late, so a model is matched by its key and
 * an effect by the round of its hand. An entry holds its asset until Unload gives it back.
 */
#include "character/look/HandModels.h"

#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/look/BodyLook.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "core/PlainMembers.h"
#include "engine/Layers.h"
#include "engine/model/MeshRenderer.h"
#include "framework/ResourceModule.h"

namespace game {

static constexpr int32_t kLeft = 3, kRight = 7;

// Three factories share one registered name, so a target can be made from nothing, from an entity,
// or from an entity and the model flag.
static ChangeHandSkinData MakeTarget() { return {}; }
static ChangeHandSkinData MakeTargetOf(int32_t entity) { return {entity}; }
static ChangeHandSkinData MakeWholeTarget(int32_t entity, bool isUIModel) { return {entity, isUIModel}; }
const ClassOf<ChangeHandSkinData> ChangeHandSkinData::s_Class{
    "ChangeHandSkinData",
    Function("ChangeHandSkinData", &MakeTarget),
    Function("ChangeHandSkinData", &MakeTargetOf),
    Function("ChangeHandSkinData", &MakeWholeTarget),
    Field("EntityId", &ChangeHandSkinData::EntityId),
    Field("IsUIModel", &ChangeHandSkinData::IsUIModel),
};
const ClassOf<HandModels::EffectRequest> HandModels::EffectRequest::s_Class{"EffectRequest"};

void HandModels::Change(const Request& request, const ChangeHandSkinData& target, bool isOwner) {
    // The last letter of the model's name decides: "Glove_L" goes to slot 3, "Glove_R" and every
    // other ending to slot 7.
    const int32_t slot = request.m_Model.ends_with('L') ? kLeft : kRight;
    if (const auto worn = m_Hands.find({target.EntityId, slot});
        worn != m_Hands.end() && (worn->second.m_Request.m_Mesh != request.m_Mesh ||
                                  worn->second.m_Request.m_Hidden != request.m_Hidden))
        TakeOff(slot, target);  // its parts come back
    // Looked up only now, because TakeOff may have erased the entry. If the mesh and the hidden
    // parts are the same as before, the old model stays on until the new one replaces it.
    Hand& hand = m_Hands[{target.EntityId, slot}];
    // Both must come before the assignment below, which overwrites the references needed to remove
    // the effects and return the asset.
    RemoveEffects(hand);
    Unload(hand);
    hand = {request, target, AssetUtility::Weapon::GetWeaponAsset(request.m_Model, isOwner), {}, {}};
    GameEntry::Resource->Load<Object>(
        hand.m_Key, 40, {On(&HandModels::OnLoaded, this), On(&HandModels::OnFailed, this)}, target);
}

void HandModels::OnLoaded(const std::string& key, Object& asset, float /*seconds*/,
                          const ChangeHandSkinData& target) {
    // An entry that has its asset, or that has since been given another key, does not match.
    const auto wanted = std::ranges::find_if(m_Hands, [&](const auto& entry) {
        const auto& [place, hand] = entry;
        return place.first == target.EntityId && hand.m_Key == key && !hand.m_Asset;
    });
    if (wanted == m_Hands.end()) return GameEntry::Resource->Unload(&asset);  // it comes too late
    wanted->second.m_Asset = &asset;
    Refresh(target.EntityId);  // what the other hand has lost comes back
    TellOutlines();
}

void HandModels::OnFailed(const std::string& key, LoadStatus status, const std::string& message) {
    // The entry stays without an asset, and Refresh passes over it.
    LogWarning("Load skin failure, asset name '" + key + "', status '" + NameOf(status) +
               "', error message '" + message + "'.");
}

void HandModels::Refresh(int32_t entity) {
    for (auto& [place, hand] : m_Hands)
        if (place.first == entity && hand.m_Asset) Wear(hand.m_Target, hand.m_Key, hand.m_Asset.Get());
}

static void Show(const Object& model, std::string_view parts, bool isShown) {
    // Empty names and parts that this model lacks are skipped.
    for (const std::string& name : OtherTool::SplitToStringList(parts))
        if (const Ptr<Object> part = name.empty() ? nullptr : model.FindChild(name)) part->SetActive(isShown);
}

void HandModels::Wear(const ChangeHandSkinData& target, const std::string& key, Ptr<Object> asset) {
    const Ptr<Object> dressed = FindDressed(target.EntityId, target.IsUIModel);
    const Ptr<Object> model = dressed ? dressed->FindChild("Model") : nullptr;
    if (!model || key.empty()) return;
    const auto asked = std::ranges::find_if(m_Hands, [&](const auto& entry) {
        return entry.first.first == target.EntityId && entry.second.m_Key == key;
    });
    // Without an entry for this key, the request of the last Wear that had one is used.
    if (asked != m_Hands.end()) m_Last = asked->second.m_Request;
    // Done before the asset is checked, so the parts vanish even when there is no model to put on.
    Show(*model, m_Last.m_Hidden, false);
    if (!asset) return;
    const std::vector<SkinnedRenderer*> meshes = asset->GetAllBelow<SkinnedRenderer>();
    const Ptr<SkinnedRenderer> mesh = meshes.empty() ? nullptr : meshes.back();  // the finest comes last
    const Ptr<Object> place = m_Last.m_Mesh.empty() ? nullptr : model->FindChild(m_Last.m_Mesh);
    if (mesh && mesh->GetMesh() && place) {
        place->SetActive(true);
        std::vector<Ref<Object>> bones;  // the figure's own; one that it lacks is the figure itself
        for (const Ref<Object>& bone : mesh->GetBoneObjects()) {
            // Bones are matched by name, which makes the mesh follow the skeleton of this figure
            // and not that of the asset. The list must keep the asset's order, so a missing bone
            // is replaced and not left out.
            const Ptr<Object> own = bone ? model->Find(bone->GetName()) : nullptr;
            bones.push_back(own ? own : model);
        }
        SkinnedRenderer& worn = place->GetOrAdd<SkinnedRenderer>();
        worn.SetMaterials(mesh->GetSharedMaterials());
        worn.SetMesh(const_cast<Mesh*>(static_cast<const Mesh*>(mesh->GetMesh())));
        worn.SetBoneObjects(bones);
        NoteOf(*GameEntry::Character, "BaseTarget") = worn;  // for scripts
        NoteOf(*GameEntry::Character, "Character") = *model;
        // RefreshMat has to run after the mesh and materials are in place, since it collects the
        // materials anew. A UI model is not looked up as a fighter.
        if (const Ptr<Character> character = target.IsUIModel ? nullptr : dressed->Get<Character>())
            character->GetLook().RefreshMat();  // it flashes and freezes with the rest
    }
    if (asked != m_Hands.end()) LoadEffects(asked->second, asked->first.second, *model);
}

void HandModels::LoadEffects(Hand& hand, int32_t slot, Object& model) {
    RemoveEffects(hand);
    // A new number for each call: effects still loading for an earlier one no longer match and are
    // dropped.
    hand.m_Round = ++m_Rounds;
    // The text before the "@" is a number for the layer, the text after it a list of points and
    // assets joined by "&". "1@Hand&Glow" hangs Glow on the point Hand with layer number 1.
    // Without an "@" there are no effects.
    const std::vector<std::string> parts = OtherTool::SplitToString(hand.m_Request.m_Effect, "@");
    if (parts.size() < 2) return;
    for (const std::string& item : OtherTool::SplitToStringList(parts[1])) {
        const std::vector<std::string> effect = OtherTool::SplitToString(item, "&");
        const Ptr<Object> point = effect.size() > 1 ? model.Find(effect[0]) : nullptr;
        if (!point) continue;
        const EffectRequest request{
            slot, hand.m_Round, {hand.m_Target.EntityId, point, StringUtil::ToInt(parts[0])}};
        GameEntry::Resource->Load<Object>(
            effect[1], 40, {On(&HandModels::OnEffectLoaded, this), On(&HandModels::OnFailed, this)}, request);
    }
}

void HandModels::OnEffectLoaded(const std::string& /*key*/, Object& effect, float /*seconds*/,
                                const EffectRequest& request) {
    const auto& [entity, point, layer] = request.m_Effect;
    const auto hand = m_Hands.find({entity, request.m_Slot});
    GameEntry::Resource->Unload(&effect);
    // Meanwhile the hand may have been taken off, a newer round begun, or the point destroyed.
    if (hand == m_Hands.end() || hand->second.m_Round != request.m_Round || !point) return;
    Object& copy = effect.Copy(*point);
    copy.SetLocalPosition({});
    copy.SetScale({1, 1, 1});
    // Any number but 0 means the layer of the point; the number itself is not used as a layer.
    copy.SetTreeLayer(layer != 0 ? point->GetLayer() : layers::Default);
    hand->second.m_Effects.push_back(&copy);
    if (const Ptr<Character> character = copy.GetAbove<Character>()) character->HideNewParts();
}

void HandModels::RemoveEffects(Hand& hand) {
    // The list is emptied first. An effect that has already gone, perhaps with the model, is
    // skipped.
    for (const Ref<Object>& effect : std::exchange(hand.m_Effects, {}))
        if (effect) effect->Destroy();
}

void HandModels::Unload(Hand& hand) {
    if (Object* asset = hand.m_Asset) GameEntry::Resource->Unload(asset);
    // Cleared so that a second call does not return the asset twice.
    hand.m_Asset = nullptr;
}

void HandModels::TakeOff(int32_t slot, const ChangeHandSkinData& target) {
    const auto isHis = [&](const auto& entry) { return entry.first.first == target.EntityId; };
    // All the entity's effects go, also those of the slot that stays on.
    for (auto& entry : m_Hands)
        if (isHis(entry)) RemoveEffects(entry.second);
    // Any number other than 3 or 7 means whichever entry of the entity is found first.
    const bool isAny = slot != kLeft && slot != kRight;
    const auto found = std::ranges::find_if(
        m_Hands, [&](const auto& entry) { return isHis(entry) && (isAny || entry.first.second == slot); });
    if (found == m_Hands.end()) return;
    // A copy, because erasing destroys the entry while its request and asset are still needed. The
    // key is copied for the same reason.
    Hand hand = found->second;
    m_Hands.erase(std::pair(found->first));
    Unload(hand);
    const Ptr<Object> dressed = FindDressed(target.EntityId, target.IsUIModel);
    for (const char* name : {"Model", "Skin"}) {  // the second one has his own parts while he wears others
        const Ptr<Object> parts = dressed ? dressed->FindChild(name) : nullptr;
        if (!parts) continue;
        // Undoes Wear: what it hid is shown again, and the place of the mesh goes dark.
        Show(*parts, hand.m_Request.m_Hidden, true);
        Show(*parts, hand.m_Request.m_Mesh, false);
    }
}

void HandModels::Clear(int32_t except) {
    // The map is emptied first, and the entries of the spared entity are put back one by one. With
    // except at 0 or below, nothing is spared.
    for (auto& [place, hand] : std::exchange(m_Hands, {})) {
        if (except > 0 && place.first == except) m_Hands[place] = hand;
        else Unload(hand);
    }
}

}  // namespace game
