#pragma once

#include <deque>

#include "engine/Object.h"
#include "widget/Tween.h"

namespace game {

// Short texts that rise over the screen and fade, one after the other.
class Toasts final : public Component {
public:
    static const ClassOf<Toasts, Component> s_Class;

    void Add(const std::string& text) { m_Queued.push_back(text); }
    void AddOfEvent(const std::string& text);  // old ones are not worth waiting for
    void Hide();                               // also those that wait

    void SetAccepting(bool accepting) { m_IsAccepting = accepting; }

    Ptr<Object> GetPanel() const { return m_Panel.Get(); }
    void SetPanel(Ptr<Object> panel) { m_Panel = panel; }

private:
    struct Queue : std::deque<std::string> {
        double m_LastShown = -1;  // real time; before the first one below 0
    };

    void OnCreated() override;
    void OnLateUpdate() override;
    void ShowNext(Queue& queue, double gap);
    void Show(const std::string& text);
    void LiftOthers(const Object& item, float top);
    void OnFaded(Tween& tween) { tween.GetObject().SetActive(false); }

    Ref<Object> m_Panel, m_Items;
    Queue m_Queued, m_OfEvents;
    float m_SinceEvent = 0;  // game time
    size_t m_NextItem = 0;
    bool m_IsAccepting = true;
};

}  // namespace game
