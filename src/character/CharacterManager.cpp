/*
 * Creates, tracks and removes the characters of the game and publishes the manager's members by
 * name. Each kind has a Spawn method that finds its table row, fills its own type of data and
 * hands it with a Kind to the common Spawn, which copies the shared fields and calls Show. Show
 * enters the data in m_Characters, sets up its HUD entry, attributes and buffs, and then requests
 * the model. Removal goes the other way: the data leaves the table first, then its HUD entry and
 * entity go. A model that fails to load ends in the same removal, through the event subscribed to
 * in OnStart.
 */
#include "character/CharacterManager.h"

#include "buff/BuffManager.h"
#include "character/CreateCharacterData.h"
#include "character/kinds/Kinds.h"
#include "combat/SkillController.h"
#include "common/AssetUtility.h"
#include "common/Constant.h"
#include "common/GameEntry.h"
#include "common/GameEvent.h"
#include "common/Geometry.h"
#include "common/StringUtil.h"
#include "config/LuaTables.h"
#include "config/tables/CharacterTables.h"
#include "core/PlainMembers.h"
#include "engine/Layers.h"
#include "engine/model/MeshRenderer.h"
#include "framework/EventModule.h"
#include "framework/Events.h"
#include "framework/ResourceModule.h"
#include "framework/SettingModule.h"
#include "hud/UIHUDManager.h"
#include "scene/LevelState.h"
#include "schema/ConfigModel/LevelConfigInfo.h"

