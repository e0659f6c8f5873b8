#pragma once

#include "widget/WrapList.h"

namespace game {

// The same with several cells in each row, for bags. Items count from 0, row by row. A horizontal one is a
// single row.
class UIKnapsackWrapContent : public WrapList {
public:
    static const ClassOf<UIKnapsackWrapContent, WrapList> s_Class;

    void SortBasedOnScrollMovement() override;                   // keeps the order of the tree
    virtual int CheckWrapIndexByRealIndex(int realIndex) const;  // the cell that shows it; -9999 = none
    virtual int CheckRealIndex(Ptr<Object> cell) const;

    int nRowNum = 5;  // cells in a row
    int itemWidth = 100;
    int nListCount = 0;  // of items; 0 = no end

private:
    Vec3 GetPlace(int cell) const override;
    int GetIndex(Vec3 at) const override;
    int GetLineCount() const override;
    bool MayMove(Vec3 to, bool forward) const override;
    int GetRowLength() const { return std::max(nRowNum, 1); }
};

}  // namespace game
