#pragma once

#include "engine/DeveloperGui.h"
#include "framework/Module.h"

namespace game {

// A page of the developer overlay.
class DebuggerWindow : public Counted {
public:
    virtual void Initialize() {}
    virtual void Shutdown() {}
    virtual void OnEnter() {}  // it is the one on view
    virtual void OnLeave() {}
    virtual void OnUpdate(float /*seconds*/, float /*unscaledSeconds*/) {}
    virtual void OnDraw(DeveloperGui&) {}
};

// A window whose content the game draws: a scroll view around what a helper puts in.
template <class Helper>
class HelperWindow final : public DebuggerWindow {
public:
    void SetHelper(const std::shared_ptr<Helper>& helper) { m_Helper = helper; }
    void OnDraw(DeveloperGui& gui) override {
        m_ScrollPosition = gui.BeginScroll(m_ScrollPosition);
        if (const std::shared_ptr<Helper> helper = m_Helper) helper->OnDrawScrollableWindow(gui);
        gui.EndScroll();
    }

private:
    Vec2 m_ScrollPosition;
    std::shared_ptr<Helper> m_Helper;
};

struct ITarnCustomSettingWindowHelper {
    virtual ~ITarnCustomSettingWindowHelper() = default;
    virtual void OnDrawScrollableWindow(DeveloperGui& gui) = 0;
};
struct ITarnNetWindowHelper {
    virtual ~ITarnNetWindowHelper() = default;
    virtual void OnDrawScrollableWindow(DeveloperGui& gui) = 0;
};
struct ITarnProtocolWindowHelper {
    virtual ~ITarnProtocolWindowHelper() = default;
    virtual void OnDrawScrollableWindow(DeveloperGui& gui) = 0;
};
using TarnCustomSettingWindow = HelperWindow<ITarnCustomSettingWindowHelper>;
using TarnNetWindow = HelperWindow<ITarnNetWindowHelper>;
using TarnProtocolWindow = HelperWindow<ITarnProtocolWindowHelper>;

class DebuggerModule;

// Puts what the game draws into its windows.
namespace DebuggerExtension {

void SetCustomSettingWindowHelper(DebuggerModule& debugger,
                                  const std::shared_ptr<ITarnCustomSettingWindowHelper>& helper);
void SetNetWindowHelper(DebuggerModule& debugger, const std::shared_ptr<ITarnNetWindowHelper>& helper);
void SetProtocolWindowHelper(DebuggerModule& debugger,
                             const std::shared_ptr<ITarnProtocolWindowHelper>& helper);

}  // namespace DebuggerExtension

// The developer overlay: a menu of slash paths, and below it the window that was chosen.
class DebuggerModule final : public Module {
public:
    static const ClassOf<DebuggerModule, Module> s_Class;

    void Register(const std::string& path, const Shared<DebuggerWindow>& window);  // "Other/Custom"

    // Who draws it: a view, or nobody in a run without a window.
    void SetGui(DeveloperGui* gui) { m_Gui = gui; }
    bool IsOpen() const { return m_IsOpen; }
    void SetOpen(bool open);
    void Select(const std::string& path);
    const std::string& GetSelected() const { return m_Selected; }

    TarnCustomSettingWindow& GetCustomSettingWindow() { return *m_CustomSettingWindow; }
    TarnNetWindow& GetNetWindow() { return *m_NetWindow; }
    TarnProtocolWindow& GetProtocolWindow() { return *m_ProtocolWindow; }

private:
    friend class Framework;
    void OnCreated() override;
    void OnStart() override;
    void OnDestroyed() override;
    void Draw();
    void DrawMenu();
    Shared<DebuggerWindow> GetShown() const;

    Shared<TarnCustomSettingWindow> m_CustomSettingWindow;
    Shared<TarnNetWindow> m_NetWindow;
    Shared<TarnProtocolWindow> m_ProtocolWindow;  // not in the menu
    std::map<std::string, Shared<DebuggerWindow>> m_Windows;
    std::vector<std::string> m_Paths;  // as registered
    std::string m_Selected;
    DeveloperGui* m_Gui = nullptr;
    bool m_IsOpen = false;
};

}  // namespace game
