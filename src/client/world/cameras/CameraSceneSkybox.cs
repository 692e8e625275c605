/// <summary>Sets the scene's sky when it starts.</summary>
public class CameraSceneSkybox : ScriptComponent
{
    public SceneMaterial? SkyboxMat;

    protected override void WhenStarted()
    {
        RenderSettings.Skybox = SkyboxMat;
        RenderSettings.AmbientIntensity = 1f;
        RenderSettings.ReflectionIntensity = 0.6f;
    }
}
