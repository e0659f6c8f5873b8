#include "action/AnimationEventCallBack.h"
#include "base/Log.h"
#include "base/Text.h"
#include "character/Character.h"
#include "combat/SkillAppear.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SkillTables.h"
#include "effect/sound/SoundExtension.h"
#include "scene/CameraComponent.h"

// Events of clips that scripts write as text.

namespace game {
namespace {

enum Kind {
    kStageEffect = 1,  // group, stage, effect, seconds, point
    kStageSound,       // group, stage, sound
    kShake,            // how
    kCloseUp,          // seconds, room, clip, pose, motion, picture
    kCombo,            // group, stage: the next blow may follow
    kMotion,  // seconds, speed ahead, speed up, 1 with gravity, clip; group, stage, type, speed aside, limit
    kClipEffect,  // clip's number
    kSound = 9,   // sound
    kRoundSound,  // sound, clip, 0; group, stage
    kSlowMotion,  // seconds, speed, clip
};

}  // namespace

// Throws where a part is missing or no number.
class EventText {
public:
    explicit EventText(const std::string& text) : m_Parts(OtherTool::SplitToString(text, "|")) {}

    size_t GetSize() const { return m_Parts.size(); }
    const std::string& Text(size_t index) const { return m_Parts.at(index); }
    float Number(size_t index) const { return static_cast<float>(TextToNumber(Text(index)).value()); }
    int32_t Whole(size_t index) const { return Truncate(TextToNumber(Text(index)).value()); }

    const ConfigModel::SkillStageInfoInfo& Stage(size_t index) const {
        const auto* stage = DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(
            Whole(index), Whole(index + 1));
        if (!stage) throw std::invalid_argument("no such stage");
        return *stage;
    }

private:
    std::vector<std::string> m_Parts;
};

void AnimationEventCallBack::DoAsWritten(Character& owner, const std::string& text) {
    const size_t end = text.find(';');
    if (TextToNumber(text.substr(0, end)) != owner.GetId()) return;
    LogErrors("the clip's event '" + text + "'", [&] { Do(owner, EventText(text.substr(end + 1))); });
}

void AnimationEventCallBack::Do(Character& owner, const EventText& text) {
    switch (text.Whole(0)) {
        case kStageEffect:
            if (const Stage& stage = text.Stage(1); ShowsStage(owner, stage))
                owner.ShowStageEffect(stage, text.Text(3), text.Number(4), text.Whole(5));
            return;
        case kStageSound:
            if (ShowsStage(owner, text.Stage(1)))
                SoundExtension::PlaySound(*GameEntry::Sound, text.Whole(3), &owner);
            return;
        case kShake:
            BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, static_cast<CameraAnimationType>(text.Whole(1)));
            return;
        case kCloseUp:
            if (ShowsClip(owner, text.Text(3)))
                GameEntry::Camera->CameraClose_Up(text.Number(1), text.Text(4), text.Text(2), text.Text(5),
                                                  text.Text(6));
            return;
        case kCombo:
            if (ShowsStage(owner, text.Stage(1))) owner.IsCanCombo = true;
            return;
        case kMotion: {
            Appear::AutoMotion motion{.m_XRealSpeed = text.Number(2),
                                      .m_YSpeed = text.Number(3),
                                      .m_Time = text.Number(1),
                                      .m_UseGravity = text.Whole(4) == 1};
            if (text.GetSize() > 9) {
                if (!ShowsStage(owner, text.Stage(6))) return;
                motion.m_Type = text.Whole(8);
                motion.m_ZSpeed = text.Number(9);
                motion.m_SpeedLimit = text.Number(10);
            }
            if (ShowsClip(owner, text.Text(5))) StartMotion(owner, motion);
            return;
        }
        case kClipEffect:
            if (const auto* row =
                    DataConfigCharacterAnimationInfoList::Singleton().GetAnimationInfoById(text.Whole(1)))
                ShowClipEffects(owner, *row);
            return;
        case kSound:
            if (text.Whole(1) != 0) SoundExtension::PlaySound(*GameEntry::Sound, text.Whole(1), &owner);
            return;
        case kRoundSound: {
            const auto playing = owner.GetCurAppear().As<SkillAppear>();
            if (text.GetSize() <= 5 || (playing && playing->GetSkillStageConfig() == &text.Stage(4)))
                owner.PlayRoundSound(text.Whole(1));
            return;
        }
        case kSlowMotion:
            if (ShowsClip(owner, text.Text(3)))
                GameEntry::Camera->CameraClose_Up(text.Number(1), text.Number(2));
            return;
        default: return;
    }
}

}  // namespace game
