#include "hud/BossPanels.h"

#include "character/kinds/Kinds.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/LuaRows.h"
#include "engine/World.h"
#include "framework/EntityModule.h"
#include "hud/LocalPlayer.h"
#include "hud/Parts.h"
#include "levelscript/Labels.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<BossPanel, Component> BossPanel::s_Class{
    "BossPanel",
    Field("BuffItem", &BossPanel::m_BuffItem),
    Field("Narrow", &BossPanel::m_Narrow),
};
const ClassOf<EnemyHPPanel, BossPanel> EnemyHPPanel::s_Class{"EnemyHPPanel"};
const ClassOf<TwoBossesPanel, BossPanel> TwoBossesPanel::s_Class{"TwoBossesPanel"};
const ClassOf<DoubleEnemyHPPanel, TwoBossesPanel> DoubleEnemyHPPanel::s_Class{"DoubleEnemyHPPanel"};
const ClassOf<TeamDoubleHPPanel, TwoBossesPanel> TeamDoubleHPPanel::s_Class{"TeamDoubleHPPanel"};

namespace {

constexpr BossBar::Style kOne{"part_xt_b0", "part_xt_b0", 400, "EnemyICon", true};
constexpr BossBar::Style kDouble{"part_xt_b0", "part_xt_b0", 270, "BackGround/IConBG/EnemyICon", false};
constexpr BossBar::Style kTeam{"part_xt0", "part_xt_b0", 270, "BackGround/IConBG/EnemyIconObj/EnemyICon",
                               false};

// A monster's row says "a bar of its own|with its name", each 1 for yes.
struct Wish {
    explicit Wish(const CharacterMonster& monster) {
        const std::string& text = monster.GetMonsterData()->MonsterInfo->BLOODLINEANDNAMEPLATE_SHOW;
        const std::vector<std::string> parts = OtherTool::SplitToStringList(text);
        m_Bar = !parts.empty() && StringUtil::ToInt(parts[0]) == 1;
        m_Name = parts.size() > 1 && StringUtil::ToInt(parts[1]) == 1;
    }
    bool m_Bar, m_Name;
};

// Some change sides in the middle of their fight.
bool IsFriend(const Character& monster) {
    const Ptr<CharacterData> player = FindPlayerData();
    return player && AIUtility::CheckCamp(*player, *monster.GetCharacterData(), RelationType::Friendly);
}

Ptr<Character> FindCharacter(int32_t entity) { return GameEntry::Entity->Find(entity).As<Character>(); }

}  // namespace

// ---- what all have ----

void BossPanel::OnCreated() {
    m_Home = GetObject().GetLocalPosition();
    Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_HP, &BossPanel::OnHandleLife);
    Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_HPMax, &BossPanel::OnHandleLife);
    Hear(EVENT_FIGHT_CHARACTER_UNIT_CHANGE + UnitModType::UMT_Shield, &BossPanel::OnHandleArmor);
    Hear(EVENT_FIGHT_BUFF_ADD, &BossPanel::OnHandleRefreshBuff);
    Hear(EVENT_FIGHT_BUFF_REMOVE, &BossPanel::OnHandleRefreshBuff);
    Hear(EVENT_FIGHT_CHARACTER_HIDE, &BossPanel::OnHandleHide);
}

void BossPanel::OnHandleLife(int32_t entity) {
    if (const Ptr<Character> character = FindCharacter(entity)) OnLifeChanged(*character);
}

void BossPanel::OnHandleArmor(int32_t entity) {
    for (BossBar& bar : m_Bars)
        if (bar.GetMonster() && bar.GetMonster()->GetId() == entity) bar.ShowArmor();
}

void BossPanel::OnHandleRefreshBuff(const Value& payload) {
    const Ptr<Character> character = payload.Find<Character>();
    for (BossBar& bar : m_Bars)
        if (character && bar.GetMonster() == character) bar.ShowBuffs();
}

void BossPanel::OnHandleHide(const Value& isHidden) {
    if (IsTrue(isHidden)) OnHidden();
}

