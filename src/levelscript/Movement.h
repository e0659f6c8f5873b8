#pragma once

#include "character/Character.h"
#include "scene/LevelScriptBase.h"

// How scripts move fighters. While one of them leads a fighter, his own AI waits.
namespace game {

void FlashCharacters(const LevelScriptBase& script);  // whoever is meant (1) stands at a point (2) at once

// Leads somebody (1), who is found when he lives. He runs one errand at a time: a new one ends that before
// it.
class LeadingScript : public LevelScriptBase {
public:
    static std::string GetErrand(const Character& one) { return "errand " + std::to_string(one.GetId()); }
    void StopMind() { m_WasStopped = true; }  // from now on, after the errand, too

protected:
    bool IsGone() const { return !m_Owner || !m_Owner->IsAvailable(); }
    bool IsWaiting() const;     // for a way; who drives is never idle
    bool IsOffBalance() const;  // from a blow or a jump, which he first brings to its end

    void BeginErrand();
    std::string GetErrand() const { return GetErrand(*m_Owner); }
    void TakeMind();
    bool HasMind() const { return m_HasMind; }
    void GiveBackMind();  // as it was, unless somebody has set it free meanwhile
    void OnReplaced() override;

    void Watch(float seconds);                            // each frame
    bool IsHeldUp() const { return m_HeldTime >= 0.5f; }  // he walks, and gets nowhere
    bool NeedsOtherWay() { return IsHeldUp() && std::exchange(m_HeldTime, 0.0f) > 0; }
    // Whether he is as near to a goal as he can come.
    bool IsTaken(Vec3 goal) const;
    bool IsAtEnd(Vec3 goal) const;

    Ref<Character> m_Owner;
    std::optional<Vec3> m_End;  // of his way, which may lie beside the goal
    float m_HeldTime = 0;       // for so long he has walked without getting away

private:
    bool m_HasMind = false, m_WasStopped = false;
    Vec3 m_Place;  // where he got to last
};

// Somebody (1) goes to a point (2) until he is so near (3), walking or running (4 is 2).
class ScriptMove final : public LeadingScript {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void Start();
    void Seek();
    void OnPath(bool found, Vec3 end);
    bool IsThere() const;

    Vec3 m_Goal;
    bool m_HasOwner = false, m_IsMoving = false, m_IsVisible = true;
    bool m_IsKnown = false;  // somebody who lies dead, or is about to come
};

// Somebody (1) jumps to a point (2), with a clip as he lands (3), so fast upward (4) and along (5; -1: as
// fast as it takes). The next stages begin at once.
class ScriptCharacterJump final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void Start();
    void Land();

    Ref<Character> m_Owner;
    Vec3 m_Goal, m_Way;
    float m_Speed = 0;
    bool m_HasOwner = false;
};

// Somebody (1) walks from point to point (3), waits at each (4), and fights on his way (2 is 1) or not; once,
// for ever, or in any order (5). An errand only interrupts that.
class ScriptLoopMove final : public LeadingScript {
    enum Order : int32_t { Once = 0, Looping = 1, Shuffled = 2 };

    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnReplaced() override { StopSelf(); }
    void Start();
    void Next();
    bool IsThere() const;
    void Shuffle();
    void OnPath(bool found, Vec3 end);
    bool MayFight() const { return GetInt(2) == 1; }

    std::vector<Vec3> m_Points;
    std::optional<Vec3> m_Goal;
    size_t m_Index = 0;
    float m_Waited = 0;
    bool m_HasOwner = false;
};

// Somebody (1) goes after another (2) until he is so near (4); 0 (3) ends it. Another errand only interrupts
// that.
class ScriptCharacterFollow final : public LeadingScript {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    void OnReplaced() override;
    std::string GetWaiting() const { return "follower " + std::to_string(m_Owner->GetId()); }
    bool MayWalk() const;
    bool IsThere() const;
    void Follow();
    void OnPath(bool found, Vec3 end);
    void OnArrival(Ptr<Character> follower);
    void Finish();

    Ref<Character> m_Target;
    bool m_IsInterrupted = false;
};

}  // namespace game
