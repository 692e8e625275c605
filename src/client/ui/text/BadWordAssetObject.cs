/// <summary>
/// The forbidden words as a double-array trie. From node p, character code t leads to node Next[p] + t if Keys holds t
/// at that index.
/// </summary>
public class BadWordAssetObject : AssetObject
{
    /// <summary>The words that end at one node. The first one counts for masking.</summary>
    [Serializable]
    public class @guide
    {
        public int[] guides = [];
    }

    public string[] Keywords = [];

    /// <summary>Entry 0 is unused.</summary>
    public guide[] Guides = [];
    public int[] Keys = [];
    public int[] Next = [];

    /// <summary>For each node, the index into <see cref="Guides"/> if a word ends there, otherwise 0 or less.</summary>
    public int[] Check = [];

    /// <summary>The character code of each UTF-16 unit, or 0 if no word contains it.</summary>
    public int[] Dict = [];

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
