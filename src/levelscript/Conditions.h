#pragma once

#include "character/Character.h"
#include "scene/LevelScriptBase.h"

// What scripts wait for. Those that count begin at 0 when their stage does.
namespace game {

// Asks at once and in each frame.
class AskingScript : public LevelScriptBase {
    void OnEnter() override { Ask(); }
    void OnUpdate(float /*seconds*/) override { Ask(); }

protected:
    virtual void Ask() = 0;
};

class ScriptCharacterUseSkill final : public LevelScriptBase {  // somebody (1) uses a skill (2)
    void OnEnter() override;
    void OnUseSkill(Ptr<Skill> skill);
};

class ScriptHPCondition final
    : public LevelScriptBase {  // his life (1) rises over (3 is 1) or falls below (2) a share (2)
    void OnEnter() override;
    void OnHandleCharacterHPChange(int32_t entity);
};

class ScriptCharacterDieCount final : public LevelScriptBase {  // so many (2) of a label (1) die
    void OnEnter() override;
    void OnHandleCharacterDie(Ptr<CharacterData> dead);
    int32_t m_Count = 0;
};

class ScriptHaveEnemyInScene final : public LevelScriptBase {  // nobody of these camps (1) is left
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    std::vector<CampType> m_Camps;
};

class ScriptJudgeEntityCreateFinish final : public LevelScriptBase {  // somebody or something (1) appears
    void OnEnter() override;
    void OnLevel() override;
    void OnEntityShown(Ptr<EntityLogic> entity);
};

class ScriptCharacterIsInVehicle final : public LevelScriptBase {  // somebody (1) rides (2 is 1) or not
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    Ref<Character> m_Owner;
};

// Somebody (1) is farther (2 is 0) or nearer (1) than so far (3) from a point (4 is 0), fighter (1) or thing
// (2) (5).
class ScriptJudgeDistance final : public LevelScriptBase {
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    std::optional<Vec3> FindTarget() const;
    Ref<Character> m_Owner;
};

class ScriptJudgePlayerJob final
    : public AskingScript {  // the player's profession is (1), or the branch ends
    void Ask() override;
};

class ScriptJudgeUnitBrokenCount final : public LevelScriptBase {  // so many things (2) of a label (1) break
    void OnEnter() override;
    void OnHandleBrokenUnit(int32_t label);
    int32_t m_Count = 0;
};

class ScriptJudgePlayerCamp final : public AskingScript {  // somebody's camp (1) is (2), or the branch ends
    void Ask() override;
};

class ScriptCharacterIsAlive final
    : public AskingScript {  // of (1), all (3 is 1) or one live (2 is 1) or are dead
    void Ask() override;
};

class ScriptJudgeActivityScore final : public LevelScriptBase {  // holds until somebody stops it
    void OnEnter() override {}
};

class ScriptJudgeActivityTimeOut final : public LevelScriptBase {  // so many seconds (1), without pauses
    void OnEnter() override;
    void OnUpdate(float seconds) override;
    float m_Time = 0;
};

class ScriptJudgeHaveTarget final : public AskingScript {  // somebody (1) has a target (2 is 1) or none (0)
    void Ask() override;
};

class ScriptJudgeBuffLayer final : public AskingScript {  // somebody (1) has a buff (2) in so many layers (3)
    void Ask() override;
};

}  // namespace game
