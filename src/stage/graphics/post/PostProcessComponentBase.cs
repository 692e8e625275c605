namespace Stage.Graphics;

/// <summary>Where an effect runs in the post-processing order.</summary>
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
/// A post-processing effect defined by the client. It either draws onto the source in place, or writes the destination
/// and asks for the two to be swapped.
/// </summary>
public abstract class PostProcessComponentBase : VolumeComponent, IPostProcessComponent
{
    /// <summary>Returns the effect's queue, which must be the same for all instances of a class.</summary>
    public abstract EPostProcessRenderQueue GetRenderQueue();

    /// <summary>Returns true if the effect has any result with its blended settings.</summary>
    public abstract bool IsActive();

    public virtual bool IsTileCompatible() => true;

    /// <summary>Returns true if the effect writes its result to the destination.</summary>
    public abstract bool NeedSwapBuffer();

    /// <summary>Draws the effect. Returns false if nothing was drawn.</summary>
    public abstract bool Render(RenderParams param, CameraView view);
}

/// <summary>The size and format of the image that effects work on.</summary>
public readonly record struct TargetDescriptor(int Width, int Height, TextureFormat Format, int Samples);

/// <summary>Replaces the material of the final pass.</summary>
public delegate void UpdateUberMtrDelegate(SceneMaterial material);

/// <summary>The arguments of one call to an effect. Targets are identified by their shader property ids.</summary>
public struct RenderParams
{
    /// <summary>Null if the pipeline has no effect data.</summary>
    public PostProcessDataLibraryBase? lib;
    public CommandBuffer cmd;
    public int src;
    public int dst;
    public TargetDescriptor descriptor;
    public SceneMaterial uberMtr;
    public UpdateUberMtrDelegate? updateUberMtr;

    /// <summary>Makes the final pass use this material, which receives all values and keywords set so far.</summary>
    public void UpdateUberMtr(SceneMaterial? material)
    {
        if (material == null || material == uberMtr)
            return;
        uberMtr = material;
        updateUberMtr?.Invoke(material);
    }
}

/// <summary>
/// The client's effect data. It is assigned to the pipeline settings and creates the effects' materials.
/// </summary>
public abstract class PostProcessCustomData : DataAsset
{
    public abstract PostProcessDataLibraryBase CreateLibrary(PipelineSettings pipeline);
}

public abstract class PostProcessDataLibraryBase
{
    /// <summary>Creates a material, or returns null if the shader is missing or unsupported.</summary>
    public SceneMaterial? Load(Shader? shader) =>
        shader == null || !shader.IsSupported
            ? null
            : new SceneMaterial(shader) { HideFlags = HideFlags.HideAndDontSave };

    public abstract void Cleanup();
}
