namespace Stage.Graphics;

/// <summary>When an effect runs among the steps that end a camera's picture.</summary>
public enum EPostProcessRenderQueue
{
    None = 0,
    BeforePostProcessBlend = 8,
    BeforePostProcess = 10,
}

public interface IPostProcessComponent
{
    bool IsActive();
    bool IsTileCompatible();
}

/// <summary>
/// A screen effect of the client's own. It draws in place onto the picture, or writes a new one and asks for the swap.
/// </summary>
public abstract class PostProcessComponentBase : VolumeComponent, IPostProcessComponent
{
    /// <summary>The same for all of a class.</summary>
    public abstract EPostProcessRenderQueue GetRenderQueue();

    /// <summary>With its blended settings it has something to do.</summary>
    public abstract bool IsActive();

    public virtual bool IsTileCompatible() => true;

    /// <summary>The result stands in the destination.</summary>
    public abstract bool NeedSwapBuffer();

    /// <summary>False when nothing was drawn.</summary>
    public abstract bool Render(RenderParams param, CameraView view);
}

/// <summary>Size and format of the picture that effects work on.</summary>
public readonly record struct TargetDescriptor(int Width, int Height, TextureFormat Format, int Samples);

/// <summary>Asks for another material in the last draw of the picture.</summary>
public delegate void UpdateUberMtrDelegate(SceneMaterial material);

/// <summary>What an effect gets for one call. Targets go by the numbers under which shaders find them.</summary>
public struct RenderParams
{
    /// <summary>None when the pipeline has no effect data.</summary>
    public PostProcessDataLibraryBase? lib;
    public CommandBuffer cmd;
    public int src;
    public int dst;
    public TargetDescriptor descriptor;
    public SceneMaterial uberMtr;
    public UpdateUberMtrDelegate? updateUberMtr;

    /// <summary>
    /// Has the picture's last draw made with this material, which takes over all values and keywords set so far.
    /// </summary>
    public void UpdateUberMtr(SceneMaterial? material)
    {
        if (material == null || material == uberMtr)
            return;
        uberMtr = material;
        updateUberMtr?.Invoke(material);
    }
}

/// <summary>
/// The client's effect data: hung on the pipeline's settings, it makes the materials that the effects draw with.
/// </summary>
public abstract class PostProcessCustomData : DataAsset
{
    public abstract PostProcessDataLibraryBase CreateLibrary(PipelineSettings pipeline);
}

public abstract class PostProcessDataLibraryBase
{
    /// <summary>None for a shader that is missing or not supported.</summary>
    public SceneMaterial? Load(Shader? shader) =>
        shader == null || !shader.IsSupported
            ? null
            : new SceneMaterial(shader) { HideFlags = HideFlags.HideAndDontSave };

    public abstract void Cleanup();
}
