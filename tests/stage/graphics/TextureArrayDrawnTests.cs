using Stage;

namespace Stage.Tests;

public sealed class TextureArrayDrawnTests : FlatSceneTest
{
    [Fact]
    public void Layers_are_cut_from_a_packed_picture_in_reading_order_and_a_missing_array_is_grey()
    {
        string content = PackedContent.OfTexts(
            (
                "Frames.picture.json",
                """
                { "Size": [16, 8], "Layers": [2, 2], "Shapes": [
                  { "Box": [0, 0, 16, 8], "Color": "red" }, { "Box": [8, 0, 8, 4], "Color": "#00ff00" }, { "Box": [0, 4, 8, 4], "Color": "blue" } ] }
                """
            )
        );
        using Stage.Assets.ContentStore store = new(content);
        var frames = (TextureArray)store.Load("Frames", typeof(TextureArray))!;
        Assert.Equal((8, 4, 4), (frames.Width, frames.Height, frames.LayerCount));
        SceneMaterial material = Written(
            "uniform sampler2DArray _Frames;\nuniform float _Layer;",
            "color = texture(_Frames, vec3(uv, _Layer));"
        );
        AddCamera(Color.Black);
        AddQuad(material, Vector3.Zero, 4);
        AssertNear(new Color32(188, 188, 188, 255), Middle(Shot()));

        material.SetTexture("_Frames", frames);
        foreach (var (layer, expected) in ((Color[])[Color.Red, Color.Green, Color.Blue]).Index())
        {
            material.SetFloat("_Layer", layer);
            AssertNear(expected, Middle(Shot()));
        }
        AssertNoErrors();
    }
}
