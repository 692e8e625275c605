using System.Text.RegularExpressions;
using LuaRuntime;
using Stage;
using Stage.Graphics;
using Stage.Scenes;
using VQEngine.Logger;

namespace Player;

/// <summary>
/// What an author needs to see while the game runs: the scripts' <c>print</c>, errors, and content that was not found.
/// Each begins with the script line that caused it, if one did. An error is shown in full once; after that only its
/// count is, at 10, 100, 1000 times and so on.
/// </summary>
public sealed partial class Terminal : IDisposable
{
    private readonly RepeatCounter counts = new();
    private readonly TextWriter errors;
    private readonly string logFolder;
    private bool hasNamedLog;

    /// <param name="logFolder">Where the day's log lies. The first error points there.</param>
    public Terminal(TextWriter output, TextWriter errors, string logFolder)
    {
        this.errors = errors;
        this.logFolder = logFolder;
        LuaState.Printed = output.WriteLine;
        DebugLog.Received += ShowLogged;
        DebugLog.Hinted += Show;
        SceneManager.SceneLoaded += ShowMissingCamera;
    }

    public void Dispose()
    {
        LuaState.Printed = null;
        DebugLog.Received -= ShowLogged;
        DebugLog.Hinted -= Show;
        SceneManager.SceneLoaded -= ShowMissingCamera;
    }

    /// <summary>Without a camera a scene stays black, and nothing else would say why.</summary>
    private void ShowMissingCamera(Scene scene, SceneLoadMode mode)
    {
        if (mode != SceneLoadMode.Single)
            return;
        Renderer[] renderers = StageObject.FindAll<Renderer>(includeInactive: true);
        Camera[] cameras = StageObject.FindAll<Camera>(includeInactive: true);
        // The camera of the user interface sees only the interface's own layer.
        bool IsSeen(Renderer renderer) =>
            cameras.Any(camera => (camera.CullingMask & (1 << renderer.Owner.Layer)) != 0);
        if (renderers.Length > 0 && !renderers.Any(IsSeen))
            Show($"The scene \"{scene.Name}\" has no camera: it stays black until a script adds one.");
    }

    private void ShowLogged(string text, string trace, LogKind kind)
    {
        if (kind == LogKind.Exception)
            Show(trace);
        else if (kind is LogKind.Error or LogKind.Assert && !RoutineErrors.Include(text))
            Show(Calls().Replace(text, ""));
    }

    private void Show(string text)
    {
        text = ScriptErrors.Is(text) ? ScriptErrors.Shorten(text) : ScriptErrors.PlaceIn(LuaState.CallerTrace) + text;
        lock (counts)
        {
            int count = counts.Add(text);
            if (count == 1)
                errors.WriteLine(text);
            else if (count > 0)
                errors.WriteLine($"({count} times) {text.Split('\n')[0]}");
            if (hasNamedLog)
                return;
            hasNamedLog = true;
            errors.WriteLine($"The whole log is in {Path.Combine(logFolder, VQ_LogFile.FileNameOf(DateTime.Now))}");
        }
    }

    /// <summary>
    /// The stack trace of a C# exception that was logged with other text, such as the address of a failed download. Only
    /// the log needs it.
    /// </summary>
    [GeneratedRegex(@"\n(   at | *--- End of ).*?(?= => |$)", RegexOptions.Multiline)]
    private static partial Regex Calls();
}
