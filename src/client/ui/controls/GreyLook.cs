using VQ.Manager;

namespace VQ.UI;

/// <summary>The material of controls that are out of use, one for all.</summary>
internal static class GreyLook
{
    private static SceneMaterial? material;

    static GreyLook() => StageHost.HostEnded += () => material = null;

    public static SceneMaterial? Material
    {
        get
        {
            if (material != null) return material;
            Shader? shader = VQ_ResourceManager.LoadAsset<Shader>("Unlit/CullingShader");
            return material = shader == null ? null : new SceneMaterial(shader);
        }
    }
}
