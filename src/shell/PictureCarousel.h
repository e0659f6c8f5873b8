#pragma once

#include "engine/Object.h"

namespace game {

// Leafs through pictures: the grid's three cells show the one before, the present one and the next. Or it
// leafs through movies, which whoever shows them takes from here.
class PictureCarousel final : public Component {
public:
    static const ClassOf<PictureCarousel, Component> s_Class;

    void Begin();  // with any of them
    void OnClickLeft() { Slide(-1); }
    void OnClickRight() { Slide(1); }

private:
    void OnCreated() override;
    void Slide(int32_t way);
    void SetTexture();  // when a slide has ended
    void ChangeTexture();

    size_t GetCount() const { return m_UseMovie ? m_MovieUrl.size() : m_CGTexture.size(); }

    std::vector<std::string> m_CGTexture, m_MovieUrl;  // files
    bool m_UseMovie = false;
    float m_CellWidth = 100;
    size_t m_TextureIndex = 0;
    bool m_IsCanChange = true;  // no slide is under way
    Ref<game::Object> m_NormalTextureGrid;
};

}  // namespace game
