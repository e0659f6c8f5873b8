local price = {}

function price.Tell(number) return " costs " .. number end

return price
