using Stage;
using Stage.Graphics;

namespace Client.Tests;

/// <summary>
/// Draws the town with every effect, for a person to look at. It runs only when KEEP_PICTURES names a folder, and
/// leaves each picture there with "sheet.png", which shows them all.
/// </summary>
public class ContactSheet() : EffectTest((PictureSheet.Width, PictureSheet.Height))
{
    [Fact(
        Skip = "KEEP_PICTURES names no folder.",
        SkipUnless = nameof(PictureSheet.IsWanted),
        SkipType = typeof(PictureSheet)
    )]
    public void Draw()
    {
        Eye = EffectGallery.OpenTown(Host);
        PictureSheet sheet = new(EffectGallery.Effects.Count, columns: 5);
        foreach (var (name, switchOn) in EffectGallery.Effects)
        {
            VolumeComponent effect = switchOn(Profile);
            Frames(2);
            if (effect is OrxPostProcess.MenuBlur3 menu)
                Host.Graphics.Blit(menu.GetBlurBuffer(), null); // it leaves the frame sharp, so show its own picture
            sheet.Add(name, Host.Graphics.Capture());
            effect.Active = false;
        }
        sheet.Save("sheet");
        Assert.DoesNotContain(Log, line => line.Kind is LogKind.Error or LogKind.Exception);
    }
}
