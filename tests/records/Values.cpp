#include <gtest/gtest.h>

#include "base/records/FieldTable.h"
#include "core/Event.h"
#include "schema/BGLogin.h"
#include "schema/ConfigModel.h"

using namespace game;

namespace {

class Link : public Live {
public:
    void OnPing(const BGLogin::BGPingResp& ping) { m_Time = ping.dwTime; }
    void OnAny(const Value& message) { m_Last = message; }
    uint64_t m_Time = 0;
    Value m_Last;
};

TEST(Values, CarryMessagesThroughEvents) {
    constexpr Event<BGLogin::BGPingResp> kPing{1002};
    EventManager bus;
    Link link;
    bus.RegistEvent(kPing, On(&Link::OnPing, &link));
    bus.RegistEvent(kPing, On(&Link::OnAny, &link));

    BGLogin::BGPingResp ping;
    ping.dwTime = 5;
    bus.SendEvent(kPing, ping);
    ping.dwTime = 6;
    EXPECT_EQ(link.m_Time, 5u);
    EXPECT_EQ(link.m_Last.As<BGLogin::BGPingResp>().dwTime, 5u);

    // As the network sends it, who knows the type by its name only.
    const OwnedRecord made = CreateRecord(*FindRecordType("BGLogin.BGPingResp"));
    bus.SendValue(1002, Value::Borrow(*made));
    EXPECT_EQ(link.m_Time, 0u);
    EXPECT_EQ(&link.m_Last.As<const Record&>().GetType(), &BGLogin::BGPingResp::s_Type);
    EXPECT_TRUE(link.m_Last.Find<const BGLogin::BGPingResp>());
    EXPECT_FALSE(link.m_Last.Find<const BGLogin::BGPingReq>());
    EXPECT_THROW(link.m_Last.As<const BGLogin::BGPingReq&>(), std::invalid_argument);
}

TEST(Values, ReferToConfigRowsWhereTheyLie) {
    static ConfigModel::BuffConfigInfo row;
    const Value value = &row;
    row.Buff_ID = 7;
    EXPECT_EQ(value.As<const ConfigModel::BuffConfigInfo*>(), &row);
    EXPECT_EQ(value.As<const ConfigModel::BuffConfigInfo&>().Buff_ID, 7);
}

}  // namespace
