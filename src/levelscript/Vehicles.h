#pragma once

#include "levelscript/Movement.h"

// What fighters ride and hang on, and who has to die.
namespace game {

// Somebody (1) walks to a thing that only stands there (2) and gets in (3 is 1) or out, with clips (4 to 6).
class ScriptGoIntoVehicle final : public LeadingScript {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnReplaced() override {}  // he gets in afterwards
    float GetWay() const;
    bool IsThere() const { return GetWay() <= 0.5f; }
    bool MayWalk() const;
    bool IsOnHisWay() const;
    bool IsBlocked(float seconds);
    void Seek();
    void OnPath(bool found, Vec3 end);
    void GetIn();

    Ref<EntityLogic> m_Seat;
    Vec3 m_Door, m_End;   // the end of his way lies beside it
    float m_Last = 0;     // his way to the door,
    float m_Blocked = 0;  // and for how long it has stayed the same
};

// Somebody (1) hangs on a thing (2) from now on (3 is 1) or no more, at its top, centre or bottom (4).
class ScriptAttachCharacterToSceneUnit final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;

    Ref<Character> m_Owner;
    Ref<Object> m_Point;
    float m_Time = 0;
};

void KillAllMonsters(const LevelScriptBase& script);
void KillCharacters(
    const LevelScriptBase& script);  // 0 (1) the player, -1 all, -2 all monsters, else those of a label

// When what he drives or sits on goes.
void GetOut(Character& player);
void GetUpFrom(const EntityLogic& seat);

// The player drives (1 is 1) a vehicle (3) with clips (2), its skills (4), its size (5) and speed (6), or
// gets out.
void ChangePlayerModel(const LevelScriptBase& script);

}  // namespace game
