#include "EffectTest.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "engine/picture/Renderer.h"

namespace game {

const ClassOf<Dummy, Entity> Dummy::s_Class{"Dummy"};

namespace {

const std::string kSpark = "Assets/Asset/Prefabs/EffectPrefab/CommonEffect/Effect_Common_Hit.template";

struct Effects : EffectTest {
    Object* Find(int32_t id) {
        const Ptr<EntityLogic> effect = GameEntry::Entity->Find(id);
        return effect ? &effect->GetObject() : nullptr;
    }
};

TEST_F(Effects, StandAtAPlaceForTheirTime) {
    const int32_t brief =
        GameEntry::Effect->ShowCommonEffect(kSpark, 0.5f, {1, 2, 3}, {0, 90, 0}, {2, 2, 2}, true);
    const int32_t endless = GameEntry::Effect->ShowCommonEffect(kSpark, -1, {}, {}, {1, 1, 1});
    const auto alpha = [&] {
        return Find(brief)->GetBelow<Renderer>()->GetMaterial(0)->GetColor("_Color").a;
    };
    Step(0.1f);
    ASSERT_TRUE(Find(brief));
    EXPECT_EQ(Find(brief)->GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(Find(brief)->GetScale(), (Vec3{2, 2, 2}));
    EXPECT_NEAR(alpha(), 0.5f, 0.01f);
    Step(0.15f);
    EXPECT_NEAR(alpha(), 1, 0.01f);
    m_World.SetSpeed(0.5f);
    Step(0.4f);
    ASSERT_TRUE(Find(brief));
    EXPECT_NEAR(alpha(), 0.25f, 0.01f);
    Step(0.2f);
    EXPECT_FALSE(Find(brief));
    EXPECT_TRUE(Find(endless));
    GameEntry::Effect->HideAllEffect();
    EXPECT_FALSE(Find(endless));
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Effects, HangOnTheirOwnerAndGoWithHim) {
    Entity &hero = ShowDummy({5, 0, 0}), &other = ShowDummy();
    const Ptr<Object> hand = hero.GetObject().FindChild("Hand");
    const int32_t onHand = GameEntry::Effect->ShowCommonFollowEffect(kSpark, hero, -1, hand, 3);
    const int32_t same = GameEntry::Effect->ShowCommonFollowEffect(kSpark, hero, -1, nullptr, 4);
    const int32_t onOther = GameEntry::Effect->ShowCommonFollowEffect(kSpark, other, -1, nullptr, 3);
    Step();
    hero.GetObject().SetPosition({7, 0, 0});
    EXPECT_EQ(Find(onHand)->GetPosition(), (Vec3{8, 1, 0}));

    BGEvent.SendEvent(EVENT_UI_CLEAR_CHARACTER_POINTEFFECT, std::to_string(hero.GetId()) + "|3");
    EXPECT_FALSE(Find(onHand));
    EXPECT_TRUE(Find(same));
    EXPECT_TRUE(Find(onOther));

    const int32_t late = GameEntry::Effect->ShowCommonFollowEffect(kSpark, hero, -1);
    EntityExtension::TryHideEntity(hero.GetId());
    Step();
    EXPECT_FALSE(Find(same));
    EXPECT_FALSE(Find(late));
    EXPECT_TRUE(Find(onOther));
    EXPECT_EQ(TakeLog(), "");
}

}  // namespace
}  // namespace game
