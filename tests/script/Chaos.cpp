/*
 * Writes random Lua statements and runs them against a live world, looking for crashes: a
 * statement that merely throws a standard exception counts as passed. One seeded generator chooses
 * the text of the statements and the moments at which the world steps or the scripts close, so a
 * seed stands for a whole run. Each seed gets a world of its own, in which up to sixty statements
 * run one after another and meet whatever the earlier ones left behind.
 */
#include <cstdlib>
#include <random>

#include "script/ScriptTable.h"
#include "script/ScriptTest.h"

namespace game {
namespace {

// Makes statements that a careless script, or a hostile one, might hold.
class Statements {
public:
    // Within one build the seed fixes all the draws and so the text. C++ leaves open in which
    // order the operands of + are evaluated, so another compiler may make other statements from
    // the same seed.
    explicit Statements(unsigned seed) : m_Random(seed) {}

    // Gives 0 to end - 1 and uses up one draw. The end must not be 0, since the remainder would
    // then divide by it.
    size_t Below(size_t end) { return m_Random() % end; }
    // Cases that stand in pairs come twice as often: an assignment to a variable has two chances
    // in twelve, a loop over pairs has one.
    std::string Make() {
        switch (Below(12)) {
            case 0:
            case 1: return Variable() + " = " + Expression();
            case 2:
            case 3: return Place() + " = " + Expression();
            case 4:
            case 5: return "local _ = " + Call();
            case 6:
                return OneOf({"table.insert", "table.remove", "table.sort", "table.concat", "ipairs"}) + "(" +
                       Expression() + ")";
            case 7: return "table.insert(" + Expression() + ", " + Expression() + ")";
            // The break ends the loop after its first pair, so a body that adds to the table
            // cannot prolong it. Key and value go to a and b, where later statements can pick them
            // up.
            case 8: return "for k, v in pairs(" + Expression() + ") do a, b = k, v " + Make() + " break end";
            case 9:
                return "BGEvent." + OneOf({"SendEvent", "RegistEvent", "UnRegistEvent"}) + "(" +
                       OneOf({"5", "6"}) + ", " + Expression() + ")";
            case 10:
                return OneOf({"UpdateBeat:Add", "LateUpdateBeat:Add", "UpdateBeat:Remove", "collectgarbage",
                              "tostring"}) +
                       "(" + Expression() + ")";
            default:
                // The wait splits the routine in two: the second statement runs only later, when
                // what it names may have changed or gone.
                return "StartRoutine(" + Expression() + ", function() " + Make() + " " +
                       OneOf({"NextFrame()", "EndOfFrame()", "Seconds(a)"}) + " " + Make() + " end)";
        }
    }

private:
    std::string OneOf(std::initializer_list<const char*> texts) { return texts.begin()[Below(texts.size())]; }
    std::string Variable() { return OneOf({"a", "b", "c", "d"}); }
    std::string Name() {
        return OneOf({"Prices", "Wares",  "Best",     "Guests", "Names",    "Groups", "Mask",
                      "Big",    "Small",  "Sold",     "Camp",   "Name",     "Sizes",  "Parts",
                      "Place",  "Object", "Children", "Parent", "Position", "Active", "listInfo",
                      "ID",     "Number", "Table",    "x",      "Enabled"});
    }
    std::string Place() { return Value() + (Below(2) ? "." + Name() : "[" + Expression() + "]"); }
    std::string Value() {
        return OneOf({"a", "b", "c", "d", "shop", "shop.Object", "shop.Best", "shop.Wares", "shop.Wares[1]",
                      "World.Root", "list"});
    }
    std::string Call() {
        const std::string method =
            OneOf({"Hide",      "Ask",  "Sum",          "Describe", "GetAll",   "Sell",        "KindOf",
                   "Destroy",   "Copy", "SetParent",    "AddChild", "Add",      "Get",         "GetAllBelow",
                   "FindChild", "Find", "DestroyAfter", "LookAt",   "SetTable", "MoveToFirst", "Spawn"});
        // A quarter of the calls have no argument; the rest have one or two in equal shares.
        return Value() + ":" + method + "(" +
               (Below(4) ? Expression() + (Below(2) ? ", " + Expression() : "") : "") + ")";
    }
    // The depth counts the expressions that are open at once. Five may nest; the sixth becomes a
    // plain variable, which ends the recursion. Both ways out must take the count back down, or
    // later statements would shrink to variables.
    std::string Expression() {
        if (++m_Depth > 5) {
            --m_Depth;
            return Variable();
        }
        const std::string made = [&] {
            switch (Below(13)) {
                case 0:
                    return OneOf({"nil", "true", "0", "1", "2", "-1", "2.5", "1 << 62", "0/0", "1e300", "''",
                                  "'a'", "'Shop'", "'ScriptTable'"});
                case 1: return "{" + Expression() + ", " + Expression() + "}";
                case 2: return "{" + Name() + " = " + Expression() + "}";
                case 3: return "function(...) a = ... " + Make() + " return b end";
                case 12:
                    // The collector runs this finalizer at a moment no statement chooses. Storing
                    // t[1] in a brings an item of the dying table back into use.
                    return "setmetatable({" + Expression() + "}, {__gc = function(t) a = t[1] " + Make() +
                           " end})";
                case 4:
                    return OneOf({"Camp.Blue", "Vec3(1, 2, 3)", "Ticket()", "Ware{Name = 'x'}", "Color()",
                                  "print", "io.stdout", "coroutine.running()"});
                case 5: return "pb.decode('ConfigModel.RobotProfessionInfoList', '" + Bytes() + "')";
                case 6: return "pb.new('ConfigModel.RobotProfessionInfoList', " + Expression() + ")";
                case 7:
                case 8: return Place();
                case 9: return Call();
                default: return Value();
            }
        }();
        --m_Depth;
        return made;
    }
    std::string Bytes() {
        std::string bytes;
        // Makes 0 to 11 decimal escapes such as \8. Two in three are below 20, the range that
        // holds the tags of a message's field 1 (8 to 15).
        for (size_t i = Below(12); i > 0; --i)
            bytes += "\\" + std::to_string(Below(3) ? Below(20) : Below(256));
        return bytes;
    }

