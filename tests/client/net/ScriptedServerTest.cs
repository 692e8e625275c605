using System.Net.Sockets;

namespace Client.Tests;

/// <summary>The running game, with scripts that talk to a server controlled by the test.</summary>
public abstract class ScriptedServerTest : GameTest
{
    private const string Network = """
        Server = VQ.Lua.VQ_MLayerMgr
        Network = { Start = function() end, OnConnect = function(event) print('> event ' .. event) end }
        function Connect(port)
            AppFrame.AppConst.SocketAddress, AppFrame.AppConst.SocketPort = '127.0.0.1', port
            VQ.Manager.VQ_NetworkManager.GetInstance():SendWorldConnect()
        end
        function Close() VQ.Manager.VQ_NetworkManager.GetInstance():CloseWorld() end
        function Ask(number, id) Server.SendAsk(number, id, function(text) print('> ' .. id .. '=' .. text) end) end
        function Listen(number) Server.RegNotifyHd(number, function(text) print('> ' .. number .. ': ' .. text) end) end
        function Pending()
            local list, numbers = Server.GetMsgList(), {}
            for i = 1, list.Length do numbers[i] = list[i - 1] end
            return table.concat(numbers, ',')
        end
        """;

    private protected readonly TestServer Server = new();

    protected ScriptedServerTest()
        : base(("scripts/Logic/Network.lua", Network))
    {
        StartGame();
        Lua.DoString("Server.Init()");
    }

    /// <summary>Connects and returns the server's socket once the scripts have received the connect event.</summary>
    protected Socket Connect()
    {
        int before = Heard.Count(line => line == "event 1");
        Lua.DoString($"Connect({Server.Port})");
        StepUntil(() => Heard.Count(line => line == "event 1") > before, "the event of the connection");
        return Server.Accept();
    }

    public override void Dispose()
    {
        base.Dispose();
        Server.Dispose();
    }
}
