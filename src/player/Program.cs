using Stage;

namespace Player;

/// <summary>The program: reads its options, runs the client frame by frame and ends cleanly.</summary>
public static class Program
{
    public static int Main(string[] args)
    {
        var (options, error) = PlayerOptions.Parse(args);
        if (options is null)
        {
            Console.Error.WriteLine(error);
            Console.Error.WriteLine(PlayerOptions.Usage);
            return 2;
        }
        InputReplay? input = null;
        try { if (options.Input is not null) input = InputReplay.Parse(File.ReadLines(options.Input)); }
        catch (FormatException wrong)
        {
            Console.Error.WriteLine(wrong.Message);
            return 2;
        }
        DebugLog.Echo = options.Log;
        return Run(options, input);
    }

    private static int Run(PlayerOptions options, InputReplay? input)
    {
        using StageHost host = new(options.Host);
        foreach (var (name, value) in options.Settings)
            if (!host.Device.TrySet(name, value)) host.Settings.SetString(name, value);
        ClientProgram.Start(host);
        for (int frame = 0; !host.WantsToEnd && (options.Frames is not { } last || frame < last); frame++)
        {
            input?.Step();
            host.RunFrame();
        }
        if (options.Screenshot is not null) File.WriteAllBytes(options.Screenshot, host.Graphics.Capture().EncodeToPng());
        return host.ExitCode;
    }
}
