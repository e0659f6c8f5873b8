#include "widget/sample/Bag.h"

#include "engine/World.h"
#include "widget/Button.h"
#include "widget/Sprite.h"

namespace game {

const ClassOf<Bag, Component> Bag::s_Class{
    "Bag",
    Field("List", &Bag::m_List),
    Field("Count", &Bag::m_Count),
    Method("OnClose", &Bag::OnClose),
};

void Bag::OnCreated() {
    m_List->m_ItemShown.Set(On(&Bag::OnItem, this));
    for (int i = 0; i < kCells; ++i) {
        const Ptr<Object> cell = GetWorld().Spawn("BagCell.template", m_List->GetObject());
        Button::Of(*cell).m_Click.Set(On(&Bag::OnCell, this));
    }
}

void Bag::SetItems(std::vector<BagItem> items) {
    m_Items = std::move(items);
    const int count = static_cast<int>(m_Items.size());
    m_Count->SetText(std::to_string(count) + " / 600");
    m_List->SetCount(count);
    m_List->StartPass();
}

void Bag::OnItem(Object& cell, int, int item) {
    const bool isThere = item < static_cast<int>(m_Items.size());
    cell.SetActive(isThere);
    if (!isThere) return;
    const BagItem& shown = m_Items[static_cast<size_t>(item)];
    cell.Get<Sprite>()->SetName("slot." + shown.m_Slot);
    cell.FindChild("Item")->Get<Sprite>()->SetName(shown.m_Picture);
    cell.FindChild("Number")->Get<Label>()->SetText(shown.m_Count > 1 ? std::to_string(shown.m_Count) : "");
}

}  // namespace game
