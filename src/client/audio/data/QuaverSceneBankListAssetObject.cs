/// <summary>The banks that the delayed unload leaves alone. The packer writes this list.</summary>
public class QuaverSceneBankListAssetObject : AssetObject
{
    public List<string> SceneBankList = [];

    public override void OnLoad() { }

    public override void OnRelease() { }

    public override void OnSave() { }
}
