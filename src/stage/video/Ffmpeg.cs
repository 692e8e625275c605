using System.Diagnostics;

namespace Stage.Video;

/// <summary>One run of the ffmpeg program with its input and output as pipes. Disposing it ends the process.</summary>
internal sealed class Ffmpeg : IDisposable
{
    private const int ExitMilliseconds = 2000;

    private readonly Process process;
    private readonly ManualResetEventSlim hasClosedErrors = new();
    private string? firstError;

    /// <exception cref="IOException">The program is not installed.</exception>
    public Ffmpeg(params IEnumerable<string> arguments)
    {
        ProcessStartInfo start = new("ffmpeg", ["-nostdin", "-v", "error", .. arguments])
        {
            RedirectStandardInput = true,
            RedirectStandardOutput = true,
            RedirectStandardError = true,
        };
        try
        {
            process = Process.Start(start)!;
        }
        catch (System.ComponentModel.Win32Exception error)
        {
            throw new IOException("The program ffmpeg cannot be started. Is it installed?", error);
        }
        Input = process.StandardInput.BaseStream;
        Output = process.StandardOutput.BaseStream;
        // The error output is always drained, because a full pipe would block the process.
        process.ErrorDataReceived += (_, line) =>
        {
            firstError ??= line.Data;
            if (line.Data is null)
                hasClosedErrors.Set();
        };
        process.BeginErrorReadLine();
    }

    public Stream Input { get; }
    public Stream Output { get; }

    /// <summary>Call this after the output has ended. Returns the first error that was printed, or null.</summary>
    public string? WaitForError()
    {
        hasClosedErrors.Wait(ExitMilliseconds);
        return firstError;
    }

    public void Dispose()
    {
        process.Kill();
        process.WaitForExit(ExitMilliseconds);
        Input.Dispose();
        Output.Dispose();
        process.Dispose();
    }
}
