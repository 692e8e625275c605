/// <summary>While enabled, makes the light on this object draw the edges of characters from behind.</summary>
[Requires(typeof(Light))]
public class OutLineLight : ScriptComponent
{
    private const string Keyword = "OutLineLight";

    public float Threshold;
    public float Intensity;

    /// <summary>
    /// Colour, direction and settings are read only here, so a later change to the light or these
    /// fields reaches the shaders when the component is next enabled.
    /// </summary>
    protected override void WhenEnabled()
    {
        Shader.EnableKeyword(Keyword);
        Send(GetComponent<Light>()!.Color, Node.Forward, Intensity, Threshold);
    }

    protected override void WhenDisabled()
    {
        // Global shader state outlives this component, so both the keyword and the values must be
        // cleared here.
        Shader.DisableKeyword(Keyword);
        Send(Color.Black, Vector3.Forward, 0f, 0f);
    }

    private static void Send(Color color, Vector3 direction, float intensity, float threshold)
    {
        Shader.SetGlobalColor("_OutLineLightColor", color);
        // The fourth component is 0, the usual mark of a direction rather than a position.
        Shader.SetGlobalVector("_OutLineLightDir", new(direction.X, direction.Y, direction.Z, 0f));
        Shader.SetGlobalFloat("_OutLineLightIntensity", intensity);
        Shader.SetGlobalFloat("_OutLineLightThreshold", threshold);
    }
}
