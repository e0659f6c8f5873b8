/*
 * Shows two kinds of marks: one that goes with its owner and the player's aim, and one that warns
 * where a stage strikes. Both take shape and size on being shown, and hide themselves when their
 * data is missing or their owner is not shown. The aimed mark keeps its data, because aim events
 * change its facing or its way from the owner and Place then puts it down again. Its place goes
 * back to the skill through RefreshCastInfo.
 */
#include "effect/GroundMarks.h"

#include "character/Character.h"
#include "combat/Skill.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "effect/EffectManager.h"
#include "engine/picture/ParticleSystem.h"
#include "hud/controls/SkillInfo.h"
#include "schema/ConfigModel/SkillStageInfoInfo.h"

namespace game {
namespace {

Vec3 OnGround(Vec3 place) { return std::get<Vec3>(OtherTool::GetPointOnGround(place.x, place.z)); }

// What flies comes down ahead of who throws it, also when nobody has aimed it.
constexpr float kThrow = 0.7f;  // of the reach
// Looks at the first stage alone; a skill without one counts as not thrown.
bool Throws(const Skill& skill) {
    const SkillStageRow* stage = skill.GetSkillStageData(1);
    return stage && stage->PROJECTILEINFO != 0;
}

// Shifts the texture by the sector's share of a full turn: 90 degrees give 90 / 360 = 0.25.
void OpenSector(const std::vector<Shared<Material>>& materials, float degrees) {
    for (const Shared<Material>& material : materials) {
        if (!material->HasProperty("_MainTex")) return;
        material->SetTextureOffset("_MainTex", {0, degrees / 360});
    }
}

}  // namespace

const ClassOf<IndicatorEffectData, DurationEffectData> IndicatorEffectData::s_Class{
    "IndicatorEffectData",
    Field("Type", &IndicatorEffectData::Type),
    Field("skill", &IndicatorEffectData::skill),
};
const ClassOf<SkillWarningEffectData, DurationEffectData> SkillWarningEffectData::s_Class{
    "SkillWarningEffectData",
    Field("Type", &SkillWarningEffectData::Type),
    Field("Form1", &SkillWarningEffectData::Form1),
    Field("Form2", &SkillWarningEffectData::Form2),
    Property("Position", &SkillWarningEffectData::GetPosition, &SkillWarningEffectData::SetPosition),
};
const ClassOf<IndicatorEffect, DurationEffect> IndicatorEffect::s_Class{"IndicatorEffect"};
const ClassOf<SkillWarningEffect, DurationEffect> SkillWarningEffect::s_Class{"SkillWarningEffect"};

void IndicatorEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    m_Data = data.Find<IndicatorEffectData>();
    if (!m_Data || !m_Data->skill || !IsOwnerShown()) return HideSelf();
    m_HasEnd = false;
    m_Materials = GetAllMaterials();

    const Entity& owner = *m_Data->Owner;
    const Ptr<Character> character = GetCharacter();
    const Ptr<Character> target = character ? character->GetMyCurrentTarget() : nullptr;
    const Skill& skill = *m_Data->skill;
    const bool isAimed = skill.m_IsIndicator;  // it may begin at his target
    // The later choice wins: the owner's look, then the way to his target, then the direction the
    // skill already has.
    Vec3 ahead = owner.GetObject().GetForward();
    if (target) ahead = target->GetPosition() - owner.GetObject().GetPosition();
    if (isAimed) ahead = {skill.m_CastDirection.x, 0, skill.m_CastDirection.y};
    // Turned round, because the mark lies behind its object, and without height, so that it stays
    // flat.
    GetObject().SetForward(Vec3{-ahead.x, 0, -ahead.z});
    m_FollowsLook = !target && !isAimed;

    const ConfigModel::SkillInfoInfo& row = *skill.m_SkillConfigInfo;
    const float size = StringUtil::ToFloat(row.INDICATE_VALUE), reach = row.INDICATE_DIS;
    using Shape = IndicatorEffectData::Shape;
    // The templates are one metre wide, so a radius counts twice. With size 2 and reach 5 a line
    // is 2 wide and 5 long, a range 10 across and a point 4 across. For a sector the size is its
    // angle, so it falls through to be scaled by the reach.
    switch (m_Data->Type) {
        case Shape::Line: GetObject().SetScale({size, size, reach}); break;
        case Shape::Sector: OpenSector(m_Materials, size); [[fallthrough]];
        case Shape::Range: GetObject().SetScale(Vec3{1, 1, 1} * (2 * reach)); break;
        case Shape::Point: GetObject().SetScale(Vec3{1, 1, 1} * (2 * size)); break;
        default: break;
    }
    // A point may start away from the owner: at the last cast position, or for something thrown at
    // 0.7 of the reach, such as 7 of 10.
    if (m_Data->Type == Shape::Point && isAimed)
        m_Away = OtherTool::ConvertVector3To2(skill.GetLastCastPosition() - owner.GetObject().GetPosition());
    else if (m_Data->Type == Shape::Point && Throws(skill)) m_Ahead = reach * kThrow;
    Place();
    Hear(EVENT_FIGHT_SKILL_INDICATOR_CHANGECOLOR, &IndicatorEffect::OnChangeColor);
    // The circle asked for below is itself a Range, so it must stop here: it needs no aim and no
    // second circle.
    if (m_Data->Type == Shape::Range) return;
    if (reach != 0)
        m_RangeEffect = GameEntry::Effect->ShowIndicatorEffect(
            AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_Skill_Indicate_Area"),
            *m_Data->Owner, Shape::Range, m_Data->skill.Get());
    Hear(EVENT_FIGHT_SKILL_INDICATOR_MOVE, &IndicatorEffect::OnAim);
    Hear(EVENT_FIGHT_SKILL_INDICATOR_STAY, &IndicatorEffect::OnAim);
}

