namespace Stage.Graphics;

/// <summary>
/// Counts what was sent to the driver since the last frame began to render, for tests and benchmarks. A headless host
/// sends nothing, so all its counts are zero.
/// </summary>
public record struct RenderStats
{
    public int Draws { get; internal set; }
    public int Triangles { get; internal set; }
    public int ShaderChanges { get; internal set; }
    public int TextureChanges { get; internal set; }

    /// <summary>How often a shader's uniforms had to be gathered from a material, a block and the globals.</summary>
    public int MaterialChanges { get; internal set; }

    /// <summary>Changes of the blend, depth, stencil or culling state.</summary>
    public int RenderStateChanges { get; internal set; }
    public int PoseUploads { get; internal set; }

    /// <summary>Uploads of a whole mesh. Animating a blend shape does not cause one.</summary>
    public int MeshUploads { get; internal set; }

    public readonly int StateChanges => ShaderChanges + TextureChanges + MaterialChanges + RenderStateChanges;
}
