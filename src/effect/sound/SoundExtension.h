#pragma once

#include <optional>

#include "effect/sound/TarnSoundComponent.h"
#include "schema/ConfigModel/Names.h"

namespace game {
class Character;
}

// The sounds of the game, by their rows in the table Sound. The groups are "Music", one piece at a time,
// "Sound", which is the world's, and "UISound".
//     SoundExtension::PlaySound(*GameEntry::Sound, 101, &fighter);
// Each gives the number by which the component stops the sound, or 0 when there is no such row.
namespace game::SoundExtension {

std::optional<int32_t> PlayMusic(TarnSoundComponent& sound, int32_t id, const Value& userData = {});
void StopMusic(TarnSoundComponent& sound);  // fades out

int32_t PlaySound(TarnSoundComponent& sound, int32_t id, Ptr<EntityLogic> entity = nullptr,
                  const Value& userData = {});
int32_t PlaySound(TarnSoundComponent& sound, int32_t id, Vec3 position, const Value& userData = {});
int32_t PlaySound(TarnSoundComponent& sound, int32_t id, float delay, Ptr<EntityLogic> entity,
                  const Value& userData = {});
int32_t PlaySound(TarnSoundComponent& sound, const std::string& idAndDelay);  // "1203|0.5"; 0 without a delay

int32_t PlayUISound(TarnSoundComponent& sound, int32_t id, const Value& userData = {});
int32_t PlayUISound(TarnSoundComponent& sound, int32_t id, bool isLoop, const Value& userData = {});

// Of the one who was hit by this stage.
int32_t PlayBeHitSound(Character& character, const ConfigModel::SkillStageInfoInfo& stage);

// The player's options. Without such a group they read muted and 0, and nothing is kept.
bool IsMuted(TarnSoundComponent& sound, const std::string& group);
void Mute(TarnSoundComponent& sound, const std::string& group, bool mute, bool isSave);
float GetVolume(TarnSoundComponent& sound, const std::string& group);
void SetVolume(TarnSoundComponent& sound, const std::string& group, float volume);

}  // namespace game::SoundExtension

namespace game {
extern const ClassInfo kSoundExtension;  // for scripts
}  // namespace game
