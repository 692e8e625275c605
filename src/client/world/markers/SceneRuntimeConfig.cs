namespace SceneConfig;

/// <summary>
/// Lists the effects of a scene that follow the quality tier. It stands on an object named "SceneRuntimeConfig".
/// </summary>
public class SceneRuntimeConfig : ScriptComponent
{
    public List<EffectLayers?> Layers = [];
}
