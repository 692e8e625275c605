/// <summary>
/// The forbidden words as a compiled search tree. From node p the character code t leads to node Next[p] + t, if Keys
/// holds t there.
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

    /// <summary>Per node the entry of <see cref="Guides"/> when a word ends there, else 0 or less.</summary>
    public int[] Check = [];

    /// <summary>Per UTF-16 unit its character code; 0: no word holds it.</summary>
    public int[] Dict = [];

    public override void OnSave() { }

    public override void OnLoad() { }

    public override void OnRelease() { }
}
