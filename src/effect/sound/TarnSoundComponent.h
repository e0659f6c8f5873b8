#pragma once

#include <deque>

#include "effect/sound/SoundGroup.h"
#include "engine/device/Facts.h"
#include "framework/Module.h"

namespace game {

enum class LoadStatus : uint8_t;
struct WebAnswer;

// A group of the scene that holds the component.
struct SoundGroupSettings {
    static const ClassOf<SoundGroupSettings> s_Class;

    std::string m_Name;
    bool m_AvoidBeingReplacedBySamePriority = false;
    bool m_Mute = false;
    float m_Volume = 1;
    int32_t m_AgentHelperCount = 1;  // sounds at a time
};

// Plays sound files in groups. Each request has a number of its own, from 1 on, by which it is stopped,
// paused and resumed, whether it has begun or not:
//     const int32_t rain = GameEntry::Sound->PlaySound(key, "Sound", 30, params, place);
//     GameEntry::Sound->StopSound(rain, 2);
// The game plays sounds by their rows instead: see SoundExtension.h.
class TarnSoundComponent final : public Module {
public:
    static const ClassOf<TarnSoundComponent, Module> s_Class;

    int32_t GetSoundGroupCount() const { return static_cast<int32_t>(m_Groups.size()); }
    bool HasSoundGroup(const std::string& name) const { return GetSoundGroup(name) != nullptr; }
    Ptr<SoundGroup> GetSoundGroup(const std::string& name) const;  // none when there is no such group
    std::vector<Ref<SoundGroup>> GetAllSoundGroups() const { return m_Groups; }
    bool AddSoundGroup(const std::string& name, int32_t agentCount);  // false when there is one already
    bool AddSoundGroup(const std::string& name, bool avoidBeingReplacedBySamePriority, bool mute,
                       float volume, int32_t agentCount);

    // It follows the entity, stands at the position, or is at the world's origin. With a delay, in seconds of
    // game time, nothing is looked at before that has passed.
    using Params = std::optional<PlaySoundParams>;
    int32_t PlaySound(const std::string& asset, const std::string& group, int32_t loadPriority, Params params,
                      Ptr<EntityLogic> entity, const Value& userData);
    int32_t PlaySound(const std::string& asset, const std::string& group, int32_t loadPriority, Params params,
                      Vec3 position, const Value& userData);
    int32_t PlaySound(const std::string& asset, const std::string& group, float delay, int32_t loadPriority,
                      Params params, Ptr<EntityLogic> entity, const Value& userData);

    // The same for scripts, which leave out what they do not need.
    static constexpr int32_t kDefaultPriority = 0;  // of the load
    using Text = const std::string&;
    int32_t PlaySound(Text asset, Text group) {
        return PlaySound(asset, group, kDefaultPriority, Params(), Vec3(), {});
    }
    int32_t PlaySound(Text asset, Text group, int32_t loadPriority) {
        return PlaySound(asset, group, loadPriority, Params(), Vec3(), {});
    }
    int32_t PlaySound(Text asset, Text group, const PlaySoundParams& params) {
        return PlaySound(asset, group, kDefaultPriority, params, Vec3(), {});
    }
    int32_t PlaySound(Text asset, Text group, Ptr<EntityLogic> entity) {
        return PlaySound(asset, group, kDefaultPriority, Params(), entity, {});
    }
    int32_t PlaySound(Text asset, Text group, Vec3 position) {
        return PlaySound(asset, group, kDefaultPriority, Params(), position, {});
    }
    int32_t PlaySound(Text asset, Text group, const Value& userData) {
        return PlaySound(asset, group, kDefaultPriority, Params(), Vec3(), userData);
    }
    int32_t PlaySound(Text asset, Text group, int32_t loadPriority, Params params) {
        return PlaySound(asset, group, loadPriority, params, Vec3(), {});
    }
    int32_t PlaySound(Text asset, Text group, int32_t loadPriority, Params params, Ptr<EntityLogic> entity) {
        return PlaySound(asset, group, loadPriority, params, entity, {});
    }
    int32_t PlaySound(Text asset, Text group, int32_t loadPriority, Params params, Vec3 position) {
        return PlaySound(asset, group, loadPriority, params, position, {});
    }
    int32_t PlaySound(Text asset, Text group, int32_t loadPriority, Params params, const Value& userData) {
        return PlaySound(asset, group, loadPriority, params, Vec3(), userData);
    }

    bool StopSound(int32_t serialId) { return StopSound(serialId, 0); }  // false for unknown ones
    bool StopSound(int32_t serialId, float fadeOutSeconds);
    void StopAllLoadedSounds() { StopAllLoadedSounds(0); }
    void StopAllLoadedSounds(float fadeOutSeconds);
    void StopAllLoadingSounds();
    void PauseSound(int32_t serialId) { PauseSound(serialId, 0); }  // these throw for unknown ones
    void PauseSound(int32_t serialId, float fadeOutSeconds) { Get(serialId).Pause(fadeOutSeconds); }
    void ResumeSound(int32_t serialId) { ResumeSound(serialId, 0); }
    void ResumeSound(int32_t serialId, float fadeInSeconds) { Get(serialId).Resume(fadeInSeconds); }

    const std::vector<int32_t>& GetAllLoadingSoundSerialIds() const { return m_Loading; }
    bool IsLoadingSound(int32_t serialId) const;

    // On the desktop a scene may have its sounds read as files beside the game, one after the other.
    bool IsUseStreamingAssetsPath() const {
        return m_UseStreamingAssetsPath && kPlatform == Platform::Desktop;
    }

private:
    struct Request {
        int32_t m_SerialId;
        std::string m_Asset, m_Group;
        int32_t m_LoadPriority;
        PlaySoundParams m_Params;
        PlaySoundPosition m_Position;
        float m_Delay = 0;
    };

    void OnStart() override;
    void OnUpdate() override;
    void RefreshAudioListener();
    SoundAgent& Get(int32_t serialId) const;
    Ptr<SoundAgent> Find(int32_t serialId) const;
    Ptr<AudioBus> FindBus(const std::string& path, Ptr<AudioBus> otherwise) const;
    void Play(const Request& request);
    void Fail(const Request& request, PlaySoundError error, const std::string& message);
    bool TakeLoading(int32_t serialId);
    void StreamNext();
    void OnStreamed(const WebAnswer& answer);
    void OnStreamFailed(const WebAnswer& answer);
    void OnLoaded(const std::string& key, Live& asset, float seconds, const Request& request);
    void OnLoadFailed(const std::string& key, LoadStatus status, const std::string& message,
                      const Request& request);
    void OnProgress(const std::string& key, float progress, const Request& request);
    void OnDependency(const std::string& key, const std::string& dependency, int32_t loaded, int32_t total,
                      const Request& request);

    std::vector<SoundGroupSettings> m_SoundGroups;
    Shared<AudioMixer> m_AudioMixer;
    Ref<Object> m_InstanceRoot;  // below which the groups lie
    bool m_UseStreamingAssetsPath = false;
    bool m_EnablePlaySoundUpdateEvent = false, m_EnablePlaySoundDependencyAssetEvent = false;

    std::vector<Ref<SoundGroup>> m_Groups;
    int32_t m_Serial = 0;
    std::vector<int32_t> m_Loading;  // in the order of the requests
    std::vector<Request> m_Delayed;
    std::deque<Request> m_WaitLoad;  // to be streamed
    int32_t m_Streamed = 0;          // the web request under way
};

}  // namespace game
