using System.Collections.Concurrent;

namespace Stage.Graphics.Gl;

/// <summary>What a <see cref="DrawCompiler"/> answers about a draw.</summary>
internal enum CompiledDraw : byte
{
    /// <summary>The shader has no such pass or does not compile, or the line in the list is damaged.</summary>
    Impossible,

    /// <summary>The driver had its machine code in the cache already.</summary>
    Known,

    /// <summary>The driver has made the machine code, and keeps it in its cache.</summary>
    Compiled,

    /// <summary>The driver makes the machine code again each time.</summary>
    Forgotten,
}

/// <summary>
/// The program that <see cref="CompilerProcess"/> starts. It makes each draw that it is sent, so that the driver's cache
/// on disk gets the machine code. As many threads draw as draws are sent at a time, each in a hidden window of its own.
/// </summary>
internal sealed class DrawCompiler(string content)
{
    /// <summary>The longest that a driver takes to load machine code from its cache, in seconds.</summary>
    public const double Loading = 0.025;

    private sealed record Source(string Name, byte[] Bytes);

    private sealed record Request(int Id, DrawKind Kind, Source Shader);

    private readonly BlockingCollection<Request> waiting = [];
    private readonly BinaryWriter answers = new(Console.OpenStandardOutput());
    private int unanswered;

    private static int Main(string[] arguments)
    {
        if (arguments is not [string content])
        {
            Console.Error.WriteLine("Games start this program themselves, to compile what they draw.");
            return 2;
        }
        BackgroundThread.EndProcessWithParent();
        try
        {
            new DrawCompiler(content).Run(new(Console.OpenStandardInput()));
        }
        catch (InvalidOperationException)
        {
            return 1; // no window can be opened
        }
        catch (EndOfStreamException)
        {
            // The game has ended.
        }
        return 0;
    }

    private void Run(BinaryReader requests)
    {
        Dictionary<string, Source> shaders = [];
        int threads = 0;
        while (true)
        {
            int id = requests.ReadInt32();
            DrawKind kind = DrawKind.Parse(requests.ReadString())!;
            if (requests.ReadBoolean())
                shaders[kind.Shader] = new(requests.ReadString(), requests.ReadBytes(requests.ReadInt32()));
            waiting.Add(new(id, kind, shaders[kind.Shader]));
            if (Interlocked.Increment(ref unanswered) <= threads)
                continue;
            // Windows are opened on the main thread only.
            GlWindow window = new("", 64, 64, SDL.SDL_WindowFlags.SDL_WINDOW_HIDDEN);
            window.Release();
            new Thread(() => Work(window)) { IsBackground = true }.Start();
            threads++;
        }
    }

    private void Work(GlWindow window)
    {
        window.MakeCurrent();
        GraphicsWorld world = new(new(content, ""), window);
        GlDevice device = (GlDevice)world.Device;
        EmptyDraws draws = new(device);
        Dictionary<Source, Shader> shaders = [];
        foreach (var (id, kind, source) in waiting.GetConsumingEnumerable())
        {
            // A context's first draw takes longer, which would look as if the driver compiled.
            if (shaders.Count == 0)
                TimeOf(kind with { Pass = 0, Keywords = [] }, world.BuiltIn.Broken, draws, device);
            if (!shaders.TryGetValue(source, out Shader? shader))
                shaders[source] = shader = Assets.ShaderFile.Read(source.Name, source.Bytes);
            CompiledDraw result = Compile(() => TimeOf(kind, shader, draws, device));
            Interlocked.Decrement(ref unanswered);
            lock (answers)
            {
                answers.Write(id);
                answers.Write((byte)result);
                answers.Flush();
            }
        }
    }

    private static CompiledDraw Compile(Func<double> draw)
    {
        double took = draw();
        if (took <= Loading)
            return took > 0 ? CompiledDraw.Known : CompiledDraw.Impossible;
        // The driver writes its cache a little later.
        for (int milliseconds = 10; milliseconds < 3000; milliseconds *= 4)
        {
            Thread.Sleep(milliseconds);
            if (draw() < Math.Max(Loading, took / 5))
                return CompiledDraw.Compiled;
        }
        return CompiledDraw.Forgotten;
    }

    /// <summary>The processor time in seconds of a draw with a fresh program, or 0 if the draw is not possible.</summary>
    private static double TimeOf(DrawKind kind, Shader shader, EmptyDraws draws, GlDevice device)
    {
        shader.Compiled.OnGpu?.Dispose();
        double began = BackgroundThread.ProcessorSeconds;
        try
        {
            if (!draws.Draw(kind, shader))
                return 0;
        }
        catch (Exception error) when (error is ArgumentException or InvalidOperationException or InvalidCastException)
        {
            return 0; // the line is damaged
        }
        device.Api.Finish();
        return BackgroundThread.ProcessorSeconds - began;
    }
}
