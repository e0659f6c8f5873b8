/*
 * Keeps speech bubbles, character units and tags over what they belong to. The two Create
 * functions get a copy of a template from UIHUDManager, add the component and call Init, which
 * finds the head point. From then on OnLateUpdate turns the world place into one on the HUD in
 * each frame, and destroys the object when its owner or anchor is gone. Bubbles do more: they step
 * through the lines of a story, fit their size to the text, lean away from the edges and climb
 * over earlier bubbles.
 */
#include "hud/TopUnits.h"

#include <algorithm>

#include "character/Character.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "config/tables/SmallTables.h"
#include "engine/World.h"
#include "hud/Parts.h"
#include "hud/UIHUDManager.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "widget/Screen.h"

namespace game {

const ClassOf<UITalkHud, Component> UITalkHud::s_Class{
    "UITalkHud",
    Function("Create", &UITalkHud::Create),
    Method("Init", &UITalkHud::Init),
    Field("Owner", &UITalkHud::Owner),
};
const ClassOf<CharacterUnitUI, Component> CharacterUnitUI::s_Class{
    "CharacterUnitUI",
    Function("Create", &CharacterUnitUI::Create),
    Method("Init", &CharacterUnitUI::Init),
    Field("Owner", &CharacterUnitUI::Owner),
};
const ClassOf<DropItemHelper, Component> DropItemHelper::s_Class{
    "DropItemHelper",
    Field("HeadPoint", &DropItemHelper::HeadPoint),
};

// ---- speech ----

void UITalkHud::Create(Ptr<Character> owner, const std::string& assetName, int32_t storyId, int32_t stageId,
                       float offset) {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    const Ptr<Object> bubble = owner && manager ? manager->AddTopUnit(assetName) : nullptr;
    if (!bubble) return;
    // Must come before Init, which may end in DestroyHud at once. That takes the entry out again,
    // and would find none if it were made later.
    manager->SetUITalkHud(owner->GetCharacterData()->CharacterID, *bubble);
    bubble->Add<UITalkHud>().Init(owner, storyId, stageId, offset);
}

void UITalkHud::Init(Ptr<Character> owner, int32_t storyId, int32_t stageId, float offset) {
    Owner = owner;
    m_StoryId = storyId;
    m_Stage = stageId;
    m_Offset = offset;
    m_Main = PartOf<Object>(GetObject(), "Main");
    m_LessTextLab = PartOf<Label>(GetObject(), "Main/LabelLess");
    m_MoreTextLab = PartOf<Label>(GetObject(), "Main/LabelMore");
    m_Bubble = PartOf<Sprite>(GetObject(), "Main/Bubble");
    // Owner is set by now, which DestroyHud needs to take the bubble off the manager's list.
    if (!owner || !owner->IsAvailable()) return DestroyHud();
    m_HeadPoint = FindHeadPoint(*owner);
    SetInfo();
}

// Shows the line of the present stage and moves on to the next, so each call says one line more. A
// story ends when the table has no row for the stage, and then the bubble goes too.
void UITalkHud::SetInfo() {
    const auto* line = DataConfigUIStoryInfoList::Singleton().GetConfigByIDAndStage(m_StoryId, m_Stage);
    if (!line) return DestroyHud();
    ++m_Stage;
    m_ChangeTime = static_cast<float>(line->TIME);
    m_DurationTime = 0;
    const std::string text(line->TALK);
    // The text is measured as one line against the width at which the larger label wraps. If that
    // is 200, a text of 260 goes to the larger label and one of 150 to the smaller. The other
    // label is emptied, so just one of them speaks.
    const bool isLong = m_LessTextLab->MeasureLine(text) > m_MoreTextLab->GetWrap();
    m_LessTextLab->SetText(isLong ? "" : text);
    m_MoreTextLab->SetText(isLong ? text : "");
    FitBubble(isLong ? *m_MoreTextLab : *m_LessTextLab);
}

void UITalkHud::FitBubble(Label& label) {
    constexpr float kAround = 40, kOverAndUnder = 32, kNarrowest = 90, kOneLine = 58;
    if (!m_Bubble) return;
    // Text 40 wide and 26 high gives 80 by 58, widened to 90 by 58, with no lift. At 52 high the
    // bubble is 84 high and is lifted by 13, half of what it has over one line, so its lower edge
    // stays in place.
    const Vec2 text = label.GetPrintedSize(), size{text.x + kAround, text.y + kOverAndUnder};
    m_Bubble->SetSize({std::max(size.x, kNarrowest), size.y});
    const float lift = std::max(size.y - kOneLine, 0.0f) / 2;  // it grows upwards, away from its tail
    m_Bubble->GetObject().SetLocalPosition({0, lift, 0});
    label.GetObject().SetLocalPosition({0, lift + 1, 0});
}

void UITalkHud::OnLateUpdate() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    // HasCameras must be asked before IsInPicture and WorldToUI, as both use a camera without
    // asking.
    if (!Owner || !Owner->IsAvailable() || !manager || !manager->HasCameras()) return DestroyHud();
    m_DurationTime += GetWorld().GetClock().m_FrameTime;
    // Time is counted ahead of the test for being seen, so the story goes on while its speaker is
    // out of the picture.
    if (m_ChangeTime < m_DurationTime) SetInfo();
    // SetInfo may just have destroyed this bubble after its last line; nothing below may touch it
    // then.
    if (!IsAlive()) return;
    const bool isSeen = Owner->IsVisible() && manager->IsInPicture(Owner->GetPosition());
    m_Main->SetActive(isSeen);
    if (!isSeen) return;
    if (!m_HeadPoint) m_HeadPoint = FindHeadPoint(*Owner);  // he has other clothes
    constexpr float kName = 0.12f;                          // the room that a name and its bar take
    const float offset = manager->ShowsName(*Owner) ? std::max(m_Offset, kName) : m_Offset;
    GetObject().SetPosition(manager->WorldToUI(m_HeadPoint->GetPosition()) + Vec3{0, offset, 0});
    // The lean shifts the bubble sideways and so decides which others it meets. It has to be
    // settled before StandClear compares boxes.
    LeanIn();
    StandClear();
}

