-- The page of skills: what the fighter can do, on which key, if there are any, and what he will learn.
--
--     local page = require("UI.Skills").Open(screen, fighter, won)    -- how many levels

local Page = require "UI.Page"
local Progress = require "Progress"

local HEIGHT = 450  -- of each of two columns
local LATER = 0.45  -- how dark is what he has not learnt yet

local Skills = {}

local function Fill(row, art, won)
    local isKnown = art.after <= won
    local function Label(path) return row:FindChild(path):Get("Label") end
    row:FindChild("Icon"):Get("Sprite").Name = art.icon
    row:Get("Panel").Alpha = isKnown and 1 or LATER
    Label("Name").Text = UILanguage.GetText(art.name)
    local isKey = art.key ~= "SKILL_ALWAYS"
    Label("Key").Text = (World.HasKeys or not isKey) and UILanguage.GetText(art.key) or ""
    if isKnown then
        Label("Text").Text = UILanguage.GetText(art.name .. "_TEXT")
    else
        local level = UILanguage.GetText(Progress.LEVELS[art.after].name)
        Label("Text").Text = OtherTool.GetFormatStringText(UILanguage.GetText("SKILL_LATER"), {level})
    end
end

function Skills.Open(screen, fighter, won)
    local page = Page.Open(screen, "UI/UIPrefab/UILoading/UISkillsPanel.template")
    page:Write("Panel/Title", "KEY_SKILLS")
    local profession = UILanguage.GetText(Roles[fighter].profession)
    page:Part("Panel/Who", "Label").Text = Roles.GetName(fighter) .. " · " .. profession
    local arts = Roles.GetArts(fighter)
    local rows = math.ceil(#arts / 2)
    for index, art in ipairs(arts) do
        local row, column = (index - 1) % rows, (index - 1) // rows
        local part = page:Add("UI/UIPrefab/UILoading/SkillRow.template", "Panel/Rows")
        part.LocalPosition = Vec3(column * 452, 25 - (row + 0.5) * HEIGHT / rows, 0)
        Fill(part, art, won)
    end
    page:Write("Panel/Back/Text", "BACK")
    page:Tap("Panel/Back", function() page:Close() end)
    return page
end

return Skills