void IndicatorEffect::OnHide(bool isShutdown, const Value& userData) {
    DurationEffect::OnHide(isShutdown, userData);
    if (m_RangeEffect) GameEntry::Effect->HideEffect(m_RangeEffect);
}

void IndicatorEffect::Place() {
    if (!IsOwnerShown()) return;
    const Object& owner = m_Data->Owner->GetObject();
    // Worked out anew at each call, so that the point swings round with the owner until the thumb
    // takes over.
    if (m_Ahead > 0) m_Away = owner.GetForward() * m_Ahead;
    if (m_FollowsLook) GetObject().SetForward(-owner.GetForward());
    // Nothing is thrown through a wall: the way ends a little before it.
    const Vec3 way = OtherTool::StopBeforeWall(owner.GetPosition() + Vec3{0, 1, 0}, m_Away, 0.5f);
    GetObject().SetPosition(OnGround(owner.GetPosition()) + way);
    // A place goes with him, though his thumb rests. Without one, a tap means straight ahead.
    const Ptr<Skill> skill = m_Data->skill.Get();
    if (m_Data->Type == IndicatorEffectData::Point && skill && m_Away != Vec3{})
        skill->RefreshCastInfo(true, skill->m_CastDirection, GetObject().GetPosition());
}

void IndicatorEffect::OnAim(const Value& info) {
    const auto* aim = info.Find<const IndicatorInfo>();  // scripts may send anything
    if (!aim || !m_Data->skill) return;
    const Vec3 way{aim->Direction.x, 0, aim->Direction.y};
    // Both are switched off before Place, which would otherwise write over the aimed way or turn
    // the mark back to the owner's look.
    m_Ahead = 0;
    m_FollowsLook = false;
    // A direction of (0.5, 0) with a reach of 8 puts a point 4 metres away along x; other shapes
    // just turn.
    if (m_Data->Type == IndicatorEffectData::Point)
        m_Away = way * m_Data->skill->m_SkillConfigInfo->INDICATE_DIS;
    else GetObject().SetForward(-way);
    Place();
    // Comes after Place, as the position is final only once a wall has shortened the way.
    m_Data->skill->RefreshCastInfo(true, {aim->Direction.x, aim->Direction.y, 0}, GetObject().GetPosition());
}

void IndicatorEffect::OnChangeColor(bool isCancelled) {
    for (const Shared<Material>& material : m_Materials)
        material->SetColor("_Color", isCancelled ? Color{1, 0, 0, 1} : Color{1, 1, 1, 1});
}

void SkillWarningEffectData::SetPosition(Vec3 place) { m_Position = OnGround(place); }

void SkillWarningEffect::OnShow(const Value& data) {
    DurationEffect::OnShow(data);
    const auto* own = data.Find<SkillWarningEffectData>();
    if (!own || !IsOwnerShown()) return HideSelf();
    GetObject().SetPosition(own->GetPosition());
    GetObject().SetForward(-own->Owner->GetObject().GetForward());
    using Shape = SkillWarningEffectData::Shape;
    // Form1 6 and Form2 2 make a rectangle 2 wide and 6 long; a circle with Form1 3 is 6 across.
    if (own->Type == Shape::Rectangle) GetObject().SetScale({own->Form2, 1, own->Form1});
    if (own->Type == Shape::Sector) OpenSector(GetAllMaterials(), own->Form2);
    if (own->Type == Shape::Sector || own->Type == Shape::Circle)
        GetObject().SetScale(Vec3{1, 1, 1} * (2 * own->Form1));
    for (ParticleSystem* part : GetObject().GetAllBelow<ParticleSystem>(false))
        if (part->m_Lifetime > 0) part->m_Lifetime = own->Duration;  // full when the blow lands
}

}  // namespace game
