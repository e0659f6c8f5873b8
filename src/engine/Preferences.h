#pragma once

#include <filesystem>
#include <map>
#include <optional>
#include <variant>

#include "engine/Option.h"
#include "engine/World.h"

namespace game {

// What the player's machine remembers from run to run: numbers and texts by key.
//     const Preferences& preferences = world.Get<Preferences>();
//     preferences.GetFloat("Setting.MusicVolume", 0.8f);
// Kept in memory and written a little after a change, and at the end. A key of another kind reads as absent.
// Several games may share the file: each writes only what it has changed, and learns what others have written
// when it asks.
class Preferences final : public System {
public:
    static const ClassOf<Preferences> s_Class;

    explicit Preferences(World& world);
    ~Preferences() override;

    void Open(const std::filesystem::path& file);  // without it nothing outlives the run

    bool Has(const std::string& key) const { return m_Values.count(key) > 0; }
    int32_t GetInt(const Option& option) const {
        return GetInt(option.m_Key, static_cast<int32_t>(option.m_Normal));
    }
    float GetFloat(const Option& option) const { return GetFloat(option.m_Key, option.m_Normal); }
    int32_t GetInt(const std::string& key, int32_t fallback) const { return Get(key, fallback); }
    int32_t GetInt(const std::string& key) const { return Get(key, 0); }
    float GetFloat(const std::string& key, float fallback) const { return Get(key, fallback); }
    float GetFloat(const std::string& key) const { return Get(key, 0.0f); }
    std::string GetText(const std::string& key, const std::string& fallback) const {
        return Get(key, fallback);
    }
    std::string GetText(const std::string& key) const { return Get(key, std::string()); }
    std::optional<std::string> FindText(const std::string& key) const;

    void SetInt(const std::string& key, int32_t value) { Set(key, value); }
    void SetFloat(const std::string& key, float value) { Set(key, value); }
    void SetText(const std::string& key, const std::string& value) { Set(key, value); }
    void Remove(const std::string& key);
    void Refresh(const std::string& start);   // keys that begin so, as other games have written them since
    void Save();                              // at the end of this frame instead of a little later
    bool IsLost() const { return m_IsLost; }  // the last try to write them has failed

private:
    using Entry = std::variant<int32_t, float, std::string>;
    using Entries = std::map<std::string, Entry>;

    void Run(Phase phase) override;
    static std::optional<Entries> Read(const std::filesystem::path& file);
    void Write();
    void Set(const std::string& key, const Entry& value);
    template <class T>
    T Get(const std::string& key, const T& fallback) const {
        const auto found = m_Values.find(key);
        const T* value = found == m_Values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? *value : fallback;
    }

    std::filesystem::path m_File;
    Entries m_Values;
    std::map<std::string, std::optional<Entry>> m_Changes;  // that are not written yet; none: removed
    double m_WriteTime = 0;                                 // real time
    bool m_IsLost = false;
};

}  // namespace game
