/*
 * Answers questions about m_Characters, the table from character id to data: who has this id,
 * guid, label, master, type or camp. Queries for data read the table directly, while queries for a
 * live Character go from the data's EntityId to the entity module through FindCharacter. A
 * character whose model is still loading is therefore found by the first sort and missing from the
 * second. Lists are built anew for each call, so a caller may spawn or hide characters while
 * walking one. A search for one character gives null when nothing fits.
 */
#include "character/CharacterManager.h"
#include "character/kinds/Kinds.h"
#include "common/GameEntry.h"

namespace game {

// The live character of some data; none while its model is still to come.
static Ptr<Character> FindCharacter(const CharacterData& data) {
    const Ptr<EntityLogic> entity = GameEntry::Entity->Find(data.EntityId);
    // The inner cast takes the plain pointer out, the outer one goes down to Character without a
    // check, and null stays null.
    return static_cast<Character*>(static_cast<EntityLogic*>(entity));  // nobody else has that id
}

Ptr<CharacterData> CharacterManager::GetCharacterDataByCharacterID(int64_t character) const {
    const auto found = m_Characters.find(character);
    return found == m_Characters.end() ? nullptr : found->second.Get();
}

Ptr<Character> CharacterManager::GetCharacterByCharacterID(int64_t character) const {
    const Ptr<CharacterData> data = GetCharacterDataByCharacterID(character);
    return data ? FindCharacter(*data) : nullptr;
}

Ptr<CharacterPet> CharacterManager::GetMainPlayerPet() const {
    const Ptr<Character> player = GetMainPlayer();
    return player ? player->GetPet() : nullptr;
}

Ptr<CharacterData> CharacterManager::GetPetDataByMasterID(int64_t master) const {
    // Pets are keyed by their own id, so the master has to be searched for; the first match in
    // table order wins.
    for (const auto& [id, data] : m_Characters)
        if (const auto* pet = dynamic_cast<CharacterPetData*>(data.Get()); pet && pet->MasterID == master)
            return data.Get();
    return nullptr;
}

Ptr<Character> CharacterManager::GetCharacterByPlayerGuid(uint64_t guid) const {
    const auto isHis = [&](Ptr<CharacterData> data) {
        const auto player = data.As<CharacterPlayerData>();
        return player && player->PlayerGuid == guid;
    };
    // Once the guid is the main player's, the answer is whatever GetMainPlayer gives, null
    // included; the others are not searched.
    if (isHis(GetMainPlayerData())) return GetMainPlayer();
    for (const Ref<Character>& character : GetAllCharacters())
        if (dynamic_cast<CharacterPlayerNet*>(character.Get()) && isHis(character->GetCharacterData()))
            return character.Get();
    return nullptr;
}

std::vector<Shared<CharacterData>> CharacterManager::GetAllCharacterDatas() const {
    std::vector<Shared<CharacterData>> all;
    for (const auto& [id, data] : m_Characters) all.push_back(data);
    return all;
}

std::vector<Shared<CharacterData>> CharacterManager::GetCharacterDatasByType(int32_t type,
                                                                             CampType camp) const {
    std::vector<Shared<CharacterData>> found;
    // Type -1 takes everyone, 0 the players and -2 those hostile to camp, which matters for -2
    // alone. Another type gives an empty list.
    for (const auto& [id, data] : m_Characters)
        if (type == -1 || (type == 0 && dynamic_cast<CharacterPlayerData*>(data.Get())) ||
            (type == -2 && AIUtility::CheckCamp(data->CampType, camp, RelationType::Hostile)))
            found.push_back(data);
    return found;
}

CharacterManager::Characters CharacterManager::GetAllCharacters() const {
    Characters all;
    for (const auto& [id, data] : m_Characters)
        if (const Ptr<Character> character = FindCharacter(*data)) all.push_back(character);
    return all;
}

CharacterManager::Characters CharacterManager::GetAllMonsters() const {
    Characters monsters = GetAllCharacters();
    std::erase_if(monsters, [](const Ref<Character>& character) {
        const auto* monster = dynamic_cast<CharacterMonster*>(character.Get());
        // A monster without its monster data is left out too.
        return !monster || !monster->GetMonsterData();
    });
    return monsters;
}

CharacterManager::Characters CharacterManager::GetAllCharactersByCamp(CampType camp,
                                                                      RelationType relation) const {
    Characters found = GetAllCharacters();
    std::erase_if(found, [&](const Ref<Character>& character) {
        return AIUtility::GetRelation(camp, character->GetCharacterData()->CampType) != relation;
    });
    return found;
}

std::vector<int64_t> CharacterManager::GetIsHaveSummoner(int32_t entity) const {
    std::vector<int64_t> summoned;
    // The argument is the owner's entity id, but what is collected are character ids, ready for
    // GetCharacterByCharacterID.
    for (const auto& [id, data] : m_Characters)
        if (const auto* one = dynamic_cast<CharacterSummonerData*>(data.Get());
            one && one->m_Owner && one->m_Owner->GetId() == entity)
            summoned.push_back(id);
    return summoned;
}

Ptr<Character> CharacterManager::GetCharacterByLabel(int32_t label) const {
    if (label == 0) return GetMainPlayer();
    // Several may share a label; the first in table order that has a live character is returned.
    for (const Ref<Character>& character : GetAllCharacters())
        if (character->GetCharacterData()->Label == label) return character.Get();
    return nullptr;
}

Ptr<CharacterData> CharacterManager::GetCharacterDataByLabel(int32_t label) const {
    if (label == 0) return GetMainPlayerData();
    // Unlike GetCharacterByLabel, this also finds someone whose model has not arrived.
    for (const auto& [id, data] : m_Characters)
        if (data->Label == label) return data.Get();
    return nullptr;
}

CharacterManager::Characters CharacterManager::GetCharactersByLabel(int32_t label) const {
    // Three labels are reserved: -2 for all who are hostile to the main player, 0 for the main
    // player himself and -1 for everyone. With no main player the first two give an empty list.
    if (label == -2) {
        const Ptr<CharacterData> player = GetMainPlayerData();
        return player ? GetAllCharactersByCamp(player->CampType, RelationType::Hostile) : Characters();
    }
    if (label == 0) {
        const Ptr<Character> player = GetMainPlayer();
        return player ? Characters{player} : Characters();
    }
    Characters found = GetAllCharacters();
    if (label == -1) return found;
    std::erase_if(found, [&](const Ref<Character>& character) {
        return character->GetCharacterData()->Label != label;
    });
    return found;
}

}  // namespace game
