#include "effect/CombatEffects.h"

#include "character/Character.h"
#include "character/look/HangingEffects.h"
#include "combat/BattleHelper.h"
#include "common/GameEntry.h"
#include "common/Geometry.h"
#include "common/OtherTool.h"
#include "effect/EffectManager.h"
#include "engine/Layers.h"
#include "scene/CameraComponent.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/AIStageAnimationInfo.h"
#include "schema/ConfigModel/BuffConfigInfo.h"
#include "schema/ConfigModel/CharacterAnimationInfo.h"
#include "schema/ConfigModel/CharacterInfoInfo.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {

const ClassOf<BeHitEffectData, DurationEffectData> BeHitEffectData::s_Class{
    "BeHitEffectData",
    Field("SkillStageInfo", &BeHitEffectData::SkillStageInfo),
    Field("HitPoint", &BeHitEffectData::HitPoint),
    Field("BeHitDirection", &BeHitEffectData::BeHitDirection),
};
const ClassOf<SkillEffectData, DurationEffectData> SkillEffectData::s_Class{
    "SkillEffectData",
    Field("SkillStageInfo", &SkillEffectData::SkillStageInfo),
    Field("EffectPoint", &SkillEffectData::EffectPoint),
};
const ClassOf<AnimationEffectData, DurationEffectData> AnimationEffectData::s_Class{
    "AnimationEffectData",
    Field("CharacterAnimationInfo", &AnimationEffectData::CharacterAnimationInfo),
    Field("Point", &AnimationEffectData::Point),
};
const ClassOf<AIAnimationEffectData, EffectData> AIAnimationEffectData::s_Class{
    "AIAnimationEffectData",
    Field("AIStageAnimationInfo", &AIAnimationEffectData::AIStageAnimationInfo),
};
const ClassOf<BuffEffectData, DurationEffectData> BuffEffectData::s_Class{
    "BuffEffectData",
    Field("BuffConfigInfo", &BuffEffectData::BuffConfigInfo),
    Field("FollowType", &BuffEffectData::FollowType),
    Field("EffectPoint", &BuffEffectData::EffectPoint),
};
const ClassOf<DieEffectData, DurationEffectData> DieEffectData::s_Class{
    "DieEffectData",
    Field("Point", &DieEffectData::Point),
};

const ClassOf<BeHitEffect, DurationEffect> BeHitEffect::s_Class{"BeHitEffect"};
const ClassOf<SkillEffect, DurationEffect> SkillEffect::s_Class{"SkillEffect"};
const ClassOf<AnimationEffect, DurationEffect> AnimationEffect::s_Class{"AnimationEffect"};
const ClassOf<AIAnimationEffect, EffectBase> AIAnimationEffect::s_Class{"AIAnimationEffect"};
const ClassOf<BuffEffect, DurationEffect> BuffEffect::s_Class{"BuffEffect"};
const ClassOf<DieEffect, DurationEffect> DieEffect::s_Class{"DieEffect"};

void BeHitEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    const auto* own = data.Find<BeHitEffectData>();
    if (!own || !own->SkillStageInfo || !IsOwnerShown()) return HideSelf();
    Put(own->SkillStageInfo->HIT_EFFECT_FOLLOW, GetOwnerPoint(own->HitPoint));
    if (own->BeHitDirection == CharacterDirection::Right) GetObject().SetLocalEuler({0, 180, 0});
    if (own->BeHitDirection == CharacterDirection::Left) GetObject().SetLocalEuler({});
}

void BeHitEffect::OnUpdate(float seconds, float unscaledSeconds) {
    GameEntry::Effect->EndPendingHit(GetId());
    DurationEffect::OnUpdate(seconds, unscaledSeconds);
}

void SkillEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    const auto* own = data.Find<SkillEffectData>();
    const Ptr<Character> caster = GetCharacter();
    if (!own || !own->SkillStageInfo || !caster || !IsOwnerShown()) return HideSelf();
    const ConfigModel::SkillStageInfoInfo& stage = *own->SkillStageInfo;
    m_Offset = BattleHelper::GetAreaPosition(stage.EFFECT_SPAWN_OFFSET, caster->GetProperty().JobId,
                                             stage.PROFRESSION_EFFECT);
    const int32_t placing = stage.EFFECT_CONNECT_HOST;
    if (placing == Once) PutOnceBelow(caster->GetObject());
    else Put(placing, GetOwnerPoint(own->EffectPoint));
    CheckLayer();
}

