using System.Diagnostics;

namespace Tests;

/// <summary>Makes sound and video files for tests.</summary>
public static class FfmpegTool
{
    /// <param name="options">Separated by spaces.</param>
    public static void Make(string file, string options)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        using Process ffmpeg = Process.Start(
            "ffmpeg",
            ["-nostdin", "-v", "error", .. options.Split(' '), "file:" + file]
        );
        ffmpeg.WaitForExit();
        Assert.Equal(0, ffmpeg.ExitCode);
    }

    /// <summary>
    /// A dark red video whose upper half flashes white, with a beep, for 0.1 s in the middle of each second.
    /// </summary>
    public static void MakeFlashingVideo(string file, int seconds, bool withSound = true)
    {
        const string During = @"between(mod(t\,1)\,0.499\,0.599)";
        string picture =
            $"-f lavfi -i color=0x800000:s=64x32:r=30:d={seconds},drawbox=h=16:c=white:t=fill:enable={During}";
        string sound = $" -f lavfi -i aevalsrc=0.5*sin(2*PI*880*t)*{During}:s=48000:d={seconds}";
        Make(file, picture + (withSound ? sound : "") + " -pix_fmt yuv420p");
    }

    /// <summary>Runs the action as on a machine where ffmpeg is not installed.</summary>
    public static void WhileMissing(Action action)
    {
        string? path = Environment.GetEnvironmentVariable("PATH");
        Environment.SetEnvironmentVariable("PATH", "");
        try
        {
            action();
        }
        finally
        {
            Environment.SetEnvironmentVariable("PATH", path);
        }
    }

    /// <summary>The number of running processes that have this text in their command line.</summary>
    public static int ProcessesUsing(string text) =>
        Directory
            .EnumerateDirectories("/proc")
            .Count(process =>
            {
                try
                {
                    return File.ReadAllText(process + "/cmdline").Contains(text);
                }
                catch (Exception error) when (error is IOException or UnauthorizedAccessException)
                {
                    return false;
                }
            });
}