namespace game {

// Callers by name see the strings, so their spelling has to stay even if a C++ member is renamed.
// Overloaded members are entered once for each signature under one name, with Overload picking the
// one meant. A lambda stands where the arguments have to be checked or adapted before the member
// is called.
const ClassOf<CharacterManager, Module> CharacterManager::s_Class{
    "CharacterManager",
    Field("MainPlayerId", &CharacterManager::MainPlayerId),
    Field("MainPlayerCreateData", &CharacterManager::MainPlayerCreateData),
    Note<Ref<SkinnedRenderer>>("BaseTarget"),
    Note<Ref<Object>>("Character"),
    Function(
        "Singleton", +[] { return GameEntry::Character; }),
    Property("CharacetMainPlayerId", &CharacterManager::GetCharacetMainPlayerId),
    Method("ClearMainPlayerInfo", &CharacterManager::ClearMainPlayerInfo),
    Method("SpawnPlayer", &CharacterManager::SpawnPlayer),
    Method(
        "SpawnMonster",
        +[](CharacterManager& self, Ptr<CreateCharacterData> request) {
            // SpawnMonster takes a reference, so a null request has to be dropped here.
            if (request) self.SpawnMonster(*request);
        }),
    Method("SpawnSummoner", &CharacterManager::SpawnSummoner),
    Method("SpawnNpc", &CharacterManager::SpawnNpc),
    Method("SpawnPet", &CharacterManager::SpawnPet),
    Method("HideCharacter", Overload<int64_t>(&CharacterManager::HideCharacter)),
    Method("HideCharacter", Overload<CampType>(&CharacterManager::HideCharacter)),
    Method("HideEnemyCharacter", &CharacterManager::HideEnemyCharacter),
    Method("ClearAll", &CharacterManager::ClearAll),
    Method("ClearAllExceptSelf", &CharacterManager::ClearAllExceptSelf),
    Method("GetMainPlayer", &CharacterManager::GetMainPlayer),
    Method("GetMainPlayerData", &CharacterManager::GetMainPlayerData),
    Method("GetMainPlayerPet", &CharacterManager::GetMainPlayerPet),
    Method("GetMainPlayerPetData", &CharacterManager::GetMainPlayerPetData),
    Method("GetPetDataByMasterID", &CharacterManager::GetPetDataByMasterID),
    Method("GetCharacterDataByCharacterID", &CharacterManager::GetCharacterDataByCharacterID),
    Method("GetCharacterByCharacterID", &CharacterManager::GetCharacterByCharacterID),
    Method("GetCharacterByPlayerGuid", &CharacterManager::GetCharacterByPlayerGuid),
    Method("GetAllCharacterDatas", &CharacterManager::GetAllCharacterDatas),
    Method("GetCharacterDatasByType", &CharacterManager::GetCharacterDatasByType),
    Method("GetAllCharacters", &CharacterManager::GetAllCharacters),
    Method("GetAllMonsters", &CharacterManager::GetAllMonsters),
    Method("GetAllCharactersByCamp", &CharacterManager::GetAllCharactersByCamp),
    Method("GetIsHaveSummoner", &CharacterManager::GetIsHaveSummoner),
    Method("GetRandomRivalCampCharacterInAlert", &CharacterManager::GetRandomRivalCampCharacterInAlert),
    Method("GetCharacterIsInRect", &CharacterManager::GetCharacterIsInRect),
    Method("GetTargetIsInSkillArea", &CharacterManager::GetTargetIsInSkillArea),
    Method("GetForwardEntity", &CharacterManager::GetForwardEntity),
    Method("GetBackEntity", &CharacterManager::GetBackEntity),
    Method("GetAutoTurnEntity", &CharacterManager::GetAutoTurnEntity),
    Method("GetCharacterByLabel", &CharacterManager::GetCharacterByLabel),
    Method("GetCharacterDataByLabel", &CharacterManager::GetCharacterDataByLabel),
    Method("GetCharactersByLabel", &CharacterManager::GetCharactersByLabel),
    Method("GetMainPlayerCreateDataSkillId", &CharacterManager::GetMainPlayerCreateDataSkillId),
    Method("ChangeSkin", Overload<const std::string&>(&CharacterManager::ChangeSkin)),
    Method("ChangeSkin",
           Overload<const std::string&, const ChangeSkinData&, bool>(&CharacterManager::ChangeSkin)),
    Method("CleanSkin", &CharacterManager::CleanSkin),
    Method("ClearLoadSkin", &CharacterManager::ClearLoadSkin),
    Method("ChangeHandSkin",
           Overload<const std::string&, const std::string&, const std::string&, const std::string&>(
               &CharacterManager::ChangeHandSkin)),
    Method("ChangeHandSkin", Overload<const std::string&, const std::string&, const std::string&,
                                      CharacterData&, const std::string&>(&CharacterManager::ChangeHandSkin)),
    Method("ChangeHandSkin",
           Overload<const std::string&, const std::string&, const std::string&, const ChangeHandSkinData&,
                    bool, const std::string&>(&CharacterManager::ChangeHandSkin)),
    Method("CleanHandSkin", Overload<int32_t, const ChangeHandSkinData&>(&CharacterManager::CleanHandSkin)),
    Method("CleanHandSkin", Overload<const ChangeHandSkinData&>(&CharacterManager::CleanHandSkin)),
    Method(
        "RevertHand",
        +[](CharacterManager& self, int32_t slot, std::optional<ChangeHandSkinData> target,
            Ptr<Object> model) {
            // The model just decides whether anything happens; CleanHandSkin is told the slot and
            // the target.
            if (target && model) self.CleanHandSkin(slot, *target);
        }),
    Method("RefreshInfo", &CharacterManager::RefreshInfo),
    Method(
        "RefreshHandModel",
        +[](CharacterManager& self, std::optional<ChangeHandSkinData> target, std::optional<std::string> key,
            Ptr<Object> asset) {
            // Target and key are required, while the asset is passed on even when it is null.
            if (target && key) self.m_Hands.Wear(*target, *key, asset);
        }),
    Method(
        "InitSkinMesh", +[](CharacterManager&, Ptr<Object> /*model*/, int32_t /*entity*/) {}),
    Method(
        "ClearInitRender", +[](CharacterManager&, int32_t /*entity*/) {}),
    Method("ClearLoadHandSkin", &CharacterManager::ClearLoadHandSkin),
    Method("ClearLoadHandSkinExceptSelf", &CharacterManager::ClearLoadHandSkinExceptSelf),
    Method("ShowUIModel", &CharacterManager::ShowUIModel),
    Method("HideUIModel", &CharacterManager::HideUIModel),
    Method("ClearUIModel", &CharacterManager::ClearUIModel),
    Method("ClearUIModelExceptSelf", &CharacterManager::ClearUIModelExceptSelf),
    Method("GetUIModel", &CharacterManager::GetUIModel),
};

// The differences between kinds of character, so that Spawn and Show can treat them alike. Most
// Spawn methods fill one by position, so a member inserted in the middle would shift their values;
// add new ones at the end with a default.
struct CharacterManager::Kind {
    // Held by reference, so the ClassInfo must outlive the Kind, as the static s_Class objects do.
    const ClassInfo& m_Logic;
    int32_t m_Layer;
    bool m_HasOwnLayer = false;  // a request may choose another
    // Lowers the yaw to 180 or less before the side is chosen.
    bool m_FoldsYaw = false;
    // When set, Spawn also leaves data->Rotation alone, and the pose decides just the Direction.
    bool m_HasFightValues = false;  // ammunition, AI, profession
    // Without this the BuffList of the request is not applied.
    bool m_HasBuffs = false;
    bool m_IsPerson = false;  // who has neither skills nor attributes
};

namespace {

constexpr int kPriority = 90;
using Monsters = DataConfigMonsterInformationInfoList;

// Where a new character stands and how it is turned.
struct Pose {
    // The rotation is in Euler degrees; its y is the yaw that Spawn folds and FindSide reads.
    Vec3 m_Position, m_Rotation;
};

template <class T>
Shared<T> MakeData(const CreateCharacterData& request) {
    const Shared<T> data = new T;
    // An id from the request is kept, so a second spawn with the same id replaces the first
    // character in Show. Without one a new id is generated.
    data->CharacterID =
        request.dwNpcId ? static_cast<int64_t>(*request.dwNpcId) : EntityExtension::GenerateCharacterId();
    return data;
}

template <class Rows>
auto FindRow(const char* kind, int32_t id) {
    // A missing row is logged here, so callers simply return on null and nothing is spawned.
    const auto row = Rows::Singleton().GetInfoById(id);
    if (!row) LogError(std::string("there is no ") + kind + " " + std::to_string(id));
    return row;
}

// Tries three sources in turn: a transform from the scene, a point on the ground at the requested
// X and Z, and last the birth position of the level.
Pose FindPose(const CreateCharacterData& request) {
    const auto read = [](const ConfigModel::SceneTransform& place) {
        const auto [position, rotation, scale] = OtherTool::GetPosAndRotationAndScale(place);
        return Pose{position, rotation};
    };
    if (request.sceneTransform) {
        Pose pose = read(*request.sceneTransform);
        // A zero vector means that no facing was asked for, and the rotation of the transform
        // stays.
        if (request.fFaceDir != Vec3{}) pose.m_Rotation = ToEuler(LookAlong(request.fFaceDir));
        return pose;
    }
    if (request.fPos_X) {
        // X and Z belong together: with X set and Z empty, value() throws. The height comes from
        // the ground that is found, and the rotation stays zero, which FindSide takes as right
        // unless the level says otherwise.
        const auto [isGround, point] = OtherTool::GetPointOnGround(*request.fPos_X, request.fPos_Z.value());
        if (isGround) return {point, {}};
    }
    // Also reached when X and Z were given but no ground was found there.
    return read(LevelState::Get().GetBronPosition());
}

CharacterDirection FindSide(Vec3 rotation, int32_t label) {
    // A rule of the level for this label goes before the rotation.
    const SceneCharacterFace rule = LevelState::Get().GetCustomFaceTypeByLabel(label);
    if (rule == SceneCharacterFace::Left) return CharacterDirection::Left;
    if (rule == SceneCharacterFace::Right) return CharacterDirection::Right;
    // Both ends count as right: 0, 90 and 180 face right, while 181 and -90 face left.
    return rotation.y >= 0 && rotation.y <= 180 ? CharacterDirection::Right : CharacterDirection::Left;
}

}  // namespace

// A request with an unknown profession is logged and dropped before the id is looked at; one with
// a valid profession but no id throws.
void CharacterManager::SpawnPlayer(CreateCharacterData& request) {
    const auto* profession =
        FindRow<DataConfigCharacterProfressionInfoInfoList>("profession", request.nProfressionId);
    if (!profession) return;
    // Checked before MakeData, which would otherwise make up an id for him.
    if (!request.dwNpcId) throw std::invalid_argument("a player is asked for without his id");
    const auto data = MakeData<CharacterPlayerData>(request);
    data->PlayerGuid = request.nRoleGuid;
    data->CharacterProfressionInfo = profession;
    data->PlayerVehicleSkills = request.GetVehicleSkills();
    data->Label = request.nLabel;
    data->IsOwner = request.bIsOwner;
    data->FightPower = request.nFightPower;
    data->ObjectWeaponId = request.nObjectWeaponId;
    data->BadgeId = request.nBadgeID;
    data->OrganizationInfo = request.strOrganizationInfo;
    data->SetAutoControl(request.bAutoControl);
    data->PortraitId = request.nPortraitId;
    data->Skin = request.strSkinAsset;
    // In order: class, default layer, whether the request may choose the layer, yaw folding, fight
    // values, buffs. The two kinds differ in their class alone.
    static const Kind kOwn{CharacterPlayer::s_Class, layers::Player, true, false, true, true};
    static const Kind kNet{CharacterPlayerNet::s_Class, layers::Player, true, false, true, true};
    // The owner gets CharacterPlayer even when the request is marked as a net character. Face and
    // speed rules are looked up under label 0, whatever nLabel says.
    Spawn(request.bIsNetCharacter && !request.bIsOwner ? kNet : kOwn, request, data, profession->CHARACTER_ID,
          0);
}

void CharacterManager::SpawnMonster(CreateCharacterData& request) {
    MonsterInformationInfo* row = FindRow<Monsters>("monster", request.nConfigId);
    if (!row) return;
    const auto data = MakeData<CharacterMonsterData>(request);
    data->MonsterInfo = row;
    data->Label = request.nLabel;
    data->Skin = request.strSkinAsset;
    // Without this row the portrait keeps its default; Spawn looks up the same row again and gives
    // up there.
    if (const auto* info = DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(row->CHARACTER_ID))
        data->PortraitId = StringUtil::ToInt(info->BOSS_HEADPORTRAIT);
    static const Kind kKind{CharacterMonster::s_Class, layers::Monster, true, true, true, true};
    Spawn(kKind, request, data, row->CHARACTER_ID, request.nLabel);
}

void CharacterManager::SpawnSummoner(CreateCharacterData& request) {
    // Summoned characters share the monster table, but get their own data type and class.
    MonsterInformationInfo* row = FindRow<Monsters>("monster", request.nConfigId);
    if (!row) return;
    const auto data = MakeData<CharacterSummonerData>(request);
    data->MonsterInfo = row;
    data->PortraitId = request.nPortraitId;
    data->BornEffect = request.bornEffect;
    data->BornAnim = request.bornAnimation;
    data->DestoryTime = request.destoryTime;
    // GetIsHaveSummoner matches on the entity id of this owner and skips data that has none.
    data->m_Owner = request.owner;
    data->SummonedBind = request.SummonedBind;
    data->SummonedDeathBind = request.SummonedDeathBind;
    // Unlike a monster, it cannot choose its layer and takes no buffs from the request.
    static const Kind kKind{CharacterSummoner::s_Class, layers::Monster, false, true, true, false};
    // The -1 stands for the missing face label and makes Spawn take the speed by the label of the
    // request.
    Spawn(kKind, request, data, row->CHARACTER_ID, -1);
}

void CharacterManager::SpawnNpc(CreateCharacterData& request) {
    NpcInformationInfo* row = FindRow<DataConfigNpcInformationInfoList>("person", request.nConfigId);
    if (!row) return;
    const auto data = MakeData<CharacterNpcData>(request);
    data->NpcInfo = row;
    data->Label = request.nLabel;
    data->IsOwner = request.bIsOwner;
    data->PortraitId = request.nPortraitId;
    // Members not named here keep false, so a person has a fixed layer and takes neither fight
    // values nor buffs.
    static const Kind kKind{.m_Logic = CharacterNpc::s_Class, .m_Layer = layers::Npc, .m_IsPerson = true};
    Spawn(kKind, request, data, row->CHARACTER_ID, request.nLabel);
}

void CharacterManager::SpawnPet(CreateCharacterData& request) {
    PetInformationInfo* row = FindRow<DataConfigPetInformationInfoList>("pet", request.nConfigId);
    if (!row) return;
    const auto data = MakeData<CharacterPetData>(request);
    data->PetInfo = row;
    data->Label = request.nLabel;
    data->IsOwner = request.bIsOwner;
    data->PortraitId = request.nPortraitId;
    // GetPetDataByMasterID searches for this value.
    data->MasterID = request.nMasterID;
    data->SetIsHide(request.bIsHide);
    data->SetTalentID(request.nTalentID);
    // A pet takes buffs but no fight values, so it keeps the full rotation of its pose.
    static const Kind kKind{CharacterPet::s_Class, layers::IgnoreAirWall, false, false, false, true};
    Spawn(kKind, request, data, row->CHARACTER_ID, request.nLabel);
}

// What all kinds take from the request.
void CharacterManager::Spawn(const Kind& kind, CreateCharacterData& request, Shared<CharacterData> data,
                             int32_t row, int32_t faceLabel) {
    // Checked before anything is entered in m_Characters, so a bad row leaves nothing to undo.
    data->CharacterInfo = DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(row);
    if (!data->CharacterInfo || data->CharacterInfo->MODEL_ID.empty())
        return LogError("character " + std::to_string(row) + " has no row or no model");
    Pose pose = FindPose(request);
    // FindSide knows no full turns: a yaw of 450 would count as left, but folded to 90 it is
    // right.
    if (kind.m_FoldsYaw)
        while (pose.m_Rotation.y > 180) pose.m_Rotation.y -= 360;
    data->Position = pose.m_Position;
    if (!kind.m_HasFightValues) data->Rotation = pose.m_Rotation;
    data->Direction = FindSide(pose.m_Rotation, faceLabel);
    // A request without a layer falls back to that of the kind, and a kind with a fixed layer
    // ignores the request.
    data->Layer = kind.m_HasOwnLayer ? request.nLayer.value_or(kind.m_Layer) : kind.m_Layer;
    // A summoned character with label 5 comes with faceLabel -1: its side is looked up under -1,
    // its speed under 5.
    data->ConstantSpeed =
        LevelState::Get().GetCharacterSpeed(faceLabel == -1 ? request.nLabel : faceLabel, 1);
    if (!kind.m_IsPerson) data->Skills = request.GetSkillDatas();
    data->CampType = request.campType;
    data->IsNetCharacter = request.bIsNetCharacter;
    data->SetWeaponInfos(request.weaponInfos.Get());
    data->CharacterName = request.strRoleName;
    data->Level = request.nLevel;
    data->DamageModulusType = request.damageModulusType;
    if (kind.m_HasFightValues) {
        data->AmmuRecoverInternal = request.AmmuRecoverInternal;
        data->CharacterAIID = request.nCharacterAIID;
        data->InitAIState = request.nAIInitState;
        data->ProfressionId = request.nProfressionId;
    }
    Show(kind, request, *data);
}

// The Shared held by Spawn keeps data alive to the end of this method, even if a listener takes it
// out of the table on the way.
void CharacterManager::Show(const Kind& kind, CreateCharacterData& request, CharacterData& data) {
    // Has to come before the new entry is made, because it searches by id and would remove the new
    // data instead. An unknown id does nothing.
    HideCharacter(data.CharacterID);  // whoever had this id
    // A new id for every show, so that a late failure of the earlier entity does not match this
    // data in OnShowFailed.
    data.EntityId = EntityExtension::GenerateSerialId();
    data.HUDInfo = new HUDInfo;
    m_Characters[data.CharacterID] = &data;
    // The type is checked as well, since persons and pets may also carry the owner flag and must
    // not become the main player.
    if (request.bIsOwner && dynamic_cast<CharacterPlayerData*>(&data)) m_MainPlayer = data.CharacterID;
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton())
        hud->AddHUDInfo(data.CharacterID, data.HUDInfo);
    data.InitCharacterProperty();
    data.InitBatAttr(kind.m_IsPerson ? OrderedMap<int32_t, double>() : request.GetAttributes());
    if (kind.m_HasBuffs)  // whoever hears of one may add to the list, or hide him
        for (const BuffAOIInfo& buff : std::vector(request.BuffList)) data.BuffManager->AddBuffNet(buff);
    // If he was hidden or replaced meanwhile, the table no longer holds this data. Going on would
    // show an entity that no entry leads to and that HideCharacter could not find.
    if (GetCharacterDataByCharacterID(data.CharacterID) != &data) return;

