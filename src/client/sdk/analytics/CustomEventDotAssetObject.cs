/// <summary>The catalogue of analytics events, for their authors. Nothing reads it while the game runs.</summary>
public class CustomEventDotAssetObject : AssetObject
{
    public List<VQ.SDK.CustomEventDot> CustomEventDotList = [];

    /// <summary>Drops entries without a number or a name.</summary>
    public override void OnSave() =>
        CustomEventDotList.RemoveAll(dot => dot.id == 0 || dot.actId.Replace(" ", "").Length == 0);

    public override void OnLoad() { }

    public override void OnRelease() { }
}
