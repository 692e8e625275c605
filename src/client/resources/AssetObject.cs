/// <summary>Base of all tables that are authored as data and turned into look-ups when loaded.</summary>
public abstract class AssetObject : DataAsset
{
    /// <summary>Moves the look-ups back into the stored fields.</summary>
    public abstract void OnSave();

    /// <summary>Builds the look-ups. May run again on a loaded asset.</summary>
    public abstract void OnLoad();
    public abstract void OnRelease();

    protected static void Clear<T>(List<T>? list) => list?.Clear();

    protected static void Clear<K, V>(Dictionary<K, V>? dictionary)
        where K : notnull => dictionary?.Clear();
}