    std::string model(data.CharacterInfo->MODEL_ID);
    const ConfigModel::LevelConfigInfo* level = LevelState::Get().GetCurrentLevelData();
    const bool isPlayer = dynamic_cast<CharacterPlayerData*>(&data);
    // Suffixes are added in a fixed order: a MODEL_ID of Hero with MOD_TYPE Snow becomes
    // Hero_Snow, and with low models on, Hero_Snow_Low. The first applies to players alone, the
    // second to everyone.
    if (isPlayer && level && !level->MOD_TYPE.empty()) {
        const std::string its = model + "_" + std::string(level->MOD_TYPE);
        if (GameEntry::Resource->Has(AssetUtility::Character::GetCharacterPath(its))) model = its;
        else LogError("There is no figure " + its + " (MOD_TYPE of the level): he keeps his own");
    }
    // Tested on the name chosen so far; if there is no low version the full one is used without a
    // log entry.
    if (GameEntry::Setting->GetBool(Constant::Setting::LowModel) &&
        GameEntry::Resource->Has(AssetUtility::Character::GetCharacterPath(model + "_Low")))
        model += "_Low";
    // The data goes along as a plain pointer, and the entry in m_Characters is what keeps it alive
    // afterwards.
    GameEntry::Entity->Show(data.EntityId, kind.m_Logic, AssetUtility::Character::GetCharacterPath(model),
                            "Role", kPriority, true, &data);
}

