#include "hud/BuffRow.h"

#include <cmath>

#include "buff/BuffBase.h"
#include "buff/BuffManager.h"
#include "common/AssetUtility.h"
#include "common/ObjectTools.h"
#include "hud/Parts.h"
#include "ui/Texture2DComponent.h"
#include "widget/Arrange.h"

namespace game {

// How much of its time has passed; of an endless one all.
static float GetPassed(const BuffBase& buff) {
    const float passed = buff.GetRemoveBuffRadio();
    return std::isfinite(passed) ? std::min(passed, 1.0f) : 1;
}

static void ShowBuff(Object& slot, const BuffBase& buff) {
    slot.SetActive(true);
    SetText(PartOf<Label>(slot, "Label"), buff.GetLayer() >= 2 ? std::to_string(buff.GetLayer()) : "");
    SetFill(PartOf<Sprite>(slot, "Mask"), GetPassed(buff));
    if (slot.GetName() == buff.GetBuffInfo().Icon_ID) return;  // a slot is named after what it shows
    const std::string icon(buff.GetBuffInfo().Icon_ID);
    slot.SetName(icon);
    SceneObjectUtil::SetTexture(slot.Get<TextureView>(), AssetUtility::UI::GetHeadIcon(icon), false);
}

void BuffRow::Show(const BuffManager& buffs) {
    if (!m_Slot || !m_Grid) return;
    Object& row = m_Grid->GetObject();
    size_t count = 0;
    for (const Shared<BuffBase>& buff : buffs.GetAllBuffs()) {
        const bool isShown = buff && buff->GetBuffInfo().Buff_ID > 0 &&
                             !buff->GetBuffInfo().Icon_ID.empty() && GetPassed(*buff) > 0;
        if (!isShown) continue;
        const Ptr<Object> slot = row.GetChild(count++);
        ShowBuff(slot ? *slot : *OtherTool::InstantSceneObject(m_Slot.Get(), row, ""), *buff);
    }
    m_IsMoving = !buffs.GetAllBuffs().empty();
    for (size_t i = count; i < row.GetChildCount(); ++i) row.GetChild(i)->SetActive(false);
    m_Grid->LayOut();
}

}  // namespace game
