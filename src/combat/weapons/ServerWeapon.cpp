/*
 * Keeps what is known of a character's weapon and shows it in the scene. ServerWeaponData reads
 * the config row once and later finds its owner and its entity by id, so its methods must cope
 * with either being gone. ServerWeapon is that entity: OnShow takes the data and attaches it to
 * the owner, and OnAttachTo then sets pose and scale by the current point. Changing the point
 * stores it first and attaches again, so that the same path applies the new pose. Of an owner's
 * weapons, the one whose index is in use is visible.
 */
#include "combat/weapons/ServerWeapon.h"

#include "buff/PassiveSkillManager.h"
#include "character/Character.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/tables/ItemTables.h"
#include "core/PlainMembers.h"
#include "effect/EffectManager.h"
#include "engine/Layers.h"
#include "engine/motion/Animation.h"

namespace game {
namespace {

// "Blade&0|Blade_Gold&5": the first one's name.
std::string FirstName(std::string_view names) {
    // Cuts twice: "Blade&0|Blade_Gold&5" gives "Blade&0", and that gives "Blade".
    std::optional<std::string_view> rest = names;
    std::optional<std::string_view> first = StringUtil::TakePiece(rest, "|");
    return std::string(StringUtil::TakePiece(first, "&"));
}

// "x;y;z"
Vec3 ReadVector(std::string_view text) { return OtherTool::SplitToVector3(text, ";"); }

// "1|1.2": by profession. What is no number counts as 1.
std::vector<float> ReadScales(std::string_view text) {
    // A bad entry still takes its place, so later professions keep theirs: "1|x|1.2" becomes 1, 1,
    // 1.2.
    std::vector<float> scales;
    for (const std::string& scale : OtherTool::SplitToString(text, "|"))
        scales.push_back(StringUtil::Find<float>(scale).value_or(1.0f));
    return scales;
}

float ScaleOf(const std::vector<float>& scales, int32_t job) {
    // Professions count from 1. With the scales 1 and 1.2, job 2 gets 1.2, while job 0 or 3 falls
    // outside and gets 1.
    return job >= 1 && static_cast<size_t>(job) <= scales.size() ? scales[static_cast<size_t>(job - 1)] : 1;
}

}  // namespace

// ---- what is known of it ----

const ClassOf<ServerWeaponData> ServerWeaponData::s_Class{
    "ServerWeaponData",
    Function(
        "ServerWeaponData", +[](MainWeaponInfo& info) { return Shared(new ServerWeaponData(&info)); }),
    Field("MainWeaponIndex", &ServerWeaponData::MainWeaponIndex),
    Field("OwnerId", &ServerWeaponData::OwnerId),
    Field("OwnerJob", &ServerWeaponData::OwnerJob),
    Field("EntityId", &ServerWeaponData::EntityId),
    Field("WeaponInfo", &ServerWeaponData::WeaponInfo),
    Field("nWeaponFitPos", &ServerWeaponData::nWeaponFitPos),
    Field("Position", &ServerWeaponData::Position),
    Field("Rotation", &ServerWeaponData::Rotation),
    Field("Idle", &ServerWeaponData::Idle),
    Field("MoveBack", &ServerWeaponData::MoveBack),
    Field("Move", &ServerWeaponData::Move),
    Field("Run", &ServerWeaponData::Run),
    Field("RunStop", &ServerWeaponData::RunStop),
    Field("MoveAttackWeapon", &ServerWeaponData::MoveAttackWeapon),
    Field("UpgradeSkillIDs", &ServerWeaponData::UpgradeSkillIDs),
    Field("Skill_ID", &ServerWeaponData::Skill_ID),
    Field("FireEffect", &ServerWeaponData::FireEffect),
    Field("Weapon_Model", &ServerWeaponData::Weapon_Model),
    Field("Weapon_Icon", &ServerWeaponData::Weapon_Icon),
    Field("Weapon_Qua", &ServerWeaponData::Weapon_Qua),
    Field("m_FirePoint", &ServerWeaponData::m_FirePoint),
    Field("m_Point", &ServerWeaponData::m_Point),
    Field("LastBulletRecoveTime", &ServerWeaponData::LastBulletRecoveTime),
    Field("LastUseBulletTime", &ServerWeaponData::LastUseBulletTime),
    Property("CurrentWeaponPoint", &ServerWeaponData::GetCurrentWeaponPoint,
             &ServerWeaponData::SetCurrentWeaponPoint),
    Property(
        "Scale",
        +[](const ServerWeaponData& self) {
            return Vec3{1, 1, 1} * self.GetScale();
        }),
    Method("CheckCanShow", &ServerWeaponData::CheckCanShow),
    Method("PlayAnimation", &ServerWeaponData::PlayAnimation),
    Method("GetSkillId", &ServerWeaponData::GetSkillId),
    Method("GetWeaponLvByCurLv", &ServerWeaponData::GetWeaponLvByCurLv),
    Method("OnChange", &ServerWeaponData::OnChange),
    Method("ShowChangeEffect", &ServerWeaponData::ShowChangeEffect),
};

ServerWeaponData::ServerWeaponData(Ptr<MainWeaponInfo> info) : Counted(&s_Class), WeaponInfo(info) {
    // Without a config row the remaining members keep their defaults, and only WeaponInfo is set.
    if (!info || !info->ConfigWeaponInfo) return;
    const ConfigModel::WeaponInfoInfo& row = *info->ConfigWeaponInfo;
    // Must be set before ReadUpgradeSkills, which decides by it whether core skills count.
    nWeaponFitPos = info->nPos;
    m_FirePoint = row.Weapon_Point;
    m_Point = row.Weapon_Point2;
    Skill_ID.assign(row.Skill_ID_.begin(), row.Skill_ID_.end());
    Idle = row.Idle;
    MoveBack = row.MoveBack;
    Move = row.Move;
    Run = row.Run;
    RunStop = row.RunStop;
    MoveAttackWeapon = row.MoveAttackWeapon;
    FireEffect = row.Effect;
    Weapon_Model = FirstName(row.Weapon_Model);
    Weapon_Icon = FirstName(row.Weapon_Icon);
    // A skin that is worn and known replaces model and icon, so it has to come after the row's own
    // names. An unknown one leaves those in place.
    if (info->nWeaponClothId > 0)
        if (const auto* skin = DataConfigWeaponSkinInfoList::Singleton().GetInfoById(info->nWeaponClothId)) {
            Weapon_Model = skin->WeaponSkin_Model;
            Weapon_Icon = skin->WeaponSkin_Icon;
        }
    if (info->ItemConfigInfo) Weapon_Qua = info->ItemConfigInfo->ITEM_QUA;
    m_ScaleFirePoint = ReadScales(row.Weapon_Scale);
    m_ScalePoint = ReadScales(row.Weapon_Scale2);
    ReadUpgradeSkills(row);
    // A weapon starts out carried. Written directly, since the setter is there to move a weapon
    // that is already shown.
    m_CurrentWeaponPoint = m_Point;
    // "0;0.1;0|0;90;0" is the position and then the rotation; without a second part Rotation keeps
    // its default.
    std::optional<std::string_view> rest = row.Weapon_Position;
    Position = ReadVector(StringUtil::TakePiece(rest, "|"));
    if (rest) Rotation = ReadVector(StringUtil::TakePiece(rest, "|"));
}

// "1201&2|5": skill 1201 at level 2 from five stars on. Beside them, what the weapon itself has been taught.
void ServerWeaponData::ReadUpgradeSkills(const ConfigModel::WeaponInfoInfo& row) {
    for (const std::string_view text : row.UPGRADE_PROP) {
        const std::vector<std::string> parts = OtherTool::SplitToString(text, "|");
        // Passes over entries without a star number and those that need more stars than the weapon
        // has.
        if (parts.size() < 2 || WeaponInfo->nStar < StringUtil::ToInt(parts[1])) continue;
        const std::vector<int32_t> skill = OtherTool::SplitToInt(parts[0], "&");
        if (skill.size() < 2) continue;
        // A skill listed more than once appears once, at its highest level reached. With
        // "1201&2|5" and "1201&3|7", six stars give level 2 and seven give level 3.
        const auto known = std::ranges::find(UpgradeSkillIDs, skill[0], &SkillData::nSkillID);
        if (known == UpgradeSkillIDs.end()) UpgradeSkillIDs.push_back({skill[0], skill[1]});
        else known->nSkillLevel = std::max(known->nSkillLevel, skill[1]);
    }
    // Core skills count only for a weapon in a fitted position. They are appended as they are, not
    // merged with the entries above.
    if (nWeaponFitPos == 0) return;
    for (const auto& [skill, level] : WeaponInfo->dicCoreSkill) UpgradeSkillIDs.push_back({skill, level});
}

Ptr<Character> ServerWeaponData::FindOwner() const {
    // Looked up anew on each call and null once the owner is gone, or if the id belongs to
    // something other than a Character. Callers must check.
    return GameEntry::Entity->Find(OwnerId).As<Character>();
}

static Ptr<ServerWeapon> FindEntity(int32_t id) { return GameEntry::Entity->Find(id).As<ServerWeapon>(); }

void ServerWeaponData::SetCurrentWeaponPoint(int32_t point) {
    if (m_CurrentWeaponPoint == point) return;
    // Stored even if owner or entity is missing, because ServerWeapon::OnShow reads it when the
    // weapon appears later. It must also precede Attach, as OnAttachTo chooses pose and scale by
    // it.
    m_CurrentWeaponPoint = point;
    const Ptr<Character> owner = FindOwner();
    if (!owner || !FindEntity(EntityId)) return;
    CheckCanShow();
    GameEntry::Entity->Attach(EntityId, OwnerId, owner->GetHitPoint(point));
}

float ServerWeaponData::GetScale() const {
    // The carried point is asked first, so its scale wins if both points are the same. At a point
    // that is neither of the two the scale is 1.
    if (m_CurrentWeaponPoint == m_Point) return ScaleOf(m_ScalePoint, OwnerJob);
    return m_CurrentWeaponPoint == m_FirePoint ? ScaleOf(m_ScaleFirePoint, OwnerJob) : 1;
}

void ServerWeaponData::CheckCanShow() {
    const Ptr<ServerWeapon> weapon = FindEntity(EntityId);
    if (!weapon) return;
    weapon->CheckCanShow();
    // Away from the fire point no firing clip may run on, so the model goes back to its first
    // frame.
    if (m_CurrentWeaponPoint != m_FirePoint) weapon->StopAnimation();
}

void ServerWeaponData::PlayAnimation(const std::string& clip, float delay) {
    if (const Ptr<ServerWeapon> weapon = FindEntity(EntityId)) weapon->PlayAnimationDelay(clip, delay);
}

// Entries read "skill|base|needed stars", and the last one unlocked is returned. It counts those
// unlocked and uses the count as an index, so the list must be ordered by rising stars. With
// "1101|1|1" and "1102|4|4", five stars unlock both and give the second. If none is unlocked the
// result is empty.
std::string ServerWeaponData::GetWeaponLvByCurLv(int32_t stars) const {
    size_t unlocked = 0;
    for (const std::string& level : Skill_ID) {
        const std::vector<int32_t> numbers = OtherTool::SplitToInt(level, "|");
        if (numbers.size() >= 3 && numbers[2] <= stars) ++unlocked;
    }
    return unlocked > 0 ? Skill_ID[unlocked - 1] : "";
}

int32_t ServerWeaponData::GetSkillId() {
    const int32_t stars = WeaponInfo ? WeaponInfo->nStar : 0;
    const std::vector<int32_t> numbers = OtherTool::SplitToInt(GetWeaponLvByCurLv(stars), "|");
    // Also catches the empty text returned when nothing is unlocked yet; 0 then means no skill.
    if (numbers.size() < 2) return 0;
    const Ptr<Character> owner = FindOwner();
    const Ptr<Skill> skill = owner && owner->GetSkills() ? owner->GetSkills()->GetSkill(numbers[0]) : nullptr;
    // The level counts from the entry's second number: five stars with a base of 4 give 5 - 4 + 1
    // = 2. The id is returned even if the owner does not have the skill.
    if (skill) skill->SetSkillLevel(stars - numbers[1] + 1);  // each time: two weapons may share it
    return numbers[0];
}

void ServerWeaponData::OnChange() {
    const Ptr<Character> owner = FindOwner();
    if (!owner) return;
    // ServerWeapon::CheckCanShow compares with this index, so what is visible follows at its next
    // call, not here.
    owner->GetCharacterData()->SetCurrUseMainWeapon(MainWeaponIndex);
    ShowChangeEffect(*owner);
}

void ServerWeaponData::LendPassiveSkills(bool isLent) const {
    const Ptr<Character> owner = FindOwner();
    const Ptr<SkillController> skills = owner ? owner->GetSkills() : nullptr;
    if (!skills) return;
    PassiveSkillManager& passives = *skills->GetPassiveSkillManager();
    // Taking back uses the same list as lending, so UpgradeSkillIDs must not change in between, or
    // skills would stay behind.
    if (isLent) passives.AddPassiveSkill(UpgradeSkillIDs, PassiveSkillType::Weapon);
    else passives.RemoveSkill(UpgradeSkillIDs);
}

void ServerWeaponData::ShowChangeEffect(Character& character) const {
    GameEntry::Effect->ShowCommonFollowEffect(
        AssetUtility::Effect::GetEffectPrefabPath("CommonEffect/Effect_ChangeWeapon"), character, 2);
}

// ---- as it is seen ----

const ClassOf<ServerWeapon, Entity> ServerWeapon::s_Class{
    "ServerWeapon",
    Property("ServerWeaponData", &ServerWeapon::GetServerWeaponData),
    Property("Point", &ServerWeapon::GetPoint),
    Property("WeaponLight", &ServerWeapon::GetWeaponLight),
    Method("CheckCanShow", &ServerWeapon::CheckCanShow),
    Method("PlayAnimationDelay", &ServerWeapon::PlayAnimationDelay),
};

void ServerWeapon::OnInit(const Value& userData) {
    Entity::OnInit(userData);
    // A model may lack the animation, and the code that plays or stops clips checks for that.
    if (const Ptr<Object> model = GetObject().FindChild("Model")) m_Animation = model->Get<Animation>();
    m_Point = GetObject().Find("Point_F_Weapon");
    m_WeaponLight = GetObject().Find("Weapon_Light");
    // The light starts switched off.
    if (m_WeaponLight) m_WeaponLight->SetActive(false);
}

void ServerWeapon::OnShow(const Value& userData) {
    Entity::OnShow(userData);
    m_Data = userData.Find<game::ServerWeaponData>();
    if (m_Data) m_Owner = GameEntry::Entity->Find(m_Data->OwnerId).As<Character>();
    // Without an owner there is nothing to attach it to, so the weapon hides itself at once.
    if (!m_Owner) return GameEntry::Entity->Hide(*this);
    // Needs m_Data to be set already, because OnAttachTo reads it without a check.
    GameEntry::Entity->Attach(GetId(), m_Owner->GetId(),
                              m_Owner->GetHitPoint(m_Data->GetCurrentWeaponPoint()));
    CheckCanShow();
    m_Owner->HideNewParts();
    GetObject().SetTreeLayer(layers::Player);
}

void ServerWeapon::OnAttachTo(EntityLogic& parent, Object& parentTransform, const Value& userData) {
    Entity::OnAttachTo(parent, parentTransform, userData);
    // The configured position and rotation are meant for carrying; at another point the weapon
    // sits exactly on it, and only the scale differs.
    const bool isCarried = m_Data->GetCurrentWeaponPoint() == m_Data->m_Point;
    GetObject().SetLocalPose(isCarried ? m_Data->Position : Vec3{},
                             FromEuler(isCarried ? m_Data->Rotation : Vec3{}),
                             Vec3{1, 1, 1} * m_Data->GetScale());
}

void ServerWeapon::OnHide(bool isShutdown, const Value& userData) {
    Entity::OnHide(isShutdown, userData);
    // Clears the owner's reference only if it still means this weapon; another one may have taken
    // its place by then.
    if (m_Owner && m_Owner->ServerWeapon.Is(this)) m_Owner->ServerWeapon = nullptr;
}

void ServerWeapon::CheckCanShow() {
    if (!m_Owner || !m_Data) return;
    const bool isInUse = m_Owner->GetCharacterData()->GetCurrUseMainWeapon() == m_Data->MainWeaponIndex;
    SetVisible(isInUse);
    // A weapon not in use leaves the reference alone, so the order in which an owner's weapons are
    // checked does not matter.
    if (isInUse) m_Owner->ServerWeapon = this;
}

void ServerWeapon::StopAnimation() {
    // Also drops a clip that is still waiting for its delay, which would otherwise start after the
    // stop.
    m_Playing.Stop();
    const Ptr<ClipState> clip = m_Animation ? m_Animation->GetClip(m_Clip) : nullptr;
    if (!clip) return;
    m_Animation->Play(m_Clip);  // also one that is over
    clip->SetTime(0);
    // Puts the pose at time 0 onto the model before everything stops; without it the weapon would
    // stay frozen in the middle of its movement.
    m_Animation->Sample();
    m_Animation->StopAll();
}

void ServerWeapon::PlayAnimationDelay(const std::string& clip, float delay) {
    // A new request replaces one that is still waiting, so two delayed clips do not overlap.
    m_Playing.Stop();
    if (m_Animation && IsAvailable()) m_Playing = StartRoutine(PlayLater(clip, delay));
}

// Takes the name by value, because the routine outlives the call that started it and a reference
// could be dead after the wait.
Routine ServerWeapon::PlayLater(std::string clip, float delay) {
    if (delay > 0) co_await Seconds(delay);
    // Remembers the name as it starts the clip, so that StopAnimation knows which one to set back.
    m_Animation->Play(m_Clip = clip);
}

}  // namespace game
