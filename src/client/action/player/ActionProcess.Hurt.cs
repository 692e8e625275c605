using VQ.Character;
using VQ.Manager;

// The hit flash, and the materials that draw it.
public partial class ActionProcess
{
    /// <summary>Flashes a character, if it has an <see cref="Effect"/> component.</summary>
    public static void PlayHurtEffect(SceneNode? targetTransform)
    {
        if (targetTransform != null && targetTransform.Owner.TryGetComponent(out Effect? effect))
            effect.Hurt(Color.Black, true);
    }

    /// <summary>The form that scripts call. It only checks the duration, and shows nothing.</summary>
    public static void PlayHurtEffect(
        Effect? e,
        Color color,
        float dt,
        float range = 3f,
        bool isCloseOutline = false,
        bool isTransition = false
    )
    {
        if (dt < 0f)
            throw new ArgumentException("持续时间不能小于0");
    }

    /// <summary>
    /// Appends a copy of a material asset to a renderer and returns it, or null if either is missing.
    /// </summary>
    public static SceneMaterial? AddMaterial(SkinnedRenderer? skin, string resName)
    {
        if (skin == null)
            return null;
        SceneMaterial? asset = VQ_ResourceManager.LoadAsset<SceneMaterial>(resName);
        if (asset == null)
            return null;
        SceneMaterial added = new(asset) { HideFlags = HideFlags.HideAndDontSave };
        skin.SharedMaterials = [.. skin.SharedMaterials, added];
        return added;
    }
}
