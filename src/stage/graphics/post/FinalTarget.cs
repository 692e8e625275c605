namespace Stage.Graphics;

/// <summary>Where a camera's picture ends.</summary>
/// <param name="Place">In pixels of the target.</param>
/// <param name="Encodes">The last draw has to encode the colours for the screen.</param>
internal readonly record struct FinalTarget(RenderTexture Target, Rect Place, bool Encodes)
{
    public void Draw(CommandBuffer commands, TargetId picture, SceneMaterial material, int pass = 0)
    {
        commands.SetRenderTarget(Target);
        commands.SetViewport(Place);
        commands.Blit(picture, default, material, pass);
    }
}
