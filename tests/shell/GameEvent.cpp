/*
 * Checks that event ids are unique across all groups, and that an argument is converted to the
 * type its handler takes.
 */
#include "common/GameEvent.h"

#include <gtest/gtest.h>

#include <map>

namespace game {
namespace {

TEST(GameEvent, IdsAreDistinctAndNamed) {
    std::map<int64_t, const char*> names;
    // emplace tells false when the id is already a key, so a duplicate fails here with the later
    // event's name.
    for (const EventGroup& group : GameEventGroups())
        for (const EnumName& event : group.m_Events)
            EXPECT_TRUE(names.emplace(event.m_Value, event.m_Name).second) << event.m_Name;
    EXPECT_STREQ(names[0], "EVENT_UI_SHOW_UI");
    EXPECT_EQ(EVENT_WEB_REQUEST_TIME_OUT.m_Id, 0x0E600007u);
    EXPECT_EQ(EVENT_GREENHAND_CATCHPET.m_Id, 0x3000012u);
}

struct Listener : Live {
    void OnShake(int32_t kind) { m_Kind = kind; }
    int m_Kind = 0;
};

TEST(GameEvent, EventsOfAnyArgumentReachHandlersOfOneType) {
    Listener listener;
    BGEvent.RegistEvent(EVENT_FIGHT_CAMERA_SHAKE, On(&Listener::OnShake, &listener));
    // The double 3.0 arrives as the int32_t 3, while text that is no number throws.
    BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, 3.0);
    EXPECT_EQ(listener.m_Kind, 3);
    EXPECT_THROW(BGEvent.SendEvent(EVENT_FIGHT_CAMERA_SHAKE, "much"), std::exception);
}

}  // namespace
}  // namespace game
