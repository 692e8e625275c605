/*
 * Copies the lighting that CharacterConfig holds for a newly loaded scene into RenderSettings and
 * global shader properties. WhenCreated subscribes to scene loading and hands the face material to
 * FSInterface; HandleSceneChanged then does the work on each load until WhenDestroyed
 * unsubscribes.
 */
using Stage.Scenes;

/// <summary>
/// Applies a scene's character lighting whenever it replaces the loaded scenes. Its object must be kept across scenes.
/// </summary>
public class CharacterLightManager : ScriptComponent
{
    /// <summary>
    /// CharacterConfig writes through these same ids while values are edited, so an edit and a
    /// scene load set the same properties.
    /// </summary>
    internal static readonly int LightFactorId = Shader.PropertyToId("_LightFactorForCharacter");
    internal static readonly int SkinLightFactorId = Shader.PropertyToId("_SkinDirectionLightFactor");
    internal static readonly int SceneGIFactorId = Shader.PropertyToId("_GI_FacterForScene");
    internal static readonly int BackLightColorId = Shader.PropertyToId("_BackLightColor");
    internal static readonly int BackLightDirOffsetId = Shader.PropertyToId("_BackLightDirOffset");
    internal static readonly int DebugId = Shader.PropertyToId("_DebugF");
    private static readonly int DiffuseAddFactorId = Shader.PropertyToId("_DiffuseAddFactor");

    /// <summary>The scene in which faces are made. Skin gets more light of its own there.</summary>
    public string _faceShapeSceneName = "game";
    public CharacterConfig? Cfg;

    protected override void WhenCreated()
    {
        SceneManager.SceneLoaded += HandleSceneChanged;
        // Starts with the four switches on; CharacterConfig.SetDebugValue replaces them.
        Shader.SetGlobalVector(DebugId, Vector4.One);
        if (Cfg != null && Cfg.GetCreateFaceTexMaterial() != null)
            FSInterface.Instance._CreateFaceMaterial = Cfg.GetCreateFaceTexMaterial();
    }

    /// <summary>
    /// The event is static and would otherwise keep this object alive and go on calling it.
    /// </summary>
    protected override void WhenDestroyed() => SceneManager.SceneLoaded -= HandleSceneChanged;

    private void HandleSceneChanged(Scene scene, SceneLoadMode sceneMode)
    {
        // A scene added to others must not replace the lighting of the one already there.
        if (sceneMode == SceneLoadMode.Additive)
            return;
        if (Cfg != null)
            Apply(Cfg, scene.Name);
        else
            DebugLog.Error("The character configuration file is missing.");
        // Set even without a configuration, as it depends only on the scene's name.
        Shader.SetGlobalFloat(DiffuseAddFactorId, scene.Name == _faceShapeSceneName ? 1f : 0.1f);
    }

    private static void Apply(CharacterConfig config, string scene)
    {
        // A scene missing from the table yields defaults, so these values are overwritten either
        // way and none carries over from the previous scene.
        RenderSettings.AmbientIntensity = config.GetAmbientIntensityValue(scene);
        RenderSettings.ReflectionIntensity = config.GetReflectionIntensityValue(scene);
        Shader.SetGlobalFloat(LightFactorId, config.GetCurSceneValue(scene));
        Shader.SetGlobalFloat(SceneGIFactorId, config.GetCurSceneGIValue(scene));
        Shader.SetGlobalFloat(SkinLightFactorId, config.GetSkinLightFactorValue(scene));
        Shader.SetGlobalColor(BackLightColorId, config.BackLightColor * config.GetBackLightIntensityValue(scene));
        Shader.SetGlobalColor(BackLightDirOffsetId, config.GetBackLightOffsetValue(scene));
    }
}
