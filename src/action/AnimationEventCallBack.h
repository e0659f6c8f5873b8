#pragma once

#include <functional>
#include <set>

#include "action/Appear.h"
#include "engine/Component.h"
#include "schema/ConfigModel/Names.h"

namespace game {

class Character;
class ClipState;

// What a fighter's clips make happen: effects, sounds, steps ahead, shakes of the camera, and the moment from
// which the next blow may follow. It stands beside the player of the clips and adds to them what the tables
// say. It also keeps the outlines of its figure as the player's options want them.
class AnimationEventCallBack final : public Component {
public:
    static const ClassOf<AnimationEventCallBack, Component> s_Class;

    void SetOwner(Character& owner);
    void RegistASkillAnimationEvent(int32_t skill);  // for skills that come later
    void RegistChanges(int32_t skill);               // what passive skills have made of its looks and sounds
    void ShowOutlines();  // of body and weapons, as the options say

    // A clip has come to an event. Scripts write theirs as text: the entity's id, a kind, and what it needs,
    // such as "17;9|103", a sound; EventTexts.cpp lists the kinds.
    void AniEventCallback(const std::string& text);
    static void ClearAllEvent();  // whoever registers anew has them again

private:
    using Act = std::function<void(Character&)>;
    using Stage = ConfigModel::SkillStageInfoInfo;
    using ClipRow = ConfigModel::CharacterAnimationInfo;

    static bool ShowsClip(const Character& character, std::string_view clip);
    static bool ShowsStage(const Character& character, const Stage& stage);
    static void ShowClipEffects(Character& owner, const ClipRow& row);
    static void StartMotion(Character& owner, Appear::AutoMotion motion);
    static void DoAsWritten(Character& owner, const std::string& text);
    static void Do(Character& owner, const class EventText& text);

    void OnCreated() override;
    void OnRoleOutLineChange();
    void OnWeaponOutLineChange();

    void At(std::string_view clip, float seconds, const Act& act);
    bool Has(std::string_view clip, float seconds) const;
    void AddClip(const ClipRow& row);
    void AddStage(const Stage& stage);
    // Their row's, or what has taken their place. False: the row names no point for them, and ends there.
    bool AddEffects(const Stage& stage, const std::string& changed);
    void AddSounds(const Stage& stage, const std::string& changed);
    void AddChanges(const Stage& stage);
    void AddCloseUp(const Stage& stage);
    void AddSlowMotion(const Stage& stage);
    template <class Row>
    void AddMotions(const Row& row, std::string_view clip, const Stage* stage);

    Ref<Character> m_Character;
    std::vector<Ref<ClipState>> m_UpperClips;  // that leave the legs alone; another skin has its own spine
    std::vector<Act> m_Acts;                   // events name them by their number
    // Whose events are there: another skin does not bring them again, nor does a skill that shares stages.
    std::set<int32_t> m_Stages, m_Clips;
    std::set<std::pair<const Stage*, std::string>> m_Changes;
};

}  // namespace game
