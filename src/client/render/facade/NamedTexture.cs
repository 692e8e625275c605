using VQ.Manager;

namespace PostProcessingX;

/// <summary>
/// A texture that is loaded by name through the resource manager, and again only when that is needed.
/// </summary>
internal sealed class NamedTexture
{
    private string? name;
    private Texture2D? texture;

    /// <summary>Returns null for an empty name, or one that loads nothing.</summary>
    public Texture2D? Get(string? wanted)
    {
        // A name that loaded nothing is not tried again every frame, but a texture that was unloaded is.
        bool wasUnloaded = !ReferenceEquals(texture, null) && texture == null;
        if (wanted != name || wasUnloaded)
            texture = string.IsNullOrEmpty(wanted) ? null : VQ_ResourceManager.LoadAsset<Texture2D>(wanted);
        name = wanted;
        return texture;
    }

    /// <summary>
    /// Makes the next <see cref="Get"/> try again if the texture is missing. It may have been downloaded since.
    /// </summary>
    public void RetryIfMissing()
    {
        if (texture == null)
            name = null;
    }
}
