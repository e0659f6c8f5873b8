#pragma once

#include "widget/ScrollView.h"

namespace game {

// A carousel: the nearer an item of the scroll view is to the middle, the larger it is and the more it
// covers.
class UIDragScaleController : public Component {
public:
    static const ClassOf<UIDragScaleController, Component> s_Class;

    void AddItem(Object& target);  // needs a panel

    int m_CurItemPanelDepth = 20;  // of the item in the middle
    int m_ScreenEnableItem = 5;    // seen at once; read at the start
    float m_MaxScale = 1.6f, m_MinScale = 0.8f;
    float m_ScaleRate = 1;
    float m_LerpSpeed = 10;
    bool m_ChangeItemAlpha = true;
    bool m_ChangeItemCollider = true;  // false: colliders keep this size, however large the item is
    float m_ItemColliderX = 0, m_ItemColliderY = 0;

private:
    void OnStart() override;
    void OnUpdate() override;
    void StackAround(size_t centre);

    int m_HalfEnableItemCount = 0;
    Ref<ScrollView> m_UIScrollView;
    std::vector<Ref<Panel>> m_ItemList;
    Vec3 m_ParentPos;
};

}  // namespace game
