-- A page that covers a screen until it is closed: options, skills, a question. Its layout needs no camera.
--
--     local page = Page.Open(screen, "UI/UIPrefab/UILoading/UIOptionsPanel.template")
--     page:Write("Panel/Title", "OPTIONS")
--     page:Tap("Panel/Back", function() page:Close() end)

local Part = require "UI.Part"
local Tap = require "UI.Tap"

local Page = {}
Page.__index = Page

function Page:Part(path, class) return Part(self.screen, path, class) end

-- The text of a label: a key of the table Language, or the text itself, and what stands in it for %s1 and so on.
function Page:Write(path, key, ...)
    self:Part(path, "Label").Text = OtherTool.GetFormatStringText(UILanguage.GetText(key), {...})
end

function Page:Tap(path, handler) Tap(self:Part(path), handler) end

-- Copies of a template below one of its parts.
function Page:Add(file, path)
    local copy = World:Spawn(file, self:Part(path))
    copy:SetTreeLayer(self.screen.Layer)
    return copy
end

-- Whether it was still open.
function Page:Close()
    if not self.screen then return false end
    self.screen:Destroy()
    self.screen = nil
    return true
end

function Page.Open(screen, file)
    local page = World:Spawn(file, screen)
    page:SetTreeLayer(screen.Layer)
    return setmetatable({screen = page}, Page)
end

-- Whether one really wants to leave, and what that costs. Who wants that is never asked again: then there is no page,
-- unless it asks `always`.
function Page.AskToLeave(screen, cost, leave, always)
    local never = "NeverAsk." .. cost
    if not always and GameEntry.Setting:GetInt(never, 0) == 1 then return leave() end
    local page = Page.Open(screen, "UI/UIPrefab/UILoading/UIQuestionPanel.template")
    page:Write("Panel/Text", cost)
    page:Write("Panel/Leave/Text", "PAUSE_LEAVE")
    page:Write("Panel/Stay/Text", "PAUSE_STAY")
    page:Write("Panel/Never/Word", "ASK_NEVER")
    page:Tap("Panel/Leave", function()
        if page:Part("Panel/Never", "Toggle").Value then
            GameEntry.Setting:SetInt(never, 1)
            GameEntry.Setting:Save()
        end
        leave()
    end)
    page:Tap("Panel/Stay", function() page:Close() end)
    return page
end

return Page
