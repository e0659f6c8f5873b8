#include "action/AnimationEventCallBack.h"

#include "base/Text.h"
#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "combat/SkillAppear.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SkillTables.h"
#include "effect/CombatEffects.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/motion/Animation.h"
#include "engine/picture/Renderer.h"
#include "framework/SettingModule.h"
#include "scene/CameraComponent.h"
#include "ui/UIPrefabLoader.h"

namespace game {
namespace {

using Stage = ConfigModel::SkillStageInfoInfo;

constexpr float kFrames = 30;  // a second, in columns that count them

Ptr<Object> FindSpine(const Character& character) { return character.GetObject().Find("Spine1"); }

}  // namespace

bool AnimationEventCallBack::ShowsClip(const Character& character, std::string_view clip) {
    const Ptr<Appear> shown = character.GetCurAppear();
    return shown && shown->animationName == clip;
}

// Other stages may use the same clip. Who plays it without a skill shows what belongs to it.
bool AnimationEventCallBack::ShowsStage(const Character& character, const Stage& stage) {
    const auto playing = character.GetCurAppear().As<SkillAppear>();
    return (!playing || playing->GetSkillStageConfig() == &stage) && ShowsClip(character, stage.ANIMATION);
}

const ClassOf<AnimationEventCallBack, Component> AnimationEventCallBack::s_Class{
    "AnimationEventCallBack",
    Method("AniEventCallback", &AnimationEventCallBack::AniEventCallback),
    Function("ClearAllEvent", &AnimationEventCallBack::ClearAllEvent),
};

void AnimationEventCallBack::ClearAllEvent() {
    for (AnimationEventCallBack* one : GameEntry::Character->GetWorld().All<AnimationEventCallBack>()) {
        one->m_Stages.clear();
        one->m_Clips.clear();
        one->m_Changes.clear();
    }
}

void AnimationEventCallBack::OnCreated() {
    Hear(EVENT_SYS_RoleOutLine_Trigger, &AnimationEventCallBack::OnRoleOutLineChange);
    Hear(EVENT_SYS_WeaponOutLine_Trigger, &AnimationEventCallBack::OnWeaponOutLineChange);
    ShowOutlines();
}

void AnimationEventCallBack::SetOwner(Character& owner) {
    m_Character = &owner;
    for (const Ref<ClipState>& clip : m_UpperClips) clip->SetMixingRoot(FindSpine(owner));
    if (!owner.GetSkills()) return;  // who never fights is quiet
    for (const auto& [id, skill] : owner.GetSkills()->GetAllSkills()) RegistASkillAnimationEvent(id);
    const auto& wanted = DataConfigCharacterInfoInfoList::Singleton().CharacterAnimationIdDic;
    const auto found = wanted.find(owner.GetRow().CHARACTER_ID);
    if (found == wanted.end()) return;
    for (const int32_t id : found->second)
        if (const ClipRow* row = DataConfigCharacterAnimationInfoList::Singleton().GetAnimationInfoById(id);
            row && m_Clips.insert(id).second)
            AddClip(*row);
}

void AnimationEventCallBack::RegistASkillAnimationEvent(int32_t id) {
    const auto* skill = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(id);
    if (!m_Character || !skill || !m_Stages.insert(skill->SKILL_GROUP).second) return;
    const auto* stages =
        DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(skill->SKILL_GROUP);
    if (!stages) return;
    for (const Stage* stage : *stages)
        if (Has(stage->ANIMATION, 0)) AddStage(*stage);
}

void AnimationEventCallBack::RegistChanges(int32_t id) {
    const auto* skill = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(id);
    const auto* stages =
        skill && m_Stages.contains(skill->SKILL_GROUP)
            ? DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(skill->SKILL_GROUP)
            : nullptr;
    if (!stages) return;
    for (const Stage* stage : *stages)
        if (Has(stage->ANIMATION, 0)) AddChanges(*stage);
}

bool AnimationEventCallBack::Has(std::string_view clip, float seconds) const {
    const Ptr<Animation> player = GetObject().Get<Animation>();
    const Ptr<ClipState> state = player && !clip.empty() ? player->GetClip(clip) : nullptr;
    return state && seconds <= state->GetLength();
}

void AnimationEventCallBack::At(std::string_view clip, float seconds, const Act& act) {
    if (!Has(clip, seconds)) return;
    GetObject().Get<Animation>()->GetClip(clip)->AddEvent(seconds, std::to_string(m_Acts.size()));
    m_Acts.push_back(act);
}

void AnimationEventCallBack::AniEventCallback(const std::string& text) {
    if (!m_Character) return;
    if (text.find(';') != std::string::npos) return DoAsWritten(*m_Character, text);
    const auto index = TextToNumber(text);  // none: a mark of the clip's own, such as "hit"
    if (!index || *index >= static_cast<double>(m_Acts.size())) return;
    const Act act = m_Acts[static_cast<size_t>(*index)];  // it may bring a skill, and with it more of them
    act(*m_Character);
}

// ---- clips that a character always has ----

void AnimationEventCallBack::AddClip(const ClipRow& row) {
    const std::string_view clip = row.ANIMATION_NAME;
    if (!Has(clip, 0)) return;
    if (!row.ANIMATION_EFFECT.empty())
        At(clip, row.ANIMATION_TIME, [&row](Character& owner) { ShowClipEffects(owner, row); });
    if (row.CAMERA_ANI > 0)
        At(clip, row.EVENT_TIME, [&row](Character&) {
            BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, static_cast<CameraAnimationType>(row.CAMERA_ANI));
        });
    AddMotions(row, clip, nullptr);
    if (const std::vector<std::string> sound = OtherTool::SplitToString(row.ANIMATION_SOUND, "&");
        sound.size() == 2) {
        const int32_t id = StringUtil::ToInt(sound[0]);
        // Whose first step turns out to lead back passes its mark twice.
        At(clip, StringUtil::ToFloat(sound[1]), [id, last = std::make_shared<double>(-1)](Character& owner) {
            constexpr double kApart = 0.1;
            const double now = owner.GetWorld().GetClock().m_GameTime;
            if (id == 0 || now - std::exchange(*last, now) < kApart) return;
            SoundExtension::PlaySound(*GameEntry::Sound, id, &owner);
        });
    } else if (!sound.empty()) {
        return;
    }
    if (row.ANIMATION_SOUND_ROUND != 0)
        At(clip, 0, [id = row.ANIMATION_SOUND_ROUND](Character& owner) { owner.PlayRoundSound(id); });
}

