#include "ui/DynamicFlexibleSizeScrollView.h"

#include <algorithm>

#include "base/Text.h"

namespace game {

using List = DynamicFlexibleSizeScrollView;

const ClassOf<List, Component> List::s_Class{
    "DynamicFlexibleSizeScrollView",
    Field("originalPanelClipOffset", &List::originalPanelClipOffset),
    Field("originalPanelPosition", &List::originalPanelPosition),
    Field("originalTablePosition", &List::originalTablePosition),
    Field("maxHeight", &List::maxHeight),
    Field("MaxHeight", &List::maxHeight),
    Field("minHeight", &List::minHeight),
    Field("MinHeight", &List::minHeight),
    Field("itemCount", &List::itemCount),
    Field("offset", &List::offset),
    Field("nStartType", &List::nStartType),
    Field("itemList", &List::itemList),
    Field("nDataListCount", &List::nDataListCount),
    Field("itemPrefab", &List::itemPrefab),
    SlotField("onInitItem", &List::onInitItem),
    Field("onHideAllItem", &List::onHideAllItem),
    Field("getItemCtrl", &List::getItemCtrl),
    Field("recycleAllChatInfoCell", &List::recycleAllChatInfoCell),
    Method("ShowAllItems", &List::ShowAllItems),
    Method("ShowSingleItem", &List::ShowSingleItem),
    Method("RecycleAllChatInfoCell", &List::RecycleAllChatInfoCell),
};

namespace {

constexpr float kLeastMove = 0.05f;

int IndexOf(const Object& item) { return static_cast<int>(TextToNumber(item.GetName()).value_or(0)); }

Vec3 Below(const Object& item, float height) { return {0, item.GetLocalPosition().y - height, 0}; }

}  // namespace

bool List::FindParts() {
    if (!sv) sv = GetObject().Get<ScrollView>();
    if (!currUIPanel && sv) currUIPanel = sv->GetPanel();
    if (!table) table = GetObject().GetBelow<Table>();
    return sv && currUIPanel && table;
}

float List::GetHeight(const Object& item) const { return GetBounds(item, &table->GetObject()).Size().y; }

Object& List::AddItem() {
    Object& item = itemPrefab->Copy(table->GetObject());
    itemList.push_back(&item);
    return item;
}

void List::Fill(Object& item, int index) {
    item.SetName(std::to_string(index));
    onInitItem(item, index);
}

void List::ShowAllItems(int dataListCount) {
    if (!itemPrefab) return;
    nDataListCount = dataListCount;
    svLastPos = 0;
    if (!FindParts()) return;
    currUIPanel->SetClipOffset(originalPanelClipOffset);
    sv->GetObject().SetLocalPosition(originalPanelPosition);
    table->GetObject().SetLocalPosition(originalTablePosition);

    itemList.clear();
    const int first = nStartType == 1 ? 0 : std::max(0, dataListCount - itemCount);
    const int end = nStartType == 1 ? itemCount : dataListCount;
    for (int index = first; index < end; ++index) {
        const Ptr<Object> old = table->GetObject().GetChild(static_cast<size_t>(index - first));
        if (old) itemList.push_back(old);
        Fill(old ? *old : AddItem(), index);
    }
    table->LayOut();
    sv->ResetPosition();
}

void List::ShowSingleItem(int dataListCount, bool isCreate) {
    if (!itemPrefab) return;
    nDataListCount = dataListCount;
    if (!FindParts() || !isCreate) return;
    const Ref<Object> last = itemList.empty() ? nullptr : itemList.back();
    if (static_cast<int>(itemList.size()) < itemCount) {
        AddItem();
    } else if (!itemList.empty()) {
        std::rotate(itemList.begin(), itemList.begin() + 1, itemList.end());
        itemList.back()->SetActive(false);
        itemList.back()->MoveToLast();
    } else {
        return;
    }
    Object& item = *itemList.back();
    if (last) item.SetLocalPosition(Below(*last, GetHeight(*last) + offset));
    sv->InvalidateBounds();
    Fill(item, nDataListCount - 1);
}

void List::RecycleAllChatInfoCell() {
    const Value items(itemList);
    if (recycleAllChatInfoCell) recycleAllChatInfoCell->Call({&items, 1});
    nDataListCount = 0;
}

void List::OnUpdate() {
    if (!onInitItem || nDataListCount <= 0 || itemList.empty() || !FindParts()) return;
    const float height = sv->GetObject().GetLocalPosition().y, way = height - svLastPos;
    if (std::abs(way) <= kLeastMove) return;
    if (way > 0) RecycleDown();
    else RecycleUp();
    svLastPos = height;
    sv->InvalidateBounds();
}

// The order among the table's children follows, so that it may lay them out at any time.
void List::RecycleDown() {
    const float height = sv->GetObject().GetLocalPosition().y;
    for (int index = IndexOf(*itemList.back()) + 1; index < nDataListCount; ++index) {
        Object& item = *itemList.front();
        if (item.GetLocalPosition().y + height - GetHeight(item) <= maxHeight) return;
        const Ref<Object> last = itemList.back();
        Fill(item, index);
        std::rotate(itemList.begin(), itemList.begin() + 1, itemList.end());
        item.MoveToLast();
        item.SetLocalPosition(Below(*last, GetHeight(*last) + offset));
    }
}

void List::RecycleUp() {
    const float height = sv->GetObject().GetLocalPosition().y;
    for (int index = IndexOf(*itemList.front()) - 1; index >= 0; --index) {
        Object& item = *itemList.back();
        if (item.GetLocalPosition().y + height >= minHeight) return;
        const Ref<Object> first = itemList.front();
        Fill(item, index);
        std::rotate(itemList.begin(), itemList.end() - 1, itemList.end());
        item.MoveToFirst();
        item.SetLocalPosition(Below(*first, -GetHeight(item) - offset));
    }
}

}  // namespace game
