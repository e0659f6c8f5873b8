#include <gtest/gtest.h>

#include <fstream>

#include "ErrorOf.h"
#include "Folders.h"
#include "base/Log.h"
#include "core/duel/BuffManager.h"
#include "core/duel/Character.h"
#include "core/duel/Classes.h"
#include "core/duel/HudBar.h"
#include "engine/World.h"
#include "script/Lua.h"

namespace game {
namespace {

struct GameTest : testing::Test {
    World m_World{GameClasses(), CONTENT};
    Lua m_Lua{GameClasses()};
    GameTest() {
        BGEvent.Init();
        TakeLog();
        m_Lua.Set("World", m_World);
        m_Lua.AddNames("FightingEvent", FightingEventNames());
        m_Lua.AddNames("UnitModType", NamesOf(UnitModType{}));
    }
    Character& SpawnImp() { return *m_World.Spawn("Imp.template")->Get<Character>(); }
    void Step(float seconds) {
        for (; seconds > 0; seconds -= 0.05f) m_World.Step(0.05f);
    }
    Value Run(std::string_view code) { return m_Lua.Run(code, "test"); }
    std::string ErrorOf(std::string_view code) {
        return game::ErrorOf([&] { Run(code); });
    }
};

TEST_F(GameTest, ABurnTicksAndDeathInsideTheAttackEndsItAndHidesTheCharacter) {
    Ref<Character> imp = &SpawnImp();
    Character& hero = SpawnImp();
    Ref<BuffManager> buffs = imp->GetObject().Get<BuffManager>();
    buffs->StartBurn(4, 10);
    Step(2.1f);
    EXPECT_EQ(imp->GetHp(), 22);
    hero.Attack(*imp, 100);
    EXPECT_FALSE(imp);
    EXPECT_FALSE(buffs);
    EXPECT_EQ(m_World.All<Character>(), std::vector<Character*>{&hero});
    Step(2);
    EXPECT_EQ(hero.GetHp(), 30);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(GameTest, TheBarFollowsItsCharacterAndOutlivesHim) {
    Character& imp = SpawnImp();
    HudBar& bar = *m_World.Spawn("HudBar.template")->Get<HudBar>();
    const Object& fill = *bar.GetObject().Find("Fill");
    bar.Follow(imp.GetId());
    EXPECT_EQ(fill.GetScale().x, 80);
    SpawnImp().SetHp(1);
    imp.SetHp(15);
    EXPECT_EQ(fill.GetScale().x, 40);
    SpawnImp().Attack(imp, 50);
    Step(0.1f);
    EXPECT_EQ(fill.GetScale().x, 0);
}

TEST_F(GameTest, AScriptKeepsADeadCharacterAndMovesAnother) {
    std::ifstream file(std::string(CONTENT) + "duel.lua");
    Run(std::string(std::istreambuf_iterator<char>(file), {}));
    const Ref<Character> victim = Run("return Duel.victim").As<Character*>();
    const Ref<Character> buddy = Run("return Duel.friend").As<Character*>();
    m_Lua.Call("Duel.Hit", {10});
    EXPECT_EQ(m_Lua.Call("Duel.VictimHp").As<float>(), 20);
    EXPECT_EQ(buddy->GetObject().GetPosition(), (Vec3{0, 0, -1}));
    m_Lua.Call("Duel.Hit", {100});
    EXPECT_EQ(buddy->GetObject().GetPosition(), Vec3{});
    EXPECT_FALSE(victim);
    EXPECT_FALSE(m_Lua.Call("Duel.VictimHp"));
    EXPECT_EQ(ErrorOf("Duel.victim:Hide() Duel.victim.Hp = 3"), "none");
    Step(0.1f);
    buddy->SetHp(3);
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(GameTest, ScriptsSeeExactValuesAndClearErrors) {
    m_Lua.Set("hero", SpawnImp());
    EXPECT_TRUE(
        Run("return hero == hero.Object:Get('Character') and hero == Character.Find(hero.Id)").ToBool());
    m_Lua.Set("big", int64_t{0x7123456789abcdef});
    EXPECT_EQ(Run("return big").As<int64_t>(), 0x7123456789abcdef);
    EXPECT_EQ(Run("return World:Spawn('Imp.template', hero.Object).Parent.Name").ToText(), "Imp");
    Run("BGEvent.RegistEvent(FightingEvent.EVENT_FIGHT_CHARACTER_ATTACK, function(hit) last = hit end)");
    Character::Find(EntityId{Run("return hero.Id").As<EntityId>()})->Attack(SpawnImp(), 2.5f);
    EXPECT_EQ(Run("return last.Damage").As<float>(), 2.5f) << "a record lasts beyond its event";
    Run("BGEvent.SendEvent(FightingEvent.EVENT_FIGHT_CHARACTER_ATTACK, AttackInfo{Target = hero.Id, Damage = "
        "4})");
    EXPECT_EQ(Run("return hero.Hp").As<int>(), 26);
    EXPECT_EQ(ErrorOf("AttackInfo{Force = 1}"), "test:1: AttackInfo has no member 'Force'");
    EXPECT_EQ(ErrorOf("hero.Hq = 1"), "test:1: Character has no member 'Hq'");
    EXPECT_EQ(ErrorOf("hero.Hp = 'full'"), "test:1: expected double, got text");
    EXPECT_EQ(ErrorOf("hero.Object:Hide()"), "test:1: Object has no member 'Hide'");
    EXPECT_EQ(ErrorOf("hero.Hide(hero.Object)"), "test:1: call Hide with ':' on a Character");
    EXPECT_EQ(ErrorOf("World:Spawn({})"), "test:1: no Spawn takes these arguments");
}

TEST_F(GameTest, AClosedStateLeavesHarmlessFunctions) {
    Run("BGEvent.RegistEvent(5, function(x) seen = x; if x == 2 then error('two') end return x + 1 end)");
    const ScriptRef function = Run("return function() return 7 end").As<ScriptRef>();
    EXPECT_EQ(BGEvent.SendEvent(Event<int>{5}, 1).As<int>(), 2);
    EXPECT_THROW(BGEvent.SendEvent(Event<int>{5}, 2), std::runtime_error);
    EXPECT_EQ(function->Call({}).As<int>(), 7);
    m_Lua.Close();
    EXPECT_FALSE(function->Call({}));
    EXPECT_FALSE(BGEvent.SendEvent(Event<int>{5}, 1));
}

TEST_F(GameTest, ABadTemplateIsNamedAndTheRestGoesOn) {
    const Ptr<Object> made = m_World.ReadTemplate(
        "name: Bad\n"
        "components:\n"
        "  - Sword\n"
        "  - HudBar: {Width: wide, Fill: Nowhere, Colour: 3}\n"
        "layer: 7\n"
        "size: 3\n",
        "bad.template");
    EXPECT_EQ(made->GetLayer(), 7);
    EXPECT_EQ(TakeLog(),
              "bad.template:3: there is no component 'Sword'\n"
              "bad.template:6: size: an object has no such entry\n"
              "bad.template:4: HudBar.Width: expected a number, got 'wide'\n"
              "bad.template:4: HudBar.Fill: there is no object 'Nowhere' below\n"
              "bad.template:4: HudBar.Colour: there is no such field\n");
    EXPECT_FALSE(m_World.ReadTemplate("a: [", "cut.template"));
    EXPECT_FALSE(m_World.Spawn("none.template"));
}

}  // namespace
}  // namespace game
