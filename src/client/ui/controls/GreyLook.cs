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
}