// Looks at direct children only, and passes over those that are no bubbles, have no bubble sprite
// or are hidden. Both bounds are taken in the space of units, so that they can be compared.
bool UITalkHud::AnyCovers(const Object& units, const Object& name) {
    return std::ranges::any_of(units.GetChildren(), [&](const Object* unit) {
        const Ptr<UITalkHud> talk = unit->Get<UITalkHud>();
        return talk && talk->m_Bubble && talk->m_Main->IsActive() &&
               !GetBounds(talk->m_Bubble->GetObject(), &units).And(GetBounds(name, &units)).IsEmpty();
    });
}

// Its words stay in the picture and beside the combo counter, as far as they reach over the tail.
void UITalkHud::LeanIn() {
    constexpr float kMargin = 8;  // from the edge
    constexpr float kTail = 26, kCorner = 18;
    if (!m_Bubble) return;
    const Screen& screen = GetWorld().Get<Screen>();
    const float edge = screen.ToDesign(screen.GetSize()).x / 2, half = m_Bubble->GetSize().x / 2;
    const float left = LevelState::Get().IsMainCity() ? kMargin : kComboWidth;
    const float middle = GetObject().GetLocalPosition().x + m_Main->GetLocalPosition().x;
    // Places count from the middle of the screen. With a half width of 640, a bubble 300 wide may
    // have its middle at 482 at most, so one at 560 leans by -78. If it fits on neither side, the
    // left limit wins, being applied last.
    const float wanted = std::max(std::min(middle, edge - kMargin - half), left + half - edge);
    const float lean = Clamp(wanted - middle, std::min(kTail + kCorner - half, 0.0f), kTail + half - kCorner);
    // Only x is set here. The height comes from FitBubble and is kept.
    for (Object* part : {&m_Bubble->GetObject(), &m_LessTextLab->GetObject(), &m_MoreTextLab->GetObject()})
        part->SetLocalPosition({lean, part->GetLocalPosition().y, 0});
}

