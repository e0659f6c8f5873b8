#pragma once

#include "engine/Preferences.h"
#include "framework/Module.h"

namespace game {

// The player's options. They lie in the preferences; `Constant::Setting` lists them, each with its default.
//     GameEntry::Setting->GetInt(Constant::Setting::Shadow)
class SettingModule final : public Module {
public:
    static const ClassOf<SettingModule, Module> s_Class;

    bool GetBool(const Option& option) const { return GetInt(option) == 1; }
    int GetInt(const Option& option) const { return Get().GetInt(option); }
    float GetFloat(const Option& option) const { return Get().GetFloat(option); }

    // By any key, such as "Setting.MusicVolume".
    bool GetBool(const std::string& key, bool fallback) const { return Get().GetInt(key, fallback) == 1; }
    bool GetBool(const std::string& key) const { return GetBool(key, false); }
    int GetInt(const std::string& key, int fallback) const { return Get().GetInt(key, fallback); }
    int GetInt(const std::string& key) const { return GetInt(key, 0); }
    float GetFloat(const std::string& key, float fallback) const { return Get().GetFloat(key, fallback); }
    float GetFloat(const std::string& key) const { return GetFloat(key, 0); }
    std::string GetText(const std::string& key, const std::string& fallback) const {
        return Get().GetText(key, fallback);
    }
    std::string GetText(const std::string& key) const { return GetText(key, {}); }

    void SetBool(const std::string& key, bool value) { Get().SetInt(key, value); }
    void SetInt(const std::string& key, int value) { Get().SetInt(key, value); }
    void SetFloat(const std::string& key, float value) { Get().SetFloat(key, value); }
    void SetText(const std::string& key, const std::string& value) { Get().SetText(key, value); }
    bool Has(const std::string& key) const { return Get().Has(key); }
    void Remove(const std::string& key) { Get().Remove(key); }
    // Takes over what another window has written meanwhile, for the keys that begin so. What this one has yet
    // to write stays.
    void Refresh(const std::string& start) { Get().Refresh(start); }
    void Save() { Get().Save(); }

private:
    Preferences& Get() const { return GetWorld().Get<Preferences>(); }
};

}  // namespace game
