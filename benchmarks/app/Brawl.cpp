/*
 * Times whole steps of a fight between two camps and reports the median frame.
 */
#include "Rows.h"
#include "fight/Fight.h"

using namespace game;

// A hundred monsters against a hundred others, each with its own AI. Nobody dies, so that it goes on.
void BenchBrawl(Rows& rows) {
    constexpr int kFighters = 200, kColumns = 20;
    Fight fight;
    std::vector<Ref<Character>> all;
    for (int i = 0; i < kFighters; ++i) {
        // Twenty columns and ten rows: i = 27 is column 7, row 1, so x = -2.2 and z = -1.55. Odd i
        // are enemies, so neighbours in a row oppose each other.
        const Vec3 place{static_cast<float>(i % kColumns) * 0.9f - 8.5f, 0,
                         static_cast<float>(i / kColumns) * 0.45f - 2};
        all.push_back(
            &fight.Spawn(i % 4 == 0 ? 2002 : 2001, i % 2 ? CampType::Enemy : CampType::Player, place));
    }
    fight.LetThemAct();
    std::vector<double> frames;
    for (int frame = 0; frame < 660; ++frame) {
        // Healing stays outside the measured time.
        for (const Ref<Character>& one : all) one->GetProperty().SetCurHP(one->GetProperty().GetMaxHP());
        const double seconds = Seconds([&] { fight.Step(); });
        // The first 60 frames do not count; 600 remain.
        if (frame >= 60) frames.push_back(seconds);
    }
    rows.push_back(
        {"brawl: a frame of 100 fighters against 100", Median(frames) * 1000, "ms", 4, Row::Bound::AtMost});
}
