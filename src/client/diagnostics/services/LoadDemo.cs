using System.Collections;
using QualityX;
using Stage.Scenes;
using VQ.AB;

namespace CustomSVC;

/// <summary>
/// Buttons that open a scene archive and shader archives straight from the package, bypassing the resource manager,
/// and warm the shaders up. It survives scene loads, and its lists grow with every press.
/// </summary>
public class LoadDemo : ScriptComponent
{
    public string m_SceneBundle = "scene_101_xsc_final";
    public List<string> m_ShaderBundles = [];
    public List<ShaderVariantCollection> m_Collections = [];
    public List<Shader> m_Shaders = [];

    private string m_BasePath = "";

    /// <summary>The latest shader archive. Earlier ones stay open.</summary>
    private AssetArchive? m_ShaderAB;
    private bool m_ShaderMissingFlag = true;

    public IEnumerator LoadScene(string bundleName) =>
        Open(bundleName, VQ_BundleLoader.C_SenceSuffix, _ => SceneManager.LoadScene(bundleName));

    public IEnumerator LoadShader()
    {
        foreach (string name in m_ShaderBundles)
            yield return Open(name, VQ_BundleLoader.C_BundleSuffix, TakeShaders);
    }

    /// <summary>Adds the collections of the latest shader archive, whatever the name.</summary>
    public IEnumerator LoadShaderVariant(string? bundleName)
    {
        if (m_ShaderAB != null)
            m_Collections.AddRange(
                m_ShaderAB.LoadAllAssets(typeof(ShaderVariantCollection)).Cast<ShaderVariantCollection>()
            );
        yield break;
    }

    protected override void WhenCreated()
    {
        KeepAcrossScenes(Owner);
        QualitySettingX.Instance.SetGlobalQuality(0);
    }

    protected override void WhenStarted() => m_BasePath = Application.PackagedFilesPath;

    protected override void EachGuiPass()
    {
        if (Button("Load Scene"))
            StartRoutine(LoadScene(m_SceneBundle));
        if (Button("Load Shader " + m_Shaders.Count))
            StartRoutine(LoadShader());
        Button("Load Shader Variant " + m_Collections.Count);
        if (Button("Warmup Shader Variant " + m_Collections.Count))
            foreach (ShaderVariantCollection collection in m_Collections.Where(collection => collection != null))
                collection.WarmUp();
        if (Button(m_ShaderMissingFlag ? "Missing------" : "Not Missing xxxxxxx"))
            m_ShaderMissingFlag = m_Shaders.Count == 0 || m_Shaders.Exists(shader => shader == null);

        static bool Button(string label) => GuiLayout.Button(label, 300f, 100f);
    }

    private void TakeShaders(AssetArchive archive)
    {
        m_ShaderAB = archive;
        StageObject[] assets = archive.LoadAllAssets();
        m_Shaders.AddRange(assets.OfType<Shader>());
        m_Collections.AddRange(assets.OfType<ShaderVariantCollection>());
    }

    /// <summary>Looks in the package's root first, and then where the packer puts archives.</summary>
    private IEnumerator Open(string name, string packedSuffix, Action<AssetArchive> use)
    {
        string file = name.ToLowerInvariant();
        string[] paths = [file + VQ_BundleLoader.C_BundleSuffix, $"{VQ_BundleLoader.BundleDir}/{file}{packedSuffix}"];
        foreach (string path in paths)
        {
            var opening = AssetArchive.LoadFromFileAsync($"{m_BasePath}/{path}");
            yield return opening;
            if (opening.Result == null)
                continue;
            use(opening.Result);
            DebugLog.Error("WWW Load Success:" + name);
            yield break;
        }
        DebugLog.Error("WWW Error1:");
    }
}
