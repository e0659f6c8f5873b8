-- The same for duels.
return require "UI.Forms.UIFightGameStart"
