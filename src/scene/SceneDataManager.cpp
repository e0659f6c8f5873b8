/*
 * Runs a level from its table rows: InitData picks the level, InitSceneData the map with its
 * trigger volumes, StartScript begins the scripts, and ClearData takes it all down again. Volumes,
 * units, scripts and preloads are kept by members of their own, to which most calls are passed on,
 * while events switch the flags inherited from LevelState. Level and map must be set before
 * StartScript, which otherwise does nothing. OnUpdate ends a clearing, then runs the scripts and
 * counts frames.
 */
#include "scene/SceneDataManager.h"

#include "base/Log.h"
#include "character/Character.h"
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "combat/WeaponComponent.h"
#include "common/AssetUtility.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/OtherTool.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SceneTables.h"
#include "config/tables/SkillTables.h"
#include "core/PlainMembers.h"
#include "framework/BaseModule.h"
#include "framework/EventModule.h"
#include "scene/CameraComponent.h"

namespace game {
namespace {

constexpr float kMeasureTime = 0.5f;  // seconds of each count of frames

// Scripts bring the rows along, which then stay, like those of the tables; the same ones only once.
Ptr<LevelScriptBase> DoRows(SceneDataManager& level, const std::vector<ScriptRow>& rows, int32_t stage) {
    // Never freed, so the rows last as long as the program. Each list sits behind its own pointer,
    // so it does not move when the outer vector grows.
    static auto& kept = *new std::vector<std::unique_ptr<List<ScriptRow>>>;
    // Compared row by row, so a script that brings equal rows again gets the first list back and
    // memory does not grow with each call.
    auto own =
        std::ranges::find_if(kept, [&](const auto& known) { return std::ranges::equal(*known, rows); });
    if (own == kept.end()) {
        // Inserting may invalidate the old iterator; the returned one points at the new, still
        // empty list.
        own = kept.insert(own, std::make_unique<List<ScriptRow>>());
        for (const ScriptRow& row : rows) (*own)->push_back(row);
    }
    // The table object is new on each call, even when the rows are shared, so two runs of the same
    // rows are separate scripts.
    return level.DoLevelScripts(new LevelScriptTable(**own), stage);
}

// One of the ways in which scripts spawn by a row's number: the arguments after the place.
template <class... A>
Member SpawnForm() {
    // A function pointer carries no default arguments, so each length of the argument list needs a
    // form of its own. The plus sign turns the lambda into such a pointer.
    return Method(
        "SpawnSceneUnit", +[](SceneDataManager& self, int32_t row, const SceneDataManager::Place& place,
                              A... rest) { return self.GetUnits().Spawn(row, place, rest...); });
}

}  // namespace

// With the type as a template argument, each kind of unit can be registered below as a method of
// its own without a separate body.
template <SceneUnitType type>
int32_t SceneDataManager::SpawnAs(const Place& place, const SceneUnitRow& row, int32_t label,
                                  int32_t serverId) {
    return m_Units.SpawnAs(type, row, place, label, false, serverId);
}

// Several names stand more than once, each time with other arguments; SpawnSceneUnit has five
// forms. Lambdas stand where a call goes to a member object, drops an argument or needs a second
// step.
const ClassOf<SceneDataManager, Module> SceneDataManager::s_Class{
    "SceneDataManager",
    Method(
        "ClearData",
        +[](SceneDataManager& self) {
            // By itself ClearData leaves EndClearing to the next OnUpdate.
            self.ClearData();
            self.m_Units.EndClearing();  // scripts may begin the next level at once
        }),
    Method("InitData", &SceneDataManager::InitData),
    Method("InitSceneData", &SceneDataManager::InitSceneData),
    Method("StartScript", &SceneDataManager::StartScript),
    Method("ClearSkills", &SceneDataManager::ClearSkills),
    Method("ResetPlayerSkill", &SceneDataManager::ResetPlayerSkill),
    Method("PreLoadPlayerSkill", &SceneDataManager::PreLoadPlayerSkill),
    Method("PreLoadLevelCharacter", &SceneDataManager::PreLoadLevelCharacter),
    Method("IsAllPreLoadFinished", &SceneDataManager::IsAllPreLoadFinished),
    Method("ClearAllPreLoad", &SceneDataManager::ClearAllPreLoad),
    Method(
        "TryLoadAsset", +[](SceneDataManager& self, const std::string& key,
                            const std::string& /*module*/) { return self.m_Preloads.TryLoad(key); }),
    Method(
        "IsHavePreLoadInfo",
        +[](SceneDataManager& self, const std::string& key) { return self.m_Preloads.Has(key); }),
    Method(
        "AddPreLoadInfo", +[](SceneDataManager& self, const std::string& key) { self.m_Preloads.Add(key); }),
    Method(
        "FinishPreLoadInfo", +[](SceneDataManager& self, const std::string& key,
                                 const Value& asset) { self.m_Preloads.Finish(key, asset); }),
    Method("GetCurrentLevelData", &SceneDataManager::GetCurrentLevelData),
    Method("GetCurrentSceneData", &SceneDataManager::GetCurrentSceneData),
    Property("HidePet", &SceneDataManager::HidePet),
    Property("CanDash", &SceneDataManager::CanDash),
    Property("HideOtherCameraShock", &SceneDataManager::HideOtherCameraShock),
    Method("GetBronPosition", &SceneDataManager::GetBronPosition),
    Property("RelivePoint", &SceneDataManager::GetRelivePoint),
    Method("GetMonsterId", &SceneDataManager::GetMonsterId),
    Method("GetStoryId", &SceneDataManager::GetStoryId),
    Field("CustomFaceType", &SceneDataManager::m_CustomFaceType),
    Method("SetCustomFaceType", &SceneDataManager::SetCustomFaceType),
    Method("GetCustomFaceTypeByLabel", &SceneDataManager::GetCustomFaceTypeByLabel),
    Method("SetCharacterSpeed", &SceneDataManager::SetCharacterSpeed),
    Method("GetCharacterSpeed", &SceneDataManager::GetCharacterSpeed),
    Method("SetSceneUnitSpeed", &SceneDataManager::SetSceneUnitSpeed),
    Method("GetSceneUnitSpeed", &SceneDataManager::GetSceneUnitSpeed),
    Method("ResetPlayerState", &SceneDataManager::ResetPlayerState),

    Method("DoLevelScriptGroup", &SceneDataManager::DoLevelScriptGroup),
    Method("DoLevelScripts", &SceneDataManager::DoLevelScripts),
    Method("DoLevelScripts", &DoRows),
    Method(
        "InitAllScripts", +[](SceneDataManager&) {}),  // the kinds are always known
    Method("UpdateScripts", &SceneDataManager::UpdateScripts),
    Method(
        "ChangeLevelScriptStage", +[](SceneDataManager&, LevelScriptBase& script) { script.ChangeToNext(); }),
    Method(
        "GoToNextLevelScriptStage", +[](SceneDataManager&, LevelScriptBase& script) { script.GoToNext(); }),
    Method("StopLevelScriptStage", &SceneDataManager::StopLevelScriptStage),
    Method(
        "StopLevelScriptStage",
        +[](SceneDataManager&, Ptr<LevelScriptBase> script) {
            if (script) script->StopSelf();  // it may have ended long ago
        }),
    Method("ClearScripts", &SceneDataManager::ClearScripts),
    Method("GetScriptGroupId", &SceneDataManager::GetScriptGroupId),
    Method("ExecuteScript", &SceneDataManager::ExecuteScript),

    Method("InitTrigger", &SceneDataManager::InitTrigger),
    Method("GetTriggerObjById", &SceneDataManager::GetTriggerObjById),
    Method("ProgressNodeLock",
           Overload<int32_t, int32_t, bool, bool, int32_t, bool>(&SceneDataManager::ProgressNodeLock)),
    Method("ProgressNodeLock",
           Overload<Character&, int32_t, Vec3, Vec3>(&SceneDataManager::ProgressNodeLock)),
    Method("ProgressNodeLock", Overload<Ptr<Character>, int32_t, float, float, float, float, float, float>(
                                   &SceneDataManager::ProgressNodeLock)),
    Method("GetNodeLock", &SceneDataManager::GetNodeLock),
    Method("GetAllWallTags", &SceneDataManager::GetAllWallTags),
    Method("ClearSceneLock", &SceneDataManager::ClearSceneLock),
    Method("ClearCharacterLock", Overload<>(&SceneDataManager::ClearCharacterLock)),
    Method("ClearCharacterLock", Overload<Character&>(&SceneDataManager::ClearCharacterLock)),
    Method("ClearTriggers", &SceneDataManager::ClearTriggers),

    SpawnForm<>(),
    SpawnForm<int32_t>(),
    SpawnForm<int32_t, bool>(),
    SpawnForm<int32_t, bool, int32_t>(),
    Method("SpawnSceneUnit", &SceneDataManager::SpawnWithData),
    Method("SpawnSceneUnit_OnlyShow", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_OnlyShow>),
    Method("SpawnSceneUnit_Crush", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_Crush>),
    Method("SceneUnit_Interactive", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_Interactive>),
    Method("SpawnSceneUnit_Trap", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_Trap>),
    Method("SpawnSceneUnit_Vehicle", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_Vehicle>),
    Method("SpawnSceneUnit_Occupy", &SceneDataManager::SpawnAs<SceneUnitType::SceneUnit_Occupy>),
    Method("SpawnSceneUnit_AutoPickup", &SceneDataManager::SpawnAutoPickup),
    Method("SpawnSceneUnit_Pickup", &SceneDataManager::SpawnSceneUnit_Pickup),
    Method("SpawnSceneUnit_DropAndDestory", &SceneDataManager::SpawnSceneUnit_DropAndDestory),
    Method("HideSceneUnit", &SceneDataManager::HideSceneUnit),
    Method("HideSceneUnitDelay", &SceneDataManager::HideSceneUnitDelay),
    Method(
        "ClearSceneUnitData",
        +[](SceneDataManager& self) {
            // Both steps at once, as for ClearData above, so that a script can spawn right after
            // this call.
            self.m_Units.Clear();
            self.m_Units.EndClearing();
        }),
    Method("ClearSceneUnitDataByType", &SceneDataManager::ClearSceneUnitDataByType),
    Method("GetAllSceneUnit", &SceneDataManager::GetAllSceneUnit),
    Method("GetAllSceneUnitData", &SceneDataManager::GetAllSceneUnitData),

    Field("PauseGame", &SceneDataManager::PauseGame),
    Field("PauseScript", &SceneDataManager::PauseScript),
    Field("IsGameStart", &SceneDataManager::IsGameStart),
    Field("IsStopInput", &SceneDataManager::IsStopInput),
    Field("IsStopAllAI", &SceneDataManager::IsStopAllAI),
    Field("IsStopPlayerAI", &SceneDataManager::IsStopPlayerAI),
    Field("IsStopMonsterAI", &SceneDataManager::IsStopMonsterAI),
    Field("IsStopAI_InCamera", &SceneDataManager::IsStopAI_InCamera),
    Field("ShowAutoFightButton", &SceneDataManager::ShowAutoFightButton),
    Field("AutoFindPoint", &SceneDataManager::AutoFindPoint),
    Field("PauseProcedure", &SceneDataManager::PauseProcedure),
    Field("AutoFight", &SceneDataManager::AutoFight),
    Field("IsUseLuaScript", &SceneDataManager::IsUseLuaScript),
    Field("RecommendPower", &SceneDataManager::RecommendPower),
    Property("CurrentFPS", &SceneDataManager::GetCurrentFPS),

    // For the developers' keys.
    Property("EnableF", &SceneDataManager::IsEnableF),
    Field("怪物表Id_按Z键", &SceneDataManager::m_KeyMonster),
    Field("标签", &SceneDataManager::m_KeyLabel),
    Field("出生位置", &SceneDataManager::m_KeyPlace),
    Field("脚本类型_按F键", &SceneDataManager::m_KeyScript),
    Field("Num1", &SceneDataManager::m_Num1),
    Field("Num2", &SceneDataManager::m_Num2),
    Field("Num3", &SceneDataManager::m_Num3),
    Field("Num4", &SceneDataManager::m_Num4),
    Field("Num5", &SceneDataManager::m_Num5),
    Field("Num6", &SceneDataManager::m_Num6),
    Field("脚本表名_按N键", &SceneDataManager::m_KeyTable),
};

void SceneDataManager::OnCreated() {
    Hear(EVENT_FIGHT_GAME_STOPINPUT, &SceneDataManager::OnStopInput);
    Hear(EVENT_FIGHT_GAME_STOPAI, &SceneDataManager::OnHandleStopAI);
    Hear(EVENT_FIGHT_UIINPUT_AUTO_BATTLE, &SceneDataManager::OnAutoFight);
    Hear(EVENT_FIGHT_IS_Show_AutoFightBtn, &SceneDataManager::OnShowAutoFightButton);
    Hear(EVENT_SCENEUNIT_STATE_CHANGE, &SceneDataManager::OnSceneUnitState);
}

void SceneDataManager::OnStart() {
    const Ptr<EventModule> events = GetModule<EventModule>();
    // Without the event module none of the three is heard; the fight events of OnCreated do not
    // depend on it.
    if (!events) return;
    events->Subscribe(kDeveloperCommand, On(&SceneDataManager::OnHandleSettingChange, this));
    events->Subscribe(kEntityShowFailed, On(&SceneDataManager::OnShowFailed, this));
    events->Subscribe(kSceneLoaded, On(&SceneDataManager::OnSceneLoaded, this));
}

// Each kind of stop has its own flag, so lifting one leaves the others: after -1 with stop and 0
// without, IsStopAllAI is still true. Any other number changes nothing here.
void SceneDataManager::OnHandleStopAI(const StopAIInfo& info) {
    switch (info.StopType) {
        case 0: IsStopPlayerAI = info.IsStop; break;
        case -1: IsStopAllAI = info.IsStop; break;
        case -2: IsStopMonsterAI = info.IsStop; break;
        case -3: IsStopAI_InCamera = info.IsStop; break;
    }
}

void SceneDataManager::OnUpdate() {
    // Must come before the scripts of this frame, which may spawn units for the new level.
    m_Units.EndClearing();  // whatever went with the old level has gone
    if (IsEnableF()) ReadDeveloperKeys();
    if (GetWorld().GetInput().WentUp(Key::KeypadEnter)) ToggleInterface();
    // Scripts get the game's frame time, whereas the frame rate below is measured in unscaled
    // time, so that slow motion does not distort it.
    UpdateScripts(GetWorld().GetClock().m_FrameTime);
    MeasureFrameRate();
}

// Adds up frames and their time until the span is used up, then divides. Frames of 0.02 seconds
// fill 0.5 seconds after about 25 of them, which gives 25 / 0.5 = 50.
void SceneDataManager::MeasureFrameRate() {
    const float seconds = GetWorld().GetClock().m_UnscaledFrameTime;
    ++m_Frames;
    m_Accumulator += seconds;
    m_TimeLeft -= seconds;
    if (m_TimeLeft > 0) return;
    // The check avoids a division by zero if no time has passed since the last count.
    m_CurrentFPS = m_Accumulator > 0 ? static_cast<float>(m_Frames) / m_Accumulator : 0;
    m_Frames = 0;
    m_Accumulator = 0;
    // Adding instead of setting carries the overshoot along: with -0.1 left, the next span is 0.4.
    // After a long hitch several single frames may each end a count until the debt is paid.
    m_TimeLeft += kMeasureTime;
}

void SceneDataManager::InitData(int32_t levelId) {
    // An unknown id leaves no level at all instead of the former one; the camera is then not
    // touched.
    m_Level = DataConfigLevelConfigInfoList::Singleton().GetInfoById(levelId);
    if (m_Level) GameEntry::Camera->SetMainCityCamera();
}

void SceneDataManager::InitSceneData(int32_t mapId) {
    m_Map = DataConfigSceneDataList::Singleton().GetSceneData(mapId);
    if (!m_Map) return;
    // The first path point becomes the place of revival. A map without path points leaves the
    // former value.
    if (!m_Map->PathFindPos.empty()) RelivePoint = m_Map->PathFindPos[0];
    InitTrigger();
}

void SceneDataManager::InitTrigger() {
    // May be called again for the same map, since AddTriggers passes over volumes that still
    // stand.
    if (m_Map) m_Volumes.AddTriggers(*m_Map);
}

void SceneDataManager::LeaveSceneData(int32_t mapId) {
    const ConfigModel::SceneData* map = DataConfigSceneDataList::Singleton().GetSceneData(mapId);
    // The level's common map keeps its volumes when it is left: with COMMON_MAP_ID 5, leaving map
    // 5 removes nothing, leaving map 6 removes the volumes of 6. The present map is not changed
    // here.
    if (map && m_Level && m_Level->COMMON_MAP_ID != mapId) m_Volumes.RemoveTriggers(*map);
}

void SceneDataManager::StartScript(int32_t) {
    // The argument is not used; the level's own table starts with group 0. Without a level, a
    // script table or a map nothing starts.
    if (m_Level && !m_Level->SCRIPT_ID.empty() && m_Map) DoLevelScriptGroup(m_Level->SCRIPT_ID, 0);
}

// Level and map rows go first, then what was built from them. Preloaded assets are not dropped
// here, and the clearing of the units is only finished by EndClearing.
void SceneDataManager::ClearData() {
    ClearState();
    // Ends the waits of HideSceneUnitDelay, which would otherwise go on into the next level and
    // hide units there by an old number.
    GetWorld().StopRoutines(*this);
    // GetStoryId fills this once and then keeps it, so the next level would be given the stories
    // of this one.
    m_Stories.reset();
    RelivePoint.reset();
    ClearSceneLock();
    ClearCharacterLock();
    ClearTriggers();
    m_Units.Clear();
    ClearScripts();
    // Happens in Lua mode too, where ClearScripts only sends an event.
    m_Scripts.ForgetTables();
    GameEntry::Base->ResetGameSpeed();  // a level may end in slow motion
}

// Turns a letter and a place, counted from 1, into a monster's id. With Monster_M as
// "101|102|103", "M2" gives 102, while "M0" and "M4" give 0. Another first letter leaves the list
// empty and also gives 0.
int32_t SceneDataManager::GetMonsterId(std::string_view code) const {
    if (!m_Level || code.empty()) return 0;
    std::string_view list;
    switch (code[0]) {
        case 'M': list = m_Level->Monster_M; break;
        case 'J': list = m_Level->Monster_J; break;
        case 'B': list = m_Level->Monster_B; break;
        case 'N': list = m_Level->Monster_N; break;
    }
    const std::vector<int32_t> monsters = OtherTool::SplitToInt(list, "|");
    const int32_t place = StringUtil::ToInt(code.substr(1));
    // The sign is tested before the cast, because a negative number would become a huge unsigned
    // one. It also keeps the index below from going under 0.
    const bool isListed = place > 0 && static_cast<size_t>(place) <= monsters.size();
    return isListed ? monsters[static_cast<size_t>(place) - 1] : 0;
}

int32_t SceneDataManager::GetStoryId(const std::string& key) {
    if (!m_Level) return 0;
    // Read on the first request and kept until ClearData. The text "a&12|b&15" gives 12 for "a"
    // and 15 for "b"; an entry without a second part is left out, and of two equal keys the later
    // one counts.
    if (!m_Stories) {
        m_Stories.emplace();
        for (const auto& story : OtherTool::SplitToStringArrayList(m_Level->UISTORY_DATA, "|", "&"))
            if (story.size() > 1) (*m_Stories)[story[0]] = StringUtil::ToInt(story[1]);
    }
    const auto story = m_Stories->find(key);
    if (story != m_Stories->end()) return story->second;
    // Only a missing key is reported; without a level the answer is 0 without a word.
    LevelScriptBase::Report("the level has no story " + key);
    return 0;
}

void SceneDataManager::DoLevelScriptGroup(std::string_view table, int32_t group) {
    // In Lua mode only the table's name goes out with the event; the group matters to the built-in
    // scripts alone.
    if (IsUseLuaScript) BGEvent.SendEvent(EVENT_SCENE_SCRIPT_DoLevelScriptGroup, table);
    else m_Scripts.StartTable(table, group);
}

Shared<LevelScriptTable> SceneDataManager::GetLevelScriptTable() {
    return m_Level ? m_Scripts.GetTable(m_Level->SCRIPT_ID) : nullptr;
}

void SceneDataManager::ClearScripts() {
    // Follows the same switch as DoLevelScriptGroup, so scripts are stopped on the side that
    // started them as long as the flag has not changed in between.
    if (IsUseLuaScript) BGEvent.SendEvent(EVENT_SCENE_SCRIPT_CLEARSCRIPT);
    else m_Scripts.StopAll();
}

void SceneDataManager::ResetPlayerSkill() {
    // PreLoadPlayerSkill goes through this list, so it must be filled before that call to have an
    // effect.
    m_SkillIDs = GameEntry::Character->GetMainPlayerCreateDataSkillId();
}

// Refills ammunition and MP to their maximum and ends the cool-downs of the player and his pet.
// Health is not changed.
void SceneDataManager::ResetPlayerState() {
    const Ptr<Character> player = GameEntry::Character->GetMainPlayer();
    if (!player) return;
    CharacterProperty& property = player->GetProperty();
    property.SetCurAmmu(property.GetMaxAmmu());
    property.SetCurMP(property.GetMaxMP());
    if (player->GetSkills()) player->GetSkills()->ResetAllSkillCD();
    const Ptr<CharacterPet> pet = player->GetPet();
    if (!pet) return;
    if (pet->GetSkills()) pet->GetSkills()->ResetAllSkillCD();
    // Sent whenever there is a pet, even one without skills of its own.
    BGEvent.SendEvent(EVENT_FIGHT_PET_CHANGETALENT_CD);
}

void SceneDataManager::OnSceneLoaded(const SceneLoaded& scene) {
    // The type is checked before the text is read, as a scene may come with no data or with data
    // of another kind.
    const bool isForLater = scene.m_Data.GetType() && scene.m_Data.GetType()->m_Kind == Kind::Text &&
                            scene.m_Data.ToText() == kForLater;
    // Such a scene is loaded ahead of its use and stays hidden until somebody activates it.
    if (isForLater && scene.m_Scene) scene.m_Scene->SetActive(false);
}

void SceneDataManager::OnSceneUnitState(const Value& argument) {
    const auto* info = argument.Find<const SceneUnitStateChangeInfo>();
    // Ignores an argument of another kind and a unit state that belongs to no known character.
    if (!info || !GameEntry::Character->GetCharacterDataByCharacterID(info->dwNpcId)) return;
    if (info->eState == SceneUnitStateChangeInfo::Drop) {
        // The weapon leaves the character as soon as the unit reports the drop.
        GameEntry::Weapon->RemoveWeapon(info->dwNpcId, false);
    } else if (info->eState == SceneUnitStateChangeInfo::PickUp) {
        const SceneUnitRow* row = DataConfigSceneUnitInfoList::Singleton().GetInfoById(info->nObjectId);
        // Row number 0 stands for no weapon, so picking up such a unit changes nothing here. A
        // weapon starts with the durability of the unit's row.
        if (row && row->WEAPON_ID != 0)
            GameEntry::Weapon->AddPickUpWeapon(info->dwNpcId, *row, row->Durability);
    }
}

int32_t SceneDataManager::SpawnSceneUnit_Pickup(const Place& place, const SceneUnitRow& row, bool isDropped,
                                                int32_t durability, int32_t label, int32_t serverId) {
    const Shared<SceneUnitData> data = new SceneUnit_PickupData(row, label, isDropped, durability);
    // The constructor does not take the server's number, so it is set before Spawn, and the unit
    // has it from the beginning.
    data->ServerId = serverId;
    return m_Units.Spawn<SceneUnit_Pickup>(place, data);
}

// The logic is the name of its class, such as "SceneUnit_Crush". Each is a new one.
int32_t SceneDataManager::SpawnWithData(const std::string& model, const std::string& logic,
                                        const Place& place, const Shared<SceneUnitData>& data, bool /*isNew*/,
                                        int32_t label) {
    // The class is looked up by its name among all that the world knows and must derive from
    // SceneUnit, so a new kind of unit needs no change here.
    for (const ClassInfo* known : GetWorld().GetClasses())
        if (known->m_Name == logic && known->Is(SceneUnit::s_Class) && data)
            return m_Units.Spawn(model, *known, place, data, label);
    // Reached for an unknown name, for a class that is no scene unit and for empty data. It throws
    // instead of returning a number that callers could take for a unit.
    throw std::invalid_argument("\"" + logic + "\" is nothing to spawn");
}

int32_t SceneDataManager::SpawnAutoPickup(const Place& place, const SceneUnitRow& row, bool isDropped,
                                          int32_t durability, int32_t label) {
    // Uses the same data as an ordinary pickup; only the logic class differs, and no server number
    // is set.
    return m_Units.Spawn<SceneUnit_AutoPickup>(place,
                                               new SceneUnit_PickupData(row, label, isDropped, durability));
}

int32_t SceneDataManager::SpawnSceneUnit_DropAndDestory(const Place& place, const SceneUnitRow& row,
                                                        int32_t label) {
    return m_Units.Spawn<SceneUnit_DropAndDestory>(place, new SceneUnit_DropAndDestoryData(row, label));
}

void SceneDataManager::HideSceneUnitDelay(int32_t entityId, float seconds, const Value& userData) {
    // Returns at once. The routine belongs to this module, which is why ClearData can stop it.
    StartRoutine(HideLater(entityId, seconds, userData));
}

// The user data is taken by value, because the routine goes on after the caller's reference may
// have ended.
Routine SceneDataManager::HideLater(int32_t entityId, float seconds, Value userData) {
    // Zero or a negative time hides the unit without any wait.
    if (seconds > 0) co_await Seconds(seconds);
    HideSceneUnit(entityId, userData);
}

void SceneDataManager::ProgressNodeLock(Character& character, int32_t type, Vec3 position, Vec3 scale) {
    // Type 0 removes the fighter's lock; place and size are then ignored. Any other type adds one
    // unless he already has it.
    if (type == 0) m_Volumes.RemoveCharacterLock(character);
    else m_Volumes.AddCharacterLock(character, type, position, scale);
}

void SceneDataManager::ProgressNodeLock(Ptr<Character> character, int32_t type, float x, float y, float z,
                                        float wide, float high, float deep) {
    // The six numbers are first the position, then the size. A missing character is passed over.
    if (character) ProgressNodeLock(*character, type, Vec3{x, y, z}, Vec3{wide, high, deep});
}

// Here type chooses the layer, or removal with 0, while lockType is the open side: 1 tags the left
// and 2 the right. The braces fill LockOptions by position, so their order must follow the order
// of its fields.
void SceneDataManager::ProgressNodeLock(int32_t id, int32_t type, bool isTrigger, bool updatePaths,
                                        int32_t lockType, bool destroyBullet) {
    // Removal needs a map as well, although only adding reads it.
    if (!m_Map) return;
    if (type == 0) m_Volumes.RemoveLock(id);
    else m_Volumes.AddLock(*m_Map, id, type, {isTrigger, updatePaths, lockType, destroyBullet});
}

// The effects of a skill's stages, and what its projectiles look like.
void SceneDataManager::PreLoadPlayerSkill() {
    const auto preload = [&](std::string_view effect) {
        // Rows without an effect are passed over, and TryLoad ignores a path that was asked for
        // already, so skills may share effects.
        if (!effect.empty()) m_Preloads.TryLoad(AssetUtility::Effect::GetEffectPrefabPath(effect));
    };
    // Goes from the skill to its group, from there to the stages, and from each stage to effects
    // and projectile. A missing row skips only its own branch.
    for (const int32_t id : m_SkillIDs) {
        const auto* skill = DataConfigSkillInfoInfoList::Singleton().GetSkillConfigByID(id);
        if (!skill) continue;
        const auto* stages =
            DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(skill->SKILL_GROUP);
        if (!stages) continue;
        for (const auto* stage : *stages) {
            // Only the first part of each entry names an effect: "a&1|b&2" preloads a and b.
            for (const auto& effect : OtherTool::SplitToStringArrayList(stage->EFFECT_ID, "|", "&"))
                preload(effect[0]);
            const auto* projectile =
                DataConfigProjectileInfoInfoList::Singleton().GetInfoById(stage->PROJECTILEINFO);
            // A stage need not have a projectile, so a missing row is no error.
            if (projectile) preload(projectile->PROJECTILE);
        }
    }
}

void SceneDataManager::PreLoadLevelCharacter(int32_t levelId) {
    // Looks the level up by the given id instead of using the present one, so it can run before
    // InitData.
    const auto* level = DataConfigLevelConfigInfoList::Singleton().GetInfoById(levelId);
    if (!level) return;
    // Most effects are first seen in the middle of a fight.
    for (const std::string& file : GetWorld().GetAssets().GetContent().List("Prefabs/EffectPrefab"))
        if (file.ends_with(".template")) m_Preloads.TryLoad("Assets/Asset/" + file);
    // The same four lists from which GetMonsterId picks, so any monster that it can name has its
    // model loaded ahead.
    for (const std::string_view list :
         {level->Monster_M, level->Monster_J, level->Monster_B, level->Monster_N})
        for (const int32_t id : OtherTool::SplitToInt(list, "|")) {
            const auto* monster = DataConfigMonsterInformationInfoList::Singleton().GetInfoById(id);
            // An id without a row is left out and does not hold up the others.
            if (!monster) continue;
            const auto* character =
                DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(monster->CHARACTER_ID);
            // Monsters that share a model lead to the same path, which is loaded once.
            if (character) m_Preloads.TryLoad(AssetUtility::Character::GetCharacterPath(character->MODEL_ID));
        }
}

void SceneExtension::StartLoadLevel(const std::string& procedure, int32_t levelId, int32_t mapIndex) {
    // Sends the three values as one text, so procedure "Battle" with level 12 and map 0 becomes
    // "Battle|12|0". Nothing is loaded here; that is left to whoever hears the event.
    BGEvent.SendEvent(EVENT_SCENE_LOADNEXTLEVEL,
                      procedure + "|" + std::to_string(levelId) + "|" + std::to_string(mapIndex));
}

void SceneExtension::BackToLogin() { BGEvent.SendEvent(EVENT_SCENE_BackToLogin); }

}  // namespace game
