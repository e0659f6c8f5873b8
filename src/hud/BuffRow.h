#pragma once

#include "widget/Arrange.h"

namespace game {

class BuffManager;

// A row of icons: a character's buffs, how often each counts, and a veil that grows as its time goes by.
class BuffRow {
public:
    BuffRow() = default;
    BuffRow(Ptr<Grid> grid, Ptr<Object> slot)
        : m_Grid(grid), m_Slot(slot) {}  // without a slot none are shown

    void Show(const BuffManager& buffs);
    bool IsMoving() const { return m_IsMoving; }  // ask for it again in each frame

private:
    Ref<Grid> m_Grid;
    Ref<Object> m_Slot;  // to copy
    bool m_IsMoving = false;
};

}  // namespace game
