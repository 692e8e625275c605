-- The first script that the client runs. Logic/GameMain and Logic/Network follow.
function Main() end