// With what stands over it.
static void Remove(const CharacterData& data) {
    // Callers take the data out of m_Characters first and hold a Shared to it meanwhile, so
    // whatever reacts to the removal no longer finds him by id.
    if (const Ptr<UIHUDManager> hud = UIHUDManager::Singleton()) hud->RemoveHUDInfo(data.CharacterID);
    EntityExtension::TryHideEntity(data.EntityId);
    if (!data.m_Character) data.BuffManager->Shutdown();  // he was never shown, so nobody else ends them
}

void CharacterManager::OnStart() {
    GameEntry::Event->Subscribe(kEntityShowFailed, On(&CharacterManager::OnShowFailed, this));
}

void CharacterManager::OnShowFailed(const EntityShowFailed& failure) {
    // Walks a copy of the list, because HideCharacter erases from m_Characters. Failures of
    // entities that are not characters match nothing.
    for (const Shared<CharacterData>& data : GetAllCharacterDatas())
        if (data->EntityId == failure.m_Id) HideCharacter(data->CharacterID);
}

void CharacterManager::HideCharacter(int64_t character) {
    const auto found = m_Characters.find(character);
    if (found == m_Characters.end()) return;
    // Keeps the data alive past the erase, which may drop the last other reference while the steps
    // below still need its EntityId.
    const Shared<CharacterData> data = found->second;
    m_Characters.erase(character);
    Remove(*data);
    ClearCharacterSkin(data->EntityId);
    // This overload covers both hand slots of the entity.
    CleanHandSkin({data->EntityId});
    BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_TOP_UIUNIT, data->EntityId);
}

