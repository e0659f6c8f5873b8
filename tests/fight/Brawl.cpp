/*
 * Lets forty fighters brawl and compares what is left of them, to show that a fight follows from
 * its seed alone. The same seed must give equal numbers to the last bit, another seed different
 * ones.
 */
#include "combat/SkillController.h"
#include "fight/Fight.h"

namespace game {
namespace {

// Forty fighters hit each other for a while; what is left of them.
std::vector<double> Brawl(uint64_t seed) {
    Fight fight(seed);
    std::vector<Ref<Character>> all;
    for (int i = 0; i < 40; ++i) {
        // Four rows of ten, from (-3, -0.8) to (3.3, 0.4).
        const Vec3 place{static_cast<float>(i % 10) * 0.7f - 3, 0, static_cast<float>(i / 10) * 0.4f - 0.8f};
        all.push_back(
            &fight.Spawn(i % 4 == 0 ? 2002 : 2001, i % 2 ? CampType::Enemy : CampType::Player, place));
    }
    for (int frame = 0; frame < 400; ++frame) {
        for (size_t i = 0; i < all.size(); ++i) {
            const Ptr<SkillController> skills = all[i] ? all[i]->GetSkills() : nullptr;
            const Ptr<Skill> first = skills ? skills->GetSkillByAutoReleaseIndex(0) : nullptr;
            // Staggers the blows: a fighter tries once in twenty frames, and two of the forty are
            // due in each.
            if ((static_cast<size_t>(frame) + i) % 20 == 0 && first &&
                skills->CheckSkillCastState(first->GetSkillID()))
                skills->ReleaseSkill(first);
        }
        fight.Step();
    }
    std::vector<double> left;
    for (const Ref<Character>& one : all) {
        // The fallen leave -1 and 0, so that both lists keep eighty entries in the same order.
        left.push_back(one ? one->GetProperty().GetCurHP() : -1);
        left.push_back(one ? one->GetPosition().x : 0);
    }
    return left;
}

TEST(Brawls, GoTheSameWayForTheSameSeed) {
    TakeLog();
    const std::vector<double> first = Brawl(7);
    EXPECT_EQ(first, Brawl(7));
    EXPECT_NE(first, Brawl(8));
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
