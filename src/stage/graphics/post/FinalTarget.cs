namespace Stage.Graphics;

/// <summary>The destination of a camera's final pass.</summary>
/// <param name="Place">The viewport in pixels.</param>
/// <param name="Encodes">True if the final pass must convert the colours to sRGB.</param>
/// <param name="HasEdgeFilter">
/// True if the edge filter follows. The final pass then writes the brightness into alpha.
/// </param>
internal readonly record struct FinalTarget(RenderTexture Target, Rect Place, bool Encodes, bool HasEdgeFilter = false)
{
    public void Draw(CommandBuffer commands, TargetId picture, SceneMaterial material, int pass = 0)
    {
        commands.SetRenderTarget(Target);
        commands.SetViewport(Place);
        commands.Blit(picture, default, material, pass);
    }
}
