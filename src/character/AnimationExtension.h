#pragma once

#include "engine/motion/Animation.h"

// Clips by their id in the table of character animations. What is missing there, or in the model, is left
// out.
namespace game::AnimationExtension {

void Play(Animation& player, int32_t id);
void CrossFade(Animation& player, int32_t id, float seconds);
bool HaveAnimation(Animation& player, int32_t id);
float GetLength(Animation& player, int32_t id);  // in seconds; 0 when there is none
float GetLength(Animation& player, const std::string& clip);

// Of a character: its child "Model" has the clips.
void PlayModelAnimation(Object& character, int32_t id);
void CrossFade(Object& character, int32_t id, float seconds);

}  // namespace game::AnimationExtension

namespace game {
extern const ClassInfo kAnimationExtension;  // for scripts
}  // namespace game
