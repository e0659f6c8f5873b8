/*
 * Registers three small types with their fields by name, and fades an after-image until its time
 * is up. Each update dims the rim by the share of time left, and past deleteTime the whole object
 * is destroyed.
 */
#include "character/look/Companions.h"

#include "engine/World.h"
#include "engine/picture/Renderer.h"

namespace game {

const ClassOf<ShadowItem, Component> ShadowItem::s_Class{
    "ShadowItem",
    Field("duration", &ShadowItem::duration),
    Field("deleteTime", &ShadowItem::deleteTime),
    Field("meshRenderer", &ShadowItem::meshRenderer),
};
const ClassOf<CharacterRenderMaterials, Component> CharacterRenderMaterials::s_Class{
    "CharacterRenderMaterials",
    Field("m_CharacterRenderMatails_H", &CharacterRenderMaterials::m_CharacterRenderMatails_H),
    Field("m_CharacterRenderMatails_M", &CharacterRenderMaterials::m_CharacterRenderMatails_M),
    Field("m_CharacterRenderMatails_L", &CharacterRenderMaterials::m_CharacterRenderMatails_L),
};
const ClassOf<CharacterAsset> CharacterAsset::s_Class{
    "CharacterAsset",
    Field("Gold", &CharacterAsset::Gold),
    Field("Diamond", &CharacterAsset::Diamond),
    Field("Honor", &CharacterAsset::Honor),
};

void ShadowItem::OnUpdate() {
    const float left = deleteTime - static_cast<float>(GetWorld().GetClock().m_GameTime);
    if (left <= 0) return GetObject().Destroy();
    const Ptr<Material> material =
        meshRenderer && meshRenderer->GetMaterialCount() > 0 ? meshRenderer->GetMaterial(0) : nullptr;
    // Without a material or a positive duration nothing fades, but the object still goes on time.
    if (!material || duration <= 0) return;
    Color rim = material->GetColor("_RimColor");
    // Scales the alpha that the previous update left: with 1 second left of 2, it is halved.
    rim.a *= left / duration;
    material->SetColor("_RimColor", rim);
}

}  // namespace game
