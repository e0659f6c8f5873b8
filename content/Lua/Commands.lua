-- What developers send from their windows: a command of tables/Table.txt, or one they type. It is a call of what is here.

local Progress = require "Progress"

local Commands = {Trigger = {}}

function Commands.Trigger.Instruction(what)
    local fight = ProcedureLevel.current
    if what == "win" and fight and not fight.isOver then GameEntry.SceneData:ExecuteScript("91$1$$$$$") end
end

function Commands.WinLevels(count, stars)
    for index = 1, count do Progress.Win(Progress.LEVELS[index].id, stars) end
end

return function(text)
    local command, problem = load(text, "=command", "t", Commands)
    local isDone = false
    if command then isDone, problem = pcall(command) end
    if not isDone then print(problem) end
end
