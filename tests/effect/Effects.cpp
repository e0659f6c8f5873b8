#include "EffectTest.h"
#include "common/AssetUtility.h"
#include "common/GameEvent.h"
#include "engine/picture/Plane.h"
#include "framework/ResourceModule.h"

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
    const auto show = [](float seconds) {
        return GameEntry::Effect->ShowCommonEffect(
            "Assets/Asset/Prefabs/EffectPrefab/CommonEffect/Effect_Area_Warning02.template", seconds,
            {1, 2, 3}, {0, 90, 0}, {2, 2, 2}, true);
    };
    const int32_t brief = show(0.5f), briefest = show(0.15f);
    const int32_t endless = GameEntry::Effect->ShowCommonEffect(kSpark, -1, {}, {}, {1, 1, 1});
    const auto alphaOf = [&](int32_t id) {
        return Find(id)->GetBelow<Plane>()->GetMaterial(0)->GetColor("_Color").a;
    };
    const auto alpha = [&] { return alphaOf(brief); };
    Step(0.1f);
    ASSERT_TRUE(Find(brief));
    EXPECT_EQ(Find(brief)->GetPosition(), (Vec3{1, 2, 3}));
    EXPECT_EQ(Find(brief)->GetScale(), (Vec3{2, 2, 2}));
    EXPECT_NEAR(alpha(), 0.5f, 0.01f);
    EXPECT_NEAR(alphaOf(briefest), 0.5f, 0.01f) << "its end does not count yet";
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
    const int32_t behind =
        GameEntry::Effect->ShowCommonEffect(kSpark, -1, {}, {}, {1, 1, 1}, false, false, &hero);
    EntityExtension::TryHideEntity(hero.GetId());
    Step();
    EXPECT_FALSE(Find(same));
    EXPECT_FALSE(Find(late));
    EXPECT_FALSE(Find(behind));
    EXPECT_TRUE(Find(onOther));
    EXPECT_EQ(TakeLog(), "");
}

struct Layout : Live {
    void OnLoaded(Object& effect, const std::string&, int32_t number) {
        m_Template = &effect;
        m_Numbers.push_back(number);
    }
    Ref<Object> m_Template;
    std::vector<int32_t> m_Numbers;
};

TEST_F(Effects, OfLayoutsStayAsLongAsTheirObjects) {
    Layout layout;
    Object &first = m_World.GetRoot().AddChild("First"), &second = m_World.GetRoot().AddChild("Second"),
           &brief = m_World.GetRoot().AddChild("Brief");
    int32_t number = 0;
    for (Object* root : {&first, &first, &second, &brief})
        GameEntry::Effect->LoadAutoReleaseUIEffectAssetAsync(kSpark, root, ++number,
                                                             On(&Layout::OnLoaded, &layout));
    brief.Destroy();
    Step(0.1f);
    EXPECT_EQ(layout.m_Numbers, (std::vector{1, 2, 3}));

    const auto isLoaded = [&] {
        Step(16);  // a little longer
        GameEntry::Resource->ReleaseUnused();
        Step(0.1f);
        return layout.m_Template != nullptr;
    };
    first.Destroy();
    EXPECT_TRUE(isLoaded());
    second.Destroy();
    EXPECT_FALSE(isLoaded());
}

}  // namespace
}  // namespace game