void AnimationEventCallBack::ShowClipEffects(Character& owner, const ClipRow& row) {
    if (!ShowsClip(owner, row.ANIMATION_NAME)) return;
    for (const int32_t point : OtherTool::SplitToInt(row.ANIMATION_POSTION, "|")) {
        const Shared<AnimationEffectData> data = new AnimationEffectData;
        data->CharacterAnimationInfo = &row;
        data->Duration = 1.5f;
        data->Owner = &owner;
        data->Point = point;
        GameEntry::Effect->ShowAnimationEffect(
            AssetUtility::Effect::GetEffectPrefabPath(row.ANIMATION_EFFECT), data);
    }
}

// ---- stages of skills ----

// Another skill may have the same stages.
static bool IsOfFinisher(const Character& owner, int32_t group) {
    return std::ranges::any_of(owner.GetSkills()->GetAllSkills(), [&](const auto& entry) {
        return entry.second->IsFinisher() && entry.second->m_SkillConfigInfo->SKILL_GROUP == group;
    });
}

void AnimationEventCallBack::AddStage(const Stage& stage) {
    const std::string_view clip = stage.ANIMATION;
    if (stage.ANIMATION_OVER > 0)
        At(clip, stage.ANIMATION_OVER, [&stage](Character& owner) {
            if (ShowsStage(owner, stage)) owner.IsCanCombo = true;
        });
    if (!AddEffects(stage, "")) return;
    AddSounds(stage, "");
    AddChanges(stage);
    AddMotions(stage, clip, &stage);
    if (stage.IS_CAMERA == 1 && IsOfFinisher(*m_Character, stage.SKILL_GROUP)) {
        AddCloseUp(stage);
        AddSlowMotion(stage);
    }
    if (stage.IS_JOYSTICK_MOVE == 1 && stage.IS_MOVE_ACTION == 1)  // the legs go on walking
        if (const Ptr<Object> spine = FindSpine(*m_Character)) {
            const Ptr<ClipState> state = GetObject().Get<Animation>()->GetClip(clip);
            state->SetLayer(1);
            state->SetMixingRoot(spine);
            m_UpperClips.push_back(state);
        }
    if (stage.SOUND_ROUND != 0)
        At(clip, 0, [&stage](Character& owner) {
            const auto playing = owner.GetCurAppear().As<SkillAppear>();
            if (playing && playing->GetSkillStageConfig() == &stage) owner.PlayRoundSound(stage.SOUND_ROUND);
        });
}

