#pragma once

#include "ai/Camps.h"
#include "character/CharacterData.h"
#include "character/look/HandModels.h"
#include "character/look/Skins.h"
#include "character/look/UIModels.h"
#include "framework/Module.h"

namespace game {

class Character;
class CharacterMonster;
class CharacterPet;
class CreateCharacterData;
struct EntityShowFailed;
class EntityLogic;
class Skill;

// Makes all characters, knows them, and takes them away. Data are there at once, the character itself once
// its model has come. Lists are in the order in which they came.
//     GameEntry::Character->SpawnMonster(request);
//     for (const Ref<Character>& foe : GameEntry::Character->GetCharactersByLabel(-2)) ...
class CharacterManager final : public Module {
public:
    static const ClassOf<CharacterManager, Module> s_Class;
    using Characters = std::vector<Ref<Character>>;

    // Without their row in the tables these do nothing.
    void SpawnPlayer(CreateCharacterData& request);
    void SpawnMonster(CreateCharacterData& request);
    void SpawnSummoner(CreateCharacterData& request);
    void SpawnNpc(CreateCharacterData& request);
    void SpawnPet(CreateCharacterData& request);

    void HideCharacter(int64_t character);
    void HideCharacter(CampType camp);  // whoever is hostile to it
    void HideEnemyCharacter();
    void ClearAll();
    void ClearAllExceptSelf();

    Ptr<Character> GetMainPlayer() const { return GetCharacterByCharacterID(m_MainPlayer); }
    Ptr<CharacterData> GetMainPlayerData() const { return GetCharacterDataByCharacterID(m_MainPlayer); }
    Ptr<CharacterPet> GetMainPlayerPet() const;
    Ptr<CharacterData> GetMainPlayerPetData() const { return GetPetDataByMasterID(m_MainPlayer); }
    Ptr<CharacterData> GetPetDataByMasterID(int64_t master) const;
    Ptr<CharacterData> GetCharacterDataByCharacterID(int64_t character) const;
    Ptr<Character> GetCharacterByCharacterID(int64_t character) const;
    Ptr<Character> GetCharacterByPlayerGuid(uint64_t guid) const;
    std::vector<Shared<CharacterData>> GetAllCharacterDatas() const;
    // -1: all; 0: players; -2: whoever is hostile to the camp.
    std::vector<Shared<CharacterData>> GetCharacterDatasByType(int32_t type, CampType camp) const;
    const OrderedMap<int64_t, Shared<CharacterData>>& GetRegistry() const { return m_Characters; }
    Characters GetAllCharacters() const;
    Characters GetAllMonsters() const;
    Characters GetAllCharactersByCamp(CampType camp, RelationType relation) const;
    std::vector<int64_t> GetIsHaveSummoner(int32_t entity) const;

    // By the label of the level's scripts. 0: the player; -1: all; -2: all that are hostile to him.
    Ptr<Character> GetCharacterByLabel(int32_t label) const;
    Ptr<CharacterData> GetCharacterDataByLabel(int32_t label) const;
    Characters GetCharactersByLabel(int32_t label) const;

    // Who is near: see CharacterQueries.cpp. Lengths in metres, angles in degrees; a list ends after `most`.
    struct Area {
        RelationType m_Relation = RelationType::Hostile;
        AIUtility::TargetTypes m_Types = nullptr;
        Vec3 m_Offset;  // mirrored for who looks left
        float m_High = 4, m_OffsetAngle = 0;
        size_t m_Most = 99;
    };
    Characters GetCharacterInSphere(const Area& area, const Character& owner, Vec3 center,
                                    float radius) const;
    Characters GetCharacterInSectorArea(const Area& area, const Character& owner, const Object& from,
                                        float radius, float angle) const;
    Characters GetCharacterInRectArea(const Area& area, const Character& owner, const Object& from,
                                      float width, float length) const;
    Characters GetCharacterInCircleArea(const Area& area, const Character& owner, Vec3 center,
                                        float radius) const;
    bool GetCharacterIsInRect(const Object& from, const Character& target, Vec3 offset, float width,
                              float length, float high, float offsetAngle) const;
    // Where one looks for rivals. 0 takes the owner's own alert values.
    struct Alert {
        bool m_UseAlertDistance = true;
        float m_Distance = 0, m_Width = 0;
        int32_t m_Type = 0;  // 1 a sector, 2 a rectangle, else a circle
        float m_OffsetAngle = 0;
        RelationType m_Relation = RelationType::Hostile;
        AIUtility::TargetTypes m_Types = nullptr;
    };
    Characters GetRivalCampCharacterInAlert(const Character& owner, const Alert& alert) const;
    Ptr<Character> GetNearestRivalCampCharacterInAlert(const Character& owner, const Alert& alert,
                                                       const Characters& passed = {}) const;
    Ptr<Character> GetRandomRivalCampCharacterInAlert(const Character& owner, float distance) const;

