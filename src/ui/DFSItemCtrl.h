#pragma once

#include "ui/DynamicFlexibleSizeScrollView.h"

namespace game {

// What an item of a list with items of any height shows.
class DFSItemData : public Counted {
public:
    static const ClassOf<DFSItemData> s_Class;
    DFSItemData() : Counted(&s_Class) {}

    virtual int GetIndex() const { return index; }
    virtual void SetIndex(int value) { index = value; }

    int index = -1;
};

// The base of what controls such an item.
class DFSItemCtrl : public Component {
public:
    static const ClassOf<DFSItemCtrl, Component> s_Class;

    Shared<DFSItemData> GetData() const { return data; }
    virtual void SetData(const Shared<DFSItemData>& newData, Ptr<DynamicFlexibleSizeScrollView> list);

protected:
    virtual void ForceUpdateItemSize() {}

    Shared<DFSItemData> data;
};

}  // namespace game
