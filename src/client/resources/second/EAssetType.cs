namespace VQ.Resource;

/// <summary>Kinds of assets, numbered like <see cref="Manager.AssetTypeE"/> but without animation clips.</summary>
public enum EAssetType
{
    SceneObject = 0,
    Sprite = 1,
    TextColorGradient = 2,
    Material = 3,
    Font = 4,
    Texture2D = 5,
    Shader = 6,
    AnimatorController = 7,
}