void CharacterManager::HideCharacter(CampType camp) {
    // Hides those hostile to the camp given, not its own members.
    const std::vector<Shared<CharacterData>> hostile = GetCharacterDatasByType(-2, camp);
    // Goes from last to first over a copy. Each id is looked up again, so one that vanished during
    // an earlier removal is passed over.
    for (auto data = hostile.rbegin(); data != hostile.rend(); ++data) HideCharacter((*data)->CharacterID);
}

void CharacterManager::HideEnemyCharacter() {
    if (const Ptr<CharacterData> player = GetMainPlayerData()) HideCharacter(player->CampType);
}

void CharacterManager::ClearAll() {
    // The table is emptied in one step before anyone is removed: code that runs during a removal
    // sees no half-cleared table, and a character spawned then goes into the new one and stays.
    const OrderedMap<int64_t, Shared<CharacterData>> all = std::exchange(m_Characters, {});
    for (const auto& [id, data] : all) Remove(*data);
    ClearLoadSkin();
    ClearLoadHandSkin();
}

void CharacterManager::ClearAllExceptSelf() {
    // Fetched before the table is swapped out, while a lookup can still find him.
    const Shared<CharacterData> player = static_cast<CharacterData*>(GetMainPlayerData());
    const OrderedMap<int64_t, Shared<CharacterData>> all = std::exchange(m_Characters, {});
    // Put back before the others go, so that he can be looked up during their removal.
    if (player) m_Characters[player->CharacterID] = player;
    for (const auto& [id, data] : all)
        if (data != player) Remove(*data);
    ClearLoadSkin();
    // Without a player there is no entity to spare, and 0 is passed.
    ClearLoadHandSkinExceptSelf(player ? player->EntityId : 0);
}