void AnimationEventCallBack::AddChanges(const Stage& stage) {
    const SkillModifiers& modifiers = m_Character->GetModifiers();
    const std::string effects = modifiers.GetSkillStageEffectChange(stage).m_EffectPath,
                      sounds = modifiers.GetSkillStageSoundChange(stage).m_SoundId;
    if (!effects.empty() && m_Changes.emplace(&stage, effects).second) AddEffects(stage, effects);
    if (!sounds.empty() && m_Changes.emplace(&stage, sounds).second) AddSounds(stage, sounds);
}

bool AnimationEventCallBack::AddEffects(const Stage& stage, const std::string& changed) {
    const std::string_view effects = changed.empty() ? std::string_view(stage.EFFECT_ID) : changed;
    if (stage.IS_REPEAT != 0 || effects.empty()) return true;
    const std::vector<int32_t> points = OtherTool::SplitToInt(stage.EFFECT_POINT, "|");
    if (points.empty()) return false;
    size_t index = 0;
    for (const std::string& item : OtherTool::SplitToStringList(effects)) {
        const int32_t point = points[index < points.size() ? index : 0];
        ++index;
        const std::vector<std::string> parts = OtherTool::SplitToString(item, "&");  // name, time, duration
        if (parts.size() < 3) continue;
        At(stage.ANIMATION, StringUtil::ToFloat(parts[1]),
           [&stage, changed, point, name = parts[0],
            duration = StringUtil::ToFloat(parts[2])](Character& owner) {
               if (ShowsStage(owner, stage) &&
                   owner.GetModifiers().GetSkillStageEffectChange(stage).m_EffectPath == changed)
                   owner.ShowStageEffect(stage, name, duration, point);
           });
    }
    return true;
}

void AnimationEventCallBack::AddSounds(const Stage& stage, const std::string& changed) {
    if (stage.IS_REPEAT != 0) return;
    for (const std::string& item :
         OtherTool::SplitToStringList(changed.empty() ? std::string_view(stage.SOUND_ID) : changed)) {
        const std::vector<std::string> parts = OtherTool::SplitToString(item, "&");  // sound, time
        if (parts.size() != 2) continue;
        At(stage.ANIMATION, StringUtil::ToFloat(parts[1]),
           [&stage, changed, id = StringUtil::ToInt(parts[0])](Character& owner) {
               if (ShowsStage(owner, stage) &&
                   owner.GetModifiers().GetSkillStageSoundChange(stage).m_SoundId == changed)
                   SoundExtension::PlaySound(*GameEntry::Sound, id, &owner);
           });
    }
}

void AnimationEventCallBack::AddCloseUp(const Stage& stage) {
    const std::vector<int32_t> frames = OtherTool::SplitToInt(stage.CAMERA_DURATION, "|");
    if (frames.size() < 2) return;
    std::string pose(stage.IS_CAMERA_POSITION);
    std::ranges::replace(pose, '|', '&');
    At(stage.ANIMATION, static_cast<float>(frames[0]) / kFrames,
       [&stage, pose, seconds = static_cast<float>(frames[1] - frames[0]) / kFrames](Character& owner) {
           if (ShowsStage(owner, stage))
               GameEntry::Camera->CameraClose_Up(seconds, pose, std::string(stage.CAMERA_ROOM),
                                                 std::string(stage.CAMERA_MOVE),
                                                 std::string(stage.IS_CAMERA_IMAGE));
       });
}

void AnimationEventCallBack::AddSlowMotion(const Stage& stage) {
    const std::vector<std::string> spans = OtherTool::SplitToStringList(stage.CAMERA_TIME);
    const std::vector<float> speeds = OtherTool::SplitToFloat(stage.CAMERA_TIME_SCALE, "|");
    if (spans.size() != speeds.size()) return;
    for (size_t i = 0; i < spans.size(); ++i) {
        const std::vector<int32_t> span = OtherTool::SplitToInt(spans[i], "&");
        if (span.size() < 2) continue;
        At(stage.ANIMATION, static_cast<float>(span[0]) / kFrames,
           [&stage, speed = speeds[i],
            seconds = static_cast<float>(span[1] - span[0]) / kFrames](Character& owner) {
               if (ShowsStage(owner, stage)) GameEntry::Camera->CameraClose_Up(seconds, speed);
           });
    }
}

