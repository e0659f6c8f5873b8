#pragma once

#include <optional>

#include "engine/Object.h"

namespace game {

class TweenAlpha;
struct FingerInfo;

// The stick that the left thumb moves. It tells in each frame which way; drags of other fingers, beside all
// buttons, turn the camera.
class UIJoysticControl final : public Component {
public:
    static const ClassOf<UIJoysticControl, Component> s_Class;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void OnFingerDown(const FingerInfo& finger);
    void OnFingerUp(const FingerInfo& finger);
    void OnFingerDragBegin(const FingerInfo& finger);
    void OnFingerDragMove(const FingerInfo& finger);
    void OnFingerDragEnd(const FingerInfo& finger);
    void OnStopMove(const Value& isStopped);

    void Take(const FingerInfo& finger);
    void FitGround();
    void Stop();
    void SetFinger(int finger);
    void ResetData();
    void RefreshDirection(Vec2 at);
    void SetDirectionHighlight(Vec2 direction);

    float m_Radius = 10;  // how far the knob goes
    Ref<Object> m_MoveButton, m_LimitBackGround, m_MovePanel;
    Ref<Object> m_UpHighlight, m_DownHighlight, m_LeftHighlight, m_RightHighlight;
    Ref<TweenAlpha> m_TweenAlpha;
    Vec3 m_RestOfKnob;
    Vec3 m_GroundSize, m_GroundCentre;  // of the layout's, where the thumb may come down

    int m_CurFingerIndex = -1, m_CurFingerDragIndex = -1;  // -1 = none
    bool m_CanCatchFingerMove = false;                     // the knob follows its finger
    bool m_IsFree = true;                                  // the ring comes under the thumb
    bool m_IsAtRest = true, m_IsStopped = false;
    std::optional<Vec2> m_FingerAt;
};

}  // namespace game
