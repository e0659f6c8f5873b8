/*
 * Draws one skill on a button: icon, cost, points, combo time, cool-down and whether there is
 * power for it. The constructor collects the parts by path, and many are tested before use because
 * a button may lack them. SetSkill comes first and sets what depends on the skill's row; the Show
 * methods are then called by the button's user with the current values. Points and uses share the
 * same part and number, so the later call wins.
 */
#include "hud/controls/SkillButton.h"

#include "character/Character.h"
#include "combat/SkillController.h"
#include "combat/weapons/ServerWeapon.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GlobalCacheValueManager.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "config/tables/ItemTables.h"
#include "config/tables/SkillTables.h"
#include "hud/Parts.h"
#include "ui/Texture2DComponent.h"
#include "widget/Arrange.h"
#include "widget/Button.h"

namespace game {

SkillButton::SkillButton(Object& button, size_t group) : m_Object(&button), m_Group(group) {
    m_Frame = button.Get<Sprite>();
    m_Icon = PartOf<TextureView>(button, "Texture");
    m_CD = PartOf<Sprite>(button, "CDSprite");
    m_CDTexture = PartOf<Sprite>(button, "CDTexture");
    m_CDTime = PartOf<Label>(button, "CDTime");
    m_UnlockInfo = PartOf<Object>(button, "UnlockInfo");
    m_LockInfo = PartOf<Object>(button, "LockInfo");
    m_ComboTime = PartOf<Sprite>(button, "ComboTime");
    m_ComboGround = PartOf<Object>(button, "ComboTime/ComboTimeBG");
    m_Cost = PartOf<Object>(button, "MPCost");
    m_CostNumber = PartOf<Label>(button, "MPCost/Label");
    m_Tag = PartOf<Label>(button, "Desc");
    m_TagCopy = PartOf<Label>(button, "Desc/Desc (1)");
    m_PointPart = PartOf<Object>(button, "PointPart");
    m_PointList = PartOf<Object>(button, "PointPart/PointList");
    m_PointListGround = PartOf<Object>(button, "PointPart/BG");
    m_PointCount = PartOf<Object>(button, "PointPart/PointCount");
    m_PointNumber = PartOf<Label>(button, "PointPart/PointCount/Label");
    m_PointCD = PartOf<Sprite>(button, "PointPart/PointCDSlider");
    m_PointCDGround = PartOf<Sprite>(button, "PointPart/PointCDSliderBG");
    m_NextGlow = PartOf<Object>(button, "Effect_UI_SkillWait");
    m_ReadyGlow = PartOf<Object>(button, "Effect_UI_Button_PowerSkill_Ready");
    m_Silenced = PartOf<Object>(button, "Silenced");
    m_ClickEffect = PartOf<Object>(button, "Effect_SkillClick");
    m_CDEffect = PartOf<Object>(button, "Effect_SkillCD");

    // Combo and points start out of sight; SetPoints and ShowUses bring the point part back when
    // there is something to count.
    SetFill(m_ComboTime, 0);
    SetShown(m_ComboGround, false);
    SetShown(m_PointPart, false);
    SetShown(m_PointCount, false);
}

void SkillButton::SetSkill(int32_t id, Ptr<CharacterData> player, Ptr<SkillController> skills) {
    m_SkillID = id;
    m_Object->SetActive(id != 0);
    // Id 0 means no skill. The time is emptied along with the icon, as IsCountingDown would
    // otherwise go on answering from the old text.
    if (id == 0) {
        SceneObjectUtil::SetNull(m_Icon.Get());
        SetText(m_CDTime, "");
        return;
    }
    const ConfigModel::SkillInfoInfo* row = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(id);
    if (!row) return;
    SetIcon(*row, player);
    const std::string tag = row->Skill_Tag.empty() ? "" : UILanguage::GetText(std::string(row->Skill_Tag));
    SetText(m_Tag, tag);
    SetText(m_TagCopy, tag);
    const int32_t unit = GlobalCacheValueManager::MPValue;
    SetShown(m_Cost, row->Power > 0);
    // The cost is shown in whole units: Power 300 with a unit of 100 reads 3, and 250 reads 2. A
    // unit of 0 gives 0 instead of a division by zero.
    SetText(m_CostNumber, std::to_string(unit ? row->Power / unit : 0));
    // Hidden before the returns below, so that a skill without points does not keep the marks of
    // the one before it; SetPoints shows them again.
    SetShown(m_PointPart, false);
    if (!m_PointPart || row->Point.empty() || !skills) return;
    if (const Ptr<Skill> skill = skills->GetSkill(id)) SetPoints(*skill);
}

// The buttons of carried weapons have their names, and show the weapon with a frame for its quality. On
// others its skill looks like any other.
void SkillButton::SetIcon(const ConfigModel::SkillInfoInfo& row, Ptr<CharacterData> player) {
    if (!m_Icon) return;
    int32_t slot = 0;
    // Only item skills on these two buttons lead to a weapon. Slot 0 means none, and the skill's
    // own icon is kept.
    if (row.Skill_Type == Constant::SkillType::Item)
        slot = m_Object->GetName() == "Skill_Q1" ? 5 : m_Object->GetName() == "Skill_Q2" ? 6 : 0;
    const Ptr<ServerWeaponData> weapon = player && slot ? player->GetHaveWeaponDataFitByPos(slot) : nullptr;
    std::string icon = "icon_skill_" + std::string(row.Skill_Icon);
    if (weapon) {
        // The stars choose both the frame, by way of the quality, and the weapon's icon. If the
        // item has no row, the frame still changes while the icon remains the skill's.
        const int32_t stars = weapon->WeaponInfo->nStar;
        if (m_Frame)
            m_Frame->SetName("bg_zdlj_0" +
                             std::to_string(DataConfigWeaponFrameList::Singleton().GetWeaponQua(stars)));
        const auto* item =
            DataConfigItemConfigInfoList::Singleton().GetInfoById(weapon->WeaponInfo->nItemConfigId);
        if (item)
            icon = DataConfigWeaponInfoInfoList::Singleton().GetWeaponIconByStar(
                StringUtil::ToInt(item->ITEM_VALUE), stars);
    }
    SceneObjectUtil::SetTexture(m_Icon.Get(), AssetUtility::UI::GetHeadIcon(icon), false);
}

// Few points are marks, many a number, as are those of a button without marks.
bool SkillButton::CountsPoints(const Skill& skill) const {
    // False also promises that m_PointList exists, and the loops in SetPoints and ShowPoints rely
    // on that without a test of their own.
    return skill.m_SkillConfigInfo->Point_Type == 1 || !m_PointList;
}

void SkillButton::SetPoints(const Skill& skill) {
    const bool isNumber = CountsPoints(skill);
    // With Point_Type 1 the part is shown even when MaxPoint is 0; marks need at least one point
    // to hold.
    SetShown(m_PointPart, skill.m_SkillConfigInfo->Point_Type == 1 || skill.MaxPoint > 0);
    SetShown(m_PointList, !isNumber);
    SetShown(m_PointListGround, !isNumber);
    SetShown(m_PointCount, isNumber);
    // Here the places are switched, not what fills them: a MaxPoint of 3 among 5 children leaves
    // children 0 to 2 on. The grid is laid out only after that.
    for (size_t i = 0; !isNumber && i < m_PointList->GetChildCount(); ++i)
        m_PointList->GetChild(i)->SetActive(static_cast<int32_t>(i) < skill.MaxPoint);
    if (const Ptr<Grid> places = m_PointList ? m_PointList->Get<Grid>() : nullptr) places->LayOut();
    ShowPoints(skill);
}

void SkillButton::ShowPoints(const Skill& skill) {
    if (!m_PointPart) return;
    if (CountsPoints(skill)) {
        // Zero is tested first, so 0 of 0 is red and not the green of a full count. 1 of 3 gets
        // the yellow in between.
        const char* colour = skill.CurPoint == 0                ? "[FF1C00]"
                             : skill.CurPoint == skill.MaxPoint ? "[3CFF00]"
                                                                : "[E2FF00]";
        SetText(m_PointNumber, colour + std::to_string(skill.CurPoint));
    } else {
        // A place stays visible and only its first child goes on or off: with 2 of 3 points the
        // third place is seen empty.
        for (size_t i = 0; i < m_PointList->GetChildCount(); ++i)
            if (const Ptr<Object> mark = m_PointList->GetChild(i)->GetChild(0))
                mark->SetActive(static_cast<int32_t>(i) < skill.CurPoint);
    }
    const float recovered = skill.GetPointCDRadio();
    SetFill(m_PointCD, recovered);
    if (m_PointCDGround) m_PointCDGround->SetEnabled(recovered > 0);
}

void SkillButton::ShowUses(int32_t uses) {
    SetShown(m_PointPart, uses > 0);
    SetShown(m_PointCount, uses > 0);
    if (uses > 0) SetText(m_PointNumber, std::to_string(uses));
}

void SkillButton::ShowCombo(float share) {
    SetFill(m_ComboTime, share);
    SetShown(m_ComboGround, share <= 0);
}

void SkillButton::ShowCoolDown(float share, float seconds) {
    SetFill(m_CD, share);
    SetFill(m_CDTexture, share);
    // Rounded up, so 2.1 seconds read 3 and the last 0.4 still read 1; a 0 is never shown. At the
    // end the text is empty, which IsCountingDown takes as its sign.
    SetText(m_CDTime, seconds > 0 ? std::to_string(static_cast<int32_t>(std::ceil(seconds))) : "");
    SetShown(m_UnlockInfo, seconds <= 0);
    SetShown(m_LockInfo, seconds > 0);
    // Only buttons with a LockInfo stop taking touches while they cool down; on others a press
    // still arrives.
    if (m_LockInfo)
        if (const Ptr<BoxCollider> touch = m_Object->Get<BoxCollider>()) touch->SetEnabled(seconds <= 0);
}

// Answers from the label, so it is as recent as the last ShowCoolDown, and false for a button
// without a CDTime.
bool SkillButton::IsCountingDown() const { return m_CDTime && !m_CDTime->GetText().empty(); }

void SkillButton::ShowPower(const Skill& skill) {
    SetShown(m_Silenced, skill.m_IsInSleepBuff);
    // Silence is shown on every button that has the part; frame, grey icon and glow follow the
    // power only where a cost label exists.
    if (!m_CostNumber) return;
    const bool isReady = skill.IsMPEnough();
    // The frame itself serves as a gauge here, filled by the share that MPCostEnough gives.
    if (m_Frame) m_Frame->SetFill(skill.MPCostEnough());
    if (m_Icon) m_Icon->SetGrey(isReady ? 0 : 1);
    SetShown(m_ReadyGlow, isReady);
}

}  // namespace game
