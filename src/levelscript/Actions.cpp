/*
 * Carries out level script actions on characters, most of them found by label: using skills,
 * locking, animating, turning, hiding and drifting, besides setting the relive point. Each action
 * reads its arguments by position, counting from 1. ScriptSkill and ScriptCharacterLock call
 * ChangeToNext themselves, once they have found whom they need, so they can hold the script up.
 * The plain functions do their work in one go and leave moving on to their caller.
 */
#include "levelscript/Actions.h"

#include "action/states/Air.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "levelscript/Labels.h"
#include "scene/SceneDataManager.h"
#include "schema/ConfigModel/SceneData.h"

namespace game {
namespace {

// Slots beside those of the AI, which count from 0.
enum Slot : int32_t { RunAttack = 101, JumpAttack = 102, FalldownAttack = 103, Jump = 201 };

// The three attack slots go by skill ids kept on the fighter, and other numbers are taken as the
// AI's index. Jump has no skill here, so Release handles it before calling this. The fighter must
// have a SkillController.
Ptr<Skill> FindSkillOfSlot(const Character& fighter, int32_t slot) {
    SkillController& skills = *fighter.GetSkills();
    switch (slot) {
        case RunAttack: return skills.GetSkill(fighter.RunAttackSkillId);
        case JumpAttack: return skills.GetSkill(fighter.JumpAttackSkillId);
        case FalldownAttack: return skills.GetSkill(fighter.FalldownAttackSkillId);
        default: return skills.GetSkillByAutoReleaseIndex(slot);
    }
}

}  // namespace

void ScriptSkill::OnEnter() {
    // A label of 0 or less isn't waited for. With a positive one, OnUpdate holds the release back
    // until somebody bears it.
    if (GetInt(1) <= 0) Release();
}

void ScriptSkill::OnUpdate(float) {
    if (GameEntry::Character->GetCharactersByLabel(GetInt(1)).empty()) Labels::CheckFighters(GetInt(1));
    else Release();
}

void ScriptSkill::Release() {
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(GetInt(1))) {
        if (!one || one->IsInState(CHARACTER_STATE::CS_DIE)) continue;  // an earlier blow may have ended it
        // Argument 3 decides how argument 2 is read: if it is 1, 201 is a skill id, otherwise it
        // is the slot for a jump.
        if (GetInt(3) != 1 && GetInt(2) == Jump) {
            StartJump(*one, {one->GetCharacterDirection(), false});
        } else if (const Ptr<SkillController> skills = one->GetSkills()) {
            const Ptr<Skill> skill =
                GetInt(3) == 1 ? skills->GetSkill(GetInt(2)) : FindSkillOfSlot(*one, GetInt(2));
            if (skill) skills->ReleaseSkill(skill);
        }
    }
    // The script moves on even if nobody had a skill to release.
    ChangeToNext();
}

void ScriptCharacterLock::Lock() {
    const Ptr<Character> fighter = Labels::Find(GetInt(1));
    // Leaving here skips ChangeToNext, so the script doesn't move on without the fighter.
    if (!fighter) return;
    const bool isSet = GetInt(2) != 0;
    // Place and size are texts such as 3|1|0, and are read only if argument 2 isn't 0.
    const Vec3 place = isSet ? OtherTool::SplitToVector3(GetText(3), "|") : Vec3{};
    const Vec3 size = isSet ? OtherTool::SplitToVector3(GetText(4), "|") : Vec3{1, 1, 1};
    GameEntry::SceneData->ProgressNodeLock(*fighter, GetInt(2), place, size);
    ChangeToNext();
}

void PlayAnimations(const LevelScriptBase& script) {
    for (const Ref<Character>& one : Labels::GetMonsterSet(script.GetInt(1)))
        if (one) one->GetAI().SendStateMessage(CHARACTER_STATE::CS_PLAYANIMATION, {script.GetInt(2)});
}

void TurnCharacters(const LevelScriptBase& script) {
    const Ptr<Character> other = script.GetText(3).empty() ? nullptr : Labels::GetReference(script.GetInt(3));
    for (const Ref<Character>& one : Labels::GetPlayerOrMonsters(script.GetInt(1))) {
        // A reference character outranks argument 2, which counts if none is named or found. With
        // the other at x 5, one at x 3 looks right; at equal x it looks left.
        const bool looksRight = other ? other->GetPosition().x > one->GetPosition().x : script.GetInt(2) == 1;
        const CharacterDirection side = looksRight ? CharacterDirection::Right : CharacterDirection::Left;
        one->SetCharacterDirection(side);
        one->ForceSetToDir(side);
    }
}

void SetAnimationStates(const LevelScriptBase& script) {
    const int32_t wanted = script.GetInt(2);
    // 1 stands for idle and 2 for win; other values do nothing.
    if (wanted != 1 && wanted != 2) return;
    for (const Ref<Character>& one : Labels::GetPlayerOrMonsters(script.GetInt(1)))
        if (one)
            one->GetAI().SendStateMessage(wanted == 1 ? CHARACTER_STATE::CS_IDLE : CHARACTER_STATE::CS_WIN);
}

void HideCharacters(const LevelScriptBase& script) {
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(script.GetInt(1)))
        if (one) one->HideSelf(script.GetInt(2) == 1);
}

void SetRelivePoint(const LevelScriptBase& script) {
    const ConfigModel::SceneData* map = GameEntry::SceneData->GetCurrentSceneData();
    const Labels::Point* point = map ? Labels::FindPoint(map->PathFindPos, script.GetText(1)) : nullptr;
    // If there is no map or no point of that name, the earlier relive point stays.
    if (point) GameEntry::SceneData->RelivePoint = *point;
}

void LockDirections(const LevelScriptBase& script) {
    const auto face = static_cast<SceneCharacterFace>(script.GetInt(1));
    const int32_t label = script.GetInt(2);
    // The scene data gets the face by label, while the loop below reaches only the characters that
    // bear it now.
    GameEntry::SceneData->SetCustomFaceType(label, face);
    for (const Ref<Character>& one : GameEntry::Character->GetCharactersByLabel(label))
        one->UseFaceType = face;
}

void SetDriftOfCharacters(const LevelScriptBase& script) {
    // The sign in the script is dropped, and argument 2 alone gives the direction: -3 becomes 3,
    // then -3 again if argument 2 is 1.
    const float speed = std::abs(script.GetFloat(3));
    GameEntry::SceneData->SetCharacterSpeed(script.GetInt(1), script.GetInt(2) == 1 ? -speed : speed,
                                            script.GetInt(4));
}

}  // namespace game