// Steps that a clip takes. A skill's must end with its clip.
template <class Row>
void AnimationEventCallBack::AddMotions(const Row& row, std::string_view clip, const Stage* stage) {
    const std::vector<int32_t> starts = OtherTool::SplitToInt(row.MOVE_START, "|"),
                               ends = OtherTool::SplitToInt(row.MOVE_OVER, "|");
    const std::vector<float> speeds = OtherTool::SplitToFloat(row.MOVE_SPEED, "|"),
                             heights = OtherTool::SplitToFloat(row.MOVE_FLY, "|");
    const size_t count = std::min({starts.size(), ends.size(), speeds.size(), heights.size()});
    for (size_t i = 0; i < count; ++i) {
        if (stage && !Has(clip, static_cast<float>(ends[i]) / kFrames)) continue;
        Appear::AutoMotion motion;
        motion.m_XRealSpeed = speeds[i];
        motion.m_YSpeed = heights[i];
        motion.m_Time = static_cast<float>(ends[i] - starts[i]) / kFrames;
        motion.m_UseGravity = row.IS_GRAVITY == 1;
        if (stage) {
            motion.m_Type = stage->MOVE_TYPE;
            motion.m_ZSpeed = stage->MOVE_SPEED_2;
            motion.m_SpeedLimit = stage->MOVE_SPEED_LIMIT;
        }
        At(clip, static_cast<float>(starts[i]) / kFrames,
           [stage, motion, name = std::string(clip)](Character& owner) {
               if (stage ? ShowsStage(owner, *stage) : ShowsClip(owner, name)) StartMotion(owner, motion);
           });
    }
}

void AnimationEventCallBack::StartMotion(Character& owner, Appear::AutoMotion motion) {
    owner.GetCCManager().IsStopUseGravitySpeed = !motion.m_UseGravity;
    const bool looksLeft = owner.GetCharacterDirection() == CharacterDirection::Left;
    motion.m_XSpeed = looksLeft ? -motion.m_XRealSpeed : motion.m_XRealSpeed;
    owner.GetCurAppear()->SetAutoMove(motion);
}

// ---- outlines ----

static void SetOutlines(const Object& figure, const Option& option, bool ofWeapons) {
    constexpr const char* kFolder = "Assets/Asset/Shader/CharacterShader/";
    const int32_t level = GameEntry::Setting->GetInt(option);
    const std::string kind = level == 2 ? "OutLine" : level == 1 ? "" : "Base";
    const auto find = [&](const std::string& name) {
        return dynamic_cast<Shader*>(
            static_cast<Asset*>(UIPrefabLoader::Singleton().GetShader(kFolder + name + kind + ".shader")));
    };
    Shader* opaque = find("MatCapAdd");
    Shader* transparent = find("MatcapAdditiveTransparent");
    for (Renderer* renderer : figure.GetAllBelow<Renderer>())
        for (size_t slot = 0; slot < renderer->GetMaterialCount(); ++slot) {
            const Shared<Material>& shared = renderer->GetSharedMaterials()[slot];
            if (!shared || !shared->GetShader()) continue;
            if ((shared->GetName().find("Weapon") != std::string::npos) != ofWeapons) continue;
            const std::string& name = shared->GetShader()->GetShaderName();
            if (!name.starts_with("Custom/MatcapAdditive")) continue;
            Shader* wanted = name.find("Transparent") == std::string::npos ? opaque : transparent;
            if (wanted && wanted->GetShaderName() != name) renderer->GetMaterial(slot)->SetShader(wanted);
        }
}

void AnimationEventCallBack::ShowOutlines() {
    OnRoleOutLineChange();
    OnWeaponOutLineChange();
}
void AnimationEventCallBack::OnRoleOutLineChange() {
    SetOutlines(GetObject(), Constant::Setting::OutLine, false);
}
void AnimationEventCallBack::OnWeaponOutLineChange() {
    SetOutlines(GetObject(), Constant::Setting::WeaponOutLine, true);
}

}  // namespace game
