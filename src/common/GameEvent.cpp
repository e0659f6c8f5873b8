#include "common/GameEvent.h"

namespace game {

std::span<const EventGroup> GameEventGroups() {
#define GAME_EVENT_NAME(name, id, ...) {#name, id},
#define GAME_EVENT_GROUP(group) static constexpr EnumName k##group[] = {GAME_EVENTS_##group(GAME_EVENT_NAME)};
    GAME_EVENT_GROUPS(GAME_EVENT_GROUP)
#define GAME_EVENT_ENTRY(group) {#group, k##group},
    static constexpr EventGroup kGroups[] = {GAME_EVENT_GROUPS(GAME_EVENT_ENTRY)};
    return kGroups;
}

}  // namespace game
