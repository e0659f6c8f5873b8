// Each case must be refused by the compiler, in the words beside it. tests/misuse.sh tries them all.

#include "core/duel/BuffManager.h"
#include "core/duel/Character.h"
#include "widget/Button.h"

namespace game {

class Thing : public Component {
public:
    static const ClassOf<Thing, Component> s_Class;
    void OnNumber(int) {}
    void OnChange(AttackInfo&) {}
    void OnTwo(const AttackInfo&, int) {}
    void OnSomebody(Character*) {}
    Routine Wait(float);
    Character* m_Target = nullptr;

#ifdef CASE_1  // a routine outlives its caller: take values, std::string for texts, Ref<T> for objects
    Routine Follow(Character* target) {
        co_await NextFrame();
        target->Hide();
    }
#endif
#ifdef CASE_2  // a routine outlives its caller: take values, std::string for texts, Ref<T> for objects
    Routine Say(const std::string& text) {
        co_await NextFrame();
        GetObject().SetName(text);
    }
#endif
#ifdef CASE_3  // marked 'override', but does not override
    void OnUpdate(float seconds) override;
#endif
#ifdef CASE_4  // can be marked override
    void OnUpdate();
#endif
};

class Tableless : public Component {};
struct Plain {};

void Misuse(Thing& thing, Character& character, Object& object) {
    (void)thing, (void)character, (void)object;
#ifdef CASE_5  // this handler's parameter is not the event's argument
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ATTACK, On(&Thing::OnNumber, &thing));
#endif
#ifdef CASE_6  // events and scripts pass records and texts by const reference
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ATTACK, On(&Thing::OnChange, &thing));
#endif
#ifdef CASE_7  // no matching function for call to 'game::EventManager::SendEvent(
    BGEvent.SendEvent(EVENT_FIGHT_CHARACTER_ATTACK, 3.0f);
#endif
#ifdef CASE_8  // a routine runs only in StartRoutine(...) or co_await
    thing.Wait(3);
#endif
#ifdef CASE_9  // a routine is a method of a component, never a lambda or a free function
    StartRoutine([&]() -> Routine { co_await NextFrame(); }());
#endif
#ifdef CASE_10  // is protected within this context
    delete &character;
#endif
#ifdef CASE_11  // is protected within this context
    new Character;
#endif
#ifdef CASE_12  // the class needs a table: static const ClassOf<T, Parent> s_Class;
    object.Add<Tableless>();
#endif
#ifdef CASE_13  // Ref<T> needs a class that derives from Live
    Plain plain;
    Ref<Plain> ref = &plain;
#endif
#ifdef CASE_14  // a Value refers only to objects that derive from Live
    Plain plain;
    Value value = &plain;
#endif
#ifdef CASE_15  // is private within this context
    character.OnCreated();
#endif
#ifdef CASE_16  // for a method write Method(...) or Property(...)
    Field("Number", &Thing::OnNumber);
#endif
#ifdef CASE_18  // an object that is kept is a Ref<T>, never a T*
    Field("Target", &Thing::m_Target);
#endif
#ifdef CASE_17  // cannot convert 'int' to 'game::EntityId'
    Character::Find(7);
#endif
#ifdef CASE_19  // the handler's parameters are not what this slot gives
    Button::Of(object).m_Click.Set(On(&Thing::OnNumber, &thing));
#endif
#ifdef CASE_20  // a handler takes the event's argument or nothing
    BGEvent.RegistEvent(EVENT_FIGHT_CHARACTER_ATTACK, On(&Thing::OnTwo, &thing));
#endif
#ifdef CASE_21  // an object may be gone when its event comes: the handler takes a Ptr<T>
    BGEvent.RegistEvent(Event<Character*>{1}, On(&Thing::OnSomebody, &thing));
#endif
}

}  // namespace game
