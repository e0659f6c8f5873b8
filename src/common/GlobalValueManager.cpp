/*
 * Reads and writes the settings that need more than a plain key lookup, and lists all accessors
 * for scripts. Open comes first: it supplies the preferences and the defaults that the getters
 * fall back on. Until then the getters still answer with defaults, but storing a value needs the
 * preferences. The password is the one value that lives in the protected store, reached through
 * the world of the preferences.
 */
#include "common/GlobalValueManager.h"

#include "common/StringUtil.h"
#include "core/Class.h"
#include "engine/device/ProtectedStore.h"

namespace game {

using Values = GlobalValueManager;

void Values::Open(Preferences& preferences, const std::string& defaultIp,
                  const std::string& defaultPassword) {
    s_Preferences = &preferences;
    s_DefaultIp = defaultIp;
    s_DefaultPassword = defaultPassword;
}

// Looks in the preferences first, then in the protected store, and last takes the default given to
// Open. A password found in the preferences is moved on the way, so this getter can write.
std::string Values::GetPSW() {
    Preferences* preferences = s_Preferences;
    if (!preferences) return s_DefaultPassword;
    ProtectedStore& store = preferences->GetWorld().Get<ProtectedStore>();
    const std::optional<std::string> plain = preferences->FindText(CONFIGURE_PSW);
    if (!plain) return store.Get(CONFIGURE_PSW).value_or(s_DefaultPassword);
    // The plain copy goes only after the store has accepted the password. If it does not, the copy
    // stays and the next call tries again; the caller gets the password either way.
    if (store.Set(CONFIGURE_PSW, *plain)) {  // else it would be lost with the run
        preferences->Remove(CONFIGURE_PSW);
        preferences->Save();
    }
    return *plain;
}

void Values::SetPSW(const std::string& password) {
    s_Preferences->GetWorld().Get<ProtectedStore>().Set(CONFIGURE_PSW, password);
    // GetPSW prefers a copy in the preferences, so one left here would hide the new password.
    s_Preferences->Remove(CONFIGURE_PSW);
    s_Preferences->Save();
}

// "0" stands for no account, whether it was stored or nothing was, and gives the built-in name. A
// stored empty text is returned as it is.
std::string Values::GetAccount() {
    const std::string account = GetValue<std::string>(CONFIGURE_ACCOUNT, "0");
    return account == "0" ? "Dunmor_001" : account;
}

std::optional<std::string> Values::GetActivityPush() {
    const Preferences* preferences = s_Preferences;
    return preferences ? preferences->FindText(CONFIGURE_ACTIVITY_PUSH) : std::nullopt;
}

// Removing the key, rather than storing an empty text, lets GetActivityPush report no value again.
void Values::SetActivityPush(std::optional<std::string> push) {
    if (push) SetValue(CONFIGURE_ACTIVITY_PUSH, *push);
    else if (Preferences* preferences = s_Preferences) preferences->Remove(CONFIGURE_ACTIVITY_PUSH);
}

uint32_t Values::GetVersionRes() {
    const std::vector<std::string> parts = StringUtil::Split(S_ClientVersion, ".");
    return parts.size() < 4 ? 0 : StringUtil::Parse<uint32_t>(parts[3]);
}

// GAME_SETTINGS is expanded twice, first for the names of the keys and then for each Get and Set
// pair. GAME_KEY is variadic so that it fits both the lines with four arguments and the bare keys
// of GAME_OTHER_KEYS. A setting added to the list in the header shows up here by itself.
const ClassInfo kGlobalValueManager{
    "GlobalValueManager",
    nullptr,
    {
#define GAME_KEY(key, ...) \
    Property(              \
        #key, +[] { return std::string(Values::key); }),
#define GAME_SETTING(key, kind, name, initial) \
    Function("Get" #name, &Values::Get##name), Function("Set" #name, &Values::Set##name),
        GAME_SETTINGS(GAME_KEY) GAME_OTHER_KEYS(GAME_KEY) GAME_SETTINGS(GAME_SETTING)
#undef GAME_KEY
#undef GAME_SETTING
            Function("GetIP", &Values::GetIP),
        Function("SetIP", &Values::SetIP),
        Function("GetAccount", &Values::GetAccount),
        Function("SetAccount", &Values::SetAccount),
        Function("GetPSW", &Values::GetPSW),
        Function("SetPSW", &Values::SetPSW),
        Function("GetGreenHandOpen", &Values::GetGreenHandOpen),
        Function("GetActivityPush", &Values::GetActivityPush),
        Function("SetActivityPush", &Values::SetActivityPush),
        Function("GetIsReceiveStrangerMsg", &Values::GetIsReceiveStrangerMsg),
        Function("SetIsReceiveStrangerMsg", &Values::SetIsReceiveStrangerMsg),
        Function("GetHadMoveABs", &Values::GetHadMoveABs),
        Function("SetHadMoveABs", &Values::SetHadMoveABs),
        Property(
            "DefaultBackgroundVolume", +[] { return Values::DefaultBackgroundVolume; }),
        Property(
            "DefaultEffectVolume", +[] { return Values::DefaultEffectVolume; }),
        Property(
            "DefaultTotalVolume", +[] { return Values::DefaultTotalVolume; }),
        Property(
            "IsStartGreenHand", +[] { return Values::IsStartGreenHand; },
            +[](bool started) { Values::IsStartGreenHand = started; }),
        Property(
            "S_ClientVersion", +[] { return Values::S_ClientVersion; }, &Values::SetClientVersion),
        Function("SetClientVersion", &Values::SetClientVersion),
        Function("GetClientVersion", &Values::GetClientVersion),
        Function("GetVersionRes", &Values::GetVersionRes),
    }};

}  // namespace game
