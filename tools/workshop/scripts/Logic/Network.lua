-- The workshop never connects to a game server, but the client calls these two.
Network = {}

function Network.Start() end
function Network.OnConnect() end
