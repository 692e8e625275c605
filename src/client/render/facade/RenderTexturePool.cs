namespace PostProcessingX;

/// <summary>
/// Lends temporary render textures, matched by size and depth, and remembers them so that all can be taken back at
/// once. The textures themselves come from the stage's pool, which destroys those that stay unused.
/// </summary>
public static partial class RenderTexturePool
{
    [PerHost]
    private static readonly List<RenderTexture> lent = [];

    /// <summary>The contents of the texture are undefined.</summary>
    public static RenderTexture Get(int width, int height, int depthBits = 0)
    {
        RenderTexture texture = RenderTexture.GetTemporary(width, height, depthBits);
        lent.Add(texture);
        return texture;
    }

    /// <summary>Does nothing for a texture that is not on loan.</summary>
    public static void Release(RenderTexture texture)
    {
        if (lent.Remove(texture))
            RenderTexture.ReleaseTemporary(texture);
    }

    public static void ReleaseAll()
    {
        lent.ForEach(RenderTexture.ReleaseTemporary);
        lent.Clear();
    }
}