// Who begins later stands above those whose words he would cover.
void UITalkHud::StandClear() {
    if (!m_Bubble) return;
    const Ptr<Object> root = GetObject().GetParent();
    constexpr float kTail = 28;
    const auto boxOf = [&](const UITalkHud& talk, float lift) {
        const Rect bubble = GetBounds(talk.m_Bubble->GetObject(), root);
        // The box reaches 28 below the bubble, so that room is left for the tail as well.
        return Rect{bubble.m_Low + Vec2{0, lift - kTail}, bubble.m_High + Vec2{0, lift}};
    };
    float lift = 0;
    for (const Object* unit : root->GetChildren()) {
        // Bubbles are compared only with siblings that come before them. Two that overlap
        // therefore do not push each other: the later one gives way.
        if (unit == &GetObject()) break;
        const Ptr<UITalkHud> other = unit->Get<UITalkHud>();
        if (!other || !other->m_Bubble || !other->m_Main->IsActive()) continue;
        // The measured bounds already contain m_Lift, so it is taken off before the new lift is
        // tried. If the other box ends at 60 and this one begins at 10, lift grows by 50 and the
        // two just touch.
        const Rect own = boxOf(*this, lift - m_Lift), theirs = boxOf(*other, 0);
        if (!own.And(theirs).IsEmpty()) lift += theirs.m_High.y - own.m_Low.y;
    }
    const float most = 400 * GetWorld().GetClock().m_FrameTime;  // units a second
    // The bubble glides to its new height, at 50 frames a second by at most 8 units in each. With
    // nothing in its way lift is 0, and it sinks back at the same pace.
    const float step = Clamp(lift - m_Lift, -most, most);
    m_Lift += step;
    m_Main->SetLocalPosition(m_Main->GetLocalPosition() + Vec3{0, step, 0});
}

void UITalkHud::DestroyHud() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    // Handing over its own object keeps a bubble that was already replaced from striking its
    // successor off the list.
    if (Owner && manager) manager->RemoveUITalkHud(Owner->GetCharacterData()->CharacterID, &GetObject());
    GetObject().Destroy();
}

// ---- over a character ----

void CharacterUnitUI::Create(Ptr<Character> owner, const std::string& assetName, float duration) {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    const Ptr<Object> unit = owner && manager ? manager->AddTopUnit(assetName) : nullptr;
    if (!unit) return;
    if (duration > 0) unit->DestroyAfter(duration);
    unit->Add<CharacterUnitUI>().Init(owner);
}

// Also while it is hidden.
void CharacterUnitUI::OnCreated() {
    BGEvent.RegistEvent(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, On(&CharacterUnitUI::OnHandleClear, this));
}

void CharacterUnitUI::Init(Ptr<Character> owner) {
    Owner = owner;
    if (owner) m_HeadPoint = FindHeadPoint(*owner);
}

void CharacterUnitUI::OnLateUpdate() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    const Ptr<Object> camera = GameEntry::Camera->GetCameraNode();
    // The city has a camera of its own.
    const bool isOff = camera && !camera->IsActiveSelf() && !LevelState::Get().IsMainCity();
    if (!Owner || !manager || isOff) return GetObject().Destroy();
    // The head point can vanish while the owner stays; it is then looked up again. Without cameras
    // the unit keeps its last place, where a speech bubble would end.
    if (!m_HeadPoint) Init(Owner.Get());
    if (manager->HasCameras()) GetObject().SetPosition(manager->WorldToUI(m_HeadPoint->GetPosition()));
}

void CharacterUnitUI::OnHandleClear(const Value& entity) {
    // Compares with GetId, not with the CharacterID under which bubbles are listed.
    if (Owner && entity.IsNumber() && Owner->GetId() == entity.ToInt()) GetObject().Destroy();
}

// ---- over a thing ----

void DropItemHelper::OnLateUpdate() {
    const Ptr<UIHUDManager> manager = UIHUDManager::Singleton();
    // HeadPoint has to be set before the first late update, or the object is destroyed there.
    if (!HeadPoint || !manager) return GetObject().Destroy();
    if (manager->HasCameras()) GetObject().SetPosition(manager->WorldToUI(HeadPoint->GetPosition()));
}

}  // namespace game
