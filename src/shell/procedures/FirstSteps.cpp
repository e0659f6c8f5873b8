#include "shell/procedures/FirstSteps.h"

#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "effect/sound/SoundExtension.h"
#include "engine/device/Device.h"
#include "engine/picture/Picture.h"
#include "framework/BaseModule.h"
#include "framework/SettingModule.h"
#include "shell/HotFixComponent.h"
#include "shell/platform/SDKManager.h"
#include "shell/procedures/Preload.h"
#include "shell/procedures/ProcedureCheckVersion.h"
#include "shell/procedures/ProcedureMain.h"

namespace game {

const ClassOf<ProcedureLaunch, Procedure> ProcedureLaunch::s_Class{
    "ProcedureLaunch", Function("ApplyPictureOptions", &ProcedureLaunch::ApplyPictureOptions)};
const ClassOf<ProcedureSplash, Procedure> ProcedureSplash::s_Class{"ProcedureSplash"};
const ClassOf<ProcedureInItSDK, Procedure> ProcedureInItSDK::s_Class{"ProcedureInItSDK"};
const ClassOf<ProcedureLoadHotFix, Procedure> ProcedureLoadHotFix::s_Class{"ProcedureLoadHotFix"};
const ClassOf<ProcedureNone, Procedure> ProcedureNone::s_Class{"ProcedureNone"};

void ProcedureLaunch::ApplyPictureOptions() {
    const SettingModule& settings = *GameEntry::Setting;
    Picture& picture = settings.GetWorld().Get<Picture>();
    picture.SetQualityLevel(settings.GetInt(Constant::Setting::QualityLevel) - 1);
    picture.SetRefreshes(settings.GetBool(Constant::Setting::Frame) ? 1 : 2);
}

void ProcedureLaunch::OnEnter(ProcedureModule&) {
    const SettingModule& settings = *GameEntry::Setting;
    ApplyPictureOptions();

    const auto apply = [&](const char* group, const Option& muted, const Option& volume) {
        SoundExtension::Mute(*GameEntry::Sound, group, settings.GetBool(muted), true);
        SoundExtension::SetVolume(*GameEntry::Sound, group, settings.GetFloat(volume));
    };
    apply("Music", Constant::Setting::MusicMuted, Constant::Setting::MusicVolume);
    apply("Sound", Constant::Setting::SoundMuted, Constant::Setting::SoundVolume);
    apply("UISound", Constant::Setting::UISoundMuted, Constant::Setting::UISoundVolume);
}

void ProcedureLaunch::OnUpdate(ProcedureModule& machine, float, float) {
    machine.ChangeTo<ProcedureSplash>();
}

void ProcedureSplash::OnEnter(ProcedureModule&) {
    Hear(EVENT_UI_CHECKVERSION, &ProcedureSplash::OnCheckVersion);
}
void ProcedureSplash::OnCheckVersion() { m_ProcedureOwner->ChangeTo<ProcedureInItSDK>(); }

void ProcedureInItSDK::OnUpdate(ProcedureModule& machine, float, float) {
    if (const Ptr<SDKManager> sdk = SDKManager::GetInstance(); sdk && sdk->IsUseSDK()) {
        if (!sdk->GetIsInItSucess()) return;
        LogErrors("the privacy step", [&] { sdk->GetWorld().Get<Device>().Call("setPrivacyChecked"); });
    }
    machine.ChangeTo<ProcedureCheckVersion>();
}

void ProcedureLoadHotFix::OnEnter(ProcedureModule&) {
    m_bLoadFinished = GameEntry::Base->IsDeveloperResourceMode();
    if (!m_bLoadFinished)
        GameEntry::HotFix->LoadPatch(On(&ProcedureLoadHotFix::OnLoadHotFixSuccess, this),
                                     On(&ProcedureLoadHotFix::OnLoadHotFixFailure, this));
}
void ProcedureLoadHotFix::OnLoadHotFixFailure(int32_t, const std::string& errorMessage) {
    LogWarning("code patch: " + errorMessage);
    m_bLoadFinished = true;
}
void ProcedureLoadHotFix::OnUpdate(ProcedureModule& machine, float, float) {
    if (!m_bLoadFinished) return;
    if (GameEntry::Base->IsNeedInitStart()) return machine.ChangeTo<ProcedureInitStartPath>();
    machine.SetData(Constant::ProcedureData::NextProcedureId, "ProcedureLogin");
    machine.SetData(Constant::ProcedureData::NextLevelId, -1);  // the scripts' table goes on as it was
    machine.ChangeTo<ProcedureMain>();
}

}  // namespace game
