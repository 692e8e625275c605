using Stage.Graphics;

namespace Stage;

/// <summary>Draws one patch of a terrain, at the coarsest level of detail whose error the camera cannot see.</summary>
internal sealed class TerrainChunk(TerrainPatch patch) : Renderer
{
    /// <summary>
    /// The error that a mesh may have for each metre of distance: about two pixels on a small screen.
    /// </summary>
    private const float ErrorPerMetre = 0.004f;

    /// <summary>The first level's error. Each further level may have twice as much.</summary>
    private const float FinestError = 3f * ErrorPerMetre;

    private readonly Mesh?[] levels = new Mesh?[8];
    private bool hasLayers;

    public override Bounds Bounds => patch.Bounds with { Center = patch.Bounds.Center + Node.Position };

    internal override bool Fill(ref DrawCall call, Camera? camera)
    {
        if (!hasLayers)
            SetLayers();
        float distance = 0f;
        if (camera != null && !camera.Orthographic)
            distance = Vector3.Distance(Bounds.ClosestPoint(camera.Node.Position), camera.Node.Position);
        int level = Math.Clamp((int)MathF.Log2(distance * ErrorPerMetre / FinestError), 0, levels.Length - 1);
        if (levels[level] == null)
            levels[level] = patch.BuildMesh(FinestError * (1 << level));
        call.Mesh = levels[level];
        call.Matrix = Matrix4x4.Translate(Node.Position);
        return true;
    }

    /// <summary>
    /// The scripts on the terrain's object are not notified, because a chunk is not one of its components.
    /// </summary>
    internal override void SetVisible(bool visible) => IsVisible = visible;

    internal override void Released() => Array.ForEach(levels, DestroyNow);

    /// <summary>Binds only the textures that show on this chunk, so that the shader variant reads no others.</summary>
    private void SetLayers()
    {
        hasLayers = true;
        PropertyBlock block = new();
        Vector4 repeats = Vector4.Zero;
        for (int i = 0; i < patch.Data.Layers.Length; i++)
        {
            TerrainLayer layer = patch.Data.Layers[i];
            block.SetVector($"_LayerColor{i}", layer.Color);
            repeats[i] = layer.Tile > 0f ? 1f / layer.Tile : 0f;
            if (layer.Texture != null && patch.Shows(i))
                block.SetTexture($"_Layer{i}", layer.Texture);
        }
        block.SetVector("_LayerRepeats", repeats);
        SetPropertyBlock(block);
    }
}