    std::mt19937 m_Random;
    int m_Depth = 0;
};

// The sanitizers watch. `CHAOS=100000 test-script --gtest_filter=Chaos*` does it for minutes, CHAOS_FROM
// begins elsewhere.
TEST(Chaos, ScriptsMayDoAnythingToTheGame) {
    const char* rounds = std::getenv("CHAOS");
    const char* first = std::getenv("CHAOS_FROM");
    const unsigned start = first ? std::atoi(first) : 0;
    for (unsigned seed = start; seed < start + (rounds ? std::atoi(rounds) : 100); ++seed) {
        Statements statements(seed);
        BGEvent.Init();
        World world(ShopClasses());
        Scripts& scripts = world.Get<Scripts>();
        for (int i = 0; i < 60; ++i) {
            // Asked for anew each time, because the turn before may have closed the state that the
            // last reference meant.
            Lua& lua = scripts.Open();
            scripts.Start();
            const Ptr<Object> old = world.Find("Shop");
            // A statement may have destroyed the shop or taken its component, so a new one is made
            // for those that follow.
            if (!old || !old->Get<Shop>()) {
                Shop& shop = world.GetRoot().AddChild("Shop").Add<Shop>();
                shop.m_Wares.resize(2);
                lua.AddEnum<Camp>("Camp");
                lua.Set("shop", shop);
            }
            const std::string code = statements.Make();
            try {
                lua.Run(code, "chaos");
            } catch (const std::exception&) {
            }
            if (statements.Below(4) == 0) world.Step(0.03f);
            if (statements.Below(60) == 0) scripts.Close();
            // Statements can multiply the shop by copying it; past fifty the seed ends early,
            // before the steps grow too slow.
            if (world.GetRoot().FindAll("Shop").size() > 50) break;
        }
        TakeLog();
    }
}

}  // namespace
}  // namespace game
