#pragma once

#include "character/Entity.h"

namespace game {

class Character;

// What an effect is shown with. Its caller fills it; the manager and the effect hold the same one.
//     const Shared<SkillEffectData> data = new SkillEffectData;
//     data->Owner = &caster;
//     GameEntry::Effect->ShowSkillStageEffect(id, key, data);
class EffectData : public Counted {
public:
    static const ClassOf<EffectData> s_Class;
    EffectData() : Counted(&s_Class) {}

    Ref<Entity> Owner;    // a fighter, a scene unit ... or none
    Vec3 Scale{1, 1, 1};  // attached effects take no notice of it

    Ptr<Character> GetCharacter() const;  // the owner, if he is a fighter

protected:
    explicit EffectData(const ClassInfo* itsClass) : Counted(itsClass) {}
};

// The same for an effect that ends by itself.
class DurationEffectData : public EffectData {
public:
    static const ClassOf<DurationEffectData, EffectData> s_Class;
    DurationEffectData() : EffectData(&s_Class) {}

    float Duration = 0;  // seconds of game time; what a negative one means is up to the effect
    Ref<Object> Parent;  // that it hangs on or follows
    int32_t Label = 0;   // by which it can be cleared away

protected:
    explicit DurationEffectData(const ClassInfo* itsClass) : EffectData(itsClass) {}
};

}  // namespace game
