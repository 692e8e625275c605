/*
 * Holds the shader references that are edited as data and hands them to the pipeline in the form
 * of a material library. CreateLibrary passes the whole asset on, and the library's constructor
 * reads the shader fields once, so a later change to a field does not reach a library that already
 * exists.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>The data asset that names the shaders of the screen effects.</summary>
public sealed class OrxPostProcessData : PostProcessCustomData
{
    public ShaderResources shaders = new();
    public TextureResources textures = new();

    public override PostProcessDataLibraryBase CreateLibrary(PipelineSettings pipeline) =>
        new OrxPostProcessDataLibrary(this);

    [Serializable]
    public sealed class ShaderResources
    {
        /// <summary>
        /// A field left null still reserves its effect's shader name in the library, so that effect
        /// is skipped and not looked up elsewhere.
        /// </summary>
        public Shader? uber;
        public Shader? blur;
        public Shader? directionalBlur;
        public Shader? radialBlur;
        public Shader? lensFlare;
        public Shader? sandStorm;
        public Shader? volumeLight;
        public Shader? waterWave;
        public Shader? burnEffect;
        public Shader? decalFade;
        public Shader? frostFlowerEffect;
        public Shader? gaussianBlur;
        public Shader? lensDistortionBlur;
        public Shader? directionalBlur3;
        public Shader? radiaBlur3;
        public Shader? screenFlow;
        public Shader? sequence;
        public Shader? screenFlowSimple3;
        public Shader? menuBlur3;
        public Shader? waveDistortion;
    }

    /// <summary>No effect has a fixed texture: textures come with the volume settings.</summary>
    [Serializable]
    public sealed class TextureResources;
}
