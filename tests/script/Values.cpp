/*
 * Passes values between Lua and C++ in both directions and compares what arrives: numbers, lists,
 * maps, records, shared objects and rows of the schema. Most tests change something in Lua and
 * look at the C++ member, or the other way round, because a script works on the game's own data
 * where it lies and not on a copy. Several go on to ask what a script or a C++ reference still
 * sees after the thing it holds was moved, replaced or destroyed.
 */
#include "schema/BGLogin.h"
#include "schema/ConfigModel.h"
#include "script/ScriptTest.h"

namespace game {
namespace {

using Values = ScriptTest;
using Ints = std::vector<int32_t>;

TEST_F(Values, ListsAndMapsAreChangedWhereTheyLie) {
    m_Shop.m_Prices = {5, 3, 8};
    // {5, 3, 8} becomes {5, 4, 8}, then {5, 4, 8, 7}, then {1, 5, 4, 8, 7}.
    Run("list = shop.Prices; list[2] = 4; table.insert(list, 7); table.insert(list, 1, 1)");
    EXPECT_EQ(m_Shop.m_Prices, (Ints{1, 5, 4, 8, 7}));
    // Added from C++ after Lua took the list. Lua sees the sixth item at once, as its list is a
    // view of the vector.
    m_Shop.m_Prices.push_back(9);
    EXPECT_EQ(Text("return #list .. ' ' .. list[6] .. ' ' .. tostring(list[7])"), "6 9 nil");
    Run("table.remove(list, 1); table.sort(list)");
    EXPECT_EQ(m_Shop.m_Prices, (Ints{4, 5, 7, 8, 9}));
    // Fractions are cut off, not rounded: 2.9 becomes 2.
    Run("shop.Prices = {2.9, 1}");
    EXPECT_EQ(m_Shop.m_Prices, (Ints{2, 1}));
    Run("shop.Prices = shop.Prices; shop.Prices = {}");
    EXPECT_EQ(m_Shop.m_Prices, Ints{});

    Run("shop.Names[7] = 'seven'; shop.Names[3] = 'three'; shop.Names[5] = 'five'; shop.Names[7] = nil");
    EXPECT_EQ(Text("local t = '' for k, v in pairs(shop.Names) do t = t .. k .. v end return t"),
              "3three5five");
    // Assigning one list to another key copies it, with the 3 that was just inserted.
    Run("shop.Groups = {a = {1, 2}}; table.insert(shop.Groups.a, 3); shop.Groups.b = shop.Groups.a");
    EXPECT_EQ(m_Shop.m_Groups["b"], (Ints{1, 2, 3}));
    // Taking out the current key during the walk is allowed, as it is with Lua's own tables.
    Run("for k in pairs(shop.Groups) do shop.Groups[k] = nil end");
    EXPECT_TRUE(m_Shop.m_Groups.empty());
}

TEST_F(Values, RecordsAreChangedWhereTheyLie) {
    Run("shop.Best.Name = 'hat'; shop.Best.Sizes[1] = 5");
    EXPECT_EQ(m_Shop.m_Best.m_Sizes, Ints{5});
    // Three sources in one list: a plain table, a record that is copied from shop.Best, and a Ware
    // made by the script. Afterwards shoe means the third item itself, so the writes below land in
    // the vector.
    Run("shop.Wares = {{Name = 'coat', Price = 9}, shop.Best, Ware{Name = 'shoe'}}; shoe = shop.Wares[3]");
    Run("shoe.Price = 4; shoe.Sizes = {40, 41}; shoe.Place = shop.Object");
    ASSERT_EQ(m_Shop.m_Wares.size(), 3u);
    EXPECT_EQ(m_Shop.m_Wares[2].m_Price, 4);
    EXPECT_EQ(m_Shop.m_Wares[2].m_Place, &m_Shop.GetObject());
    EXPECT_EQ(Text("return shop:Describe(shoe) .. shop:Describe{Name = 'bag'}"), "shoe 4bag 0");
    // Two ways to the same item compare equal, although each lookup happens on its own.
    EXPECT_TRUE(Run("return shop.Wares[3] == shoe and shop.Wares[2] ~= shoe").ToBool());
    // The script still holds shoe when its item goes. Reads then give nil and the write is
    // dropped.
    m_Shop.m_Wares.clear();
    EXPECT_FALSE(Run("shoe.Price = 5; return shoe.Name or shoe.Sizes")) << "what is gone reads nil";

    Run("best = shop.Best; sizes = best.Sizes");
    m_Shop.GetObject().Destroy();
    m_World.Step(0.1f);
    // The same holds when the whole component has gone: the name reads nil, the list inside counts
    // 0 items and takes no write.
    EXPECT_EQ(Text("sizes[1] = 3; return tostring(best.Name) .. #sizes"), "nil0");
}

TEST_F(Values, KeepTheirExactKind) {
    // The first number needs more than the 53 bits of a double, so it survives only if it travels
    // as an integer. -1 keeps its bits in the unsigned field and becomes the greatest value there;
    // 7.9 loses its fraction.
    Run("shop.Big = 0x7123456789abcdef; shop.Huge = -1; shop.Small = 7.9");
    EXPECT_EQ(m_Shop.m_Big, 0x7123456789abcdef);
    EXPECT_EQ(m_Shop.m_Huge, UINT64_MAX);
    EXPECT_EQ(m_Shop.m_Small, 7);
    // What lies beyond the range stops at the nearest end instead of wrapping round.
    Run("shop.Small = 1e300");
    EXPECT_EQ(m_Shop.m_Small, INT32_MAX);
    EXPECT_TRUE(Run("return shop.Huge == -1 and shop.Big == 0x7123456789abcdef").ToBool());
    for (const auto& [value, kind] :
         {std::pair("5", "double"), {"1 << 60", "long"}, {"'a'", "text"}, {"nil", "nothing"}})
        EXPECT_EQ(Text("return shop:KindOf(" + std::string(value) + ")"), kind);
    // The length is given by hand, because a zero byte would otherwise end the text at once.
    EXPECT_EQ(Run("return '\\0\\xff'").ToText(), std::string_view("\0\xff", 2));

    EXPECT_EQ(Text("shop.Limit = 3 local t = shop.Limit .. '' shop.Limit = nil "
                   "return t .. tostring(shop.Limit) .. shop:Half(3) .. tostring(shop:Half())"),
              "3nil1.5nil");

    Results all;
    m_Scripts.GetLua()->Run("return shop:Ask(1)", "test", &all);
    ASSERT_EQ(all.size(), 2u);
    EXPECT_EQ(all[1].ToText(), "answer");
}

TEST_F(Values, WholeNumbersStaySoOnTheirWayThroughTheGame) {
    Run("BGEvent.RegistEvent(5, function(id) heard = 'level ' .. id end)");
    // A float of the same size would read 1001.0 in Lua, so this shows that the integer stayed
    // one.
    EXPECT_EQ(Text("BGEvent.SendEvent(5, 1001) return heard"), "level 1001");
    EXPECT_EQ(Text("BGEvent.SendEvent(5, 1.5) return heard"), "level 1.5");
}

TEST_F(Values, VectorsReckon) {
    // With a = (1, 2, 0): -a + (3, 3, 3) = (2, 1, 3), doubled (4, 2, 6), divided (4, 1, 1.5), less
    // (0.5, 1, 0) leaves (3.5, 0, 1.5).
    EXPECT_EQ(
        Text("local a = Vec3(1, 2) return tostring((-a + Vec3(3, 3, 3)) * 2 / Vec3(1, 2, 4) - 0.5 * a)"),
        "Vec3(3.5, 0.0, 1.5)");
    EXPECT_TRUE(Run("return Vec2(1, 2) == Vec2(1, 2) and Vec2(1, 2) ~= Vec2(1, 3)").ToBool());
}

TEST_F(Values, OverloadsAreChosenByTypeAndCount) {
    EXPECT_EQ(Text("return shop:Hide(Camp.Blue) .. shop:Hide(1)"), "blue onesnumber 1");
    EXPECT_TRUE(Run("shop.Camp = Camp.Blue; return shop.Camp == Camp.Blue").ToBool());
    EXPECT_EQ(ErrorOf("shop:Hide()"), "test:1: no Hide takes these arguments");
    Run("Shop.Open = 5");
    EXPECT_EQ(Shop::GetOpen(), 5);
    EXPECT_EQ(Run("return Shop.Open").ToInt(), 5);
    EXPECT_EQ(ErrorOf("return Shop.Closed"), "test:1: Shop has no 'Closed'");
}

struct Coupon : Counted {
    static const ClassOf<Coupon> s_Class;
    int32_t m_Percent;
    // The default is what Coupon() and Coupon{...} start from. It is 5 and not 0, so that it
    // differs from a number that was left out.
    explicit Coupon(int32_t percent = 5) : Counted(&s_Class), m_Percent(percent) {}
    static Shared<Coupon> Make(int32_t percent) { return new Coupon(percent); }
};
const ClassOf<Coupon> Coupon::s_Class{"Coupon", Function("Coupon", &Coupon::Make),
                                      Field("Percent", &Coupon::m_Percent)};

TEST_F(Values, AFunctionUnderTheClassesNameMakesOne) {
    m_Scripts.GetLua()->AddClass(Coupon::s_Class);
    // A number goes to Make, a table fills the fields of a new coupon, and no argument at all
    // gives the default.
    EXPECT_EQ(
        Text("return Coupon(20).Percent .. ' ' .. Coupon{Percent = 3}.Percent .. ' ' .. Coupon().Percent"),
        "20 3 5");
}

TEST_F(Values, CallsMayBeAsShortAsInLua) {
    EXPECT_EQ(Text("return tostring(shop:Ask())"), "false") << "a number that is left out reads 0";
    // A nil that is written out is refused, unlike an argument that is left out.
    EXPECT_EQ(ErrorOf("shop:Ask(nil)"), "test:1: expected a number or truth value, got nothing");
    EXPECT_EQ(Text("shop.Names[1] = 5 shop.Best.Name = 2.5 return shop.Names[1] .. shop.Best.Name"), "52.5");
    EXPECT_EQ(Text("return shop:Hide(7)"), "number 7");
}

TEST_F(Values, AListThatIsHandedInIsFilled) {
    const ScriptRef list = Run("list = {4, 5, 6} return list").As<ScriptRef>();
    // The two numbers replace all three old items, so the 6 must go too. The next call appends c,
    // and the one without a list does nothing. That leaves 3 items, 1, 2 and c.
    FillList(list, std::vector<int32_t>{1, 2});
    FillList(list, std::vector<std::string>{"c"}, Fill::AtTheEnd);
    FillList(nullptr, std::vector<int32_t>{1});
    EXPECT_EQ(Text("return #list .. table.concat(list)"), "312c");
}

TEST_F(Values, SharedThingsLiveAsLongAsAScriptHoldsThem) {
    Run("ticket = shop:Sell(); ticket.Number = 3; other = Ticket{Number = 4}");
    m_Scripts.GetLua()->Collect();
    EXPECT_EQ(Ticket::s_Count, 2);
    EXPECT_EQ(Run("return ticket.Number + other.Number").ToInt(), 7);
    // From here C++ holds the ticket as well. When Lua drops both, one stays alive through this
    // value, and clearing it ends the ticket without another collection.
    Value kept = Run("return ticket");
    Run("ticket, other = nil");
    m_Scripts.GetLua()->Collect();
    EXPECT_EQ(Ticket::s_Count, 1);
    EXPECT_EQ(kept.As<Ticket*>()->m_Number, 3);
    kept = {};
    EXPECT_EQ(Ticket::s_Count, 0);
}

TEST_F(Values, AListOfObjectsOutlivesThem) {
    Ref<Object> guest = &m_Shop.GetObject().AddChild("guest");
    Run("guests = shop:GetAll(); shop.Guests = guests; children = shop.Object.Children");
    EXPECT_EQ(m_Shop.m_Guests[0], guest);
    guest->Destroy();
    m_World.Step(0.1f);
    // The list keeps its length of 1 when the guest goes; only the entry turns to nil.
    EXPECT_EQ(Text("return #guests .. tostring(guests[1]) .. tostring(children[1])"), "1nilnil");
}

TEST_F(Values, WhatAnEventBringsCannotBeWritten) {
    Run("BGEvent.RegistEvent(5, function(ware) ware.Sizes[1] = 3 end)");
    // The listener's write raises an error that comes back out of SendEvent.
    EXPECT_THROW(BGEvent.SendEvent(Event<Ware>{5}, Ware()), std::runtime_error);
    Run("BGEvent.RegistEvent(6, function(ware) shop.Best = ware end)");
    // Keeping what an event brings is allowed, since the assignment copies it into the shop.
    BGEvent.SendEvent(Event<Ware>{6}, {"hat", 3, {1, 2}, nullptr, {}});
    EXPECT_EQ(m_Shop.m_Best.m_Sizes.size(), 2u);
}

struct Pair {
    static const ClassOf<Pair> s_Class;
    static Pair Make(int32_t first, int32_t second) { return {first, second}; }
    // Takes any value as its second argument: Find gives null for whatever is no Pair, so a
    // comparison with 3 is false and not an error.
    static bool Equals(const Pair& a, const Value& b) {
        const auto* other = b.Find<const Pair>();
        return other && a.m_First == other->m_First && a.m_Second == other->m_Second;
    }
    int32_t m_First = 0, m_Second = 0;
};
const ClassOf<Pair> Pair::s_Class{"Pair", Function("Pair", &Pair::Make), Function("Equals", &Pair::Equals),
                                  Field("First", &Pair::m_First), Field("Second", &Pair::m_Second)};

// A record's class may have functions beside its fields.
TEST_F(Values, RecordsShowTheirFieldsAndKnowTheirFunctions) {
    m_Scripts.GetLua()->AddClass(Pair::s_Class);
    Run("one, same, other = Pair(1, 2), Pair(1, 2), Pair(2, 1)");
    // The walk shows the fields in the order of their listing and leaves the functions out.
    EXPECT_EQ(Text("local t = '' for k, v in pairs(one) do t = t .. k .. v end return t"), "First1Second2");
    EXPECT_EQ(Text("return tostring(one == same) .. tostring(one == other) .. tostring(one:Equals(same)) .. "
                   "tostring(Pair.Equals(one, 3))"),
              "truefalsetruefalse");
    EXPECT_EQ(ErrorOf("one.Equals = 3"), "test:1: 'Equals' cannot be written");
}

TEST_F(Values, BadOnesAreRefusedByName) {
    // Each message follows the chunk's name and line. The list of prices is still empty, so index
    // 5 would leave a gap; the table t holds itself and runs into the depth limit; the byte 8
    // announces a number that never comes.
    const std::pair<const char*, const char*> cases[] = {
        {"shop.Prices = 5", "expected list of int, got long"},
        {"shop.Prices = {'a'}", "expected int, got text"},
        {"shop.Prices[5] = 1", "a list has no gaps"},
        {"shop.Prices.Name = 1", "a list has no 'Name', only numbers"},
        {"shop.Names.x = 'y'", "expected int, got text"},
        {"shop.Best.Colour = 1", "Ware has no member 'Colour'"},
        {"shop.Best = shop", "expected Ware, got Shop"},
        {"shop.Best = print", "expected Ware, got table or function"},
        {"shop:Describe(nil)", "expected Ware, got nothing"},
        {"shop.Small = coroutine.create(print)", "the game takes no thread"},
        {"local t = {} t.Parts = {t} shop.Best = t", "this table lies too deep"},
        {"pb.decode('BGLogin.BGPingReq', '\\8')", "these bytes are no BGLogin.BGPingReq"},
        {"pb.encode('BGLogin.BGPingReq', {dwTim = 1})", "BGLogin.BGPingReq has no member 'dwTim'"},
        {"pb.new('BGLogin.Nobody')", "the schema has no BGLogin.Nobody"},
        {"pb.new('BGLogin.BGPingReq', 5)", "expected Record, got long"},
        {"pb.encode('BGLogin.BGPingReq', pb.new('ConfigModel.RobotProfessionInfo'))",
         "expected BGLogin.BGPingReq, got ConfigModel.RobotProfessionInfo"},
        {"BGEvent.RegistEvent(9, nil)", "an event takes a function"},
    };
    for (const auto& [code, error] : cases) EXPECT_EQ(ErrorOf(code), "test:1: " + std::string(error)) << code;
}

struct Robot {
    static const ClassOf<Robot> s_Class;
    const ConfigModel::RobotProfessionInfo* m_Row = nullptr;
};
const ClassOf<Robot> Robot::s_Class{"Robot", Field("Row", &Robot::m_Row)};

// Holds schema rows in three ways: by pointer, by value and as a list of pointers. Hire copies the
// name, so the row need only last for the call, but it must not be null.
struct RobotShop final : Counted {
    static const ClassOf<RobotShop> s_Class;
    RobotShop() : Counted(&s_Class) {}
    void Hire(const ConfigModel::RobotProfessionInfo* robot) { m_Hired = robot->Name; }
    const ConfigModel::RobotProfessionInfo* m_Best = nullptr;
    ConfigModel::RobotProfessionInfo m_Own;
    std::vector<const ConfigModel::RobotProfessionInfo*> m_Staff;
    std::string m_Hired;
};
const ClassOf<RobotShop> RobotShop::s_Class{
    "RobotShop", Field("Best", &RobotShop::m_Best), Field("Own", &RobotShop::m_Own),
    Field("Staff", &RobotShop::m_Staff), Method("Hire", &RobotShop::Hire)};

TEST_F(Values, AFieldMayPointToAConfigRow) {
    // Static, because the objects and events below only point to it.
    static const ConfigModel::RobotProfessionInfo row = [] {
        ConfigModel::RobotProfessionInfo robot;
        robot.ID = 7;
        return robot;
    }();
    m_Scripts.GetLua()->AddClass(RobotShop::s_Class);
    const Shared<RobotShop> robots = new RobotShop;
    Run("BGEvent.RegistEvent(7, function(robot) seen = robot.Row and robot.Row.ID end) "
        "BGEvent.RegistEvent(8, function(robots) seen = robots.Best and robots.Best.ID end)");
    // Once with a row and once without. The cast gives both items one type, which the loop needs
    // to deduce its list.
    for (const auto* best : {&row, static_cast<const ConfigModel::RobotProfessionInfo*>(nullptr)}) {
        robots->m_Best = best;
        BGEvent.SendEvent(Event<Robot>{7}, {best});
        EXPECT_EQ(Text("return tostring(seen)"), best ? "7" : "nil");
        BGEvent.SendEvent(Event<RobotShop*>{8}, robots.Get());
        EXPECT_EQ(Text("return tostring(seen)"), best ? "7" : "nil");
    }

    // A plain table may stand for one.
    Run("BGEvent.RegistEvent(10, function(robots) robots:Hire({ID = 8, Name = 'Rust'}) end)");
    // The table becomes a row for the length of the call.
    BGEvent.SendEvent(Event<RobotShop*>{10}, robots.Get());
    EXPECT_EQ(robots->m_Hired, "Rust");

    // What is kept stays when the script has let go of it, and is no other's.
    Run(R"(BGEvent.RegistEvent(11, function(robots)
        robots.Own.Name = 'Bolt'
        robots.Best = robots.Own
        for i = 1, 50 do
            robots.Own.Name = 'Nut'
            robots:Hire(robots.Own)
        end
    end))");
    BGEvent.SendEvent(Event<RobotShop*>{11}, robots.Get());
    EXPECT_EQ(robots->m_Best->Name, "Bolt");
}

TEST_F(Values, NothingIsNoRowAndWhoHasGoneNoGap) {
    m_Scripts.GetLua()->AddClass(RobotShop::s_Class);
    m_Scripts.GetLua()->Set("robots", Value(Shared<RobotShop>(new RobotShop)));
    // The ware called gone was held while its list was emptied, so it now stands for nothing.
    Run("robots.Staff = {{ID = 1}, {ID = 2}} shop.Wares = {{}} gone = shop.Wares[1] shop.Wares = {}");
    // Each of these would put a null pointer into the staff. The refused assignments leave the
    // list as it was: two rows, the first with ID 1.
    for (const char* code : {"robots.Staff[1] = nil", "robots.Staff[1] = gone", "robots.Staff[3] = gone",
                             "robots.Staff = {{ID = 1}, gone}"})
        EXPECT_EQ(ErrorOf(code), "test:1: a list has no gaps") << code;
    EXPECT_EQ(Text("return #robots.Staff .. robots.Staff[1].ID"), "21");

    // Guests are weak references, which may be empty. The destroyed second guest keeps its place,
    // and once the first is removed it leads the two that are left.
    Run("for i = 1, 3 do shop.Guests[i] = shop.Object:AddChild('guest') end shop.Guests[2]:Destroy()");
    m_World.Step(0.1f);
    EXPECT_EQ(Text("table.remove(shop.Guests, 1) return #shop.Guests .. tostring(shop.Guests[1])"), "2nil");
}

// The game's tables are everybody's, and whoever has found a row keeps it.
TEST_F(Values, RowsStayWhenAScriptChangesTheirTable) {
    static auto& table = *new ConfigModel::RobotProfessionInfoList;  // as long as the game
    table.listInfo.resize(2);
    for (int i = 0; i < 2; ++i) table.listInfo[i].ID = i + 1;
    const ConfigModel::RobotProfessionInfo &first = table.listInfo[0], &second = table.listInfo[1];
    m_Scripts.GetLua()->Set("data", Value(&table));
    // Two rows and forty copies make 42, and removing the first leaves 41. Lua's row 41 has index
    // 40 in C++ and moves to 39. Neither the growth nor the removal may move or end the rows that
    // C++ refers to.
    Run("local rows = data.listInfo for i = 1, 40 do rows[#rows + 1] = rows[1] end rows[41].ID = 41 "
        "table.remove(rows, 1)");
    EXPECT_EQ(table.listInfo.size(), 41u);
    EXPECT_EQ(table.listInfo[39].ID, 41);
    EXPECT_EQ(first.ID, 1);
    EXPECT_EQ(second.ID, 2);
    // Even when the whole list is replaced, the old second row stays readable.
    Run("data.listInfo = {{ID = 9}}");
    EXPECT_EQ(table.listInfo.size(), 1u);
    EXPECT_EQ(second.ID, 2);
}

TEST_F(Values, RowsStayWhenOthersTakeTheirPlace) {
    static auto& table = *new ConfigModel::RobotProfessionInfoList;  // as long as the game
    table.listInfo.resize(3);
    for (int i = 0; i < 3; ++i) table.listInfo[i].ID = i + 1;
    const ConfigModel::RobotProfessionInfo& first = table.listInfo[0];
    m_Scripts.GetLua()->Set("data", Value(&table));
    Run("rows = data.listInfo second = rows[2] table.remove(rows, 1)");
    EXPECT_EQ(first.ID, 1);
    EXPECT_EQ(Run("return second.ID").ToInt(), 2);
    // After the removal this is the row with ID 2. The new row with ID 9 takes its place in the
    // list but must not be written over it.
    const ConfigModel::RobotProfessionInfo& next = table.listInfo[0];
    Run("table.insert(rows, 1, {ID = 9})");
    EXPECT_EQ(table.listInfo[0].ID, 9);
    EXPECT_EQ(next.ID, 2);
}

TEST_F(Values, ARowThatIsWrittenAnewReachesWhoHasFoundIt) {
    static auto& table = *new ConfigModel::RobotProfessionInfoList;  // as long as the game
    table.listInfo.resize(3);
    for (int i = 0; i < 3; ++i) table.listInfo[i].ID = i + 1;
    const ConfigModel::RobotProfessionInfo &first = table.listInfo[0], &second = table.listInfo[1];
    m_Scripts.GetLua()->Set("data", Value(&table));
    // An assignment to a place that is taken writes into the row already there, so the C++
    // reference sees Nut. An insertion, by contrast, moves that row along unchanged.
    Run("rows = data.listInfo rows[2] = {ID = 2, Name = 'Bolt'} rows[2] = {ID = 2, Name = 'Nut'}");
    EXPECT_EQ(second.Name, "Nut");
    Run("rows[1].Name = 'Rust'");
    EXPECT_EQ(first.Name, "Rust") << "and cuts nobody off";

    // One that only has the same number comes between.
    EXPECT_EQ(Text("local held = rows[2] table.insert(rows, 2, {ID = 2, Name = 'Twin'}) "
                   "return held.Name .. rows[2].Name .. rows[3].Name"),
              "NutTwinNut");
    EXPECT_EQ(second.Name, "Nut");
}

// What a script has taken from a list or map stays what it is when something else comes there.
TEST_F(Values, ItemsOutliveTheirPlaceInAList) {
    // Every case has an item in hand while its old place is filled anew. In the swap, Lua reads
    // both items before it writes either; if they were mere views of their places, one item would
    // appear twice.
    const std::pair<const char*, const char*> cases[] = {
        {"list[1], list[2] = list[2], list[1]", "213"},
        {"table.sort(list, function(a, b) return a[number] > b[number] end)", "321"},
        {"table.insert(list, table.remove(list, 2))", "132"},
        {"table.insert(list, 1, table.remove(list))", "312"},
    };
    for (const auto& [code, order] : cases) {
        // Runs each case on schema rows and on plain records; number holds the name of the field
        // that tells the items apart.
        for (const char* list :
             {"rows = pb.new('ConfigModel.RobotProfessionInfoList', "
              "{listInfo = {{ID = 1}, {ID = 2}, {ID = 3}}}) list, number = rows.listInfo, 'ID'",
              "shop.Wares = {{Price = 1}, {Price = 2}, {Price = 3}} "
              "list, number = shop.Wares, 'Price'"}) {
            Run(list);
            Run(code);
            EXPECT_EQ(Text("return list[1][number] .. list[2][number] .. list[3][number]"), order) << code;
        }
    }
    // After the swap a is {2} and b is {1}. The list taken from a outlives its key and is stored
    // under c, which gives 1, 2 and nil.
    EXPECT_EQ(Text("local all = shop.Groups all.a, all.b = {1}, {2} all.a, all.b = all.b, all.a "
                   "local a = all.a all.a = nil all.c = a return all.b[1] .. all.c[1] .. tostring(all.a)"),
              "12nil");
    // The new list is built from rows of the one it replaces, so they must be kept until it is
    // done.
    EXPECT_EQ(Text("rows.listInfo = {{ID = 4}, {ID = 5}} local last = rows.listInfo[2] "
                   "rows.listInfo = {last, rows.listInfo[1]} return last.ID .. rows.listInfo[2].ID"),
              "54");
}

TEST_F(Values, RecordsOfTheSchemaCrossTheBorderByName) {
    // 300 takes two bytes, seven bits at a time with the lowest first: 0x2c with the top bit set
    // is 0xac, then 2. The 8 in front is the tag of field 1.
    EXPECT_EQ(Text("bytes = pb.encode('BGLogin.BGPingReq', {dwTime = 300}) return bytes"), "\x08\xac\x02");
    EXPECT_EQ(Run("return pb.decode('BGLogin.BGPingReq', bytes).dwTime").ToInt(), 300);
    // The second record is made from the first before that changes, so it still encodes 300.
    EXPECT_EQ(
        Text("first = pb.decode('BGLogin.BGPingReq', bytes) second = pb.new('BGLogin.BGPingReq', first) "
             "first.dwTime = 1 return pb.encode('BGLogin.BGPingReq', second)"),
        "\x08\xac\x02")
        << "a copy";

    Run("BGEvent.RegistEvent(9, function(list) seen = list.listInfo[2].Name .. #list.listInfo end)");
    ConfigModel::RobotProfessionInfoList list;
    list.listInfo.resize(2);
    list.listInfo[1].Name = "岚";
    BGEvent.SendEvent(Event<ConfigModel::RobotProfessionInfoList>{9}, list);
    EXPECT_EQ(Text("return seen"), "岚2");

    // The IDs go from 4, 5 to 4, 5, 6 and then to 5, 6. The name was given through row before the
    // list changed and has to move with its item.
    Run("list = pb.new('ConfigModel.RobotProfessionInfoList', {listInfo = {{ID = 4}, {ID = 5}}}) "
        "row = list.listInfo[2] row.Name = 'five' table.insert(list.listInfo, {ID = 6}) "
        "table.remove(list.listInfo, 1)");
    // Must outlive the reference below, which points into the record it holds.
    const Value value = Run("return list");
    const auto& made = value.As<const ConfigModel::RobotProfessionInfoList&>();
    ASSERT_EQ(made.listInfo.size(), 2u);
    EXPECT_EQ(made.listInfo[0].Name, "five");
    EXPECT_EQ(made.listInfo[1].ID, 6);
    EXPECT_THROW(value.As<const BGLogin::BGPingReq&>(), std::invalid_argument);
}

}  // namespace
}  // namespace game
