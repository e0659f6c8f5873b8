/*
 * Runs Lua through the fixture and compares what it did with worked-out results, mostly for things
 * that happen over time: beats, routines, closing a state, and calls that run too deep or too
 * long. Many tests collect their trace in a Lua global, move the world on with Step and then read
 * the global, so the sizes and the order of the steps decide what is expected. TakeLog hands over
 * the log and empties it, so each call sees only what came since the last.
 */
#include <fstream>

#include "script/ScriptTable.h"
#include "script/ScriptTest.h"

namespace game {
namespace {

using ScriptsTest = ScriptTest;

TEST_F(ScriptsTest, FilesRequireEachOtherAndHearTheBeats) {
    Lua& lua = *m_Scripts.GetLua();
    lua.RunFile("GameMain.lua");
    Results all;
    EXPECT_EQ(lua.Call("GameMain.Start", {"It"}, &all).ToText(), "It costs 3");
    EXPECT_EQ(all.size(), 2u);
    m_World.SetSpeed(0.5f);
    m_World.Step(0.0625f);
    // At half speed a step of 0.0625 counts as 0.03125 of game time; the beat is given both
    // numbers.
    EXPECT_EQ(Text("return table.concat(GameMain.beats, ' ')"), "0.03125/0.0625");
    EXPECT_EQ(TakeLog(), "");
    EXPECT_FALSE(lua.Call("GameMain.Nothing"));
    EXPECT_EQ(TakeLog(), "scripts have no function GameMain.Nothing\n");
    EXPECT_EQ(ErrorOf("require 'Shop.Missing'"), "test:1: there is no script Shop/Missing.lua");
    // Each dot of a name becomes a slash, so the six characters of ../../ turn into six slashes
    // and no step to a parent folder is left.
    EXPECT_EQ(ErrorOf("require '../../secret'"), "test:1: there is no script //////secret.lua");
}

TEST_F(ScriptsTest, ABeatGoesOnAfterAnErrorAndBearsChanges) {
    Run("count = 0 "
        "function bad() UpdateBeat:Remove(bad) UpdateBeat:Add(late) error('oops') end "
        "function late() count = count + 10 end "
        "function good() count = count + 1 end "
        "UpdateBeat:Add(bad) UpdateBeat:Add(good) LateUpdateBeat:Add(good) FixedUpdateBeat:Add(good)");
    m_World.Step(0.02f);
    // The function good hears three beats, which makes 3. As late joined during the UpdateBeat, it
    // has to wait for the next one; had it run at once, the count would be 13.
    EXPECT_EQ(Run("return count").ToInt(), 3);
    EXPECT_EQ(TakeLog().substr(0, 25), "UpdateBeat: test:1: oops\n");
    m_World.Step(0.02f);
    // 3 + 3 from good + 10 from late = 16. The function bad took itself off the list before it
    // failed.
    EXPECT_EQ(Run("return count").ToInt(), 16);
}

// Each call asks for the next beat with the same function and lamp. Two lamps over eight frames
// give 16; if every Add left one more entry beside the old one, the number would double each frame
// and reach 510.
TEST_F(ScriptsTest, WhoAsksForEachNextBeatAnewComesOnceInEach) {
    Run("count = 0 "
        "local function blink(lamp) count = count + 1 UpdateBeat:Add(blink, lamp) end "
        "UpdateBeat:Add(blink, {}) UpdateBeat:Add(blink, {})");
    for (int frame = 0; frame < 8; ++frame) m_World.Step(0.02f);
    EXPECT_EQ(Run("return count").ToInt(), 16);
}

// Event 5 runs a function of the old state, which sends event 6, whose listener closes that very
// state and opens another. The old function still has to return through its own state, so that
// state must last until the next Step.
TEST_F(ScriptsTest, AStateClosedFromInsideEndsWithTheFrame) {
    Run("function Old() return 1 end function Sold() shop:Hide(3) return 2 end shop.Sold = Sold "
        "BGEvent.RegistEvent(5, function() BGEvent.SendEvent(6) after = Old() return after end)");
    const ScriptRef old = m_Scripts.GetLua()->Find("Old");
    struct Listener : Live {
        Scripts& m_Scripts;
        explicit Listener(Scripts& scripts) : m_Scripts(scripts) {}
        void OnClose() {
            m_Scripts.Close();
            m_Scripts.Open().Run("new = true", "new");
        }
    } listener(m_Scripts);
    BGEvent.RegistEvent(Event<>{6}, On(&Listener::OnClose, &listener));
    EXPECT_EQ(BGEvent.SendEvent(Event<>{5}).ToInt(), 1) << "the old state finishes what it does";
    EXPECT_EQ(old->Call({}).ToInt(), 1);
    m_World.Step(0.02f);
    // After the step, what C++ still holds of the old state gives an empty value when called: the
    // reference, the shop's field and the listener to event 5.
    EXPECT_FALSE(old->Call({}));
    EXPECT_FALSE(m_Shop.m_Sold->Call({}));
    EXPECT_FALSE(BGEvent.SendEvent(Event<>{5}));
    EXPECT_TRUE(Run("return new and Camp.Blue and not Old").ToBool());
    m_Scripts.Close();
    EXPECT_EQ(m_Scripts.GetLua(), nullptr);
    m_World.Step(0.02f);
}

TEST_F(ScriptsTest, RoutinesEndWithTheirObject) {
    // With an object in front the routine lives on that object; without one it lives on the root,
    // as the logged error shows.
    Run("log = '' "
        "function Work(name) for i = 1, 9 do log = log .. name .. i; Seconds(0.1) end end "
        "first = StartRoutine(shop.Object, Work, 'a') second = StartRoutine(Work, 'b') "
        "StartRoutine(function() EndOfFrame() log = log .. '!' NextFrame() error('oops') end)");
    EXPECT_EQ(Text("return log"), "a1b1");
    m_World.Step(0.05f);
    EXPECT_EQ(Text("return log"), "a1b1!");
    // 0.05 + 0.06 passes the wait of 0.1, so both workers write their second entry.
    m_World.Step(0.06f);
    EXPECT_EQ(Text("return log"), "a1b1!a2b2");
    EXPECT_NE(TakeLog().find("Root: a routine of ScriptRoutines: test:1: oops"), std::string::npos);
    m_Shop.GetObject().Destroy();
    // These 0.15 seconds bring one more wait to its end, not two. Only b writes, since a ended
    // with the shop.
    for (int i = 0; i < 3; ++i) m_World.Step(0.05f);
    EXPECT_EQ(Text("second:Stop() return log .. tostring(first.Running)"), "a1b1!a2b2b3false");
    m_World.Step(0.1f);
    EXPECT_EQ(Text("return log"), "a1b1!a2b2b3");
}

TEST_F(ScriptsTest, AnObjectCarriesATable) {
    ScriptTable& carrier = m_Shop.GetObject().Add<ScriptTable>();
    carrier.SetTable(
        Run("form = {log = ''} "
            "for _, n in ipairs{'OnEnable', 'OnDisable', 'OnDestroy', 'OnClick'} do "
            "form[n] = function(self, x) self.log = self.log .. n .. (x or '') .. ' ' end end return form")
            .As<ScriptRef>());
    carrier.GetTable()->CallOwn("OnClick", {std::string("!")});
    carrier.GetTable()->CallOwn("OnNothing");
    m_Shop.GetObject().Destroy();
    // SetTable called OnEnable at once, for the object was already active, and Destroy called
    // OnDisable at once. OnDestroy waits for the step.
    EXPECT_EQ(Text("return form.log"), "OnEnable OnClick! OnDisable ");
    m_World.Step(0.1f);
    EXPECT_EQ(Text("return form.log"), "OnEnable OnClick! OnDisable OnDestroy ");
}

TEST_F(ScriptsTest, CallsInARingEndBeforeTheStackDoes) {
    // Every turn of the ring passes through a new coroutine, a hundred nested gsub callbacks and
    // the game's own SendEvent. Each coroutine starts with a fresh Lua stack while the native
    // stack keeps growing, so a limit on the Lua stack alone would not stop it.
    Run("function Ring() coroutine.wrap(function() Deep(100) end)() end "
        "function Deep(n) if n > 0 then string.gsub('a', 'a', function() Deep(n - 1) end) else "
        "BGEvent.SendEvent(5) end end "
        "BGEvent.RegistEvent(5, Ring)");
    EXPECT_NE(ErrorOf("Ring()").find("stack overflow"), std::string::npos) << ErrorOf("Ring()");
    // The addition matters: a bare return Endless() would be a tail call, which needs no stack and
    // would never overflow.
    EXPECT_NE(ErrorOf("function Endless() return 1 + Endless() end Endless()"), "none");
}

TEST_F(ScriptsTest, WhatNeverEndsIsEnded) {
    m_Scripts.GetLua()->SetLongestCall(std::chrono::milliseconds(50));
    // The inner pcall catches the first error and the outer loop starts again, so ending the call
    // once is not enough.
    const char* const endless = "while true do pcall(function() while true do end end) end";
    EXPECT_NE(ErrorOf(endless).find("does not end"), std::string::npos);
    EXPECT_EQ(Run("local n = 0 for i = 1, 1000 do n = n + i end return n").ToInt(), 500500);
}

TEST_F(ScriptsTest, TheProfilerSeesRoutinesAndEndsNoGuard) {
    Run("profiler = require 'profiler'\n"
        "function Work() for i = 1, 1e6 do x = i end end\n"
        "waiting = coroutine.wrap(function() coroutine.yield() Work() end) waiting()\n"
        "coroutine.wrap(function() profiler:start() end)()");
    Run("waiting()");
    m_Scripts.GetLua()->SetLongestCall(std::chrono::milliseconds(50));
    EXPECT_NE(ErrorOf("while true do end").find("does not end"), std::string::npos);
    EXPECT_NE(Text("return profiler:stop()").find("test:2"), std::string::npos);
}

TEST_F(ScriptsTest, NamesMayLieInTables) {
    m_Scripts.GetLua()->AddNames("Events.Shop", NamesOf(Camp{}));
    m_Scripts.GetLua()->Set("Events.Best", 7);
    m_Scripts.GetLua()->AddNames("Shop.Camp.Names", NamesOf(Camp{}));
    // Blue is 1, so the sum is 1 + 7 + 1 = 9.
    EXPECT_EQ(Run("return Events.Shop.Blue + Events.Best + Shop.Camp.Names.Blue").ToInt(), 9);
    Run("hat = shop.Object:AddChild('hat') hat.LocalPosition = Vec3(1, 2, 3) "
        "hat:SetParent(World.Root, Object.Keep.Nothing)");
    EXPECT_EQ(m_World.GetRoot().FindChild("hat")->GetPosition(), Vec3{});
}

TEST_F(ScriptsTest, ModulesAreThere) {
    EXPECT_EQ(Text("return require('cjson').encode{1, 'a'}"), "[1,\"a\"]");
    EXPECT_EQ(Text("return package.loaded['cjson.safe'].encode({}) .. struct.pack('<I2', 513)"),
              "{}\x01\x02");
    EXPECT_EQ(Run("return require('lpeg').match(require('lpeg').P'ab', 'abc')").ToInt(), 3);
    // Must come before the next check, whose require loads the module.
    EXPECT_FALSE(Run("return package.loaded['socket.core']"));
    EXPECT_EQ(Text("return require('mime.core').b64('abc') .. type(require('socket.core').tcp)"),
              "YWJjfunction");
    EXPECT_EQ(Text("local p = require 'profiler' p:start() for i = 1, 1e5 do x = i end return p:stop()")
                  .substr(0, 6),
              "100.0 ");
}

TEST_F(ScriptsTest, SearchPathsGoBeforeTheReader) {
    const std::string folder = testing::TempDir();
    // The stream is a temporary, so the file is closed and complete before the script asks for it.
    std::ofstream(folder + "Trial.lua") << "return 'from disk'";
    EXPECT_NE(ErrorOf("require 'Trial'"), "none");
    m_Scripts.GetLua()->AddSearchPath(folder);
    EXPECT_EQ(Text("return require 'Trial'"), "from disk");
}

}  // namespace
}  // namespace game
