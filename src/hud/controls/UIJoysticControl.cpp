/*
 * Turns the touches of one finger into a direction, sent frame by frame, and the drags of another
 * into turns of the camera. A finger that comes down on the ring's ground is taken; its drags only
 * store where it is, and OnUpdate() makes the knob's place and the direction event from that.
 * Lifting the finger or a stop from outside leads to Stop(), which gives the finger up. Its number
 * is also kept in GlobalCacheValueManager, where the aiming panel looks to leave this finger
 * alone.
 */
#include "hud/controls/UIJoysticControl.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "engine/Layers.h"
#include "engine/physics/Collider.h"
#include "framework/SettingModule.h"
#include "hud/Parts.h"
#include "widget/Screen.h"
#include "widget/Tween.h"

namespace game {

const ClassOf<UIJoysticControl, Component> UIJoysticControl::s_Class{
    "UIJoysticControl",
    Field("Radius", &UIJoysticControl::m_Radius),
};

static constexpr int kNone = -1;

void UIJoysticControl::OnStart() {
    const auto find = [&](const char* path) { return GetObject().FindChild(path); };
    m_LimitBackGround = find("BottomLeftAnchor/Background");
    m_MovePanel = find("BottomLeftAnchor/MovePanel");
    m_MoveButton = m_MovePanel->FindChild("MoveButton");
    m_UpHighlight = m_MovePanel->FindChild("MoveButtonBackGround/Up");
    m_DownHighlight = m_MovePanel->FindChild("MoveButtonBackGround/Down");
    m_LeftHighlight = m_MovePanel->FindChild("MoveButtonBackGround/Left");
    m_RightHighlight = m_MovePanel->FindChild("MoveButtonBackGround/Right");
    m_TweenAlpha = m_MovePanel->Get<TweenAlpha>();
    m_RestOfKnob = m_MoveButton->GetLocalPosition();
    m_GroundSize = m_LimitBackGround->Get<BoxCollider>()->GetSize();
    m_GroundCentre = m_LimitBackGround->Get<BoxCollider>()->GetCentre();

    EventManager& gestures = GetWorld().Get<Screen>().m_Gestures;
    gestures.RegistEvent(FINGER_DOWN, On(&UIJoysticControl::OnFingerDown, this));
    gestures.RegistEvent(FINGER_UP, On(&UIJoysticControl::OnFingerUp, this));
    gestures.RegistEvent(DRAG_BEGIN, On(&UIJoysticControl::OnFingerDragBegin, this));
    gestures.RegistEvent(DRAG_MOVE, On(&UIJoysticControl::OnFingerDragMove, this));
    gestures.RegistEvent(DRAG_END, On(&UIJoysticControl::OnFingerDragEnd, this));
    BGEvent.RegistEvent(EVENT_GREENHAND_START_GREENHAND, On(&UIJoysticControl::OnStopMove, this));
}

void UIJoysticControl::OnDestroyed() {
    // Cleared only by a stick that holds a finger; a number left behind would make the aiming
    // panel ignore that finger from then on.
    if (m_CurFingerIndex != kNone) GlobalCacheValueManager::JoysticFingerIndex = kNone;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_END, true);
}

void UIJoysticControl::SetFinger(int finger) {
    m_CurFingerIndex = finger;
    GlobalCacheValueManager::JoysticFingerIndex = finger;
}

// The stick belongs to one thumb until that is lifted, but not to a hand that only rests there.
void UIJoysticControl::OnFingerDown(const FingerInfo& finger) {
    // While the taken finger has not dragged under a free ring, the knob does not follow it yet
    // and a second finger may take its place.
    if (m_CurFingerIndex == kNone || !m_CanCatchFingerMove) Take(finger);
}

void UIJoysticControl::Take(const FingerInfo& finger) {
    // Has to come before the hit test, which depends on the collider's present size.
    FitGround();
    Screen& screen = GetWorld().Get<Screen>();
    // Tested where the finger came down, not where it is now: OnUpdate() may offer one that has
    // long slid away.
    const Ptr<Object> hit = screen.HitTest(finger.m_Start, layers::kCameras);
    if (!hit || (hit != m_LimitBackGround && hit != m_MoveButton)) return;
    SetFinger(finger.m_Finger);
    m_IsAtRest = false;
    if (m_IsFree) {
        const Vec2 at = screen.PlaceOf(*m_MovePanel->GetParent()).Inverse() * finger.m_Start;
        m_MovePanel->SetLocalPosition({at.x, at.y, 0});
    }
    // A fixed ring can be pressed off its middle, which is a direction at once. A free one has
    // just been centred on the press, so it waits for a drag, unless the finger is dragging
    // already and has had its OnFingerDragBegin().
    if (!m_IsFree || finger.m_Drags) {
        m_FingerAt = finger.m_At;
        m_CanCatchFingerMove = true;
    }
    m_TweenAlpha->Reset();
    m_TweenAlpha->PlayForward();
}

void UIJoysticControl::OnFingerDragBegin(const FingerInfo& finger) {
    if (finger.m_Finger != m_CurFingerIndex) return;
    m_CanCatchFingerMove = true;
    m_IsAtRest = false;
}

