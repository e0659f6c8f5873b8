/*
 * Turns ids from the table of character animations into clip names and hands them to an animation
 * player. The overloads for a whole character first look up the player on its model and then go
 * the same way. Nothing is kept between calls, and at the end the functions are listed for scripts
 * under one class name.
 */
#include "character/AnimationExtension.h"

#include "config/tables/CharacterTables.h"

namespace game {
namespace AnimationExtension {
namespace {

std::string ClipOf(int32_t id) {  // empty without a row
    const auto* row = DataConfigCharacterAnimationInfoList::Singleton().GetAnimationInfoById(id);
    return row ? std::string(row->ANIMATION_NAME) : std::string();
}

Ptr<Animation> FindModel(const Object& character) {
    const Ptr<Object> model = character.FindChild("Model");
    return model ? model->Get<Animation>() : nullptr;
}

}  // namespace

// An id without a row still reaches the player, as an empty name.
void Play(Animation& player, int32_t id) { player.Play(ClipOf(id)); }

void CrossFade(Animation& player, int32_t id, float seconds) { player.CrossFade(ClipOf(id), seconds); }

bool HaveAnimation(Animation& player, int32_t id) { return player.Has(ClipOf(id)); }

float GetLength(Animation& player, int32_t id) { return GetLength(player, ClipOf(id)); }

float GetLength(Animation& player, const std::string& clip) {
    const Ptr<ClipState> state = player.GetClip(clip);
    // The 0 for a missing clip looks like a clip of no length; HaveAnimation tells them apart.
    return state ? state->GetLength() : 0;
}

void PlayModelAnimation(Object& character, int32_t id) {
    if (const Ptr<Animation> player = FindModel(character)) Play(*player, id);
}

void CrossFade(Object& character, int32_t id, float seconds) {
    if (const Ptr<Animation> player = FindModel(character)) CrossFade(*player, id, seconds);
}

}  // namespace AnimationExtension

// CrossFade and GetLength each stand twice under one name, so Overload spells out the parameters;
// the bare address would be ambiguous.
const ClassInfo kAnimationExtension{
    "AnimationExtension",
    nullptr,
    {
        Function("Play", &AnimationExtension::Play),
        Function("CrossFade", Overload<Animation&, int32_t, float>(&AnimationExtension::CrossFade)),
        Function("CrossFade", Overload<Object&, int32_t, float>(&AnimationExtension::CrossFade)),
        Function("HaveAnimation", &AnimationExtension::HaveAnimation),
        Function("GetLength", Overload<Animation&, int32_t>(&AnimationExtension::GetLength)),
        Function("GetLength", Overload<Animation&, const std::string&>(&AnimationExtension::GetLength)),
        Function("PlayModelAnimation", &AnimationExtension::PlayModelAnimation),
    }};

}  // namespace game
