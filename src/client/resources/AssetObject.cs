/// <summary>
/// The base class of tables that are authored as data assets and turned into dictionaries when loaded.
/// </summary>
public abstract class AssetObject : DataAsset
{
    /// <summary>Copies the dictionaries back into the stored fields.</summary>
    public abstract void OnSave();

    /// <summary>Builds the dictionaries. It may be called again on a loaded asset.</summary>
    public abstract void OnLoad();
    public abstract void OnRelease();

    protected static void Clear<T>(List<T>? list) => list?.Clear();

    protected static void Clear<K, V>(Dictionary<K, V>? dictionary)
        where K : notnull => dictionary?.Clear();
}
