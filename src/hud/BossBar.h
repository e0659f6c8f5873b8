#pragma once

#include <span>

#include "hud/BuffRow.h"

namespace game {

class CharacterMonster;
class Label;
class ProgressBar;
class Sprite;
class TextureView;

// A long life is drawn as stripes of equal size, one upon the other. What a blow took stays for a moment and
// then runs out.
struct Stripes {
    Stripes(int32_t now, double drain, int32_t size);

    // A stripe's number, from 1 at the bottom, and the part of it that is full.
    struct Stripe {
        int32_t m_Number = 0;
        float m_Fill = 0;
    };
    static Stripe At(double life, int32_t size);  // number 0: dead

    Stripe m_Front;      // what is left
    Stripe m_Drain;      // what was lost runs out from here
    int32_t m_Back = 0;  // number of the full stripe below what is seen; 0: none
    bool m_DrainCovers = false,
         m_BackCovers = false;  // stripes of their own are lost, and hide the front one
};

// One bar of a boss: his stripes, name, face, armour and buffs.
class BossBar {
public:
    // How the panels that have such bars differ.
    struct Style {
        const char* m_Colors;  // sprites of the stripes: this and 1 to 6
        const char* m_LostColors;
        float m_Width;       // of a full stripe
        const char* m_Face;  // its path
        bool m_IsSingle;     // it shows whoever was hit last, and knows nothing of his life before
    };
    BossBar(Object& bar, const Style& style, Ptr<Object> buffItem);

    void SetMonster(Ptr<CharacterMonster> monster);
    Ptr<CharacterMonster> GetMonster() const { return m_Monster.Get(); }
    void SetShown(bool isShown) { m_Bar->SetActive(isShown); }
    void SetNameShown(bool isShown);

    void MarkLifeChanged() { m_IsLifeChanged = true; }  // the next update shows it
    void ShowArmor();
    void ShowBuffs();
    void Update(float seconds);

private:
    void ShowLife();
    void Draw();
    void AddLostPiece(int32_t from, int32_t to);

    const Style* m_Style;
    Ref<Object> m_Bar;
    Ref<CharacterMonster> m_Monster;
    int32_t m_StripeLife = 1;  // of one stripe
    int32_t m_Life = 0;
    bool m_IsLifeChanged = false;
    int32_t m_DrainFrom = 0;  // what was shown before the last blow
    float m_DrainTime = 0;    // seconds since that
    bool m_IsDraining = false;

    Ref<Label> m_HealthLab, m_NameLab, m_CountLab;
    Ref<TextureView> m_Face;
    Ref<ProgressBar> m_Forward, m_Middle, m_Back, m_ArmorNormal, m_ArmorRecover;
    Ref<Sprite> m_ForwardSpr, m_MiddleSpr, m_BackSpr;
    Ref<Object> m_ArmorGround, m_HPChangePoint, m_DieIcon;
    BuffRow m_Buffs;
};

}  // namespace game
