/*
 * Packs a JSON template into a temporary folder, starts the host on the packed content, and checks
 * that an instance of the template carries the values that were written. Packed runs first, as the
 * argument of the base constructor, and Dispose removes its folder once the host is closed. The
 * template writes fields in awkward order, so values must survive until the fields and objects
 * they depend on are read.
 */
using Packer;
using Stage.UI;
using Touching;

namespace Stage.Tests;

/// <summary>Controls as authors write them, each field before the one that it depends on.</summary>
public sealed class UiTemplateTests() : HostTest(Packed())
{
    /// <summary>
    /// Slider.Value stands before its range, Dropdown.Value before its options, the fill settings
    /// before Type, and the button refers to a slider that comes later. Applied one by one as they
    /// are read, such values could be clamped or lost.
    /// </summary>
    private const string Panel = """
        {
          "RectNode": {}, "VerticalLayout": { "Padding": { "Left": 7, "Top": 9 } },
          "children": [
            { "name": "Button", "Image": {}, "Button": {
              "Colors": { "NormalColor": "red" }, "Navigation": { "Mode": "Explicit", "SelectOnDown": "#Slider:Slider" } } },
            { "name": "Slider", "Slider": { "Value": 30, "MinValue": 20, "MaxValue": 60, "FillRect": "#Fill" }, "children": [
              { "name": "Fill", "Image": { "FillOrigin": 1, "Fill": "Horizontal", "Type": "Filled" } } ] },
            { "name": "List", "Dropdown": { "Value": 1, "Options": [{ "Text": "a" }, { "Text": "b" }], "CaptionText": "#Caption" }, "children": [
              { "name": "Caption", "Text": {} } ] },
            { "name": "Field", "InputField": { "TextValue": "a\nb", "LineType": "MultiLineNewline" } },
            { "name": "Stick", "TouchStick": { "Thumb": "#Thumb", "Visible": false }, "children": [ { "name": "Thumb", "Image": {} } ] }
          ]
        }
        """;

    /// <summary>
    /// Static because it runs before the instance exists. Returns the folder of the packed output,
    /// which lies beside the source folder under one temporary root.
    /// </summary>
    private static string Packed()
    {
        string root = Directory.CreateTempSubdirectory("ui-template-").FullName;
        string source = Directory.CreateDirectory(Path.Combine(root, "source")).FullName;
        File.WriteAllText(Path.Combine(source, "Panel.template.json"), Panel);
        Assert.Empty(ContentPacker.Pack([source], Path.Combine(root, "out")));
        return Path.Combine(root, "out");
    }

    public override void Dispose()
    {
        base.Dispose();
        // The parent of the content folder is the temporary root, so source and output go
        // together. The host is disposed first, as it may still use the content.
        Directory.Delete(Path.GetDirectoryName(Host.Options.Content)!, true);
    }

    [Fact]
    public void A_copy_of_a_template_has_all_that_was_written()
    {
        SceneObject panel = StageObject.Instantiate(PackagedResources.Load<SceneObject>("Panel")!);
        Frames(1);
        T Part<T>(string path)
            where T : Component => panel.Node.Find(path)!.GetComponent<T>()!;

        Assert.Equal(
            (7, 9),
            (panel.GetComponent<VerticalLayout>()!.Padding.Left, panel.GetComponent<VerticalLayout>()!.Padding.Top)
        );
        Assert.Equal(Color.Red, Part<Image>("Button").Renderer.Tint);
        // Only NormalColor is written in the template; the other colours must keep their defaults
        // and not become empty.
        Assert.Equal(ColorBlock.Default.PressedColor, Part<Button>("Button").Colors.PressedColor);
        Assert.Same(Part<Slider>("Slider"), Part<Button>("Button").FindSelectableOnDown());
        Image fill = Part<Image>("Slider/Fill");
        // (30 - 20) / (60 - 20) = 0.25, which holds only if the value was set against the written
        // range.
        Assert.Equal((30f, 0.25f, 1), (Part<Slider>("Slider").Value, fill.FillAmount, fill.FillOrigin));
        Assert.Equal("b", Part<Text>("List/Caption").TextValue);
        Assert.Equal("a\nb", Part<InputField>("Field").TextValue);
        // The hub knows the stick by the name of its object.
        Assert.Same(panel.Node.Find("Stick/Thumb"), TouchHub.GetStick("Stick")!.Thumb);
        // The template has no CanvasGroup; the invisible stick brings its own, with an alpha of 0.
        Assert.Equal(0f, Part<CanvasGroup>("Stick").Alpha);
        Assert.Empty(Log);
    }
}
