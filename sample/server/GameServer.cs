using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace SampleServer;

/// <summary>Numbers of the game's messages. Payloads are JSON; a reply carries the number of its request.</summary>
public static class Messages
{
    public const ushort Login = 100, Walk = 101, Say = 102;
    public const ushort Entered = 200, Left = 201, Walked = 202, Said = 203;
}

/// <summary>The game's server for one town: everybody who connects logs in, walks and talks.</summary>
public sealed class GameServer : IDisposable
{
    private const int LargestPayload = 64 * 1024;
    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly CancellationTokenSource end = new();
    private readonly Town town = new();

    public GameServer()
    {
        listener.Start();
        _ = Accept();
        _ = Live();
    }

    public int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    private async Task Accept()
    {
        while (!end.IsCancellationRequested) _ = Serve(await listener.AcceptTcpClientAsync(end.Token));
    }

    private async Task Live()
    {
        using PeriodicTimer timer = new(TimeSpan.FromMilliseconds(200));
        while (await timer.WaitForNextTickAsync(end.Token)) town.Live(0.2f);
    }

    private async Task Serve(TcpClient client)
    {
        using var _ = client;
        client.NoDelay = true;
        client.SendTimeout = 2000; // one who does not listen must not hold up the town
        NetworkStream stream = client.GetStream();
        Lock sending = new();
        Hero? hero = null;
        void Send(ushort number, JsonNode payload)
        {
            byte[] body = JsonSerializer.SerializeToUtf8Bytes(payload), frame = new byte[8 + body.Length];
            BinaryPrimitives.WriteUInt16LittleEndian(frame, number);
            BinaryPrimitives.WriteInt32LittleEndian(frame.AsSpan(4), body.Length);
            body.CopyTo(frame, 8);
            try { lock (sending) stream.Write(frame); }
            catch (IOException) { client.Close(); }
            catch (ObjectDisposedException) { }
        }
        try
        {
            byte[] header = new byte[8];
            while (true)
            {
                await stream.ReadExactlyAsync(header, end.Token);
                int length = BinaryPrimitives.ReadInt32LittleEndian(header.AsSpan(4));
                if (length is < 0 or > LargestPayload) return;
                byte[] body = new byte[length];
                await stream.ReadExactlyAsync(body, end.Token);
                ushort number = BinaryPrimitives.ReadUInt16LittleEndian(header);
                JsonNode? said = length == 0 ? null : JsonNode.Parse(body);
                if (number == Messages.Login && hero is null)
                {
                    string name = said?["name"]?.GetValue<string>() is { Length: > 0 and <= 20 } given ? given : "Guest";
                    hero = town.Enter(name, Send);
                    JsonObject answer = hero.Describe();
                    answer["others"] = town.Others(hero);
                    Send(Messages.Login, answer);
                }
                else if (hero is not null && number == Messages.Walk) town.Walk(hero, said!["x"]!.GetValue<float>(), said["z"]!.GetValue<float>());
                else if (hero is not null && number == Messages.Say) town.Say(hero, said!["text"]!.GetValue<string>());
            }
        }
        catch (Exception error) when (error is IOException or OperationCanceledException or ObjectDisposedException or JsonException
            or InvalidOperationException or NullReferenceException or FormatException) { } // gone, or talking nonsense: either way it leaves
        finally { if (hero is not null) town.Leave(hero); }
    }

    public void Dispose()
    {
        end.Cancel();
        listener.Dispose();
    }
}
