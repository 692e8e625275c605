using Stage.UI;
using VQ.Manager;

namespace VQ.UI;

/// <summary>The shared greyscale material for disabled controls.</summary>
internal static partial class GreyLook
{
    [PerHost]
    private static SceneMaterial? material;

    public static SceneMaterial? Material
    {
        get
        {
            if (material != null)
                return material;
            Shader? shader = VQ_ResourceManager.LoadAsset<Shader>("Unlit/CullingShader");
            return material = shader == null ? null : new SceneMaterial(shader);
        }
    }

    /// <summary>
    /// Greys out the graphics that are shown whenever the object is, or restores them. The object itself may be hidden:
    /// a view can close before a button's guard time ends, and scripts set up pages that are not shown yet.
    /// </summary>
    public static void Show(SceneObject root, bool isGrey, Predicate<Graphic> isLeftOut)
    {
        foreach (Graphic graphic in root.GetComponentsInChildren<Graphic>(true))
            if (isLeftOut(graphic))
                continue;
            else if (isGrey && IsShownWith(root, graphic.Node))
                graphic.Material = Material;
            // A part can have been hidden since it was greyed out.
            else if (!isGrey && (IsShownWith(root, graphic.Node) || graphic.Material == Material))
                graphic.Material = null;
    }

    private static bool IsShownWith(SceneObject root, SceneNode node)
    {
        for (; node != root.Node; node = node.Parent!)
            if (!node.Owner.ActiveSelf)
                return false;
        return true;
    }
}