void UIJoysticControl::OnFingerDragMove(const FingerInfo& finger) {
    if (finger.m_Finger == m_CurFingerIndex) {
        if (m_CanCatchFingerMove) m_FingerAt = finger.m_At;
        return;
    }
    if (!GlobalCacheValueManager::CanRotateCamera) return;
    if (m_CurFingerDragIndex != kNone && m_CurFingerDragIndex != finger.m_Finger) return;
    if (GetWorld().Get<Screen>().HitTest(finger.m_At, layers::kCameras)) return;  // over a button
    m_CurFingerDragIndex = finger.m_Finger;
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_CAMERA_MOVE_START, finger.m_By);
}

void UIJoysticControl::OnFingerDragEnd(const FingerInfo& finger) {
    // Compared before the number is cleared, or the end would not be sent.
    const bool hasTurnedCamera = finger.m_Finger == m_CurFingerDragIndex;
    m_CurFingerDragIndex = kNone;
    if (hasTurnedCamera) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_CAMERA_MOVE_END);
}

void UIJoysticControl::OnFingerUp(const FingerInfo& finger) {
    if (finger.m_Finger == m_CurFingerIndex) Stop();
}

// Comes in every frame while the player may not act.
void UIJoysticControl::OnStopMove(const Value& isStopped) {
    if (!IsTrue(isStopped)) return;
    Stop();
}

void UIJoysticControl::Stop() {
    // Makes the next OnUpdate() pass over the fingers that lie there; a stop that comes in each
    // frame thus keeps them from being taken until it ceases.
    m_IsStopped = true;
    ResetData();
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_END, {});
}

void UIJoysticControl::ResetData() {
    SetFinger(kNone);
    m_CurFingerDragIndex = kNone;
    m_CanCatchFingerMove = false;
    m_FingerAt.reset();
    // Stops may come frame after frame: what follows is done once, or the fade would be told to
    // run back each time.
    if (m_IsAtRest) return;
    m_IsAtRest = true;
    m_TweenAlpha->PlayBackward();
    m_MoveButton->SetLocalPosition(m_RestOfKnob);
    m_MovePanel->SetPosition(m_LimitBackGround->GetPosition());
    SetDirectionHighlight({});
}

// A thumb that waited for the end of a scene goes on where it lies, as a key does.
void UIJoysticControl::OnUpdate() {
    if (!std::exchange(m_IsStopped, false) && m_CurFingerIndex == kNone)
        for (const FingerInfo& finger : GetWorld().Get<Screen>().GetFingers()) OnFingerDown(finger);
    if (!m_CanCatchFingerMove) return;
    BGEvent.SendEvent(EVENT_UI_MOVEDIR);
    // The last place is used again in each frame, so a thumb that lies still keeps him going.
    if (m_FingerAt) RefreshDirection(*m_FingerAt);
}

// A ring that stays where it is answers only there, and leaves the rest to what lies below.
void UIJoysticControl::FitGround() {
    constexpr float kRing = 304;
    const bool isFree = GameEntry::Setting->GetBool(Constant::Setting::FreeJoystic);
    if (std::exchange(m_IsFree, isFree) == isFree) return;
    const Ptr<BoxCollider> ground = m_LimitBackGround->Get<BoxCollider>();
    ground->SetSize(isFree ? m_GroundSize : Vec3{kRing, kRing, 0});
    ground->SetCentre(isFree ? m_GroundCentre : Vec3{});
}

void UIJoysticControl::RefreshDirection(Vec2 at) {
    constexpr float kStill = 1;  // so near to the middle he stands
    const Vec2 rest{m_RestOfKnob.x, m_RestOfKnob.y};
    Vec2 offset = GetWorld().Get<Screen>().PlaceOf(*m_MovePanel).Inverse() * at - rest;
    const float distance = std::hypot(offset.x, offset.y);
    // With a radius of 10, a thumb at (30, 40) is 50 away: the knob goes to (6, 8) and the
    // direction becomes (0.6, 0.8).
    if (distance > m_Radius) offset = offset * (m_Radius / distance);
    if (distance < kStill) offset = {};
    // Read before the knob is set, so that the end is sent once on the way back to the middle and
    // not in each frame there.
    const bool hasMoved = m_MoveButton->GetLocalPosition() != m_RestOfKnob;
    m_MoveButton->SetLocalPosition(m_RestOfKnob + Vec3{offset.x, offset.y, 0});
    if (distance < kStill) {
        if (hasMoved) BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_END, {});
        return;
    }

    const Vec2 direction = offset * (1 / m_Radius);
    SetDirectionHighlight(direction);
    BGEvent.SendEvent(EVENT_FIGHT_UIINPUT_MOVE_DIRECTION, direction);
}

// Only a way close to one of the four lights up its arrow.
void UIJoysticControl::SetDirectionHighlight(Vec2 direction) {
    // An arrow lights when its part of the unit vector is 0.9 or more, about 26 degrees to either
    // side; a diagonal has 0.71 and lights none. No direction stays zero and puts all four out.
    constexpr float kSpan = 0.1f;
    const float length = std::hypot(direction.x, direction.y);
    const Vec2 way = length > 0 ? direction * (1 / length) : Vec2{};
    m_UpHighlight->SetActive(way.y >= 1 - kSpan);
    m_DownHighlight->SetActive(way.y <= kSpan - 1);
    m_LeftHighlight->SetActive(way.x <= kSpan - 1);
    m_RightHighlight->SetActive(way.x >= 1 - kSpan);
}

}  // namespace game
