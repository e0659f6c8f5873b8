/*
 * Leafs through a ring of files, starting at a random one. Slide moves the index at once and
 * starts the grid's tween; when that ends, SetTexture loads the cells anew and puts the grid back.
 * For movies only the index and the volume change, with no tween.
 */
#include "shell/PictureCarousel.h"

#include "base/Random.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "engine/World.h"
#include "framework/SettingModule.h"
#include "shell/platform/MovieComponent.h"
#include "widget/Sprite.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<PictureCarousel, Component> PictureCarousel::s_Class{
    "PictureCarousel",
    Field("Pictures", &PictureCarousel::m_CGTexture),
    Field("Movies", &PictureCarousel::m_MovieUrl),
    Field("UseMovie", &PictureCarousel::m_UseMovie),
    Field("CellWidth", &PictureCarousel::m_CellWidth),
    Field("Grid", &PictureCarousel::m_NormalTextureGrid),
    Method("OnClickLeft", &PictureCarousel::OnClickLeft),
    Method("OnClickRight", &PictureCarousel::OnClickRight),
};

void PictureCarousel::OnCreated() {
    m_NormalTextureGrid->Get<TweenPosition>()->m_Finished.Set(On(&PictureCarousel::SetTexture, this));
}

void PictureCarousel::Begin() {
    m_TextureIndex = static_cast<size_t>(GameRandom.Int(0, static_cast<int>(GetCount())));
    ChangeTexture();
}

void PictureCarousel::ChangeTexture() {
    const size_t count = GetCount();
    m_NormalTextureGrid->SetActive(!m_UseMovie);
    // Also keeps the remainder below from dividing by zero.
    if (count == 0) return;
    if (m_UseMovie) {
        const SettingModule& settings = *GameEntry::Setting;
        const bool isMuted = settings.GetBool(Constant::Setting::MusicMuted);
        return GameEntry::Movie->SetVolume(isMuted ? 0 : settings.GetFloat(Constant::Setting::MusicVolume));
    }
    for (size_t cell = 0; cell < 3; ++cell) {
        // Adding count keeps the sum from going below zero: of 5 pictures at index 0 the cells get
        // 4, 0 and 1.
        const std::string& file = m_CGTexture[(m_TextureIndex + count - 1 + cell) % count];
        m_NormalTextureGrid->GetChild(cell)->GetBelow<TextureView>()->SetTexture(
            GetWorld().GetAssets().Load<Texture>(file).Get());
    }
}

void PictureCarousel::Slide(int32_t way) {
    const size_t count = GetCount();
    if (!m_IsCanChange || count == 0) return;
    // A way of -1 wraps as unsigned and the sum wraps back: 0 + 5 - 1 gives 4.
    m_TextureIndex = (m_TextureIndex + count + static_cast<size_t>(way)) % count;
    if (m_UseMovie) return ChangeTexture();
    m_IsCanChange = false;
    TweenPosition& slide = *m_NormalTextureGrid->Get<TweenPosition>();
    // Way 1 with a width of 100 ends at x = -100, so the next cell comes to the middle.
    slide.SetRange({}, {-m_CellWidth * static_cast<float>(way), 0, 0});
    slide.Reset();
    slide.PlayForward();
}

void PictureCarousel::SetTexture() {
    ChangeTexture();
    // Done in the same call as the new textures: the middle cell already holds the picture that
    // slid in.
    m_NormalTextureGrid->Get<TweenPosition>()->Reset();
    m_IsCanChange = true;
}

}  // namespace game