    // Whether a skill reaches from where the owner stands; and whom it turns to: a fighter, or a thing that
    // breaks.
    bool GetTargetIsInSkillArea(const Character& owner, Ptr<Skill> skill, Ptr<Character> target) const;
    Ptr<EntityLogic> GetForwardEntity(const Character& owner, const Skill& skill) const;
    Ptr<EntityLogic> GetBackEntity(const Character& owner, const Skill& skill) const;
    Ptr<EntityLogic> GetAutoTurnEntity(const Character& owner, const Skill& skill) const;

    // Other clothes, and what is worn on the hands; see Skins and HandModels. A short form means the player.
    void ChangeSkin(const std::string& skin);
    void ChangeSkin(const std::string& skin, const ChangeSkinData& target, bool isOwner) {
        m_Skins.Change(skin, target, isOwner);
    }
    void CleanSkin(const ChangeSkinData& target) { m_Skins.Clean(target); }
    void ClearCharacterSkin(int32_t entity) { m_Skins.Forget(entity); }
    void ClearLoadSkin() { m_Skins.ClearLoading(); }
    void ChangeHandSkin(const std::string& mesh, const std::string& hidden, const std::string& model,
                        const std::string& effect);
    void ChangeHandSkin(const std::string& mesh, const std::string& hidden, const std::string& model,
                        CharacterData& character, const std::string& effect);
    void ChangeHandSkin(const std::string& mesh, const std::string& hidden, const std::string& model,
                        const ChangeHandSkinData& target, bool isOwner, const std::string& effect) {
        m_Hands.Change({mesh, hidden, model, effect}, target, isOwner);
    }
    void CleanHandSkin(int32_t slot, const ChangeHandSkinData& target) { m_Hands.TakeOff(slot, target); }
    void CleanHandSkin(const ChangeHandSkinData& target);  // both
    void RefreshInfo(int32_t entity) { m_Hands.Refresh(entity); }
    void ClearLoadHandSkin() { m_Hands.Clear(); }
    void ClearLoadHandSkinExceptSelf(int32_t entity) { m_Hands.Clear(entity); }

    // Figures in forms.
    int32_t ShowUIModel(const std::string& asset, Object& parent, float scale, const Value& userData,
                        const ScriptRef& shown) {
        return m_UIModels.Show(asset, parent, scale, userData, On(shown));
    }
    bool HideUIModel(int32_t id) { return m_UIModels.Hide(id); }
    void ClearUIModel() { m_UIModels.Clear(); }
    void ClearUIModelExceptSelf() { m_UIModels.Clear(); }  // the player himself is none
    Ptr<Object> GetUIModel(int32_t id) const { return m_UIModels.Get(id); }

    int64_t GetCharacetMainPlayerId() const { return m_MainPlayer; }
    int64_t MainPlayerId = 0;  // as the server knows the player; scripts set it
    void ClearMainPlayerInfo() { MainPlayerId = 0; }
    Shared<CreateCharacterData> MainPlayerCreateData;  // the scripts' own
    std::vector<int32_t> GetMainPlayerCreateDataSkillId() const;

private:
    void OnStart() override;
    void OnShowFailed(const EntityShowFailed& failure);  // who cannot be shown is not waited for

    struct Kind;
    void Spawn(const Kind& kind, CreateCharacterData& request, Shared<CharacterData> data, int32_t row,
               int32_t faceLabel);
    void Show(const Kind& kind, CreateCharacterData& request, CharacterData& data);
    Ptr<EntityLogic> FindInView(const Character& owner, const Skill& skill, float angle) const;

    OrderedMap<int64_t, Shared<CharacterData>> m_Characters;
    int64_t m_MainPlayer = 0;
    Skins m_Skins;
    HandModels m_Hands;
    UIModels m_UIModels;
};

}  // namespace game