// Short form for the main player; without one nothing happens.
void CharacterManager::ChangeSkin(const std::string& skin) {
    if (const Ptr<CharacterData> player = GetMainPlayerData())
        ChangeSkin(skin, {player->EntityId}, player->IsOwner);
}

void CharacterManager::ChangeHandSkin(const std::string& mesh, const std::string& hidden,
                                      const std::string& model, const std::string& effect) {
    // Fills in the main player and goes on to the overload with CharacterData, which in turn calls
    // the one that works by entity id.
    if (const Ptr<CharacterData> player = GetMainPlayerData())
        ChangeHandSkin(mesh, hidden, model, *player, effect);
}

void CharacterManager::ChangeHandSkin(const std::string& mesh, const std::string& hidden,
                                      const std::string& model, CharacterData& character,
                                      const std::string& effect) {
    const Ptr<CharacterData> player = GetMainPlayerData();
    ChangeHandSkin(mesh, hidden, model, {character.EntityId}, player && player->IsOwner, effect);
}

void CharacterManager::CleanHandSkin(const ChangeHandSkinData& target) {
    // A target without a slot means slots 3 and 7. HideCharacter depends on this pair, so another
    // slot would have to be added here to be cleared with him.
    CleanHandSkin(3, target);
    CleanHandSkin(7, target);
}

std::vector<int32_t> CharacterManager::GetMainPlayerCreateDataSkillId() const {
    std::vector<int32_t> ids;
    // Reads the stored request and not the live data, so it also answers before the player is
    // spawned; without a request the list is empty.
    if (MainPlayerCreateData)
        for (const SkillData& skill : MainPlayerCreateData->GetSkillDatas()) ids.push_back(skill.nSkillID);
    return ids;
}

}  // namespace game
