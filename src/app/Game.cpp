#include "app/Game.h"

#include <stdexcept>

#include "app/Classes.h"
#include "base/Deployment.h"
#include "base/packages/Packages.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "script/Scripts.h"
#include "shell/Classes.h"

namespace game {

static Content OpenContent(bool isDeveloper) {
    if (isDeveloper) return Content({std::filesystem::path(GAME_CONTENT), MADE_CONTENT});
    const std::filesystem::path packages = GAME_PACKAGES;
    const Deployment deployment(packages / kDeploymentFile);
    return Packages::Open({packages, PersistentFolder(), deployment.Get(kPublicKey)});
}

Game::Game(const std::string& inputFile, bool isDeveloper) : m_World(AllClasses(), OpenContent(isDeveloper)) {
    if (!inputFile.empty()) m_Input.emplace(ReadFile(inputFile), inputFile);
    if (!m_World.Spawn("Scenes/Main.scene")) throw std::runtime_error("there is no main scene");
    FindModule<BaseModule>(m_World)->SetDeveloperResourceMode(isDeveloper);
    Scripts& scripts = m_World.Get<Scripts>();
    scripts.Prepare(AddShellNames);
    scripts.Open().Run("require 'Court'", "start");
    scripts.Start();
}

void Game::Step(float seconds, Vec2 window) {
    m_World.Get<Picture>().SetSize(window);
    if (m_Input) m_Input->Play(m_World.GetClock().m_RealTime, window, m_World.GetInput());
    m_World.Step(seconds);
}

bool Game::HasEnded() { return FindModule<BaseModule>(m_World)->HasQuit(); }

}  // namespace game
