#include "effect/EffectManager.h"

#include "common/GameEntry.h"
#include "effect/CommonEffect.h"

namespace game {

const ClassOf<EffectManager, Module> EffectManager::s_Class{
    "EffectManager",
    Field("m_beHitEffectCount", &EffectManager::m_beHitEffectCount),
    Method("ShowCommonEffect", &EffectManager::ShowCommonEffect),
    Method("ShowCommonFollowEffect", &EffectManager::ShowCommonFollowEffect),
    Method("ShowSpeicalFollowEffect", &EffectManager::ShowSpeicalFollowEffect),
    Method("ShowArmorEffect", &EffectManager::ShowArmorEffect),
    Method("HideEffect", &EffectManager::HideEffect),
    Method("HideAllEffect", &EffectManager::HideAllEffect),
};

bool EffectManager::ShowEffect(int32_t id, const ClassInfo& kind, const std::string& asset,
                               const Shared<EffectData>& data) {
    m_EffectDatas[id] = data;
    GameEntry::Entity->Show(id, kind, asset, "Effect", 60, false, data);
    return true;
}

int32_t EffectManager::Show(const ClassInfo& kind, const std::string& asset, const Shared<EffectData>& data) {
    const int32_t id = EntityExtension::GenerateSerialId();
    ShowEffect(id, kind, asset, data);
    return id;
}

int32_t EffectManager::ShowCommonEffect(const std::string& asset, float duration, Vec3 position,
                                        Vec3 rotation, Vec3 scale, bool setAlpha, bool isHideInDie,
                                        Ptr<Entity> owner) {
    const Shared<CommonEffectData> data = new CommonEffectData;
    data->Owner = owner;
    data->Duration = duration;
    data->Position = position;
    data->Rotation = rotation;
    data->Scale = scale;
    data->SetAlpha = setAlpha;
    data->IsHideInDie = isHideInDie;
    return Show(CommonEffect::s_Class, asset, data);
}

int32_t EffectManager::ShowCommonFollowEffect(const std::string& asset, Entity& owner, float duration,
                                              Ptr<Object> parent, int32_t label, bool isHideInDie,
                                              bool isInGround) {
    const Shared<CommonFollowEffectData> data = new CommonFollowEffectData;
    data->Owner = &owner;
    data->Duration = duration;
    data->Parent = parent;
    data->Label = label;
    data->IsHideInDie = isHideInDie;
    data->IsInGround = isInGround;
    return Show(CommonFollowEffect::s_Class, asset, data);
}

int32_t EffectManager::ShowSpeicalFollowEffect(const std::string& asset, Entity& owner, float height,
                                               Ptr<Object> parent, int32_t label) {
    const Shared<SpeicalFollowEffectData> data = new SpeicalFollowEffectData;
    data->Owner = &owner;
    data->Height = height;
    data->Parent = parent;
    data->Label = label;
    return Show(SpeicalFollowEffect::s_Class, asset, data);
}

int32_t EffectManager::ShowArmorEffect(const std::string& asset, Entity& owner, float duration,
                                       Ptr<Object> parent) {
    const Shared<CommonFollowEffectData> data = new CommonFollowEffectData;
    data->Owner = &owner;
    data->Duration = duration;
    data->Parent = parent;
    data->IsHideInDie = true;
    return Show(ArmorEffect::s_Class, asset, data);
}

void EffectManager::HideEffect(int32_t id) {
    if (m_EffectDatas.erase(id)) EntityExtension::TryHideEntity(id);
}

// A hide may bring further ones with it.
void EffectManager::HideAllEffect() {
    const std::map<int32_t, Shared<EffectData>> shown = m_EffectDatas;
    for (const auto& [id, data] : shown) EntityExtension::TryHideEntity(id);
    m_EffectDatas.clear();
}

}  // namespace game
