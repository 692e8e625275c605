using System.Net;
using System.Net.Sockets;
using System.Text.Json;

namespace SampleServer;

/// <summary>The game's server for one town: everybody who connects logs in, walks, talks and fights.</summary>
public sealed class GameServer : IDisposable
{
    private readonly TcpListener listener;
    private readonly CancellationTokenSource end = new();

    /// <param name="port">The port, or 0 for any free one.</param>
    public GameServer(int port = 0)
    {
        listener = new(IPAddress.Loopback, port);
        listener.Start();
        Port = ((IPEndPoint)listener.LocalEndpoint).Port;
        _ = Accept();
    }

    public int Port { get; }
    public Town Town { get; } = new();

    /// <summary>Lets time pass in the town until the server ends.</summary>
    public async Task Live()
    {
        using PeriodicTimer timer = new(TimeSpan.FromSeconds(Town.Tick));
        while (await timer.WaitForNextTickAsync() && !end.IsCancellationRequested)
            Town.Live();
    }

    private async Task Accept()
    {
        while (!end.IsCancellationRequested)
            _ = Serve(await listener.AcceptSocketAsync(end.Token));
    }

    private async Task Serve(Socket socket)
    {
        using Connection client = new(socket);
        Hero? hero = null;
        try
        {
            var (message, payload) = await client.Receive(end.Token);
            // A real server would have the account service confirm the token; here there is none to ask.
            if (message != Message.Login || Connection.Read<Login>(payload) is not { Token.Length: > 0 } login)
                return;
            hero = Town.Enter(login, client);
            while (true)
            {
                (message, payload) = await client.Receive(end.Token);
                if (message == Message.Walk)
                    Town.Walk(hero, Connection.Read<Spot>(payload));
                else if (message == Message.Say && Connection.Read<Words>(payload).Text is { } text)
                    Town.Say(hero, text);
                else if (message == Message.Dress)
                    Town.Dress(hero, Connection.Read<Words>(payload).Text);
                else if (message == Message.Act)
                    Town.Act(hero, Connection.Read<Deed>(payload));
                else if (message == Message.Beat)
                    Town.Beat(hero, Connection.Read<Victory>(payload));
            }
        }
        // The client disconnected or sent a malformed message; either way its hero leaves.
        catch (Exception error)
            when (error is IOException or OperationCanceledException or ObjectDisposedException or JsonException) { }
        finally
        {
            if (hero is not null)
                Town.Leave(hero);
        }
    }

    public void Dispose()
    {
        end.Cancel();
        listener.Dispose();
    }
}
