-- The client calls Network.Start and Network.OnConnect once a game uses the connection. This one has no server.
Network = {}
