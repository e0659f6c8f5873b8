/*
 * Shows a logo and then text for a delay each, and only then begins to load the main scene.
 * OnCreated finds the parts and hides the text; Show goes through the steps and ends by destroying
 * its own object.
 */
#include "shell/SplashScreenPanel.h"

#include "framework/SceneModule.h"
#include "widget/Label.h"

namespace game {

const ClassOf<SplashScreenPanel, Component> SplashScreenPanel::s_Class{
    "SplashScreenPanel",
    Field("Delay", &SplashScreenPanel::m_Delay),
    Field("MainScene", &SplashScreenPanel::m_MainScene),
};

void SplashScreenPanel::OnCreated() {
    m_LogoTexture = GetObject().FindChild("Texture");
    m_LogoTexture->SetActive(true);
    for (const char* name : {"Label1", "Label2"}) {
        const Ptr<game::Object> line = GetObject().FindChild(name);
        const Ptr<Label> label = line ? line->Get<Label>() : nullptr;
        // A panel may lack either line; Show works with those that were found.
        if (!label) continue;
        label->SetEnabled(false);
        m_UILabelList.emplace_back(label);
    }
}

Routine SplashScreenPanel::Show() {
    co_await Seconds(m_Delay);
    m_LogoTexture->SetActive(false);
    for (const Ref<Label>& label : m_UILabelList) label->SetEnabled(true);
    co_await Seconds(m_Delay);
    // With a delay of 2 this comes after 4 seconds; the text stays until the scene is ready.
    FirstLoad load(GetWorld(), m_MainScene);
    while (!load.IsReady()) co_await NextFrame();
    for (const Ref<Label>& label : m_UILabelList) label->SetEnabled(false);
    load.Activate();
    GetObject().Destroy();
}

}  // namespace game
