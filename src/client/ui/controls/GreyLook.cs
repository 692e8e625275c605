using VQ.Manager;

namespace VQ.UI;

/// <summary>The material of controls that are out of use, one for all.</summary>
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
