/// <summary>
/// The scene's fog. While it is enabled, it writes the fog's global shader values in every frame, after everything that
/// may change them there.
/// </summary>
public partial class PelorFog : ScriptComponent
{
    public const string FOG_COLOR = "_GlobalFogColor1";
    public const string FOG_PARAMS = "_GlobalFogParams1";
    public const string GLOBAL_FOG_COLOR = "_GlobalFogColor";
    public const string GLOBAL_FOG_PARAMS = "_GlobalFogParams";
    public const string GLOBAL_FAR_FOG_PARAMS = "_GlobalFarFogParams";
    public const string GLOBAL_SKY_PARAMS = "_GlobalSkyParams";

    /// <summary>The base-2 logarithm of ln 2.</summary>
    private const float HeightOffset = -0.52876598f;

    [PerHost]
    public static Vector4 DefaultSkyParams = new(5000, 500, 0, 0);

    public bool FogOn = true;
    public Color FogColor = Color.Gray;
    public float FogStart;
    public float FogEnd = 300f;

    /// <summary>Makes the fog thin out upwards, over <see cref="FogHeightEnd"/> world units.</summary>
    public bool FogHeightOn;
    public float FogHeightEnd = 40f;

    public void ApplyFog()
    {
        if (!FogOn)
        {
            ResetFog();
            return;
        }
        float half = MathF.Max(FogEnd - FogStart, 1f) * 0.5f;
        Vector2 height = FogHeightOn ? new(2f / MathF.Max(FogHeightEnd, 1f), HeightOffset) : Vector2.Zero;
        Write(FogColor, new(-1f / half, height.X, FogStart / half, height.Y));
    }

    public void ResetFog() => Write(Color.Black, Vector4.Zero);

    internal void Set(Fog fog) => (FogStart, FogEnd, FogColor) = fog;

    protected override void WhenEnabled() => ApplyFog();

    protected override void EachLateFrame() => ApplyFog();

    protected override void WhenDisabled()
    {
        ResetFog();
        foreach (PelorFog other in FindAll<PelorFog>())
            if (other.IsActiveAndEnabled)
                other.ApplyFog(); // Its own write of this frame may be over.
    }

    private static void Write(Color color, Vector4 ramps)
    {
        Shader.SetGlobalColor(FOG_COLOR, color);
        Shader.SetGlobalVector(FOG_PARAMS, ramps);
        Shader.SetGlobalColor(GLOBAL_FOG_COLOR, color);
        Shader.SetGlobalVector(GLOBAL_FOG_PARAMS, ramps);
        Shader.SetGlobalVector(GLOBAL_FAR_FOG_PARAMS, Vector4.One);
        Shader.SetGlobalVector(GLOBAL_SKY_PARAMS, DefaultSkyParams);
    }
}
