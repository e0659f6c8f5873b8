#include "ui/DFSItemCtrl.h"

namespace game {

const ClassOf<DFSItemData> DFSItemData::s_Class{
    "DFSItemData",
    Field("index", &DFSItemData::index),
    Property("Index", &DFSItemData::GetIndex, &DFSItemData::SetIndex),
    Function(
        "DFSItemData", +[] { return Shared<DFSItemData>(new DFSItemData); }),
};

const ClassOf<DFSItemCtrl, Component> DFSItemCtrl::s_Class{
    "DFSItemCtrl",
    Property("Data", &DFSItemCtrl::GetData),
    Property("cachedGameObject", &DFSItemCtrl::GetObject),
    Property("cachedTransform", &DFSItemCtrl::GetObject),
    Method("SetData", &DFSItemCtrl::SetData),
};

void DFSItemCtrl::SetData(const Shared<DFSItemData>& newData, Ptr<DynamicFlexibleSizeScrollView>) {
    if (newData) data = newData;
    ForceUpdateItemSize();
}

}  // namespace game
