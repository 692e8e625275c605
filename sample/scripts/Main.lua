-- The first script that the client runs, once the update is through. "Logic/GameMain" and "Logic/Network" follow.
function Main()
    require "Logic/Texts"
    require "Logic/Account"
end
