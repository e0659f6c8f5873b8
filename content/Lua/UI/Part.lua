-- An object below another one, or one of its components:
--     Part(screen, "Panel/Title", "Label").Text = "..."

return function(object, path, class)
    local part = object:FindChild(path) or error(object.Name .. " has no " .. path)
    if not class then return part end
    return part:Get(class) or error(path .. " has no " .. class)
end
