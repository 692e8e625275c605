using Stage;
using Stage.UIEvents;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// The running game with the screens of the folder "gallery": one with every control, and a question that lies over it.
/// </summary>
public abstract class GalleryTest((int Width, int Height)? window = null) : GameTest(window, Sources())
{
    private static (string, string)[] Sources()
    {
        string folder = Repository.File("tests/client/ui/gallery");
        return
        [
            .. Directory
                .GetFiles(folder, "*", SearchOption.AllDirectories)
                .Order()
                .Select(file => (Path.GetRelativePath(folder, file), File.ReadAllText(file))),
        ];
    }

    protected static InputModule Fingers => EventSystem.Current!.CurrentInputModule!;

    /// <summary>Starts the game, clears the start-up log and runs the script.</summary>
    protected void Play(string script)
    {
        StartGame();
        Frames(2);
        lock (Log)
            Log.Clear();
        Lua.DoString(script);
        Frames(5);
    }

    protected static RectNode Part(string path) =>
        (RectNode)VQ_ViewManager.root!.Node.Find("Normal/Gallery/SafeArea/" + path)!;

    /// <summary>Returns the screen position of a point given in fractions of a part's rectangle.</summary>
    protected static Vector2 On(string path, float x = 0.5f, float y = 0.5f) => On(Part(path), x, y);

    protected static Vector2 On(RectNode part, float x = 0.5f, float y = 0.5f) =>
        VQ_ViewManager.uiCamera!.WorldToScreenPoint(
            part.TransformPoint(part.Rect.Min + new Vector2(x, y) * part.Rect.Size)
        );

    protected void Tap(Vector2 at)
    {
        Fingers.Press(0, at);
        Fingers.Release(0, at);
        Frames(1);
    }

    protected void AssertNoErrors()
    {
        lock (Log)
            Assert.Empty(
                Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception).Select(line => line.Text).Distinct()
            );
    }
}
