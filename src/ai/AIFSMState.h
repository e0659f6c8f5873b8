#pragma once

#include "ai/Targets.h"
#include "character/Character.h"
#include "schema/ConfigModel/CharacterStageAIInfo.h"

namespace game {

class AIFSM;

// One way in which a fighter behaves; the kinds stand in stages/. All of them share what this does: it asks
// the stage's conditions, looks for targets, turns to them, and gives the fighter what the stage brings with
// it. Whatever a stage does can end it, or its fighter: after such a call ask IsEntered().
class AIFSMState : public Counted {
public:
    static const ClassOf<AIFSMState> s_Class;
    using Row = ConfigModel::CharacterStageAIInfo;

    void SetCharacterStageAIInfo(Character& owner, const Row& row);
    void SetMachine(AIFSM& machine);
    const Row* GetCharacterStageAIInfo() const { return m_Row; }
    int32_t GetStageId() const { return m_Row->CHARACTER_STAGE_AI; }

    void Update(float seconds);
    virtual void OnEnter();
    virtual void OnLeave();

protected:
    explicit AIFSMState(float tolerance = 0.2f);

    // The kinds' part.
    virtual void ReadRow(int32_t /*id*/) {}  // of its own table. Without it the stage only does what all do.
    virtual bool IsFaceTarget() const { return true; }
    virtual void OnUpdate(float seconds);
    virtual void TryMoveToTarget(bool otherSide);  // all the way, from either side
    virtual void OnWay(bool isFound, Vec3 end);    // what WalkTo has found: he goes there

    Character& GetOwner() const { return *m_Owner; }
    bool IsEntered() const { return m_IsEntered; }
    bool IsIn(std::initializer_list<CHARACTER_STATE> states) const;
    bool IsFree() const;  // it stands, walks or drives
    void Rest();          // it stands still
    float GetRadius() const { return GetOwner().GetProperty().Radius; }

    // The current target, if he can be fought. Who cannot is forgotten.
    virtual Ptr<Character> GetTarget();
    void FindAndChangeCurrentTarget(float seconds);
    float GetGap(const Character& other) const;  // between their edges
    static void HideEffect(int32_t& effect);
    void WaitBeforeFirstSkill(std::string_view seconds);
    bool GetCanFirstSkill() const { return m_FirstSkillTime <= 0; }

    // Places. Beside somebody means to the left (m_Left) or right of him, as far from his edge as `gap`.
    Vec3 GetPlaceBeside(const Character& other, float gap) const;
    static Vec3 Scatter(float radius);
    static Vec3 PutOnGround(Vec3 place);
    bool GetPosNotCanMove(Vec3 place) const;  // it lies beside the picture
    bool m_Left = false;

    // OnWay answers. When that happens within this call, it must not ask again at once: see IsAsking().
    enum class Way { Around, ThroughWalls, ToTarget, ToWait };
    void WalkTo(Vec3 place, Way way = Way::Around);
    bool IsAsking() const { return m_IsAsking; }
    bool IsMissed(Vec3 goal, Vec3 end) const;  // by a way that ends there
    void WalkAlong(Vec3 end);                  // the way that was found
    Way m_LastWay = Way::Around;
    Vec3 m_Goal;  // of the last way

private:
    void ResetStateTime();
    bool IsCanChange();
    bool GoToNextStage(float seconds);
    void ShowStageEffects();
    void ShowTargetEffect();

    Ref<Character> m_Owner;
    Ref<AIFSM> m_Machine;
    const Row* m_Row = nullptr;
    const float m_Tolerance;  // so far from its goal a way may end
    bool m_IsEntered = false, m_IsAsking = false, m_HasWarned = false;
    float m_ConditionTime = 0, m_ConditionInterval = 0;
    float m_FirstSkillTime = 0;  // left
    TargetSwitch m_Switch;
    std::vector<std::pair<int32_t, int32_t>> m_Buffs;  // each with its index
    std::vector<int32_t> m_Effects;                    // by their entities
    int32_t m_TargetEffect = 0;
};

}  // namespace game
