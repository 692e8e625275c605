-- The first script that the client runs, once the update is through. "Logic/GameMain" and "Logic/Network" follow.
-- An error out here stops the start and shows on the screen; one inside "Main" would only be logged.
require "Logic/Texts"
require "Logic/Account"

function Main() end
