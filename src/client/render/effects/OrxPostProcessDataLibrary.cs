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

    private readonly List<SceneMaterial> owned = [];

    public OrxPostProcessDataLibrary(OrxPostProcessData data)
    {
        OrxPostProcessData.ShaderResources shaders = data.shaders;
        uber = Own(shaders.uber);
        blur = Own(shaders.blur);
        directionalBlur = Own(shaders.directionalBlur);
        radialBlur = Own(shaders.radialBlur);
        lensFlare = Own(shaders.lensFlare);
        sandStorm = Own(shaders.sandStorm);
        volumeLight = Own(shaders.volumeLight);
        waterWave = Own(shaders.waterWave);
        burnEffect = Own(shaders.burnEffect);
        decalFade = Own(shaders.decalFade);
        frostFlowerEffect = Own(shaders.frostFlowerEffect);
        gaussianBlur = Own(shaders.gaussianBlur);
        lensDistortionBlur = Own(shaders.lensDistortionBlur);
        directionalBlur3 = Own(shaders.directionalBlur3);
        radiaBlur3 = Own(shaders.radiaBlur3);
        screenFlow = Own(shaders.screenFlow);
        sequence = Own(shaders.sequence);
        screenFlowSimple3 = Own(shaders.screenFlowSimple3);
        menuBlur3 = Own(shaders.menuBlur3);
        waveDistortion = Own(shaders.waveDistortion);
    }

    public override void Cleanup()
    {
        foreach (SceneMaterial material in owned)
            StageObject.DestroyNow(material);
    }

    private SceneMaterial? Own(Shader? shader)
    {
        SceneMaterial? material = Load(shader);
        if (material != null)
            owned.Add(material);
        return material;
    }
}
