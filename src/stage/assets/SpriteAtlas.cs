namespace Stage;

/// <summary>The sprites of one folder, as an asset that is named like that folder.</summary>
public sealed partial class SpriteAtlas : DataAsset
{
    public Sprite?[] Sprites = [];

    /// <summary>
    /// Raised with the folder's name when an asset refers to a sprite that is in no open archive and not packaged. A
    /// listener may supply the atlas during the call.
    /// </summary>
    [PerHost]
    public static event Action<string, Action<SpriteAtlas>>? Requested;

    public Sprite? GetSprite(string name) =>
        Array.Find(Sprites, sprite => sprite != null && sprite.Name.Equals(name, StringComparison.OrdinalIgnoreCase));

    internal static Sprite? Request(string path)
    {
        if (path.Split('/') is not [.., var folder, var name])
            return null;
        Sprite? found = null;
        Listeners.Raise(Requested, listener => listener(folder, atlas => found = atlas.GetSprite(name)));
        return found;
    }
}
