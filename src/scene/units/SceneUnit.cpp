/*
 * Gives the things standing in a level their common life, which the kinds extend by calling these
 * methods first. OnShow takes the shared data, places the object and prepares shadow, effect and
 * overhead widgets; OnUpdate then runs the drift, the delayed effect and the lifetime.
 * OnActivation carries out what the row lists for a use, from sound to drops, and stops halfway
 * when a server has charge of the unit. GetRow reads through m_SceneUnitData, so it must not be
 * called before OnShow has set that.
 */
#include "scene/units/SceneUnit.h"

#include "base/Random.h"
#include "buff/BuffManager.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/UILanguage.h"
#include "effect/EffectManager.h"
#include "effect/sound/SoundExtension.h"
#include "engine/physics/Physics.h"
#include "engine/picture/Renderer.h"
#include "framework/SettingModule.h"
#include "hud/TopUnits.h"
#include "hud/UIHUDManager.h"
#include "scene/SceneDataManager.h"
#include "ui/UIPanelComponent.h"
#include "widget/Label.h"

namespace game {

// The strings are the names scripts use, AutoDestory included, so they must not be changed alone.
// There is no factory here because the constructor is protected; a kind adds its own with
// MadeFromRow.
const ClassOf<SceneUnitData> SceneUnitData::s_Class{
    "SceneUnitData",
    Field("SceneUnitType", &SceneUnitData::SceneUnitType),
    Field("SceneUnitInfo", &SceneUnitData::SceneUnitInfo),
    Field("SceneUnitId", &SceneUnitData::SceneUnitId),
    Field("EntityId", &SceneUnitData::EntityId),
    Field("Position", &SceneUnitData::Position),
    Field("Rotation", &SceneUnitData::Rotation),
    Field("Scale", &SceneUnitData::Scale),
    Field("IsActive", &SceneUnitData::IsActive),
    Field("CanActiveTarget", &SceneUnitData::CanActiveTarget),
    Field("AutoDestory", &SceneUnitData::AutoDestory),
    Field("Label", &SceneUnitData::Label),
    Field("SoundId", &SceneUnitData::SoundId),
    Field("SoundLabel", &SceneUnitData::SoundLabel),
    Field("ServerId", &SceneUnitData::ServerId),
    Field("ConstantSpeed", &SceneUnitData::ConstantSpeed),
};

// Scripts reach Vanish under DelayTwinkleAndDstrory, so a search for the method's name does not
// find their calls.
const ClassOf<SceneUnit, Entity> SceneUnit::s_Class{
    "SceneUnit",
    Field("m_SceneUnitData", &SceneUnit::m_SceneUnitData),
    Method("OnRealtimeShadow", &SceneUnit::OnRealtimeShadow),
    Method("IsTargetCanActive", &SceneUnit::IsTargetCanActive),
    Method("OnActivation", &SceneUnit::OnActivation),
    Method("OnActivationGetBuff", &SceneUnit::OnActivationGetBuff),
    Method("DelayTwinkleAndDstrory", &SceneUnit::Vanish),
};

std::span<const EnumName> NamesOf(SceneUnitType) {
    static constexpr EnumName names[] = {
        {"SceneUnit_OnlyShow", 1},   {"SceneUnit_Crush", 2},   {"SceneUnit_Interactive", 3},
        {"SceneUnit_AutoPickup", 4}, {"SceneUnit_Pickup", 5},  {"SceneUnit_Trap", 6},
        {"SceneUnit_Vehicle", 7},    {"SceneUnit_Trigger", 8}, {"SceneUnit_Occupy", 9}};
    return names;
}

Ptr<Character> CharacterOf(const Collider& collider) { return collider.GetObject().Get<Character>(); }

// ---- show ----

void SceneUnit::OnInit(const Value& userData) {
    Entity::OnInit(userData);
    // Without a child Model, or an animation on it, m_Animation stays empty and PlayClip answers
    // false.
    if (const Ptr<Object> model = GetObject().FindChild("Model")) m_Animation = model->Get<Animation>();
}

void SceneUnit::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    m_SceneUnitData = userData.Find<SceneUnitData>();
    if (!m_SceneUnitData) return;
    Object& object = GetObject();
    object.SetPosition(m_SceneUnitData->Position);
    object.SetEuler(m_SceneUnitData->Rotation);
    object.SetScale(m_SceneUnitData->Scale);
    m_StaticShadow = object.FindChild("Model/Ef_Shadow");
    Hear(EVENT_STOP_SCENE_UNIT_MOVE, &SceneUnit::OnSceneUnitStop);
    // With NoShadow at 1 the unit does not listen for the shadow setting, or a later change could
    // switch its static shadow on again.
    if (GetRow().NoShadow == 1) {
        object.SetTreeLayer(layers::Default);
        if (m_StaticShadow) m_StaticShadow->SetActive(false);
    } else {
        object.SetTreeLayer(layers::SceneUnit);
        Hear(EVENT_SYS_REALTIMESHADOW_TRIGGER, &SceneUnit::OnRealtimeShadow);
        // The event tells of later changes, so the present setting is applied here once.
        OnRealtimeShadow(GameEntry::Setting->GetInt(Constant::Setting::Shadow));
    }
    // An effect, then a delay in whole seconds: "Glow&2" waits 2 s, "Glow" shows at the first
    // update.
    if (const std::vector<std::string> born = OtherTool::SplitToString(GetRow().EFFECT_BORN, "&");
        !born.empty()) {
        m_BornEffect = AssetUtility::Effect::GetEffectPrefabPath(born[0]);
        m_BornDelay = born.size() > 1 ? static_cast<float>(StringUtil::ToInt(born[1])) : 0;
    }
    if (ShowOverhead()) object.SetTreeLayer(layers::SceneUnit);
}

