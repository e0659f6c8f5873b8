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
inline constexpr int kLifeAttribute = 6;

inline constexpr float kSlim = 0.35f;  // a player's radius; whoever is wider stays further from the walls

inline Vec3 Inside(Vec3 place, float radius = kSlim) {
    const Vec3 lowest{radius - 9.2f, -0.5f, radius - 3}, highest{9.2f - radius, 9, 2.6f - radius};
    return {Clamp(place.x, lowest.x, highest.x), Clamp(place.y, lowest.y, highest.y),
            Clamp(place.z, lowest.z, highest.z)};
}

// Urns and crates stand at the back of the court. Whoever would be in them stands before them.
inline Vec3 BeforeHeaps(Vec3 place, float radius = kSlim) {
    struct Heap {
        float m_Left, m_Right, m_Front;  // for a player
    };
    constexpr Heap kHeaps[] = {{-3.8f, -1.9f, 1.7f}, {4.6f, 7, 1.3f}};
    const float more = radius - kSlim;
    for (const Heap& heap : kHeaps)
        if (place.x > heap.m_Left - more && place.x < heap.m_Right + more)
            place.z = std::min(place.z, heap.m_Front - more);
    return place;
}
inline bool IsBlocked(Vec3 place, float radius = kSlim) { return BeforeHeaps(place, radius) != place; }
// What is left of a step, or one that leads round them.
inline Vec3 RoundHeaps(Vec3 place, Vec3 step, float radius = kSlim) {
    for (const Vec3 way : {step, Vec3{step.x, 0, 0}})
        if (!IsBlocked(place + way, radius)) return way;
    return {0, 0, -Length(step)};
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
