/// <summary>
/// Changes some values of a renderer's property block and keeps the rest. Disposing writes the block back.
/// </summary>
internal readonly ref struct BlockEdit
{
    private readonly Renderer renderer;
    private readonly PropertyBlock block;

    /// <param name="block">A scratch block, which is filled with the renderer's values.</param>
    public BlockEdit(Renderer renderer, PropertyBlock block)
    {
        this.renderer = renderer;
        this.block = block;
        renderer.GetPropertyBlock(block);
    }

    public void Dispose() => renderer.SetPropertyBlock(block);
}
