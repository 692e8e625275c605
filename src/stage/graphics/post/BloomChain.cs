namespace Stage.Graphics;

/// <summary>
/// Extracts the bright parts of the image, blurs them through a chain of downsampled and upsampled targets, and passes
/// the result to the final pass.
/// </summary>
internal sealed class BloomChain(GraphicsWorld world)
{
    private const int Prefilter = 0;
    private const int Down = 1;
    private const int Up = 2;
    private static readonly int Texture = Shader.PropertyToId("_BloomTex");
    private static readonly int Params = Shader.PropertyToId("_BloomParams");

    private readonly List<RenderTexture> levels = [];
    private SceneMaterial? material;

    public void Draw(int source, TargetDescriptor size, SceneMaterial uber)
    {
        Bloom settings = world.Volumes.Get<Bloom>();
        uber.SetKeyword("BLOOM", settings.Intensity.Value > 0f);
        if (settings.Intensity.Value <= 0f)
            return;
        if (material == null)
            material = new(world.Shaders.Need("Hidden/Bloom"));
        float threshold = Maths.SrgbToLinear(settings.Threshold);
        material.SetVector(
            Params,
            new(threshold, threshold * 0.5f, Maths.Lerp(0.05f, 0.95f, settings.Scatter), 65000f)
        );

        // Bloom loses no visible detail at quarter size, and with a software rasterizer the first level is most of the
        // cost.
        int shrink = world.Device.IsSoftware ? 4 : 2;
        material.SetKeyword("QUARTER", shrink == 4);
        for (
            int width = size.Width / shrink, height = size.Height / shrink;
            levels.Count == 0 || Math.Max(width, height) >= 8;
            width /= 2, height /= 2
        )
        {
            RenderTexture level = world.Targets.Take(width, height, 0, TextureFormat.Rgba16F, 1);
            if (levels.Count == 0)
                world.Commands.Blit(source, level, material, Prefilter);
            else
                world.Commands.Blit(levels[^1], level, material, Down);
            levels.Add(level);
        }
        for (int i = levels.Count - 2; i >= 0; i--)
            world.Commands.Blit(levels[i + 1], levels[i], material, Up);
        world.Commands.SetGlobalTexture(Texture, levels[0]);
        uber.SetColor(Params, settings.Tint.Value.Linear * settings.Intensity.Value);
    }

    /// <summary>Returns the targets to the pool, after the final pass.</summary>
    public void Release()
    {
        foreach (RenderTexture level in levels)
            world.Targets.Return(level);
        levels.Clear();
    }
}
