#pragma once

#include "widget/Label.h"
#include "widget/Sprite.h"

// Layouts may leave parts out: what they lack reads none, and is passed over here.
namespace game {

class Character;
class CharacterProperty;
class ProgressBar;

//     m_Name = PartOf<Label>(GetObject(), "Point/NameLabel");
template <class T>
Ref<T> PartOf(const Object& object, std::string_view path) {
    const Ptr<Object> child = object.FindChild(path);
    return child ? child->Get<T>() : nullptr;
}
template <>
inline Ref<Object> PartOf(const Object& object, std::string_view path) {
    return object.FindChild(path);
}

inline void SetShown(const Ref<Object>& part, bool isShown) {
    if (part) part->SetActive(isShown);
}
inline void SetFill(const Ref<Sprite>& part, float fill) {
    if (part) part->SetFill(fill);
}
inline void SetText(const Ref<Label>& part, const std::string& text) {
    if (part) part->SetText(text);
}

// Scripts may send anything with an event: only a boolean is one.
inline bool IsBool(const Value& value) { return value && value.GetType()->m_Kind == Kind::Bool; }
inline bool IsTrue(const Value& value) { return IsBool(value) && value.ToBool(); }

inline constexpr float kComboWidth = 180;  // of the combo counter, from the left edge

int32_t PercentOf(float share);  // the next whole one

void PlayTweens(Object& effect);  // shows it, with all its motions from their beginning

// Broken armour is shown while it mends, and not at all when it never does: then this is false.
bool ShowArmor(const CharacterProperty& armor, ProgressBar& left, ProgressBar& mended);

Ptr<Object> FindHeadPoint(const Character& owner);  // what is over him hangs there

}  // namespace game
