/*
 * Maps the type numbers of a level's table to functions that make the script objects.
 * FindScriptKind searches the constant list by number, and the row it returns carries a maker;
 * calling that gives a fresh script, owned by the caller. Lasting makes objects of classes that
 * decide for themselves when to go on, while Once wraps a plain function in a class that runs it
 * in OnEnter and then changes to the next stages. Nothing here changes after it is built, so the
 * functions can be called in any order.
 */
#include "levelscript/Kinds.h"

#include "levelscript/Actions.h"
#include "levelscript/Camera.h"
#include "levelscript/Conditions.h"
#include "levelscript/Creation.h"
#include "levelscript/Effects.h"
#include "levelscript/Flow.h"
#include "levelscript/Forms.h"
#include "levelscript/LevelFlow.h"
#include "levelscript/Movement.h"
#include "levelscript/States.h"
#include "levelscript/Time.h"
#include "levelscript/Triggers.h"
#include "levelscript/Units.h"
#include "levelscript/Vehicles.h"

namespace game {

// Returns a view of the table, not a copy. A new kind needs one row with its number, name and
// maker. A class derived from LevelScriptBase that can be made without arguments goes into
// Lasting; a function that takes a const LevelScriptBase& and returns nothing goes into Once. The
// name is plain text that no lookup here uses, and it may differ from what runs: 17 is called
// "ScriptTipGo" and runs ShowGoTip.
std::span<const ScriptKind> ScriptKinds() {
    // The table has to be static, because the span that is returned only points at it and would
    // dangle if the array ended with the call. The numbers rise but leave gaps, such as 9 followed
    // by 14, so a number is not an index. Each must stay unique, since the search stops at the
    // first match. Labels.cpp repeats 61, 74 and 76 for kinds that bring fighters and 62 and 84
    // for those that bring things, so renumbering one of these means changing both places.
    static constexpr ScriptKind kinds[] = {
        {1, "ScriptBlack", Once<ShowBlack>},
        {2, "ScriptStartUI", Lasting<ScriptStartUI>},
        {3, "ScriptNoAction", Lasting<ScriptNoAction>},
        {4, "ScriptCameraAnimation", Lasting<ScriptCameraAnimation>},
        {5, "ScriptFlash", Once<FlashCharacters>},
        {6, "ScriptMove", Lasting<ScriptMove>},
        {7, "ScriptSkill", Lasting<ScriptSkill>},
        {8, "ScriptAnimation", Once<PlayAnimations>},
        {9, "ScriptStory", Lasting<ScriptStory>},
        {14, "ScriptCameraParam", Lasting<ScriptCameraParam>},
        {15, "ScriptCameraRange", Lasting<ScriptCameraRange>},
        {16, "SceneScriptLoadSceneMap", Lasting<SceneScriptLoadSceneMap>},
        {17, "ScriptTipGo", Once<ShowGoTip>},
        {18, "ScriptPlayBackgroundMusic", Once<PlayBackgroundMusic>},
        {19, "ScriptCreateUIUnitInCharacterTop", Lasting<ScriptCreateUIUnitInCharacterTop>},
        {20, "ScriptCreateUITalkPrefab", Once<ShowTalk>},
        {21, "ScriptStopAI", Lasting<ScriptStopAI>},
        {22, "ScriptChangeAIStage", Once<ChangeAIStage>},
        {23, "ScriptLock", Once<LockRoad>},
        {24, "ScriptSetCrushActive", Once<SetCrushActive>},
        {25, "ScriptCreateEffectInCharacterPoint", Once<ShowEffectOnCharacter>},
        {26, "ScriptGoIntoVehicle", Lasting<ScriptGoIntoVehicle>},
        {27, "ScriptSceneUnitPlayAnimation", Lasting<ScriptSceneUnitPlayAnimation>},
        {28, "ScriptPlaySoundEntity", Once<PlaySoundOfUnit>},
        {29, "ScriptAddBuff", Lasting<ScriptAddBuff>},
        {32, "ScriptLockCamera", Once<LockCamera>},
        {33, "ScriptChangeCharacterAlertType", Lasting<ScriptChangeCharacterAlertType>},
        {34, "ScriptCameraShake", Once<ShakeCamera>},
        {36, "ScriptAsyncLoadScene", Once<LoadMapAhead>},
        {60, "ScriptCharacterLock", Lasting<ScriptCharacterLock>},
        {61, "ScriptCreateCharacter", Once<CreateCharacter>},
        {62, "ScriptCreateSceneUnit", Once<CreateSceneUnit>},
        {63, "ScriptChangeCamp", Once<ChangeCamp>},
        {64, "ScriptChangeCharacterDirection", Once<TurnCharacters>},
        {65, "ScriptChangeCharacterAnimationState", Once<SetAnimationStates>},
        {66, "ScriptLockCharacterHP", Once<LockCharacterHP>},
        {67, "ScriptChangeCameraFOV", Lasting<ScriptChangeCameraFOV>},
        {68, "ScriptChangeTarget", Lasting<ScriptChangeTarget>},
        {69, "ScriptSetTargetAutoChangeTarget", Lasting<ScriptSetTargetAutoChangeTarget>},
        {70, "ScriptAttachCharacterToSceneUnit", Lasting<ScriptAttachCharacterToSceneUnit>},
        {71, "ScriptSetAutoFindPoint", Once<SetAutoFindPoint>},
        {72, "ScriptSetAutoFight", Once<SetAutoFight>},
        {73, "ScriptNotAsTarget", Once<SetNotAsTarget>},
        {74, "ScriptCreateCharacterInCharacterPoint", Once<CreateCharacterInCharacterPoint>},
        {75, "ScriptCharacterJump", Lasting<ScriptCharacterJump>},
        {76, "ScriptCreateCharacterNpc", Once<CreateCharacterNpc>},
        {77, "ScriptLoopMove", Lasting<ScriptLoopMove>},
        {78, "ScriptChangeSceneFog", Lasting<ScriptChangeSceneFog>},
        {79, "ScriptCharacterFollow", Lasting<ScriptCharacterFollow>},
        {80, "ScriptCreateDestroyWall", Lasting<ScriptCreateDestroyWall>},
        {81, "ScriptSetCharacterHP", Once<SetCharacterHP>},
        {82, "ScriptSetCharacterHeadHud", Once<DoNothing>},
        {83, "ScriptCreateTargetIndicator", Once<ShowTargetIndicator>},
        {84, "ScriptCreateSceneUnitInCharacterPoint", Once<CreateSceneUnitInCharacterPoint>},
        {90, "ScriptWaitGameInit", Lasting<ScriptWaitGameInit>},
        {91, "ScriptGameOver", Once<EndGame>},
        {92, "ScriptTimeScale", Lasting<ScriptTimeScale>},
        {93, "ScriptKillAllMonster", Once<KillAllMonsters>},
        {94, "ScriptCamaraStart", Once<PlaceCamera>},
        {95, "ScriptSetMonsterCountInDrop", Once<TellDropCount>},
        {96, "ScriptClearSceneUnit_SceneWall", Once<ClearScene>},
        {97, "ScriptPauseGameTime", Once<PauseGame>},
        {98, "ScriptHideCharacter", Once<HideCharacters>},
        {99, "ScriptKillCharacter", Once<KillCharacters>},
        {100, "ScriptChangePlayerModel", Once<ChangePlayerModel>},
        {101, "ScriptHideHUD", Once<HideHUDs>},
        {103, "ScriptSetRelivePoint", Once<SetRelivePoint>},
        {201, "ScriptCharacterUseSkill", Lasting<ScriptCharacterUseSkill>},
        {202, "ScriptHPCondition", Lasting<ScriptHPCondition>},
        {203, "ScriptCharacterDieCount", Lasting<ScriptCharacterDieCount>},
        {204, "ScriptHaveEnemyInScene", Lasting<ScriptHaveEnemyInScene>},
        {205, "ScriptEnterTrigger", Lasting<ScriptEnterTrigger>},
        {206, "ScriptLoopTrigger", Lasting<ScriptLoopTrigger>},
        {207, "ScriptJudgeEntityCreateFinish", Lasting<ScriptJudgeEntityCreateFinish>},
        {208, "ScriptCharacterIsInVehicle", Lasting<ScriptCharacterIsInVehicle>},
        {209, "ScriptJudgeDistance", Lasting<ScriptJudgeDistance>},
        {210, "ScriptJudgePlayerJob", Lasting<ScriptJudgePlayerJob>},
        {211, "ScriptJudgeUnitBrokenCount", Lasting<ScriptJudgeUnitBrokenCount>},
        {213, "ScriptJudgePlayerCamp", Lasting<ScriptJudgePlayerCamp>},
        {214, "ScriptCharacterIsAlive", Lasting<ScriptCharacterIsAlive>},
        {215, "ScriptJudgeActivityScore", Lasting<ScriptJudgeActivityScore>},
        {216, "ScriptJudgeActivityTimeOut", Lasting<ScriptJudgeActivityTimeOut>},
        {218, "ScriptJudgeHaveTarget", Lasting<ScriptJudgeHaveTarget>},
        {220, "ScriptJudgeBuffLayer", Lasting<ScriptJudgeBuffLayer>},
        {301, "ScriptGoScriptGroup", Lasting<ScriptGoScriptGroup>},
        {302, "ScriptClearOtherScript", Once<ClearOtherScripts>},
        {303, "ScriptScriptGroupFinish", Once<FinishGroup>},
        {304, "ScriptShowCreateNamePanel", Once<ShowCreateNamePanel>},
        {305, "ScriptActiveOtherScript", Once<StartStages>},
        {306, "ScriptRandomActiveOtherScript", Once<StartRandomStage>},
        {308, "ScriptStopOtherScript", Once<StopStages>},
        {310, "ScriptSetGameSpeed", Once<SetGameSpeed>},
        {401, "ScriptMonsterAttackWaveUI", Lasting<ScriptMonsterAttackWaveUI>},
        {402, "ScriptShowMajorMonsterTagUI", Lasting<ScriptShowMajorMonsterTagUI>},
        {403, "ScriptShowNoticeStoryUI", Once<ShowNotice>},
        {801, "ScriptSetAllCharacterDirectionLock", Once<LockDirections>},
        {802, "ScriptScenePlayAnimation", Lasting<ScriptScenePlayAnimation>},
        {803, "ScriptSetCharacterSpeed", Once<SetDriftOfCharacters>},
        {805, "ScriptSetSceneUnitSpeed", Once<SetDriftOfSceneUnits>},
    };
    // The span takes its length from the array, so a new row needs no count changed elsewhere.
    return kinds;
}

// Gives the row of a number, or null when the table has none, so the caller must check before
// using the maker. 17 finds the row of "ScriptTipGo"; 10 falls into a gap and gives null. The
// pointer leads into the static table: it stays valid while the program runs and must not be
// deleted.
const ScriptKind* FindScriptKind(int32_t id) {
    const std::span<const ScriptKind> kinds = ScriptKinds();
    // The projection &ScriptKind::m_Id makes the search compare the id with the number of each
    // row, as whole rows cannot be compared with an integer.
    const auto found = std::ranges::find(kinds, id, &ScriptKind::m_Id);
    // The end of the span is not a row and must not be dereferenced, so it is sorted out before &*
    // turns the iterator into a plain pointer.
    return found == kinds.end() ? nullptr : &*found;
}

}  // namespace game