// False when a template is missing.
bool SceneUnit::ShowOverhead() {
    // A failure with the name returns before the tag is tried. Both hang on the child Point, or on
    // the unit itself when it has none.
    if (!GetRow().NAME.empty()) {
        const Ptr<Object> point = GetObject().FindChild("Point");
        m_NameHud = AddOverhead("DropHud", point ? *point : GetObject());
        if (!m_NameHud) return false;
        WriteName();
    }
    if (!GetRow().MODEL_TAG.empty()) {
        const Ptr<Object> point = GetObject().FindChild("Point");
        m_TagHud = AddOverhead(std::string(GetRow().MODEL_TAG), point ? *point : GetObject());
        if (!m_TagHud) return false;
    }
    return true;
}

void SceneUnit::WriteName() {
    m_Language = UILanguage::m_LanguageType;
    if (const Ptr<Object> label = m_NameHud->FindChild("Label"))
        label->Get<Label>()->SetText(UILanguage::GetText(std::string(GetRow().NAME)));
}

Ptr<Object> SceneUnit::AddOverhead(const std::string& name, Object& head) const {
    const Ptr<UIHUDManager> hud = UIHUDManager::Singleton();
    const Ptr<Object> widget = hud ? hud->AddTopUnit(name) : nullptr;
    if (widget) widget->Add<DropItemHelper>().HeadPoint = &head;
    return widget;
}

void SceneUnit::OnHide(bool isShutdown, const Value& userData) {
    Entity::OnHide(isShutdown, userData);
    HideOverhead();
}

void SceneUnit::HideOverhead() {
    // This can run twice, from Vanish and again from OnHide, so a widget that is already gone is
    // passed over.
    for (const Ref<Object>& widget : {m_NameHud, m_TagHud})
        if (widget) widget->Destroy();
}

void SceneUnit::Vanish(float delay) {
    HideOverhead();
    // A born effect still waiting for its delay is dropped, or OnUpdate would show it amid the
    // blinking.
    m_BornEffect.clear();
    GameEntry::Effect->HideEffect(std::exchange(m_BornEffectId, 0));
    if (m_StaticShadow) m_StaticShadow->SetActive(false);
    StartRoutine(Twinkle(delay));
}

void SceneUnit::OnRealtimeShadow(double quality) {
    if (m_StaticShadow) m_StaticShadow->SetActive(quality < 3);
}

void SceneUnit::OnSceneUnitStop(int32_t entity) {
    if (entity == GetId()) m_IsStopped = true;
}

// ---- each frame ----

