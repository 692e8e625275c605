using Stage;

namespace Scripts.Tests;

/// <summary>
/// Draws the town through the day and in every weather, for a person to look at. It runs only when KEEP_PICTURES names
/// a folder, and leaves each picture there with "sky-sheet.png", which shows them all.
/// </summary>
public sealed class SampleSkySheet() : SampleTest(Tiny)
{
    private static readonly (int Width, int Height) Tiny = (192, 108);

    private static readonly string[] Views =
    [
        "Dawn Clear",
        "Day Clear",
        "Dusk Clear",
        "Night Clear",
        "Day Rain",
        "Day Snow",
        "Day Dust",
        "Day Heat",
        "Night Rain",
        "Night Snow",
        "Dusk Dust",
        "Dawn Heat",
    ];

    [Fact(
        Skip = "KEEP_PICTURES names no folder.",
        SkipUnless = nameof(PictureSheet.IsWanted),
        SkipType = typeof(PictureSheet)
    )]
    public void Draw()
    {
        EnterTown();
        Do("click SafeArea/Sky");
        Camera.Main!.Owner.AddComponent<Tripod>();
        PictureSheet sheet = new(Views.Length, columns: 4);
        foreach (string view in Views)
        {
            string[] choices = view.Split(' ');
            Do("click Hours/" + choices[0], "click Weathers/" + choices[1]);
            Frames(60); // the lightning with which rain begins passes
            Host.Graphics.Resize(PictureSheet.Width, PictureSheet.Height);
            Frames(2);
            if (view == Views[0])
                Shot();
            Canvas[] canvases = StageObject.FindAll<Canvas>().Where(canvas => canvas.Enabled).ToArray();
            Array.ForEach(canvases, canvas => canvas.Enabled = false);
            Frames(1);
            sheet.Add(view, Host.Graphics.Capture());
            Array.ForEach(canvases, canvas => canvas.Enabled = true);
            Host.Graphics.Resize(Tiny.Width, Tiny.Height);
            Frames(2);
        }
        sheet.Save("sky-sheet");
    }

    /// <summary>Holds the camera where it shows the sky, after the scripts have moved it.</summary>
    private sealed class Tripod : ScriptComponent
    {
        protected override void EachLateFrame() =>
            (Node.Position, Node.EulerAngles) = (new(0, 3.6f, -19), new(-3, 0, 0));
    }
}
