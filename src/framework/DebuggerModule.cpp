#include "framework/DebuggerModule.h"

#include <algorithm>
#include <stdexcept>

#include "engine/StepTimes.h"

namespace game {
namespace {

// Where a frame's time goes.
class FrameWindow final : public DebuggerWindow {
public:
    explicit FrameWindow(World& world) : m_Times(world.Get<StepTimes>()) {}

private:
    void OnDraw(DeveloperGui& gui) override {
        float sum = 0;
        DrawRow(gui, "<b>Part</b>", "<b>ms</b>", "<b>longest</b>");
        for (const StepTimes::Part& part : m_Times.GetParts()) {
            DrawRow(gui, part.m_Name, ToText(part.m_Average), ToText(part.m_Longest));
            sum += part.m_Average;
        }
        DrawRow(gui, "<b>All</b>", ToText(sum), "");
    }
    static void DrawRow(DeveloperGui& gui, std::string_view name, std::string_view average,
                        std::string_view longest) {
        gui.BeginRow();
        gui.Label(name, 220);
        gui.Label(average, 90);
        gui.Label(longest, 90);
        gui.EndRow();
    }
    static std::string ToText(float time) {
        char text[16];
        std::snprintf(text, sizeof text, "%.2f", static_cast<double>(time));
        return text;
    }

    StepTimes& m_Times;
};

}  // namespace

const ClassOf<DebuggerModule, Module> DebuggerModule::s_Class{
    "DebuggerModule",
    Property("Open", &DebuggerModule::IsOpen, &DebuggerModule::SetOpen),
    Property("Selected", &DebuggerModule::GetSelected, &DebuggerModule::Select),
};

void DebuggerModule::OnCreated() {
    m_CustomSettingWindow = new TarnCustomSettingWindow;
    m_NetWindow = new TarnNetWindow;
    m_ProtocolWindow = new TarnProtocolWindow;
}

void DebuggerModule::OnStart() {
    Register("Other/Custom", m_CustomSettingWindow);
    Register("Other/NetCommandWindow", m_NetWindow);
    Register("Profiler/Frame", new FrameWindow(GetWorld()));
}

void DebuggerExtension::SetCustomSettingWindowHelper(
    DebuggerModule& debugger, const std::shared_ptr<ITarnCustomSettingWindowHelper>& helper) {
    debugger.GetCustomSettingWindow().SetHelper(helper);
}
void DebuggerExtension::SetNetWindowHelper(DebuggerModule& debugger,
                                           const std::shared_ptr<ITarnNetWindowHelper>& helper) {
    debugger.GetNetWindow().SetHelper(helper);
}
void DebuggerExtension::SetProtocolWindowHelper(DebuggerModule& debugger,
                                                const std::shared_ptr<ITarnProtocolWindowHelper>& helper) {
    debugger.GetProtocolWindow().SetHelper(helper);
}

void DebuggerModule::OnDestroyed() {
    for (const std::string& path : m_Paths) LogErrors(path, [&] { m_Windows[path]->Shutdown(); });
}

void DebuggerModule::Register(const std::string& path, const Shared<DebuggerWindow>& window) {
    if (path.empty() || !window) throw std::invalid_argument("a debugger window needs a path");
    if (!m_Windows.emplace(path, window).second)
        throw std::logic_error("there is already a debugger window " + path);
    m_Paths.push_back(path);
    window->Initialize();
    if (m_Selected.empty()) Select(path);
}

Shared<DebuggerWindow> DebuggerModule::GetShown() const {
    const auto found = m_Windows.find(m_Selected);
    return m_IsOpen && found != m_Windows.end() ? found->second : nullptr;
}

void DebuggerModule::SetOpen(bool open) {
    if (m_IsOpen == open) return;
    const Shared<DebuggerWindow> before = GetShown();
    m_IsOpen = open;
    if (const Shared<DebuggerWindow> shown = before ? before : GetShown())
        open ? shown->OnEnter() : shown->OnLeave();
}

void DebuggerModule::Select(const std::string& path) {
    if (path == m_Selected || !m_Windows.count(path)) return;
    if (const Shared<DebuggerWindow> before = GetShown()) before->OnLeave();
    m_Selected = path;
    if (const Shared<DebuggerWindow> shown = GetShown()) shown->OnEnter();
}

void DebuggerModule::Draw() {
    if (!m_Gui || !m_IsOpen) return;
    m_Gui->BeginWindow("<b>Debugger</b>");
    DrawMenu();
    if (const Shared<DebuggerWindow> shown = GetShown()) {
        const Clock& clock = GetWorld().GetClock();
        LogErrors(m_Selected, [&] { shown->OnUpdate(clock.m_FrameTime, clock.m_UnscaledFrameTime); });
        LogErrors(m_Selected, [&] { shown->OnDraw(*m_Gui); });
    }
    m_Gui->EndWindow();
}

// One row of buttons for each part of the chosen path: "Other" is yellow above "Custom" and its neighbours.
void DebuggerModule::DrawMenu() {
    std::string above, chosen;
    do {
        std::vector<std::string> names;
        for (const std::string& path : m_Paths) {
            if (!path.starts_with(above)) continue;
            const std::string name = path.substr(above.size(), path.find('/', above.size()) - above.size());
            if (std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
        }
        m_Gui->BeginRow();
        const std::string selected =
            m_Selected.substr(above.size(), m_Selected.find('/', above.size()) - above.size());
        for (const std::string& name : names)
            if (m_Gui->Button(name, {0, DeveloperGui::kHeight, name == selected})) chosen = above + name;
        m_Gui->EndRow();
        above += selected + "/";
    } while (above.size() <= m_Selected.size());
    // A button above several windows opens the first of them.
    for (const std::string& path : m_Paths)
        if (!chosen.empty() && (path == chosen || path.starts_with(chosen + "/"))) return Select(path);
}

}  // namespace game