void SceneUnit::OnUpdate(float seconds, float unscaledSeconds) {
    Entity::OnUpdate(seconds, unscaledSeconds);
    if (!m_SceneUnitData) return;
    PlaceShadow();
    if (m_NameHud && m_Language != UILanguage::m_LanguageType) WriteName();  // changed in the pause
    m_ShowTime += seconds;
    // Taking the path out of m_BornEffect makes this happen once; with a delay of 2 it is the
    // first update at which m_ShowTime has reached 2.
    if (!m_BornEffect.empty() && m_BornDelay <= m_ShowTime)
        m_BornEffectId = GameEntry::Effect->ShowCommonFollowEffect(std::exchange(m_BornEffect, ""), *this, -1,
                                                                   GetObject().FindChild("Model"));
    // Speed 3 over an update of 0.02 s moves it 0.06. An inactive unit stands still, so one that
    // is falling does not drift.
    if (m_SceneUnitData->ConstantSpeed != 0 && !m_IsStopped && m_SceneUnitData->IsActive)
        GetObject().Translate({m_SceneUnitData->ConstantSpeed * seconds, 0, 0});
    // Comes last as it may hide the unit; a kind that goes on after this update has to check
    // IsAvailable.
    if (m_SceneUnitData->AutoDestory && m_ShowTime > GetRow().DestroyTime)
        GameEntry::SceneData->HideSceneUnit(GetId());
}

void SceneUnit::PlaceShadow() {
    constexpr float kAbove = 10, kLift = 0.1f;
    if (!m_StaticShadow || !m_StaticShadow->IsActive()) return;
    // The ray starts 10 above the unit, so ground a little higher than its foot is still met. On
    // ground at height 0 the shadow lies at 0.1, clear of the surface; when nothing is hit it
    // stays where it was.
    const RayHit ground = GetWorld().Get<Physics>().Cast(GetPosition() + Vec3{0, kAbove, 0}, {0, -1, 0},
                                                         Physics::kUnlimited, layers::Mask(layers::Ground));
    if (ground) m_StaticShadow->SetPosition(ground.m_Point + Vec3{0, kLift, 0});
}

Routine SceneUnit::Twinkle(float delay) {
    co_await Seconds(delay);
    std::vector<Ref<Renderer>> renderers;
    for (Renderer* renderer : GetObject().GetAllBelow<Renderer>(false)) renderers.push_back(renderer);
    // For a second, ever faster.
    for (float passed = 0; passed < 0.5f; passed += GetWorld().GetClock().m_FrameTime * 0.5f) {
        // passed grows at half speed, so reaching 0.5 takes one second. The frequency climbs from
        // 15 to about 16.5, as cos(0.5 * 1.5708) is about 0.707.
        const float frequency = 15 + 5 * (1 - std::cos(passed * 1.57079633f));
        const bool isSeen = std::sin(frequency * GetWorld().GetClock().m_GameTime) > 0;
        for (const Ref<Renderer>& renderer : renderers)
            if (renderer) renderer->SetEnabled(isSeen);
        // Without this wait the loop would run through within one frame and no blinking would be
        // seen.
        co_await NextFrame();
    }
    GameEntry::SceneData->HideSceneUnit(GetId());
}

// ---- use ----

bool SceneUnit::IsTargetCanActive(Ptr<Character> character) const {
    if (!m_SceneUnitData || !character) return false;
    switch (m_SceneUnitData->CanActiveTarget) {
        case 0: return true;
        case 1: return character.As<CharacterPlayer>();
        case 2: return character.As<CharacterMonster>();
        default: return false;
    }
}

Ptr<Character> SceneUnit::FindUser(float reach) const {
    // IsTargetCanActive comes first since it also turns down an empty Ref, which the calls after
    // it rely on. A reach of 3 includes somebody at exactly 3.
    for (const Ref<Character>& one : GameEntry::Character->GetAllCharacters())
        if (IsTargetCanActive(one.Get()) && !one->IsInState(CHARACTER_STATE::CS_DIE) &&
            Distance(one->GetPosition(), GetPosition()) <= reach)
            return one.Get();
    return nullptr;
}