void BossPanel::FitWindow() {
    constexpr float kWideEnough = 1150;  // pixels of the design
    const Screen& screen = GetWorld().Get<Screen>();
    const bool isNarrow = screen.ToDesign(screen.GetSize()).x < kWideEnough;
    GetObject().SetLocalPosition(isNarrow ? m_Home + m_Narrow : m_Home);
}

void BossPanel::OnLateUpdate() {
    FitWindow();
    for (BossBar& bar : m_Bars) bar.Update(GetWorld().GetClock().m_FrameTime);
}

// ---- one ----

void EnemyHPPanel::OnCreated() {
    BossPanel::OnCreated();
    m_Bars.emplace_back(*GetObject().FindChild("EnemyBossStatusBar"), kOne, m_BuffItem.Get());
    m_Bars[0].SetShown(false);
}

void EnemyHPPanel::OnEnabled() {
    if (m_Bars.empty()) return;
    OnHidden();  // he may have left meanwhile
    if (m_Bars[0].GetMonster()) OnLifeChanged(*m_Bars[0].GetMonster());
}

void EnemyHPPanel::OnLifeChanged(Character& character) {
    auto* monster = dynamic_cast<CharacterMonster*>(&character);
    if (!monster || IsFriend(*monster)) return;
    const Wish wish(*monster);
    if (!wish.m_Bar) return;
    m_Bars[0].SetMonster(monster);
    m_Bars[0].SetNameShown(wish.m_Name);
    m_Bars[0].SetShown(true);
    m_Bars[0].MarkLifeChanged();
}

void EnemyHPPanel::OnHidden() {
    if (const Ptr<CharacterMonster> monster = m_Bars[0].GetMonster(); monster && monster->IsVisible()) return;
    m_Bars[0].SetMonster(nullptr);
    m_Bars[0].SetShown(false);
}

void EnemyHPPanel::OnLateUpdate() {
    BossPanel::OnLateUpdate();
    const Ptr<CharacterMonster> monster = m_Bars[0].GetMonster();
    if (!monster || !monster->IsAvailable() || IsFriend(*monster)) m_Bars[0].SetShown(false);
}

// ---- two ----

void TwoBossesPanel::Begin(const BossBar::Style& style, Event<bool> show) {
    BossPanel::OnCreated();
    for (Object* bar : GetObject().GetChildren()) m_Bars.emplace_back(*bar, style, m_BuffItem.Get());
    Hear(show, &TwoBossesPanel::OnShow);
    Hear(EVENT_DOUBLE_MONSTER_LAB, &TwoBossesPanel::OnLabels);
    ShowBars();
}

void DoubleEnemyHPPanel::OnCreated() { Begin(kDouble, EVENT_SHOW_DOUBLE_HP); }
void TeamDoubleHPPanel::OnCreated() { Begin(kTeam, EVENT_SHOW_TEAM_DOUBLE_HP); }

void TwoBossesPanel::OnEnabled() {
    for (BossBar& bar : m_Bars) bar.MarkLifeChanged();
}

void TwoBossesPanel::OnShow(bool isShown) {
    m_IsShown = isShown;
    ShowBars();
}

void TwoBossesPanel::ShowBars() {
    for (BossBar& bar : m_Bars) bar.SetShown(m_IsShown);
}

void TwoBossesPanel::OnLabels(const std::string& labels) {
    const std::vector<std::string> parts = OtherTool::SplitToStringList(labels);
    for (size_t i = 0; i < std::min(parts.size(), m_Bars.size()); ++i) {
        const Ptr<Character> monster = Labels::Find(StringUtil::ToInt(parts[i]));
        m_Bars[i].SetMonster(monster.As<CharacterMonster>());
        m_Bars[i].MarkLifeChanged();
    }
}

void TwoBossesPanel::OnLifeChanged(Character& character) {
    for (BossBar& bar : m_Bars)
        if (bar.GetMonster() == &character) bar.MarkLifeChanged();
}

// Until the next frame only: the level decides whether they are seen.
void TwoBossesPanel::OnHidden() {
    for (BossBar& bar : m_Bars) bar.SetShown(false);
}

void TwoBossesPanel::OnLateUpdate() {
    ShowBars();
    BossPanel::OnLateUpdate();
}

}  // namespace game
