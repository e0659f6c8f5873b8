#include "shell/PictureCarousel.h"

#include "base/Random.h"
#include "engine/World.h"
#include "widget/Sprite.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<PictureCarousel, Component> PictureCarousel::s_Class{
    "PictureCarousel",
    Field("Pictures", &PictureCarousel::m_CGTexture),
    Field("CellWidth", &PictureCarousel::m_CellWidth),
    Field("Grid", &PictureCarousel::m_NormalTextureGrid),
    Method("OnClickLeft", &PictureCarousel::OnClickLeft),
    Method("OnClickRight", &PictureCarousel::OnClickRight),
};

void PictureCarousel::OnCreated() {
    m_NormalTextureGrid->Get<TweenPosition>()->m_Finished.Set(On(&PictureCarousel::SetTexture, this));
}

void PictureCarousel::Begin() {
    if (m_CGTexture.empty()) return;
    m_TextureIndex = static_cast<size_t>(GameRandom.Int(0, static_cast<int>(m_CGTexture.size())));
    ChangeTexture();
}

void PictureCarousel::ChangeTexture() {
    const size_t count = m_CGTexture.size();
    for (size_t cell = 0; cell < 3; ++cell) {
        const std::string& file = m_CGTexture[(m_TextureIndex + count - 1 + cell) % count];
        m_NormalTextureGrid->GetChild(cell)->GetBelow<TextureView>()->SetTexture(
            GetWorld().GetAssets().Load<Texture>(file).Get());
    }
}

void PictureCarousel::Slide(int32_t way) {
    const size_t count = m_CGTexture.size();
    if (!m_IsCanChange || count == 0) return;
    m_IsCanChange = false;
    m_TextureIndex = (m_TextureIndex + count + static_cast<size_t>(way)) % count;
    TweenPosition& slide = *m_NormalTextureGrid->Get<TweenPosition>();
    slide.SetRange({}, {-m_CellWidth * static_cast<float>(way), 0, 0});
    slide.Reset();
    slide.PlayForward();
}

void PictureCarousel::SetTexture() {
    ChangeTexture();
    m_NormalTextureGrid->Get<TweenPosition>()->Reset();
    m_IsCanChange = true;
}

}  // namespace game
