#include "widget/sample/Samples.h"

#include "widget/sample/Bag.h"

namespace game {

Object& ShowBattle(World& world) { return *world.Spawn("UI/UIPrefab/UIHUD/UIBattlePanel.template"); }

Object& ShowBag(World& world, int count) {
    const BagItem kinds[] = {
        {"it.fist", "rare", 1},       {"it.sword", "rare", 1},   {"it.hammer", "fine", 1},
        {"it.helm", "fine", 1},       {"it.boot", "common", 1},  {"it.drum", "fine", 1},
        {"it.ring1", "rare", 1},      {"it.ring2", "common", 1}, {"it.red", "common", 25},
        {"it.blue", "common", 18},    {"it.green", "common", 6}, {"it.bomb", "common", 9},
        {"it.sapphire", "fine", 12},  {"it.ruby", "rare", 3},    {"it.jade", "fine", 7},
        {"it.scroll1", "common", 14}, {"it.scroll2", "fine", 2}, {"it.key", "common", 4},
        {"it.chest", "rare", 1},      {"ic.coin", "common", 99},
    };
    std::vector<BagItem> items;
    for (int i = 0; i < count; ++i) items.push_back(kinds[static_cast<size_t>(i) % std::size(kinds)]);
    Object& screen = *world.Spawn("Bag.template");
    screen.Get<Bag>()->SetItems(std::move(items));
    return screen;
}

}  // namespace game
