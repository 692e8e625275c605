namespace Stage.Graphics;

/// <summary>
/// Anti-aliases a camera's finished image. With a software rasterizer this is much cheaper than multisampling.
/// </summary>
internal sealed class EdgeFilter(GraphicsWorld world)
{
    private SceneMaterial? material;

    /// <summary>
    /// Returns the intermediate target into which the unfiltered image must be drawn. A scene that is drawn smaller
    /// than the screen stays that small until the filter, which scales it up in the same pass.
    /// </summary>
    public FinalTarget Begin(FinalTarget final, RenderTexture scene)
    {
        int width = Math.Min(scene.Width, (int)final.Place.Width);
        int height = Math.Min(scene.Height, (int)final.Place.Height);
        return final with
        {
            Target = world.Targets.Take(width, height, 0, TextureFormat.Rgba8, 1),
            Place = new(0, 0, width, height),
            HasEdgeFilter = true,
        };
    }

    public void End(FinalTarget first, FinalTarget final)
    {
        if (material == null)
            material = new(world.Shaders.Need("Hidden/Edges"));
        final.Draw(world.Commands, first.Target, material);
        world.Targets.Return(first.Target);
    }
}
