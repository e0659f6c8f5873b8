#pragma once

#include <map>

#include "framework/Module.h"

namespace ConfigModel {
struct LevelConfigInfo;
struct SceneData;
struct SceneTransform;
}  // namespace ConfigModel

namespace game {

enum class SceneCharacterFace : int32_t;

// What fighters and the interface ask of the running level: `LevelState::Get().IsGameStart`. It is the part
// of SceneDataManager that needs nothing else of the game.
class LevelState : public Module {
public:
    static LevelState& Get();  // GameEntry::SceneData

    // The rows of the level and of its present map; none outside of a level.
    const ConfigModel::LevelConfigInfo* GetCurrentLevelData() const { return m_Level; }
    const ConfigModel::SceneData* GetCurrentSceneData() const { return m_Map; }
    bool IsMainCity() const;
    bool IsTower() const;
    bool HidePet() const;
    bool CanDash() const;
    bool HideOtherCameraShock() const;
    ConfigModel::SceneTransform GetBronPosition() const;  // all zero without a map

    // What scripts set for a label; it holds for fighters and units that are spawned afterwards.
    void SetCustomFaceType(int32_t label, SceneCharacterFace face);  // -1: for everybody else
    SceneCharacterFace GetCustomFaceTypeByLabel(int32_t label) const;
    void SetCharacterSpeed(int32_t label, float speed, int32_t type) {
        m_CharacterSpeed[{label, type}] = speed;
    }
    float GetCharacterSpeed(int32_t label, int32_t type) const;  // type 1: alive, 2: dead; 0: none is set
    void SetSceneUnitSpeed(int32_t label, float speed, int32_t type) {
        m_SceneUnitSpeed[{label, type}] = speed;
    }
    float GetSceneUnitSpeed(int32_t label, int32_t type) const;

    // These end with the level.
    bool PauseGame = false;    // fighters, buffs and cool-downs stand still
    bool PauseScript = false;  // the level's time limit does
    bool IsGameStart = false;  // before, nobody may move
    bool IsStopInput = false;
    bool IsStopAllAI = false;
    bool IsStopPlayerAI = false;
    bool IsStopMonsterAI = false;
    bool IsStopAI_InCamera = false;  // a close-up shows
    bool ShowAutoFightButton = true;
    int32_t AutoFindPoint = 0;  // the path point to which the player's AI walks; 0: none

    // These stay.
    bool PauseProcedure = false;  // the main procedure waits with its Lua table
    bool AutoFight = false;
    bool IsUseLuaScript = false;  // Lua runs the levels' scripts
    float RecommendPower = 0;

protected:
    LevelState() = default;
    void ClearState();

    const ConfigModel::LevelConfigInfo* m_Level = nullptr;
    const ConfigModel::SceneData* m_Map = nullptr;
    std::map<int32_t, SceneCharacterFace> m_CustomFaceType;

private:
    using Speeds = std::map<std::pair<int32_t, int32_t>, float>;  // by label and type

    Speeds m_CharacterSpeed, m_SceneUnitSpeed;
};

}  // namespace game
