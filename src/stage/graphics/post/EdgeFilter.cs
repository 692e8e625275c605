namespace Stage.Graphics;

/// <summary>
/// Smooths edges in a camera's finished picture, for a fraction of what several samples a pixel cost where the
/// processor draws.
/// </summary>
internal sealed class EdgeFilter(GraphicsWorld world)
{
    private SceneMaterial? material;

    /// <summary>Where the picture goes first.</summary>
    public FinalTarget Begin(FinalTarget final)
    {
        RenderTexture picture = world.Targets.Take(
            (int)final.Place.Width,
            (int)final.Place.Height,
            0,
            TextureFormat.Rgba8,
            1
        );
        return final with { Target = picture, Place = new(0, 0, picture.Width, picture.Height) };
    }

    public void End(FinalTarget first, FinalTarget final)
    {
        if (material == null)
            material = new(world.Shaders.Need("Hidden/Edges"));
        final.Draw(world.Commands, first.Target, material);
        world.Targets.Return(first.Target);
    }
}
