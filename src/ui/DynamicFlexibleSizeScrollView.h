#pragma once

#include "widget/Arrange.h"
#include "widget/ScrollView.h"

namespace game {

// A list whose items differ in height, such as a chat. It keeps a fixed number of objects in a table below
// the scroll view; one that leaves at an edge is filled anew and comes back at the other. The object's name
// is its item's index.
class DynamicFlexibleSizeScrollView : public Component {
public:
    static const ClassOf<DynamicFlexibleSizeScrollView, Component> s_Class;

    void ShowAllItems(int dataListCount);
    void ShowSingleItem(int dataListCount, bool isCreate);  // one more at the end
    void RecycleAllChatInfoCell();

    Ref<Object> itemPrefab;
    int itemCount = 10;                 // objects
    float offset = 6;                   // gap between them
    int nStartType = 1;                 // 1 = begins with the first items, else with the last ones
    float maxHeight = 0;                // what lies wholly above is filled anew below,
    float minHeight = 0;                // and what begins below this, above
    Slot<Object&, int> onInitItem;      // fills an object with the item of this index
    std::vector<Ref<Object>> itemList;  // the objects, from top to bottom
    int nDataListCount = 0;
    ScriptRef onHideAllItem, getItemCtrl, recycleAllChatInfoCell;

    Vec2 originalPanelClipOffset;  // where all begins
    Vec3 originalPanelPosition, originalTablePosition;

private:
    void OnUpdate() override;
    bool FindParts();
    Object& AddItem();
    void Fill(Object& item, int index);
    void RecycleDown();  // items from above to below
    void RecycleUp();
    float GetHeight(const Object& item) const;

    Ref<ScrollView> sv;
    Ref<Panel> currUIPanel;
    Ref<Table> table;
    float svLastPos = 0;  // the view's height when it last looked
};

}  // namespace game
