/*
 * Draws a boss's life with three progress bars: the front stripe, the drain behind or over it, and
 * a full stripe for what lies below. MarkLifeChanged only sets a flag; the next Update runs
 * ShowLife, which notes the old and new life and restarts the drain, and Draw then works out the
 * stripes anew until the drain has ended. Stripes does the arithmetic and knows nothing of the
 * widgets.
 */
#include "hud/BossBar.h"

#include "character/kinds/Kinds.h"
#include "common/AssetUtility.h"
#include "common/ObjectTools.h"
#include "hud/Parts.h"
#include "hud/UIHUDManager.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "ui/Texture2DComponent.h"
#include "widget/Controls.h"

namespace game {

static constexpr float kDrainWaits = 0.2f, kDrainRuns = 0.2f;  // seconds

Stripes::Stripe Stripes::At(double life, int32_t size) {
    if (life <= 0) return {};
    // Rounding up keeps an exact multiple on its full stripe: with size 100, a life of 250 is
    // stripe 3 filled to 0.5, and 200 is stripe 2 filled to 1.
    const double full = std::ceil(life / size);
    return {static_cast<int32_t>(full), static_cast<float>(life / size - (full - 1))};
}

Stripes::Stripes(int32_t now, double drain, int32_t size) : m_Front(At(now, size)), m_Drain(At(drain, size)) {
    const int32_t lost = m_Drain.m_Number - m_Front.m_Number;
    m_DrainCovers = lost > 0;
    m_BackCovers = lost > 1;
    // With size 100, 250 left and the drain at 420, the front is stripe 3, the drain stripe 5 and
    // the back stripe 4. Nothing lies below stripe 1. With no life and no drain this gives -1,
    // which Draw treats as none.
    m_Back = m_Front.m_Number != 1 ? m_Drain.m_Number - 1 : 0;
}

// The style is kept by pointer and must outlive the bar.
BossBar::BossBar(Object& bar, const Style& style, Ptr<Object> buffItem) : m_Style(&style), m_Bar(&bar) {
    m_HealthLab = PartOf<Label>(bar, "HealthLab");
    m_NameLab = PartOf<Label>(bar, "BossNameLab");
    m_CountLab = PartOf<Label>(bar, "HealthCountLab");
    m_Face = PartOf<TextureView>(bar, style.m_Face);
    m_Forward = PartOf<ProgressBar>(bar, "Forward");
    m_Middle = PartOf<ProgressBar>(bar, "Midle");
    m_Back = PartOf<ProgressBar>(bar, "Back");
    m_ForwardSpr = PartOf<Sprite>(bar, "Forward/ForwardSpr");
    m_MiddleSpr = PartOf<Sprite>(bar, "Midle/MidleSpr");
    m_BackSpr = PartOf<Sprite>(bar, "Back/BackSpr");
    m_ArmorGround = PartOf<Object>(bar, "ArmorProgress/ProgressBack");
    m_ArmorNormal = PartOf<ProgressBar>(bar, "ArmorProgress/ArmorNormal");
    m_ArmorRecover = PartOf<ProgressBar>(bar, "ArmorProgress/ArmorRecive");
    m_HPChangePoint = PartOf<Object>(bar, "HPChangePoint");
    m_DieIcon = PartOf<Object>(bar, "BackGround/IConBG/EnemyIconObj/DieIcon");
    m_Buffs = BuffRow(PartOf<Grid>(bar, "BuffGrid").Get(), buffItem);
    game::SetShown(m_DieIcon, false);
}

void BossBar::SetNameShown(bool isShown) {
    if (m_NameLab) m_NameLab->GetObject().SetActive(isShown);
}

void BossBar::SetMonster(Ptr<CharacterMonster> monster) {
    if (monster == m_Monster) return;
    m_Monster = monster;
    // Takes the first child until none is left, so Destroy has to detach it at once.
    while (const Ptr<Object> piece = m_HPChangePoint ? m_HPChangePoint->GetChild(0) : nullptr)
        piece->Destroy();
    if (!monster) return;
    const auto whole = Truncate<int32_t>(monster->GetProperty().GetMaxHP());
    const int32_t before = monster->BeAttackedBeforeHP;
    // The life before the blow lets the first ShowLife drain from there. A single bar starts at 0,
    // so its first showing has no drain and no lost piece.
    m_Life = m_Style->m_IsSingle ? 0 : before > 0 ? before : whole;
    SceneObjectUtil::SetTexture(m_Face.Get(),
                                AssetUtility::UI::GetHeadIcon(monster->GetRow().BOSS_HEADPORTRAIT),
                                m_Style->m_IsSingle);
}

void BossBar::ShowLife() {
    const CharacterProperty& property = m_Monster->GetProperty();
    const int32_t life = std::max(Truncate<int32_t>(property.GetCurHP()), 0);
    SetText(m_NameLab, property.CharacterName);  // the language may have changed
    const auto whole = Truncate<int32_t>(property.GetMaxHP());
    // The inner limit prevents a division by zero, the outer one keeps the size usable as a
    // divisor: 10000 in 4 lines gives 2500, 7 in 10 gives 1.
    m_StripeLife =
        std::max(whole / std::max(m_Monster->GetMonsterData()->MonsterInfo->BloodLine_Amount, 1), 1);
    SetText(m_HealthLab, std::to_string(life) + "/" + std::to_string(whole));
    game::SetShown(m_DieIcon, life == 0);
    ShowArmor();
    ShowBuffs();
    // Needs the new m_StripeLife and the old m_Life, so it stands between the two assignments.
    if (life < m_Life) AddLostPiece(m_Life, life);
    m_IsDraining = life <= m_Life;
    // After healing both ends are equal and nothing drains. A blow during a drain starts from the
    // life last set, not from where the drain stood.
    m_DrainFrom = std::max(m_Life, life);
    m_DrainTime = 0;
    m_Life = life;
    Draw();
}

void BossBar::Update(float seconds) {
    if (!m_Monster) return;
    if (std::exchange(m_IsLifeChanged, false)) ShowLife();
    if (m_Buffs.IsMoving()) ShowBuffs();
    // The step that passes 0.4 seconds is still drawn, with the drain at its end; after that the
    // bar rests.
    if (m_DrainTime > kDrainWaits + kDrainRuns) return;
    m_DrainTime += seconds;
    Draw();
}

void BossBar::Draw() {
    constexpr int kStripeColors = 6, kLowest = 20, kBelowFront = 25, kFront = 30, kOverFront = 34;
    // At 0.3 seconds half the drain is done: from 300 down to 100 it stands at 200.
    const float part = Clamp((m_DrainTime - kDrainWaits) / kDrainRuns, 0, 1);
    const double drain = m_Life + (m_DrainFrom - m_Life) * (1 - double{part});
    const Stripes stripes(m_Life, drain, m_StripeLife);
    const auto show = [&](const Ref<ProgressBar>& bar, const Ref<Sprite>& sprite, const char* colors,
                          const Stripes::Stripe& stripe, int depth) {
        bar->SetValue(stripe.m_Fill);
        sprite->SetDepth(depth);
        // The colours repeat after six, so stripe 7 looks like stripe 1. An empty stripe keeps its
        // last sprite.
        if (stripe.m_Number > 0)
            sprite->SetName(colors + std::to_string((stripe.m_Number - 1) % kStripeColors + 1));
    };
    show(m_Forward, m_ForwardSpr, m_Style->m_Colors, stripes.m_Front, kFront);
    // Within one stripe the drain lies under the front and shows only beyond its end. From a
    // higher stripe it lies over the front, with the back between them once two or more are lost.
    show(m_Middle, m_MiddleSpr, m_Style->m_LostColors, stripes.m_Drain,
         stripes.m_DrainCovers ? kOverFront + 1 : kBelowFront);
    show(m_Back, m_BackSpr, stripes.m_DrainCovers ? m_Style->m_LostColors : m_Style->m_Colors,
         {stripes.m_Back, stripes.m_Back > 0 ? 1.0f : 0.0f}, stripes.m_BackCovers ? kOverFront : kLowest);
    // Counts by the drain, so the number falls as the drain passes each stripe.
    const int32_t count = stripes.m_Drain.m_Number;
    const char* times = m_Style->m_IsSingle && !m_IsDraining ? "X" : "x";
    SetText(m_CountLab, count > 0 ? times + std::to_string(count) : "");
}

// Marks what a blow took from the stripe that is seen.
void BossBar::AddLostPiece(int32_t from, int32_t to) {
    constexpr float kHeight = 19, kLasts = 2, kExact = 0.001f;
    const Stripes::Stripe before = Stripes::At(from, m_StripeLife);
    // Death counts as stripe 1 emptied. Number 0 would add a stripe to the difference and mark up
    // to the full width.
    const Stripes::Stripe now = to > 0 ? Stripes::At(to, m_StripeLife) : Stripes::Stripe{1, 0};
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    const Ptr<Object> piece = manager && m_HPChangePoint ? manager->GetHPChangePrefab() : nullptr;
    if (!piece) return;
    const int32_t stripes = before.m_Number - now.m_Number;
    // With size 100, 250 to 220 marks 0.2 to 0.5, 250 to 170 marks 0.7 to 1, and a loss across
    // more stripes marks the whole width.
    const float start = stripes > 1 ? 0 : now.m_Fill, end = stripes > 0 ? 1 : before.m_Fill;
    OtherTool::FixTransformParent(*m_HPChangePoint, *piece);
    piece->SetLocalPosition({start * m_Style->m_Width, 0, 0});
    // The small deduction keeps a rounding error just above a whole number from adding a unit.
    piece->Get<Widget>()->SetSize({std::ceil((end - start) * m_Style->m_Width - kExact), kHeight});
    piece->DestroyAfter(kLasts);
}

void BossBar::ShowArmor() {
    if (!m_Monster || !m_ArmorNormal || !m_ArmorRecover) return;
    // The qualifier is needed, since the plain name would find this method itself.
    const bool isShown = game::ShowArmor(m_Monster->GetProperty(), *m_ArmorNormal, *m_ArmorRecover);
    game::SetShown(m_ArmorGround, isShown);
    m_ArmorNormal->GetObject().SetActive(isShown);
    m_ArmorRecover->GetObject().SetActive(isShown);
}

void BossBar::ShowBuffs() {
    if (m_Monster) m_Buffs.Show(m_Monster->GetBuffs());
}

}  // namespace game
