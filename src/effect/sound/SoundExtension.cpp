/*
 * Turns row numbers of the sound table into requests for a TarnSoundComponent and carries the
 * player's mute and volume options to the groups. A play call looks up its row, with or without
 * turns among variants, builds the path and the parameters from it and hands both to the
 * component, which loads and plays later. The number of the current music and the turn counters
 * are static, so whoever calls shares them. An option goes to the live group first, then to the
 * tips if it is the interface's, and last to the settings.
 */
#include "effect/sound/SoundExtension.h"

#include "ai/AIFSM.h"
#include "buff/SkillModifiers.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/StringUtil.h"
#include "config/tables/SceneTables.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"
#include "ui/UITipManager.h"

namespace game {

// Here, since only the sound module knows where its files are.
std::string AssetUtility::Sound::GetSoundAsset(std::string_view sound) {
    // Without a sound module the asset path is used, so this also works while GameEntry::Sound is
    // null.
    const TarnSoundComponent* module = GameEntry::Sound;
    const bool isStreamed = module && module->IsUseStreamingAssetsPath();
    // For "land_1" this gives "Assets/Asset/Sounds/land_1.ogg", or "land_1.ogg" right under the
    // read-only path when streamed.
    return (isStreamed ? GameEntry::Resource->GetReadOnlyPath() + "/" : "Assets/Asset/Sounds/")
        .append(sound)
        .append(".ogg");
}

namespace SoundExtension {
namespace {

constexpr int32_t kLoadPriority = 30;
constexpr float kMusicFade = 1;

// Number of the piece last asked for, empty after StopMusic. It stays set when that piece ends by
// itself or fails to load, so it does not tell whether music is heard.
std::optional<int32_t> s_MusicSerialId;

const ConfigModel::SoundInfo* FindRow(int32_t id) {
    return DataConfigSoundInfoList::Singleton().GetInfoById(id);
}

// "land_" of "land_2"; a name without a number is its own.
std::string_view StemOf(const ConfigModel::SoundInfo& row) {
    const std::string_view name = row.SOUND_NAME;
    // In "land_2" the last character that is no digit is the "_" at index 4, so the stem is the
    // first 5 characters. For a name of digits alone the search gives npos, npos + 1 wraps to 0
    // and the stem is empty, so the whole name is returned. So is "boss2", whose stem has no
    // underscore.
    const std::string_view stem = name.substr(0, name.find_last_not_of("0123456789") + 1);
    return stem.ends_with('_') ? stem : name;
}

// Whoever names the first of three variants, such as "land_1", hears them by turns.
const ConfigModel::SoundInfo* FindVariant(int32_t id) {
    constexpr int32_t kApart = 1000, kVariants = 3;
    // Calls so far for an id, shared by music and world sounds. A turn counts even when its
    // variant turns out not to fit.
    static std::map<int32_t, int32_t> s_Turns;
    const auto* first = FindRow(id);
    // Ids from 1 to 999 take turns; whoever asks for 1101 gets exactly that row.
    if (!first || id <= 0 || id >= kApart) return first;
    // Id 101 gives 101, 1101, 2101 and then 101 again.
    const auto* row = FindRow(id + s_Turns[id]++ % kVariants * kApart);
    // The row 1000 further on may belong to another sound, hence the comparison of stems: "land_1"
    // accepts "land_2" but not "jump_2". If it does not fit or does not exist, the first is heard
    // for that turn.
    return row && StemOf(*row) == StemOf(*first) ? row : first;
}

// The path follows the setting of GameEntry::Sound, while the component that receives it chooses
// its loader by its own, so the two have to agree.
std::string KeyOf(const ConfigModel::SoundInfo& row) {
    return AssetUtility::Sound::GetSoundAsset(row.SOUND_NAME);
}

// Fields not set here keep the defaults of PlaySoundParams. A row loops for LOOP 1 alone; with
// another number it plays once.
PlaySoundParams ParamsOf(const ConfigModel::SoundInfo& row) {
    PlaySoundParams params;
    params.m_Priority = row.PRIORITY;
    params.m_Loop = row.LOOP == 1;
    params.m_VolumeInSoundGroup = row.SOUND_VOLUME;
    params.m_SpatialBlend = row.SPATIAL_BLEND;
    return params;
}

// GetSoundGroup throws for an empty name. Here that counts as an unknown group, so the option
// functions below answer instead of throwing.
Ptr<SoundGroup> FindGroup(TarnSoundComponent& sound, const std::string& group) {
    return group.empty() ? nullptr : sound.GetSoundGroup(group);
}

}  // namespace

// The old piece is stopped before the row is looked up, so an unknown id ends the music and gives
// an empty result, not 0. Ids below 1000 take turns here as well.
std::optional<int32_t> PlayMusic(TarnSoundComponent& sound, int32_t id, const Value& userData) {
    StopMusic(sound);
    if (const auto* row = FindVariant(id))
        s_MusicSerialId =
            sound.PlaySound(KeyOf(*row), "Music", kLoadPriority, ParamsOf(*row), nullptr, userData);
    return s_MusicSerialId;
}

void StopMusic(TarnSoundComponent& sound) {
    // This also takes back a piece that is still loading; the fade matters only once an agent has
    // it.
    if (s_MusicSerialId) sound.StopSound(*s_MusicSerialId, kMusicFade);
    s_MusicSerialId.reset();
}

// A number other than 0 says that the request was made, not that it will be heard: loading can
// still fail, or the group may have no place for it.
int32_t PlaySound(TarnSoundComponent& sound, int32_t id, Ptr<EntityLogic> entity, const Value& userData) {
    const auto* row = FindVariant(id);
    if (!row) return 0;
    return sound.PlaySound(KeyOf(*row), "Sound", kLoadPriority, ParamsOf(*row), entity, userData);
}

int32_t PlaySound(TarnSoundComponent& sound, int32_t id, Vec3 position, const Value& userData) {
    const auto* row = FindVariant(id);
    if (!row) return 0;
    return sound.PlaySound(KeyOf(*row), "Sound", kLoadPriority, ParamsOf(*row), position, userData);
}

// The variant is picked now and not when the delay is over, so the turn passes on even if the
// sound is stopped while it waits.
int32_t PlaySound(TarnSoundComponent& sound, int32_t id, float delay, Ptr<EntityLogic> entity,
                  const Value& userData) {
    const auto* row = FindVariant(id);
    if (!row) return 0;
    return sound.PlaySound(KeyOf(*row), "Sound", delay, kLoadPriority, ParamsOf(*row), entity, userData);
}

int32_t PlaySound(TarnSoundComponent& sound, const std::string& idAndDelay) {
    const std::vector<std::string> parts = StringUtil::Split(idAndDelay, "|");
    const int32_t id = StringUtil::ToInt(parts[0]);
    if (parts.size() < 2 || id == 0) return 0;
    const float delay = StringUtil::ToFloat(parts[1]);
    // "1203|0.5" waits half a second, while "1203|0" goes to the form without a delay and starts
    // loading at once. Neither follows an entity.
    return delay > 0 ? PlaySound(sound, id, delay, nullptr) : PlaySound(sound, id);
}

int32_t PlayUISound(TarnSoundComponent& sound, int32_t id, const Value& userData) {
    return PlayUISound(sound, id, false, userData);
}

// FindRow takes the row as named, so interface sounds have no turns. The caller's isLoop replaces
// the row's LOOP, and the short form passes false, so a row with LOOP 1 plays once there. The
// blend is 0 whatever the row says.
int32_t PlayUISound(TarnSoundComponent& sound, int32_t id, bool isLoop, const Value& userData) {
    const auto* row = FindRow(id);
    if (!row) return 0;
    PlaySoundParams params = ParamsOf(*row);
    params.m_Loop = isLoop;
    params.m_SpatialBlend = 0;
    return sound.PlaySound(KeyOf(*row), "UISound", kLoadPriority, params, nullptr, userData);
}

// The hit sound of the current AI state goes first, then the one the modifiers set for this stage,
// then the stage's own; 0 in the first two means that there is none. With 0, 0 and 101, sound 101
// is played.
int32_t PlayBeHitSound(Character& character, const ConfigModel::SkillStageInfoInfo& stage) {
    const Ptr<AIFSMState> mood = character.GetAIFSM() ? character.GetAIFSM()->GetCurrentAIState() : nullptr;
    if (mood && mood->GetCharacterStageAIInfo()->HIT_SOUND != 0)
        return PlaySound(*GameEntry::Sound, mood->GetCharacterStageAIInfo()->HIT_SOUND, &character);
    // Checked after the AI state, so a character without skills can still sound through that one.
    if (!character.GetSkills()) return 0;
    const int32_t changed = character.GetModifiers().GetSkillStageSoundChange(stage).m_BeHitSoundId;
    return PlaySound(*GameEntry::Sound, changed != 0 ? changed : stage.HIT_TARGET_SOUND, &character);
}

// The tips have sources of their own, which follow the group of the interface.
static UITipManager* TipsOf(const std::string& group) {
    return group == "UISound" ? UITipManager::Singleton() : nullptr;
}

bool IsMuted(TarnSoundComponent& sound, const std::string& group) {
    const Ptr<SoundGroup> found = FindGroup(sound, group);
    return !found || found->IsMuted();
}

void Mute(TarnSoundComponent& sound, const std::string& group, bool mute, bool isSave) {
    const Ptr<SoundGroup> found = FindGroup(sound, group);
    if (!found) return;
    found->SetMute(mute);
    if (UITipManager* tips = TipsOf(group)) tips->SetUISoundMute(mute);
    if (!isSave) return;
    // For "Music" the key is "Setting.MusicMuted". Whoever reads the option back must build the
    // same name.
    GameEntry::Setting->SetBool("Setting." + group + "Muted", mute);
    GameEntry::Setting->Save();
}

float GetVolume(TarnSoundComponent& sound, const std::string& group) {
    const Ptr<SoundGroup> found = FindGroup(sound, group);
    return found ? found->GetVolume() : 0;
}

// Unlike Mute this has no isSave: a call for a known group writes the settings, for "Music" under
// "Setting.MusicVolume".
void SetVolume(TarnSoundComponent& sound, const std::string& group, float volume) {
    const Ptr<SoundGroup> found = FindGroup(sound, group);
    if (!found) return;
    found->SetVolume(volume);
    if (UITipManager* tips = TipsOf(group)) tips->SetUISoundValue(volume);
    GameEntry::Setting->SetFloat("Setting." + group + "Volume", volume);
    GameEntry::Setting->Save();
}

}  // namespace SoundExtension

// The forms of one name differ in their arguments, so a new one must not accept what a later one
// is meant for. The text form with an entity and data takes both but passes neither on.
const ClassInfo kSoundExtension{
    "SoundExtension",
    nullptr,
    {
        Function("PlayMusic", &SoundExtension::PlayMusic),
        Function("StopMusic", &SoundExtension::StopMusic),
        Function("PlaySound", Overload<TarnSoundComponent&, int32_t, Ptr<EntityLogic>, const Value&>(
                                  &SoundExtension::PlaySound)),
        Function("PlaySound",
                 Overload<TarnSoundComponent&, int32_t, Vec3, const Value&>(&SoundExtension::PlaySound)),
        Function("PlaySound", Overload<TarnSoundComponent&, int32_t, float, Ptr<EntityLogic>, const Value&>(
                                  &SoundExtension::PlaySound)),
        Function("PlaySound", Overload<TarnSoundComponent&, const std::string&>(&SoundExtension::PlaySound)),
        Function(
            "PlaySound", +[](TarnSoundComponent& sound, const std::string& idAndDelay, Ptr<EntityLogic>,
                             const Value&) { return SoundExtension::PlaySound(sound, idAndDelay); }),
        // Before the form with data of the caller's, which takes anything.
        Function(
            "PlayUISound", +[](TarnSoundComponent& sound, int32_t id,
                               bool isLoop) { return SoundExtension::PlayUISound(sound, id, isLoop); }),
        Function("PlayUISound",
                 Overload<TarnSoundComponent&, int32_t, const Value&>(&SoundExtension::PlayUISound)),
        Function("PlayUISound",
                 Overload<TarnSoundComponent&, int32_t, bool, const Value&>(&SoundExtension::PlayUISound)),
        // Short forms, since scripts do not know default arguments.
        Function(
            "PlaySound",
            +[](TarnSoundComponent& sound, int32_t id) { return SoundExtension::PlaySound(sound, id); }),
        Function(
            "PlaySound",
            +[](TarnSoundComponent& sound, int32_t id, Ptr<EntityLogic> entity) {
                return SoundExtension::PlaySound(sound, id, entity);
            }),
        Function(
            "PlaySound", +[](TarnSoundComponent& sound, int32_t id,
                             Vec3 position) { return SoundExtension::PlaySound(sound, id, position); }),
        Function(
            "PlaySound",
            +[](TarnSoundComponent& sound, int32_t id, float delay, Ptr<EntityLogic> entity) {
                return SoundExtension::PlaySound(sound, id, delay, entity);
            }),
        Function(
            "PlayUISound",
            +[](TarnSoundComponent& sound, int32_t id) { return SoundExtension::PlayUISound(sound, id); }),
        Function(
            "PlayBeHitSound",
            +[](TarnSoundComponent&, Character& character, const ConfigModel::SkillStageInfoInfo& stage) {
                // The component argument is not used, as PlayBeHitSound goes through
                // GameEntry::Sound.
                return SoundExtension::PlayBeHitSound(character, stage);
            }),
        Function("IsMuted", &SoundExtension::IsMuted),
        Function("Mute", &SoundExtension::Mute),
        Function("GetVolume", &SoundExtension::GetVolume),
        Function("SetVolume", &SoundExtension::SetVolume),
    }};

}  // namespace game
