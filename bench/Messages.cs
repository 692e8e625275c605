/*
 * Compares a thousand round trips through the script layer with the same number through a plain
 * socket, both against one echo server. Start connects the game first, defines the script
 * functions and then connects the bare socket. Both benchmarks send everything before they wait,
 * so they measure throughput and not the delay of a single reply.
 */
using System.Net.Sockets;
using BenchmarkDotNet.Attributes;
using LuaRuntime;

namespace Bench;

/// <summary>
/// A thousand requests of 32 bytes and their replies: from a script to its reply function, and through a bare socket.
/// </summary>
[MemoryDiagnoser]
public class Messages
{
    private const int Count = 1000;
    private const int Payload = 32;
    private const int FrameSize = 8 + Payload;

    private readonly byte[] frame = new byte[FrameSize];
    private readonly byte[] replies = new byte[Count * FrameSize];
    private EchoServer server = null!;
    private ArchiveGame game = null!;
    private Socket bare = null!;
    private LuaFunction ask = null!;
    private LuaFunction isAnswered = null!;

    [GlobalSetup]
    public void Start()
    {
        (server, game) = (new(), new([]));
        ArchiveGame.Connect(server);
        // open counts the replies still missing. Only a reply equal to the payload lowers it, so a
        // damaged one would keep ScriptToScript waiting.
        game.Scripts.DoString(
            $$"""
            local open, payload = 0, ('x'):rep({{Payload}})
            local function reply(text) if text == payload then open = open - 1 end end
            function Ask() open = {{Count}} for i = 1, open do VQ.Lua.VQ_MLayerMgr.SendAsk(100, payload, reply) end end
            function IsAnswered() return open == 0 end
            """
        );
        (ask, isAnswered) = (game.Scripts.GetFunction("Ask")!, game.Scripts.GetFunction("IsAnswered")!);
        // NoDelay keeps small frames from being held back to be joined with later ones.
        bare = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
        bare.Connect(server.Address);
        server.Accept();
    }

    [Benchmark(Baseline = true, OperationsPerInvoke = Count)]
    public void BareSocket()
    {
        for (int i = 0; i < Count; i++)
            bare.Send(frame);
        // A stream does not keep frame borders, so reading goes on until all 40,000 bytes have
        // arrived.
        for (int got = 0; got < replies.Length; )
            got += bare.Receive(replies.AsSpan(got));
    }

    [Benchmark(OperationsPerInvoke = Count)]
    public void ScriptToScript()
    {
        ask.Call();
        while (!isAnswered.Invoke<bool>())
            game.Step();
    }

    [GlobalCleanup]
    public void End()
    {
        bare.Dispose();
        game.Dispose();
        server.Dispose();
    }
}
