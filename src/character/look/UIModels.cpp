#include "character/look/UIModels.h"

#include "base/Log.h"
#include "character/CharacterManager.h"
#include "character/Entity.h"
#include "common/GameEntry.h"
#include "common/ObjectTools.h"
#include "framework/ResourceModule.h"

namespace game {

int32_t UIModels::Show(const std::string& asset, Object& parent, float scale, const Value& userData,
                       const Shown& shown) {
    const int32_t id = EntityExtension::GenerateSerialId();
    m_Models[id] = {&parent, {}, scale, userData, shown};
    GameEntry::Resource->Load<Object>(asset, 40,
                                      {On(&UIModels::OnLoaded, this), On(&UIModels::OnFailed, this)}, id);
    return id;
}

void UIModels::OnLoaded(const std::string& /*key*/, Object& asset, float /*seconds*/, int32_t id) {
    GameEntry::Resource->Unload(&asset);  // what is shown is a copy
    const auto found = m_Models.find(id);
    if (found == m_Models.end()) return;
    if (!found->second.m_Parent) {  // its form has closed
        m_Models.erase(found);
        return;
    }
    Object& copy = asset.Copy(*found->second.m_Parent);
    OtherTool::FixTransformParent(*found->second.m_Parent, copy);
    copy.SetScale(Vec3{1, 1, 1} * found->second.m_Scale);
    found->second.m_Target = &copy;
    const Model model = found->second;  // the call may take it away
    model.m_Shown(copy, model.m_UserData);
}

void UIModels::OnFailed(const std::string& key, LoadStatus status, const std::string& message, int32_t id) {
    m_Models.erase(id);
    LogWarning("Load uimodel failure, asset name '" + key + "', status '" + NameOf(status) +
               "', error message '" + message + "'.");
}

bool UIModels::Hide(int32_t id) {
    const auto found = m_Models.find(id);
    if (found == m_Models.end()) return false;
    if (found->second.m_Target) found->second.m_Target->Destroy();
    m_Models.erase(found);
    GameEntry::Character->ClearCharacterSkin(id);
    return true;
}

void UIModels::Clear() {
    while (!m_Models.empty()) Hide(m_Models.begin()->first);
}

Ptr<Object> UIModels::Get(int32_t id) const {
    const auto found = m_Models.find(id);
    return found == m_Models.end() ? nullptr : found->second.m_Target.Get();
}

}  // namespace game