void SceneUnit::OnActivation(Ptr<Character> character) {
    if (!m_SceneUnitData || GameEntry::SceneData->IsClearing()) return;
    const Shared<SceneUnitData> data = m_SceneUnitData;  // whatever comes may hide the unit
    const SceneUnitRow& row = data->SceneUnitInfo;
    const Ref<Character> user = character;
    if (row.SOUND_ACTION != 0)  // from its place: what is taken goes at once
        SoundExtension::PlaySound(*GameEntry::Sound, row.SOUND_ACTION, GetPosition());
    // Effects, keys and the skill come before the server check, so they happen online as well;
    // buffs, the broken model and drops do not.
    ShowActionEffects();
    if (user) GiveKeys(*user);
    if (user && row.SkillID != 0 && user->GetSkills())
        if (const Ptr<Skill> skill = user->GetSkills()->GetSkill(row.SkillID))
            user->GetSkills()->ReleaseSkill(skill);
    if (data->ServerId != 0) {  // the rest is the server's
        GameEntry::UI->ApplyPickUpObj(data->ServerId);
        return;
    }
    if (user) OnActivationGetBuff(*user, row.BuffID);
    if (user && row.BuffClean != 0) user->GetBuffs().RemoveBuff(row.BuffClean);
    // These two need no user: a unit activated by nobody still leaves its remains and its drop.
    SpawnBroken();
    Drop();
}

void SceneUnit::OnActivationGetBuff(Character& character, int32_t buff) {
    if (buff == 0) return;
    character.GetBuffs().AddBuff(buff, character.GetCharacterData(), character.GetCharacterData());
}

void SceneUnit::ShowActionEffects() const {
    // An entry needs three parts, of which the second is not read: "Boom&0&1.5|Dust" shows Boom
    // with 1.5 and passes over Dust.
    for (const auto& effect : OtherTool::SplitToStringArrayList(GetRow().EFFECT_ACTION, "|", "&"))
        if (effect.size() > 2)
            GameEntry::Effect->ShowCommonEffect(AssetUtility::Effect::GetEffectPrefabPath(effect[0]),
                                                StringUtil::ToFloat(effect[2]), GetPosition(),
                                                GetObject().GetEuler(), {1, 1, 1});
}

void SceneUnit::GiveKeys(Character& character) const {
    // "7|2" gives two of item 7, and further numbers are not read. The event follows the adding,
    // so that listeners find the item there.
    const std::vector<int32_t> keys = OtherTool::SplitToInt(GetRow().KeyGet, "|");  // an item and how many
    if (keys.size() < 2) return;
    character.AddHavePickup(keys[0], keys[1]);
    BGEvent.SendEvent(EVENT_FIGHT_PICKUPSCENEUNIT, &character);
}

void SceneUnit::SpawnBroken() const {
    const int32_t broken = GetRow().MODEL_ID_BROKEN;
    if (broken != 0) GameEntry::SceneData->SpawnSceneUnit(broken, PlaceAt(GetPosition()), 0, false, 0);
}

// One of "unit&weight|unit&weight", somewhere in the area around.
void SceneUnit::Drop() const {
    // At 0.25 about one use in four gets past this.
    if (GameRandom.Float(0, 1) > GetRow().DROP_PROBABLILITY) return;
    struct Range {
        int32_t m_Unit, m_From, m_To;
    };
    std::vector<Range> ranges;
    int32_t total = 0;
    // Weights become neighbouring ranges: "5&30|6&70" gives unit 5 the range 0 to 30 and unit 6
    // the range 30 to 100, with a total of 100.
    for (const auto& item : OtherTool::SplitToStringArrayList(GetRow().DROP, "|", "&")) {
        if (item.size() < 2) continue;
        const int32_t weight = StringUtil::ToInt(item[1]);
        ranges.push_back({StringUtil::ToInt(item[0]), total, total + weight});
        total += weight;
    }
    // Both ends count as inside, so a draw of 30 fits both ranges and goes to unit 5, the first.
    // When the weights are all 0, the first entry is taken; without entries nothing drops.
    const int32_t drawn = total > 0 ? GameRandom.Int(0, total) : 0;
    const auto chosen = std::ranges::find_if(
        ranges, [&](const Range& range) { return range.m_From <= drawn && drawn <= range.m_To; });
    if (chosen == ranges.end()) return;
    Vec3 place = GetPosition();
    // "4|2" scatters by up to 2 along x and 1 along z, since the sizes are halved; the height
    // stays. With fewer than two numbers it lands where the unit stood.
    if (const auto area = OtherTool::SplitToString(GetRow().DROP_AREA, "|"); area.size() > 1) {
        const float width = StringUtil::ToFloat(area[0]) / 2, depth = StringUtil::ToFloat(area[1]) / 2;
        place.x += GameRandom.Float(-width, width);
        place.z += GameRandom.Float(-depth, depth);
    }
    GameEntry::SceneData->SpawnSceneUnit(chosen->m_Unit, PlaceAt(place), 0, true, 0);
}

}  // namespace game
