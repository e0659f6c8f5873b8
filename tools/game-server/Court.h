#pragma once

#include <algorithm>

#include "common/OtherTool.h"
#include "config/tables/CharacterTables.h"
#include "config/tables/SkillTables.h"
#include "net/sync/SyncVector.h"

// What the battle server's parts share: the court, and the beginnings of messages.
namespace game::server {

inline constexpr int kMap = 1004;                  // the evening court
inline constexpr int kPlayers = 1, kMonsters = 2;  // camps
inline constexpr double kThought = 0.1;            // seconds between two thoughts of a monster

inline Vec3 Inside(Vec3 place) {
    constexpr Vec3 kLowest{-8.95f, -0.5f, -2.75f}, kHighest{8.95f, 9, 2.35f};
    return {Clamp(place.x, kLowest.x, kHighest.x), Clamp(place.y, kLowest.y, kHighest.y),
            Clamp(place.z, kLowest.z, kHighest.z)};
}

// Urns and crates stand at the back of the court.
inline bool IsBlocked(Vec3 place) {
    struct Heap {
        float m_Left, m_Right, m_Front;
    };
    constexpr Heap kHeaps[] = {{-3.8f, -1.9f, 1.85f}, {4.6f, 7, 1.6f}};
    return std::ranges::any_of(kHeaps, [place](const Heap& heap) {
        return place.x > heap.m_Left && place.x < heap.m_Right && place.z > heap.m_Front;
    });
}
inline Vec3 Flat(Vec3 vector) { return {vector.x, 0, vector.z}; }
inline Vec3 SideOf(float x) { return {x < 0 ? -1.0f : 1.0f, 0, 0}; }

inline const ConfigModel::SkillStageInfoInfo* FindStage(int skill, int stage) {
    return DataConfigSkillStageInfoInfoList::Singleton().GetSkillStageDataConfigByID(skill, stage);
}

inline const ConfigModel::SkillInfoInfo* FindSkill(int skill) {
    return DataConfigSkillInfoInfoList::Singleton().GetInfoById(skill);
}

inline const ConfigModel::CharacterInfoInfo* FindCharacter(int row) {
    return DataConfigCharacterInfoInfoList::Singleton().GetCharacterInfo(row);
}
inline const ConfigModel::CharacterInfoInfo* FindFighter(int profession) {
    return FindCharacter(profession == 1 ? 1001 : 1002);  // Lan and Dou
}
inline int MostArmorOf(int row, int life) {
    return Truncate(FindCharacter(row)->ARMOR * static_cast<float>(life));
}

// Such skills may begin while he is hit, and no light blow ends them.
inline bool GoesOnUnderBlows(const ConfigModel::SkillInfoInfo& skill) {
    const std::vector<int> states = OtherTool::SplitToInt(skill.CHAR_STATE, "|");
    return std::ranges::find(states, 6) != states.end();
}

template <class T>
T StateOf(uint64_t id, Vec3 place, Vec3 face) {
    T state;
    state.dwNpcId = id;
    state.stDestPos = ToSyncVector(place);
    state.stFaceDir = ToSyncVector(face);
    return state;
}

}  // namespace game::server
