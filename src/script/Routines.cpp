#include "script/Routines.h"

#include "engine/Routine.h"

namespace game {
namespace {

constexpr const char* kCode = R"lua(
return function(owner, start)
    function StartRoutine(object, work, ...)
        if type(object) == "function" then return StartRoutine(owner, object, work, ...) end
        local args = table.pack(...)
        return start(object, coroutine.wrap(function()
            work(table.unpack(args, 1, args.n))
            return "over"
        end))
    end
    function NextFrame() coroutine.yield() end
    function Seconds(time) coroutine.yield(time) end
    function EndOfFrame() coroutine.yield(true) end
end
)lua";

// Runs the routines of the scripts that belong to its object.
class ScriptRoutines final : public Component {
public:
    static const ClassOf<ScriptRoutines, Component> s_Class;
    RoutineRef Start(const ScriptRef& step) { return StartRoutine(Run(step)); }

private:
    Routine Run(ScriptRef step) {
        while (step->IsAlive()) {  // until its Lua state is closed
            const Value wait = step->Call({});
            const Kind kind = wait ? wait.GetType()->m_Kind : Kind::Object;
            if (kind == Kind::Text) co_return;
            if (kind == Kind::Bool) co_await EndOfFrame();
            else if (wait.IsNumber()) co_await Seconds(wait.ToDouble());
            else co_await NextFrame();
        }
    }
};
const ClassOf<ScriptRoutines, Component> ScriptRoutines::s_Class{"ScriptRoutines"};

// What StartRoutine gives a script.
class ScriptRoutine final : public Counted {
public:
    static const ClassOf<ScriptRoutine> s_Class;

    static Shared<ScriptRoutine> Start(Object& object, const ScriptRef& step) {
        Shared<ScriptRoutine> routine = new ScriptRoutine;
        routine->m_Routine = object.GetOrAdd<ScriptRoutines>().Start(step);
        return routine;
    }
    bool IsRunning() const { return m_Routine.IsRunning(); }
    void Stop() { m_Routine.Stop(); }

private:
    ScriptRoutine() : Counted(&s_Class) {}

    RoutineRef m_Routine;
};
const ClassOf<ScriptRoutine> ScriptRoutine::s_Class{
    "ScriptRoutine",
    Function("Start", &ScriptRoutine::Start),
    Property("Running", &ScriptRoutine::IsRunning),
    Method("Stop", &ScriptRoutine::Stop),
};

}  // namespace

void AddRoutines(Lua& lua, Object& owner) {
    lua.AddClass(ScriptRoutine::s_Class);
    const Value start = lua.Run("return ScriptRoutine.Start", "routines");
    lua.Run(kCode, "routines").As<ScriptRef>()->Call(std::array{Value(owner), start});
}

}  // namespace game
