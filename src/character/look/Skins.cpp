#include "character/look/Skins.h"

#include "base/Log.h"
#include "character/CharacterManager.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/ObjectTools.h"
#include "framework/EntityModule.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"

namespace game {

static ChangeSkinData MakeTarget() { return {}; }
static ChangeSkinData MakeTargetOf(int32_t entity) { return {entity}; }
static ChangeSkinData MakeWholeTarget(int32_t entity, int32_t weaponEntity, bool isUIModel) {
    return {entity, weaponEntity, isUIModel};
}
const ClassOf<ChangeSkinData> ChangeSkinData::s_Class{
    "ChangeSkinData",
    Function("ChangeSkinData", &MakeTarget),
    Function("ChangeSkinData", &MakeTargetOf),
    Function("ChangeSkinData", &MakeWholeTarget),
    Field("EntityId", &ChangeSkinData::EntityId),
    Field("WeaponEntityId", &ChangeSkinData::WeaponEntityId),
    Field("IsUIModel", &ChangeSkinData::IsUIModel),
};

Ptr<Object> FindDressed(int32_t id, bool isUIModel) {
    if (isUIModel) return GameEntry::Character->GetUIModel(id);
    const Ptr<EntityLogic> entity = GameEntry::Entity->Find(id);
    return entity ? &entity->GetObject() : nullptr;
}

void TellOutlines() {
    BGEvent.SendEvent(EVENT_SYS_RoleOutLine_Trigger);
    BGEvent.SendEvent(EVENT_SYS_WeaponOutLine_Trigger);
}

void Skins::Change(const std::string& skin, const ChangeSkinData& target, bool isOwner) {
    using AssetUtility::Character::GetCharacterSkinPath;
    ResourceModule& resources = *GameEntry::Resource;
    const int32_t quality = GameEntry::Setting->GetInt(Constant::Setting::ModelQuality);
    const bool isSimple = quality == 0 || (quality == 1 && !isOwner);
    std::string key = GetCharacterSkinPath(skin);
    if (target.IsUIModel) key = GetCharacterSkinPath(skin + "_Show");
    else if (const std::string low = GetCharacterSkinPath(skin + "_Low"); isSimple && resources.Has(low))
        key = low;
    if (std::exchange(m_Wanted[target.EntityId], key) == key) return;  // it is on its way
    resources.Load<Object>(key, 40, {On(&Skins::OnLoaded, this), On(&Skins::OnFailed, this)}, target);
}

void Skins::OnLoaded(const std::string& key, Object& skin, float /*seconds*/, const ChangeSkinData& target) {
    const auto wanted = m_Wanted.find(target.EntityId);
    if (wanted != m_Wanted.end() && wanted->second == key) {
        m_Wanted.erase(wanted);
        if (const Ptr<Object> dressed = FindDressed(target.EntityId, target.IsUIModel))
            PutOn(*dressed, skin, target);
    }
    GameEntry::Resource->Unload(&skin);  // what is worn is a copy
}

void Skins::OnFailed(const std::string& key, LoadStatus status, const std::string& message,
                     const ChangeSkinData& target) {
    const auto wanted = m_Wanted.find(target.EntityId);
    if (wanted == m_Wanted.end()) return;  // nobody waits for it any more
    if (wanted->second == key) m_Wanted.erase(wanted);
    LogWarning("Load skin failure, asset name '" + key + "', status '" + NameOf(status) +
               "', error message '" + message + "'.");
}

static std::vector<Ref<Object>> ChildrenOf(const Object& parent) {
    return {parent.GetChildren().begin(), parent.GetChildren().end()};
}

void Skins::PutOn(Object& dressed, Object& skin, const ChangeSkinData& target) {
    const Ptr<Object> model = dressed.FindChild("Model");
    if (!model) return;
    const std::vector<Ref<Object>> before = ChildrenOf(*model), attached = FindAttached(*model, target);
    const Ptr<Object> copy = OtherTool::InstantSceneObject(&skin, *model, "");
    const Ptr<Object> parts = copy->FindChild("Model");
    if (!parts) return copy->Destroy();
    MoveAttached(attached, *parts);
    const Ptr<Object> own = dressed.FindChild("Skin");
    Object& wardrobe = own ? *own : dressed.AddChild("Skin");
    wardrobe.SetActive(false);
    for (const Ref<Object>& part : before)  // another skin's are of no use any more
        if (own) part->Destroy();
        else part->SetParent(wardrobe, Object::Keep::Local);
    for (const Ref<Object>& part : ChildrenOf(*parts)) part->SetParent(*model, Object::Keep::World);
    copy->Destroy();
    TellCharacter(target);
}

void Skins::Clean(const ChangeSkinData& target) {
    if (m_Wanted.erase(target.EntityId) > 0) return;  // what it wears now stays
    const Ptr<Object> dressed = FindDressed(target.EntityId, target.IsUIModel);
    const Ptr<Object> model = dressed ? dressed->FindChild("Model") : nullptr;
    const Ptr<Object> own = dressed ? dressed->FindChild("Skin") : nullptr;
    if (!model || !own) return;
    MoveAttached(FindAttached(*model, target), *own);
    for (const Ref<Object>& part : ChildrenOf(*model)) part->Destroy();
    for (const Ref<Object>& part : ChildrenOf(*own)) part->SetParent(*model, Object::Keep::Local);
    own->Destroy();
    TellCharacter(target);
}

void Skins::Forget(int32_t entity) { m_Wanted.erase(entity); }

// Weapons and whatever else hangs on the bones; what hangs on these goes along.
std::vector<Ref<Object>> Skins::FindAttached(const Object& model, const ChangeSkinData& target) const {
    std::vector<Ref<Object>> attached;
    if (target.IsUIModel)
        if (const Ptr<Object> weapon = GameEntry::Character->GetUIModel(target.WeaponEntityId))
            attached.push_back(weapon);
    const Ptr<EntityLogic> wearer = model.GetAbove<EntityLogic>();
    for (EntityLogic* entity : model.GetAllBelow<EntityLogic>())
        if (entity->GetObject().GetParent()->GetAbove<EntityLogic>() == wearer)
            attached.push_back(&entity->GetObject());
    return attached;
}

// All places are found first: weapons have points of the same names.
void Skins::MoveAttached(const std::vector<Ref<Object>>& attached, Object& parts) {
    std::vector<Ptr<Object>> places;
    for (const Ref<Object>& one : attached) {
        const Ptr<Object> parent = one ? one->GetParent() : nullptr;
        const Ptr<Object> same = parent ? parts.Find(parent->GetName()) : nullptr;
        places.push_back(same ? same : Ptr(&parts));
    }
    for (size_t i = 0; i < attached.size(); ++i)
        if (attached[i]) attached[i]->SetParent(*places[i], Object::Keep::Local);
}

void Skins::TellCharacter(const ChangeSkinData& target) {
    GameEntry::Character->RefreshInfo(target.EntityId);
    TellOutlines();
    if (target.IsUIModel) return;
    if (const Ptr<EntityLogic> entity = GameEntry::Entity->Find(target.EntityId)) entity->ChangeMesh();
}

}  // namespace game
