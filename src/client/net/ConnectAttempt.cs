using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace VQ.TCP;

/// <summary>
/// One attempt to reach a server: looks up its name and tries its addresses in order, all within one time limit. It
/// never blocks; <see cref="Step"/> carries it on.
/// </summary>
public sealed class ConnectAttempt : IDisposable
{
    /// <summary>
    /// Milliseconds until the next address is tried too, so that one that never answers does not block the others.
    /// </summary>
    private const int HeadStart = 250;

    [PerProcess]
    private static readonly ConcurrentDictionary<string, IPAddress[]> LastFound = new();

    private readonly string host;
    private readonly int port;
    private readonly int seconds;
    private readonly long start = Environment.TickCount64;
    private readonly Task<IPAddress[]> lookUp;
    private readonly List<Socket> tried = [];
    private Queue<IPAddress>? untried;
    private long nextTry;
    private string lastError = "the name has no address";

    /// <param name="resolve">
    /// Finds the addresses of a name. It may block, and for longer than the time limit, as the system's resolver does
    /// when a name server does not answer.
    /// </param>
    public ConnectAttempt(string host, int port, int seconds, Func<string, IPAddress[]> resolve)
    {
        (this.host, this.port, this.seconds) = (host, port, seconds);
        lookUp = IPAddress.TryParse(host, out IPAddress? address)
            ? Task.FromResult<IPAddress[]>([address])
            : Task.Factory.StartNew(() => resolve(host), TaskCreationOptions.LongRunning);
    }

    /// <summary>Names the server and the reason, once the attempt has failed.</summary>
    public string? Failure { get; private set; }

    private long Elapsed => Environment.TickCount64 - start;

    /// <summary>Returns the connected socket, or null while there is none.</summary>
    public Socket? Step()
    {
        untried ??= FindAddresses();
        if (untried is not null && (tried.Count == 0 || Elapsed >= nextTry) && untried.TryDequeue(out var next))
            Try(next);
        foreach (Socket socket in tried.ToArray())
            if (IsConnected(socket))
                return socket;
        if (untried?.Count == 0 && tried.Count == 0)
            Fail(lastError);
        else if (Elapsed >= seconds * 1000L)
            Fail((untried is null ? "the name was not found" : "no answer") + $" within {seconds} seconds");
        return null;
    }

    /// <summary>Closes all sockets but the connected one, which now belongs to the caller.</summary>
    public void Dispose() => tried.ForEach(socket => socket.Dispose());

    private void Fail(string reason) => Failure ??= $"No connection to {host}:{port}: {reason}";

    /// <summary>
    /// Returns null while the name is looked up. A name server that fails, or takes half of the time, is replaced by
    /// what it answered last.
    /// </summary>
    private Queue<IPAddress>? FindAddresses()
    {
        if (lookUp.IsCompletedSuccessfully)
            return new(LastFound[host] = lookUp.Result);
        if (!lookUp.IsFaulted && Elapsed < seconds * 500L)
            return null;
        if (LastFound.TryGetValue(host, out IPAddress[]? earlier))
            return new(earlier);
        if (lookUp.Exception?.InnerException is not { } error)
            return null;
        lastError = error.Message;
        return new();
    }

    private void Try(IPAddress address)
    {
        nextTry = Elapsed + HeadStart;
        Socket? socket = null;
        try
        {
            socket = new(address.AddressFamily, SocketType.Stream, ProtocolType.Tcp)
            {
                NoDelay = true,
                Blocking = false,
            };
            tried.Add(socket);
            socket.Connect(address, port);
        }
        catch (SocketException error) when (error.SocketErrorCode is SocketError.WouldBlock or SocketError.InProgress)
        { }
        catch (Exception error) // an invalid port, for example
        {
            GiveUp(socket, error);
        }
    }

    private bool IsConnected(Socket socket)
    {
        if (!socket.Poll(0, SelectMode.SelectWrite))
            return false;
        // The reason can be read only once, and Socket.Connected reads it too.
        int error = (int)socket.GetSocketOption(SocketOptionLevel.Socket, SocketOptionName.Error)!;
        if (error == 0 && socket.Connected)
            return tried.Remove(socket);
        GiveUp(socket, new SocketException(error));
        return false;
    }

    private void GiveUp(Socket? socket, Exception error)
    {
        lastError = error.Message;
        tried.Remove(socket!);
        socket?.Dispose();
    }
}
