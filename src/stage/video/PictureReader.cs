using System.Text;

namespace Stage.Video;

/// <summary>One frame of a video as RGBA bytes, bottom row first.</summary>
internal readonly record struct Picture(int Width, int Height, byte[] Pixels);

/// <summary>Reads a stream of PAM images ahead of playback, on a thread of its own, into reusable buffers.</summary>
internal sealed class PictureReader : IDisposable
{
    public const int MostWidth = 1280;
    public const int MostHeight = 720;

    /// <summary>Enough to keep a video in time while the program draws only four frames a second.</summary>
    private const int Capacity = 8;

    private readonly object gate = new();
    private readonly Queue<Picture> ready = new();
    private readonly Stack<byte[]> spare = new();
    private readonly Ffmpeg decoder;
    private bool isComplete;

    public PictureReader(Ffmpeg decoder)
    {
        this.decoder = decoder;
        new Thread(ReadAll) { IsBackground = true, Name = "Video decoder" }.Start();
    }

    /// <summary>True once every picture has been taken.</summary>
    public bool HasEnded
    {
        get
        {
            lock (gate)
                return isComplete && ready.Count == 0;
        }
    }

    /// <summary>What the decoder complained about, if anything. It is set once the pictures have ended.</summary>
    public string? Problem { get; private set; }

    /// <summary>Returns null if there is no next picture within the time.</summary>
    public Picture? Take(int waitMilliseconds)
    {
        lock (gate)
        {
            if (ready.Count == 0 && !isComplete && waitMilliseconds > 0)
                Monitor.Wait(gate, waitMilliseconds);
            Monitor.PulseAll(gate);
            return ready.TryDequeue(out Picture picture) ? picture : null;
        }
    }

    public void Recycle(Picture picture)
    {
        lock (gate)
            spare.Push(picture.Pixels);
    }

    private void ReadAll()
    {
        try
        {
            BufferedStream input = new(decoder.Output);
            while (ReadHeader(input) is var (width, height) && NextBuffer(width * height * 4) is { } pixels)
            {
                input.ReadExactly(pixels);
                lock (gate)
                {
                    ready.Enqueue(new(width, height, pixels));
                    Monitor.PulseAll(gate);
                }
            }
            Problem = decoder.WaitForError();
        }
        catch (Exception error) // this includes the pipe being closed when playback stops
        {
            Problem = error.Message;
        }
        Dispose();
    }

    /// <summary>Waits for room in the queue. Returns null once the reader is disposed.</summary>
    private byte[]? NextBuffer(int length)
    {
        lock (gate)
        {
            while (ready.Count >= Capacity && !isComplete)
                Monitor.Wait(gate);
            if (isComplete)
                return null;
            return spare.TryPop(out byte[]? used) && used.Length == length ? used : new byte[length];
        }
    }

    /// <summary>Returns the next picture's size, or null at the end of the stream.</summary>
    private static (int Width, int Height)? ReadHeader(Stream input)
    {
        int width = 0;
        int height = 0;
        while (ReadLine(input) is { } line)
            if (line.StartsWith("WIDTH "))
                width = int.Parse(line.AsSpan("WIDTH ".Length));
            else if (line.StartsWith("HEIGHT "))
                height = int.Parse(line.AsSpan("HEIGHT ".Length));
            else if (line == "ENDHDR")
                return width is > 0 and <= MostWidth && height is > 0 and <= MostHeight
                    ? (width, height)
                    : throw new InvalidDataException($"The decoder sent a picture of {width} x {height} pixels.");
        return null;
    }

    private static string? ReadLine(Stream input)
    {
        Span<byte> line = stackalloc byte[80];
        for (int length = 0; length < line.Length && input.ReadByte() is >= 0 and var next; length++)
        {
            if (next == '\n')
                return Encoding.ASCII.GetString(line[..length]);
            line[length] = (byte)next;
        }
        return null;
    }

    public void Dispose()
    {
        lock (gate)
        {
            isComplete = true;
            Monitor.PulseAll(gate);
        }
    }
}
