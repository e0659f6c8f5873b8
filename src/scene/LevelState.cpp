#include "scene/LevelState.h"

#include "character/Enumerations.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel.h"

namespace game {

LevelState& LevelState::Get() { return *GameEntry::SceneData; }

bool LevelState::IsMainCity() const {
    return m_Level && m_Level->LEVEL_TYPE == Constant::SceneType::MainCity;
}
bool LevelState::IsTower() const { return m_Level && m_Level->LEVEL_TYPE == Constant::SceneType::Tower; }

bool LevelState::HidePet() const { return !m_Level || m_Level->HidePet == 1; }

bool LevelState::CanDash() const { return m_Level && m_Level->IS_ATTACK_DASH == 1; }

bool LevelState::HideOtherCameraShock() const { return !m_Level || m_Level->Camera_Shock_Other == 1; }

ConfigModel::SceneTransform LevelState::GetBronPosition() const {
    if (!m_Map || m_Map->PlayerSpawnPostion.empty()) return {};
    return m_Map->PlayerSpawnPostion[0];
}

void LevelState::SetCustomFaceType(int32_t label, SceneCharacterFace face) { m_CustomFaceType[label] = face; }

SceneCharacterFace LevelState::GetCustomFaceTypeByLabel(int32_t label) const {
    for (const int32_t one : {label, -1})
        if (const auto face = m_CustomFaceType.find(one); face != m_CustomFaceType.end()) return face->second;
    return SceneCharacterFace::LeftAndRight;
}

float LevelState::GetCharacterSpeed(int32_t label, int32_t type) const {
    const auto speed = m_CharacterSpeed.find({label, type});
    return speed == m_CharacterSpeed.end() ? 0 : speed->second;
}

float LevelState::GetSceneUnitSpeed(int32_t label, int32_t type) const {
    const auto speed = m_SceneUnitSpeed.find({label, type});
    return speed == m_SceneUnitSpeed.end() ? 0 : speed->second;
}

void LevelState::ClearState() {
    AutoFindPoint = 0;
    PauseGame = PauseScript = false;
    ShowAutoFightButton = true;
    IsGameStart = IsStopInput = IsStopAllAI = IsStopPlayerAI = IsStopMonsterAI = IsStopAI_InCamera = false;
    m_Level = nullptr;
    m_Map = nullptr;
    m_CustomFaceType.clear();
    m_CharacterSpeed.clear();
    m_SceneUnitSpeed.clear();
}

}  // namespace game
