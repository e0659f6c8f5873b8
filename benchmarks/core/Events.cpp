/*
 * Sends the same events to the same three components through the game's BGEvent and through a
 * Boost signal, and compares the times.
 */
#include <boost/signals2.hpp>

#include "Rows.h"
#include "core/Event.h"
#include "engine/World.h"

using namespace game;

namespace {

struct Hit {
    int m_Target = 0, m_Attacker = 0;
    float m_Damage[6] = {};
};

class Unit : public Component {
public:
    static const ClassOf<Unit, Component> s_Class;
    // Unsigned, because the sum wraps: one pass adds 0 to 199,999, about 2e10, which is more than
    // 32 bits hold.
    void OnHit(const Hit& hit) { m_Sum += static_cast<uint32_t>(hit.m_Target); }

private:
    uint32_t m_Sum = 0;
};
const ClassOf<Unit, Component> Unit::s_Class{"Unit"};

}  // namespace

void BenchEvents(Rows& rows) {
    constexpr int kCount = 200000;
    constexpr Event<Hit> kHit{0x100021};
    World world;
    boost::signals2::signal<void(const Hit&)> signal;
    for (int i = 0; i < 3; ++i) {
        Unit& unit = world.GetRoot().AddChild("unit").Add<Unit>();
        BGEvent.RegistEvent(kHit, On(&Unit::OnHit, &unit));
        signal.connect([&unit](const Hit& hit) { unit.OnHit(hit); });
    }
    const auto ours = [&] {
        for (int i = 0; i < kCount; ++i) BGEvent.SendEvent(kHit, {i, 1, {}});
    };
    const auto theirs = [&] {
        for (int i = 0; i < kCount; ++i) signal({i, 1, {}});
    };
    // Boost's time comes first in the ratio, so 5 means that it takes five times as long.
    rows.push_back(
        {"event with three handlers, against Boost.Signals2", Ratio(31, theirs, ours), "times as fast", 5});
}
