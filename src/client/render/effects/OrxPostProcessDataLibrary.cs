/*
 * Builds the effects' materials up front and hands them out by shader name. The constructor passes
 * each shader of the data through Own, which stores the material both in its field and in the
 * dictionary under the name that an effect asks for. Find answers from that dictionary and adds
 * shaders from the content on demand. Cleanup destroys whatever the dictionary holds, so nothing
 * may use the library's materials afterwards.
 */
using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>
/// Owns one material for each shader of the effect data. A material is null if its shader is missing or unsupported.
/// </summary>
public sealed class OrxPostProcessDataLibrary : PostProcessDataLibraryBase
{
    public readonly SceneMaterial? uber;
    public readonly SceneMaterial? blur;
    public readonly SceneMaterial? directionalBlur;
    public readonly SceneMaterial? radialBlur;
    public readonly SceneMaterial? lensFlare;
    public readonly SceneMaterial? sandStorm;
    public readonly SceneMaterial? volumeLight;
    public readonly SceneMaterial? waterWave;
    public readonly SceneMaterial? burnEffect;
    public readonly SceneMaterial? decalFade;
    public readonly SceneMaterial? frostFlowerEffect;
    public readonly SceneMaterial? gaussianBlur;
    public readonly SceneMaterial? lensDistortionBlur;
    public readonly SceneMaterial? directionalBlur3;
    public readonly SceneMaterial? radiaBlur3;
    public readonly SceneMaterial? screenFlow;
    public readonly SceneMaterial? sequence;
    public readonly SceneMaterial? screenFlowSimple3;
    public readonly SceneMaterial? menuBlur3;
    public readonly SceneMaterial? waveDistortion;

    /// <summary>
    /// Keyed by shader name. A null value means that the name is known but has no usable material.
    /// </summary>
    private readonly Dictionary<string, SceneMaterial?> materials = [];

    public OrxPostProcessDataLibrary(OrxPostProcessData data)
    {
        OrxPostProcessData.ShaderResources shaders = data.shaders;
        uber = Own("Hidden/Uber", shaders.uber);
        blur = Own("Hidden/Effects/LayeredBlur", shaders.blur);
        directionalBlur = Own("Hidden/Effects/LayeredDirectionalBlur", shaders.directionalBlur);
        radialBlur = Own("Hidden/Effects/LayeredRadialBlur", shaders.radialBlur);
        lensFlare = Own("Hidden/Effects/LensFlare", shaders.lensFlare);
        sandStorm = Own("Hidden/Effects/SandStorm", shaders.sandStorm);
        // The name is only a lookup key: asking for "Hidden/Copy" yields the material of the
        // volumeLight shader, whatever that shader is called.
        volumeLight = Own("Hidden/Copy", shaders.volumeLight);
        waterWave = Own("Hidden/Effects/WaterWave", shaders.waterWave);
        burnEffect = Own("Hidden/Effects/Burn", shaders.burnEffect);
        decalFade = Own("Hidden/Effects/DecalFade", shaders.decalFade);
        frostFlowerEffect = Own("Hidden/Effects/Frost", shaders.frostFlowerEffect);
        gaussianBlur = Own("Hidden/Effects/GaussianBlur", shaders.gaussianBlur);
        lensDistortionBlur = Own("Hidden/Effects/LensDistortionBlur", shaders.lensDistortionBlur);
        directionalBlur3 = Own("Hidden/Effects/DirectionalBlur", shaders.directionalBlur3);
        // This is the entry that RadialBlur3 finds by name. The layered radial blur above has a
        // different key and its own material.
        radiaBlur3 = Own("Hidden/Effects/RadialBlur", shaders.radiaBlur3);
        screenFlow = Own("Hidden/Effects/ScreenFlow", shaders.screenFlow);
        sequence = Own("Hidden/Effects/Sequence", shaders.sequence);
        screenFlowSimple3 = Own("Hidden/Effects/ScreenFlowSimple", shaders.screenFlowSimple3);
        menuBlur3 = Own("Hidden/Effects/MenuBlur", shaders.menuBlur3);
        waveDistortion = Own("Hidden/Effects/WaveDistortion", shaders.waveDistortion);
    }

    /// <summary>
    /// Returns an effect's material. The effect data can give the effects above another shader than the one that they
    /// ask for; any other name is that of a shader in the content.
    /// </summary>
    public SceneMaterial? Find(string shaderName)
    {
        // A stored null also counts as found, so an effect whose shader is missing from the data
        // does not fall back to the content.
        if (materials.TryGetValue(shaderName, out SceneMaterial? known))
            return known;
        // A name that is not found is not stored, so the search is repeated on the next call. Once
        // found, it is answered from the dictionary.
        Shader? shader = Shader.Find(shaderName);
        return shader == null ? null : Own(shaderName, shader);
    }

    public override void Cleanup()
    {
        foreach (SceneMaterial? material in materials.Values)
            StageObject.DestroyNow(material);
    }

    /// <summary>
    /// The name must be new to the dictionary: overwriting an entry would drop its material from
    /// what Cleanup destroys.
    /// </summary>
    private SceneMaterial? Own(string shaderName, Shader? shader) => materials[shaderName] = Load(shader);
}
