namespace VQ.Manager;

/// <summary>Kinds of assets by the number that scripts use. Any other number means any asset.</summary>
public enum AssetTypeE
{
    SceneObject = 0,
    Sprite = 1,
    TextColorGradient = 2,
    Material = 3,
    Font = 4,
    Texture2D = 5,
    Shader = 6,
    AnimatorController = 7,
    AnimationClip = 8,
}

internal static class AssetTypes
{
    private static readonly Type[] Types =
    [
        typeof(SceneObject),
        typeof(Sprite),
        typeof(TextMesh.ColorGradient),
        typeof(SceneMaterial),
        typeof(Font),
        typeof(Texture2D),
        typeof(Shader),
        typeof(AnimatorController),
        typeof(AnimationClip),
    ];

    public static Type Of(int code) => code >= 0 && code < Types.Length ? Types[code] : typeof(StageObject);

    /// <summary>Returns true if an asset of this kind can be loaded by a coroutine.</summary>
    public static bool HasRoutine(int code) => code is >= 0 and <= (int)AssetTypeE.Shader;

    /// <summary>Returns the asset. A load by name answers null in silence, so the author gets a hint.</summary>
    public static StageObject? HintIfMissing(StageObject? asset, string name, Type type)
    {
        // The client looks for its data tables whether the game has them or not.
        if (asset == null && !type.IsAssignableTo(typeof(DataAsset)))
            DebugLog.Hint($"The {type.Name} \"{name}\" was not found in the content.");
        return asset;
    }
}
