namespace Stage.Graphics;

/// <summary>
/// Anti-aliases a camera's finished image. With a software rasterizer this is much cheaper than multisampling.
/// </summary>
internal sealed class EdgeFilter(GraphicsWorld world)
{
    private SceneMaterial? material;

    /// <summary>
    /// Returns the intermediate target into which the unfiltered image must be drawn. A scene that is drawn smaller
    /// than the screen stays that small until it is filtered.
    /// </summary>
    public FinalTarget Begin(FinalTarget final, RenderTexture scene)
    {
        int width = Math.Min(scene.Width, (int)final.Place.Width);
        int height = Math.Min(scene.Height, (int)final.Place.Height);
        return Take(final, width, height);
    }

    public void End(FinalTarget first, FinalTarget final)
    {
        if (material == null)
            material = new(world.Shaders.Need("Hidden/Edges"));
        bool isScaled = first.Place.Size != final.Place.Size;
        FinalTarget filtered = isScaled ? Take(final, first.Target.Width, first.Target.Height) : final;
        filtered.Draw(world.Commands, first.Target, material);
        world.Targets.Return(first.Target);
        if (!isScaled)
            return;
        final.Draw(world.Commands, filtered.Target, world.BuiltIn.Copy);
        world.Targets.Return(filtered.Target);
    }

    private FinalTarget Take(FinalTarget final, int width, int height) =>
        final with
        {
            Target = world.Targets.Take(width, height, 0, TextureFormat.Rgba8, 1),
            Place = new(0, 0, width, height),
        };
}
