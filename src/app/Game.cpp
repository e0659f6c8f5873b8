#include "app/Game.h"

#include <chrono>
#include <cstdlib>
#include <stdexcept>
#include <thread>

#include "app/Classes.h"
#include "app/Options.h"
#include "base/Deployment.h"
#include "base/Files.h"
#include "common/Constant.h"
#include "common/GameEvent.h"
#include "common/GlobalCacheValueManager.h"
#include "common/GlobalConst.h"
#include "common/GlobalValueManager.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "config/tables/SceneTables.h"
#include "engine/picture/Camera.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "framework/ResourceModule.h"
#include "shell/procedures/ProcedureMain.h"
#include "ui/UITipManager.h"
#include "widget/Font.h"

namespace game {

static Deployment ReadDeployment(const Options& options) {
    const std::filesystem::path file = options.m_Packages / kDeploymentFile;
    return std::filesystem::exists(file) ? Deployment(file) : Deployment();
}

// Without a server only what came with the game counts.
static PackagePlaces FindPlaces(const Options& options, const Deployment& deployment) {
    GlobalConst::ResourceHost = deployment.Get(kResourceHost);
    GlobalConst::ResourceAddress = options.m_Server;
    const bool hasServer = !options.m_Server.empty() || !GlobalConst::ResourceHost.empty();
    return {options.m_Packages, hasServer ? PersistentFolder() : "", deployment.Get(kPublicKey)};
}

// Whatever a later version holds, the game gets as far as asking the server for the next one.
static Content OpenContent(const PackagePlaces& places, bool isDeveloper) {
    if (isDeveloper) return Content({DataFolder(), MADE_CONTENT});
    return Packages::OpenShipped(places);
}

// For the scripts, which go there from the title.
static void SetBattleServer(const std::string& address) {
    constexpr uint32_t kPort = 7001;
    const size_t colon = address.find(':');
    if (!address.empty()) GlobalCacheValueManager::ip = address.substr(0, colon);
    GlobalCacheValueManager::port =
        colon == address.npos ? kPort : StringUtil::Parse<uint32_t>(address.substr(colon + 1));
}

// That of the last run, or else of the player's computer. The first texts come before all other tables.
static void ChooseLanguage(const Preferences& preferences) {
    const char* computer = std::getenv("LANG");
    const bool isChinese = computer && std::string_view(computer).starts_with("zh");
    const LanguageType own = isChinese ? LanguageType::SimplifiedChinese : LanguageType::English;
    UILanguage::m_LanguageType =
        static_cast<LanguageType>(preferences.GetInt(Constant::Setting::Language, static_cast<int>(own)));
    UILanguage::Singleton().LoadConfig();
}

// Every first picture needs the letters and the pictures that all share.
static void PrepareFirstPicture(World& world) {
    for (const std::string& name : world.GetAssets().GetContent().List(""))
        if (name.ends_with(".otf")) world.GetAssets().Prepare(FontFile::s_Class, name);
        else if (name.ends_with(".atlas")) world.Prepare(name);
}

Game::Game(const Options& options) : Game(options, ReadDeployment(options)) {}

Game::Game(const Options& options, const Deployment& deployment)
    : m_Places(FindPlaces(options, deployment)),
      m_World(AllClasses(), OpenContent(m_Places, options.m_Developer)),
      m_IsDeveloper(options.m_Developer) {
    PrepareFirstPicture(m_World);
    if (!options.m_Input.empty()) m_Input.emplace(ReadFile(options.m_Input), options.m_Input);
    IConfig::SetFolder(m_IsDeveloper ? MADE_CONTENT : options.m_Packages);
    if (!options.m_Preferences.empty()) m_World.Get<Preferences>().Open(options.m_Preferences);
    GlobalValueManager::Open(m_World.Get<Preferences>(), deployment.Get(kGameServer),
                             deployment.Get(kGamePassword));
    ChooseLanguage(m_World.Get<Preferences>());
    SetBattleServer(options.m_Join);
    if (!m_World.Spawn("Scenes/Splash.scene")) throw std::runtime_error("there is no first scene");
    if (options.m_Level > 0) EnterLevel(options.m_Level);
}

void Game::Step(float seconds, Vec2 window) {
    m_World.Get<Picture>().SetSize(window);
    if (m_Input) m_Input->Play(GetTime(), window, m_World.GetInput());
    m_World.Step(seconds);
    WarnOfLostProgress();
    const Ptr<BaseModule> base = FindModule<BaseModule>(m_World);
    if (!m_IsDeveloper || !base || base->IsDeveloperResourceMode()) return;
    base->SetDeveloperResourceMode(true);  // the main scene has come
    FindModule<ResourceModule>(m_World)->SetPlaces(m_Places);
}

// Once, and where it is seen: the player can make room on the disk.
void Game::WarnOfLostProgress() {
    const Ptr<UITipManager> tips = UITipManager::Singleton();
    if (m_HasWarned || !tips || !m_World.Get<Preferences>().IsLost()) return;
    const bool isPaused = !tips->GetObject().FindChild("UICamera")->Get<Camera>()->IsEnabled();
    const bool isChanging = !FindModule<ProcedureModule>(m_World)->IsCurrent<ProcedureMain>();
    if (isPaused || isChanging || !tips->CanShowTips()) return;
    m_HasWarned = true;
    tips->ShowUITip(UILanguage::GetText("SAVE_FAILED"));
}

// Goes the whole way there without a picture, and without the player's input.
void Game::EnterLevel(int level) {
    constexpr float kFrame = 1 / 60.0f;
    constexpr double kLongest = 60;
    const bool isPaced = !m_Places.m_ReadWrite.empty();  // downloads take their time
    const std::optional<InputFile> input = std::exchange(m_Input, std::nullopt);
    const auto waitFor = [&](int wanted) {
        const auto isThere = [&] {
            const Ptr<ProcedureModule> machine = FindModule<ProcedureModule>(m_World);
            return machine && machine->IsCurrent<ProcedureMain>() &&
                   machine->GetData("NextLevelId").ToInt() == wanted;
        };
        while (!isThere()) {
            if (HasEnded() || m_World.GetClock().m_RealTime > kLongest)
                throw std::runtime_error("level " + std::to_string(level) + " does not begin");
            Step(kFrame, m_World.Get<Picture>().GetSize());
            if (isPaced) std::this_thread::sleep_for(std::chrono::duration<float>(kFrame));
        }
    };
    waitFor(0);
    const auto* row = DataConfigLevelConfigInfoList::Singleton().GetInfoById(level);
    if (!row) throw std::invalid_argument("there is no level " + std::to_string(level));
    BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL,
                      std::string(row->PROCEDURE_NAME) + "|" + std::to_string(level) + "|0");
    waitFor(level);
    m_Input = input;
    m_Beginning = m_World.GetClock().m_RealTime;
}

bool Game::HasEnded() {
    const Ptr<BaseModule> base = FindModule<BaseModule>(m_World);
    return base && base->HasQuit();
}

}  // namespace game