void SkillEffect::OnHide(bool isShutdown, const Value& userData) {
    DurationEffect::OnHide(isShutdown, userData);
    if (const Ptr<Character> caster = GetCharacter()) caster->GetEffects().RemoveEffect(GetId());
}

void SkillEffect::OnUpdate(float seconds, float unscaledSeconds) {
    CheckLayer();
    DurationEffect::OnUpdate(seconds, unscaledSeconds);
}

void SkillEffect::CheckLayer() {
    const CameraComponent* camera = GameEntry::Camera;
    if (!camera || !IsOwnerShown()) return;
    const int inCloseUp = IsOfPlayer() ? layers::CameraEffect : layers::Scene;
    const int layer = camera->IsInCloseUP() ? inCloseUp : layers::Default;
    if (GetObject().GetLayer() != layer) GetObject().SetTreeLayer(layer);
}

void AnimationEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    const auto* own = data.Find<AnimationEffectData>();
    if (!own || !own->CharacterAnimationInfo || !IsOwnerShown()) return HideSelf();
    m_Offset = OtherTool::SplitToVector3(own->CharacterAnimationInfo->ANIMATION_EFFECT_OFFSET, "|");
    Object& point = GetOwnerPoint(own->Point);
    const int32_t placing = own->CharacterAnimationInfo->ANIMATION_EFFECT_FOLLOW;
    if (placing == Once) PutOnceBelow(point);
    if (placing == Attached) AttachTo(&point);
}

void AIAnimationEffect::OnShow(const Value& data) {
    EffectBase::OnShow(data);
    const auto* own = data.Find<AIAnimationEffectData>();
    if (!own || !own->AIStageAnimationInfo || !IsOwnerShown()) return HideSelf();
    AttachTo(&GetOwnerPoint(own->AIStageAnimationInfo->EFFECT_POINT));
}

void BuffEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<BuffEffectData>();
    if (!m_Data || !IsOwnerShown()) return HideSelf();
    m_HasEnd = m_Duration > 0;
    Put(m_Data->FollowType, GetOwnerPoint(m_Data->EffectPoint));
}

void BuffEffect::OnHide(bool isShutdown, const Value& userData) {
    DurationEffect::OnHide(isShutdown, userData);
    if (const Ptr<Character> bearer = GetCharacter()) bearer->GetEffects().RemoveEffect(GetId());
}

// Its clock rests when that of its buff does.
void BuffEffect::OnUpdate(float seconds, float unscaledSeconds) {
    const auto* buff = m_Data ? m_Data->BuffConfigInfo : nullptr;  // scripts may give none
    const bool isResting = LevelState::Get().PauseGame && !(buff && buff->TimeIgnore == 1);
    DurationEffect::OnUpdate(isResting ? 0 : seconds, unscaledSeconds);
}

void BuffEffect::Place() {
    constexpr int32_t kOnGround = 3;
    if (m_Data->FollowType != kOnGround || !m_Data->Owner) return DurationEffect::Place();
    const Vec3 at = m_Data->Owner->GetObject().GetPosition();
    GetObject().SetPosition(std::get<Vec3>(OtherTool::GetPointOnGround(at.x, at.z)));
}

void DieEffect::OnShow(const Value& data) {
    constexpr int32_t kVanishes = 2;
    DurationEffect::OnShow(data);
    const auto* own = data.Find<DieEffectData>();
    const Ptr<Character> dying = GetCharacter();
    if (!own || !dying) return HideSelf();
    Object& point = GetOwnerPoint(own->Point);
    if (dying->GetRow().DIE_DESTORY == kVanishes) {
        m_FollowPoint = &point;
        Place();
    } else if (IsOwnerShown()) {
        AttachTo(&point);
    } else {
        HideSelf();
    }
}

void DieEffect::Place() {
    if (!m_FollowPoint) return;
    GetObject().SetPosition(m_FollowPoint->GetPosition());
    GetObject().SetRotation(m_FollowPoint->GetRotation());
    GetObject().SetScale({1, 1, 1});
}

}  // namespace game
