/*
 * Carries messages between one client's socket and the game. GameServer awaits Receive in a loop,
 * while Town calls Send, which only queues a finished frame. A background task started by the
 * constructor writes the queue to the stream. Dispose ends both directions, and a failed write or
 * a full queue leads to it too.
 */
using System.Buffers.Binary;
using System.Net.Sockets;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Threading.Channels;

namespace SampleServer;

/// <summary>
/// The connection to one client. A frame is its message's number, a sequence number and the payload's length, in 2, 2
/// and 4 little-endian bytes, and then the payload. Sending never waits: a client that does not read is dropped.
/// </summary>
public sealed class Connection : IDisposable
{
    private const int HeadLength = 8;
    private const int LargestPayload = 64 * 1024;
    private const int MostWaitingFrames = 4096;

    /// <summary>
    /// When reading, a missing required parameter or a null where none is allowed throws
    /// JsonException, so a Login without Token fails, while At and Attire may be absent.
    /// </summary>
    private static readonly JsonSerializerOptions Json = new(JsonSerializerDefaults.Web)
    {
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull,
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
    };

    private readonly NetworkStream stream;
    private readonly Channel<byte[]> waiting = Channel.CreateBounded<byte[]>(MostWaitingFrames);

    public Connection(Socket socket)
    {
        socket.NoDelay = true;
        stream = new(socket, ownsSocket: true);
        _ = SendWhatWaits();
    }

    public async Task<(Message Message, byte[] Payload)> Receive(CancellationToken stop)
    {
        byte[] head = new byte[HeadLength];
        await stream.ReadExactlyAsync(head, stop);
        // The length is unsigned, so the one comparison below covers every bad value before memory
        // is allocated.
        uint length = BinaryPrimitives.ReadUInt32LittleEndian(head.AsSpan(4));
        if (length > LargestPayload)
            throw new IOException($"A payload of {length} bytes is too large.");
        byte[] payload = new byte[length];
        await stream.ReadExactlyAsync(payload, stop);
        return ((Message)BinaryPrimitives.ReadUInt16LittleEndian(head), payload);
    }

    /// <summary>
    /// The JSON literal null also ends as a JsonException, which GameServer.Serve catches.
    /// </summary>
    public static T Read<T>(byte[] payload) =>
        JsonSerializer.Deserialize<T>(payload, Json) ?? throw new JsonException("The payload is empty.");

    public void Send(Message message, object payload)
    {
        // Leaves room for the head first: a payload of 5 bytes makes a frame of 13, and 13 - 8 is
        // written as its length. The sequence number stays 0.
        byte[] frame = [.. new byte[HeadLength], .. JsonSerializer.SerializeToUtf8Bytes(payload, Json)];
        BinaryPrimitives.WriteUInt16LittleEndian(frame, (ushort)message);
        BinaryPrimitives.WriteInt32LittleEndian(frame.AsSpan(4), frame.Length - HeadLength);
        if (!waiting.Writer.TryWrite(frame))
            Dispose();
    }

    private async Task SendWhatWaits()
    {
        try
        {
            // This is the queue's only reader, so frames leave whole and in the order of Send.
            await foreach (byte[] frame in waiting.Reader.ReadAllAsync())
                await stream.WriteAsync(frame);
        }
        catch (Exception error) when (error is IOException or ObjectDisposedException)
        {
            Dispose();
        }
    }

    public void Dispose()
    {
        // May run repeatedly, from Send, the writer and the owner, hence TryComplete.
        waiting.Writer.TryComplete();
        stream.Dispose();
    }
}
