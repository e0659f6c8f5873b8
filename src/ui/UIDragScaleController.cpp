/*
 * Scales the items of a scroll view by their distance from the middle, so that the nearest stands
 * out. Each frame moves every item's scale part of the way to its target and fits alpha or
 * collider to the result. When an item comes close to the middle, StackAround orders the panel
 * depths so that it lies in front of its neighbours.
 */
#include "ui/UIDragScaleController.h"

#include "engine/World.h"
#include "engine/physics/Collider.h"

namespace game {

using Carousel = UIDragScaleController;

const ClassOf<Carousel, Component> Carousel::s_Class{
    "UIDragScaleController",
    Field("m_CurItemPanelDepth", &Carousel::m_CurItemPanelDepth),
    Field("m_ScreenEnableItem", &Carousel::m_ScreenEnableItem),
    Field("m_MaxScale", &Carousel::m_MaxScale),
    Field("m_MinScale", &Carousel::m_MinScale),
    Field("m_ScaleRate", &Carousel::m_ScaleRate),
    Field("m_LerpSpeed", &Carousel::m_LerpSpeed),
    Field("m_HalfEnableItemCount", &Carousel::m_HalfEnableItemCount),
    Field("m_UIScrollView", &Carousel::m_UIScrollView),
    Field("m_ItemList", &Carousel::m_ItemList),
    Field("m_ParentPos", &Carousel::m_ParentPos),
    Field("m_ChangeItemAlpha", &Carousel::m_ChangeItemAlpha),
    Field("m_ChangeItemCollider", &Carousel::m_ChangeItemCollider),
    Field("m_ItemColliderX", &Carousel::m_ItemColliderX),
    Field("m_ItemColliderY", &Carousel::m_ItemColliderY),
    Method("AddItem", &Carousel::AddItem),
};

void Carousel::OnStart() {
    // Whole numbers: 5 items on the screen give 2 on either side. This replaces the value set
    // through the field.
    m_HalfEnableItemCount = m_ScreenEnableItem / 2;
    m_UIScrollView = GetObject().Get<ScrollView>();
    // Read once, so the middle stays where it was at the start even if this object moves later.
    m_ParentPos = GetObject().GetPosition();
}

void Carousel::AddItem(Object& target) {
    // An object without a panel is left out, since alpha and depth are set on panels.
    if (const Ptr<Panel> panel = target.Get<Panel>()) m_ItemList.push_back(panel);
}

void Carousel::OnUpdate() {
    if (!m_UIScrollView) return;
    constexpr float kMiddle = 0.05f;  // units of the world
    const Movement movement = m_UIScrollView->GetMovement();
    // Held to 1 so that a long frame lands on the target and doesn't shoot past it.
    const float part = Clamp(m_LerpSpeed * GetWorld().GetClock().m_FrameTime, 0, 1);
    float scale = 0;
    for (size_t i = 0; i < m_ItemList.size(); ++i) {
        Panel* panel = m_ItemList[i];
        if (!panel) continue;
        Object& item = panel->GetObject();
        const float x = std::abs(item.GetPosition().x - m_ParentPos.x), y = std::abs(item.GetPosition().y);
        const float now = item.GetScale().x;
        // With a largest scale of 1, a rate of 0.5 and y at 0.4, the target is 1 - 0.4 * 0.5 =
        // 0.8.
        if (movement == Movement::Vertical) scale = Lerp(now, m_MaxScale - y * m_ScaleRate, part);
        if (movement == Movement::Horizontal) scale = Lerp(now, (m_MaxScale - x) * m_ScaleRate, part);
        scale = Clamp(scale, m_MinScale, m_MaxScale);
        item.SetScale({scale, scale, 1});
        if (m_ChangeItemAlpha) panel->SetAlpha(scale);
        const Ptr<BoxCollider> collider = item.Get<BoxCollider>();
        // The collider shrinks with its item, so dividing evens that out: a width of 200 at scale
        // 0.5 is set to 400 and covers 200 again. Scale 0 can't be divided by.
        if (!m_ChangeItemCollider && collider && scale > 0)
            collider->SetSize({m_ItemColliderX / scale, m_ItemColliderY / scale, 1});
        if (x < kMiddle) StackAround(i);
    }
}

void Carousel::StackAround(size_t centre) {
    const auto place = [this](size_t item, int depth) {
        if (item < m_ItemList.size() && m_ItemList[item]) m_ItemList[item]->SetDepth(depth);
    };
    place(centre, m_CurItemPanelDepth);
    // With a depth of 10 and 2 on either side, the neighbours get 9 and then 8. Items farther away
    // keep the depth they had.
    for (int k = 1; k <= m_HalfEnableItemCount; ++k) {
        const size_t away = static_cast<size_t>(k);
        // The index is unsigned and would wrap round below 0, hence the check; past the end, place
        // does nothing.
        if (away <= centre) place(centre - away, m_CurItemPanelDepth - k);
        place(centre + away, m_CurItemPanelDepth - k);
    }
}

}  // namespace game
