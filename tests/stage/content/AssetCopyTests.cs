/*
 * Gives assets of many types something to recognise them by, copies them and looks for it in the
 * copy. Copy sends each through StageObject.Instantiate and checks that a different object of the
 * same name comes back, which leaves the test only what is special to the type.
 */
using Stage.Graphics;

namespace Stage.Tests;

/// <summary>Copies of assets, as scripts and components make them to change one without the others.</summary>
public sealed class AssetCopyTests : HostTest
{
    [Fact]
    public void A_copy_holds_all_that_the_original_holds()
    {
        float[] heights = [1, 2, 3, 4];
        Texture2D picture = new(4, 2) { Name = "picture", WrapModeV = TextureWrap.Clamp };
        picture.SetPixel(1, 1, Color.Red);
        Sprite sprite = Sprite.Create(picture, new(0, 0, 4, 2), Vector2.Zero);
        sprite.OverrideGeometry([new(0, 0), new(0, 2), new(4, 0)], [0, 1, 2]);
        AudioClip tone = AudioClip.Create("tone", 4, 1, 8000, reader: data => data[2] = 0.5f);

        // The four heights form a 2 by 2 grid stored row by row, so column 0 of row 1 is index 2,
        // which holds 3.
        Assert.Equal(3, Copy(new TerrainData(new(5, 5, 5), 1, heights) { Layers = [new()] }).GetHeight(0, 1));
        Assert.Equal(0.7f, Copy(new Bloom { Intensity = { Value = 0.7f } }).Intensity.Value);
        Assert.Equal(Color.Red, Copy(picture).GetPixel(1, 1));
        Assert.Equal(TextureWrap.Clamp, Copy(picture).WrapModeV);
        Assert.Equal(4, Copy(new TextureArray(picture, 4, 1)).LayerCount);
        // The pattern matches any copy; it serves to name it, so that both values come from one
        // object.
        Assert.Equal(
            (8, TextureFormat.R16F),
            Copy(new RenderTexture(8, 8, format: TextureFormat.R16F)) is var t ? (t.Width, t.Format) : default
        );
        Assert.Equal(3, Copy(sprite).Vertices.Length);
        Assert.Equal("text", Copy(new TextAsset([.. "text"u8])).Text);
        float[] samples = new float[4];
        Copy(tone).GetData(samples, 0);
        Assert.Equal([0, 0, 0.5f, 0], samples);
        Assert.Equal("sans-serif", Copy(new Font("sans-serif")).Name);
        Assert.Equal(2, Copy(new Shader("#pragma shader \"two\"\n#pragma pass A\n#pragma pass B\n", "two")).PassCount);
    }

    private static T Copy<T>(T original)
        where T : StageObject
    {
        T copy = StageObject.Instantiate(original);
        Assert.NotSame(original, copy);
        Assert.Equal(original.Name, copy.Name);
        return copy;
    }
}
