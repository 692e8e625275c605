/// <summary>The banks that are loaded at the start and never on demand. The packer writes this list.</summary>
public class QuaverBankWhiteListAssetObject : AssetObject
{
    public List<string> WhiteBankList = [];

    public override void OnLoad() { }

    public override void OnRelease() { }

    public override void OnSave() { }
}
