/*
 * Lays the cells of a scrolling list out as a grid and turns positions back into item indices.
 * GetPlace and GetIndex mirror each other and must change together, since MayMove and both lookups
 * rely on the index read from a position. Horizontal lists leave the layout to WrapList.
 */
#include "ui/UIKnapsackWrapContent.h"

namespace game {

const ClassOf<UIKnapsackWrapContent, WrapList> UIKnapsackWrapContent::s_Class{
    "UIKnapsackWrapContent",
    Field("nRowNum", &UIKnapsackWrapContent::nRowNum),
    Field("itemWidth", &UIKnapsackWrapContent::itemWidth),
    Field("nListCount", &UIKnapsackWrapContent::nListCount),
    Method("CheckWrapIndexByRealIndex", &UIKnapsackWrapContent::CheckWrapIndexByRealIndex),
    Method("CheckRealIndex", &UIKnapsackWrapContent::CheckRealIndex),
};

void UIKnapsackWrapContent::SortBasedOnScrollMovement() {
    if (!GetView()) return;
    GatherCells();
    ResetChildPositions();
}

// With 5 in a row, itemWidth 100 and m_ItemSize 80, cell 7 is column 2 of row 1: (200, -80).
Vec3 UIKnapsackWrapContent::GetPlace(int cell) const {
    if (m_Horizontal) return WrapList::GetPlace(cell);
    return {static_cast<float>(itemWidth) * static_cast<float>(cell % GetRowLength()),
            -m_ItemSize * static_cast<float>(cell / GetRowLength()), 0};
}

int UIKnapsackWrapContent::GetIndex(Vec3 at) const {
    if (m_Horizontal) return std::abs(WrapList::GetIndex(at));
    // Rows go down into negative y, hence the absolute value.
    const int row = std::abs(Nearest(at.y / m_ItemSize));
    const int column = std::abs(Nearest(at.x / static_cast<float>(itemWidth)));
    return column + row * GetRowLength();
}

int UIKnapsackWrapContent::GetLineCount() const {
    if (m_Horizontal) return WrapList::GetLineCount();
    // Rounds up, so a row that is partly filled counts: 11 cells at 5 a row make 3 lines.
    return (static_cast<int>(m_Cells.size()) + GetRowLength() - 1) / GetRowLength();
}

bool UIKnapsackWrapContent::MayMove(Vec3 to, bool forward) const {
    if (!WrapList::MayMove(to, forward)) return false;
    // Only forward moves are held to nListCount.
    return m_Horizontal || !forward || nListCount == 0 || GetIndex(to) < nListCount;
}

int UIKnapsackWrapContent::CheckRealIndex(Ptr<Object> cell) const {
    return GetIndex(cell->GetLocalPosition());
}

int UIKnapsackWrapContent::CheckWrapIndexByRealIndex(int realIndex) const {
    for (size_t i = 0; i < m_Cells.size(); ++i)
        if (m_Cells[i] && CheckRealIndex(m_Cells[i].Get()) == realIndex) return static_cast<int>(i);
    return -9999;
}

}  // namespace game
