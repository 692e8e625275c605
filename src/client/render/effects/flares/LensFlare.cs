namespace OrxPostProcess;

/// <summary>A light source that causes a lens flare. <see cref="FlareLayer"/> draws all that are enabled.</summary>
public sealed partial class LensFlare : ScriptComponent
{
    /// <summary>A directional light is taken to be this far from the camera.</summary>
    private const float SunDistance = 1000f;

    [PerHost]
    private static readonly List<LensFlare> s_AllLensFlares = [];

    public FlareDef? m_Flare;
    public Color m_Color = Color.White;

    /// <summary>The change of opacity per second.</summary>
    public float m_FadeSpeed = 3f;

    /// <summary>A mask of the layers whose colliders do not hide the light.</summary>
    public int m_IgnoreLayers;

    /// <summary>The light shines along the object's forward axis from far away, as the sun does.</summary>
    public bool m_Directional = true;

    /// <summary>Fog weakens the flare.</summary>
    public bool m_Fog = true;

    /// <summary>The flare takes on the colour of the scene's main light.</summary>
    public bool m_MainLight = true;

    public static IReadOnlyList<LensFlare> AllLensFlares => s_AllLensFlares;

    protected override void WhenEnabled() => s_AllLensFlares.Add(this);

    protected override void WhenDisabled() => s_AllLensFlares.Remove(this);

    /// <summary>Advances the fade and fills the values of the draw. Returns null if there is nothing to draw.</summary>
    public Mesh? PrepareMeshAndProperety(
        Camera camera,
        ref float fade,
        float dt,
        float strength,
        bool checkPhysics,
        PropertyBlock mtrProps
    )
    {
        if (!IsActiveAndEnabled || m_Flare == null || strength <= 0f)
            return null;
        Mesh? mesh = m_Flare.CreateOrGetMesh();
        if (mesh == null)
            return null;
        bool isVisible = CheckPhysicsAndGetSunPos(camera, checkPhysics, out Vector2 pos);
        float change = MathF.Max(0.1f, m_FadeSpeed) * dt;
        fade += isVisible ? change : -change;
        if (!isVisible && fade <= 0f)
            return null;
        fade = MathF.Min(fade, MathF.Min(1f, strength));

        Vector2 direction = pos.Length > 0.001f ? pos / pos.Length : new(0, 1);
        float shorterSide = Math.Min(camera.PixelWidth, camera.PixelHeight);
        float depth = -camera.WorldToCamera.MultiplyPoint3x4(FlarePoint(camera)).Z;
        if (m_Flare.m_FlareTexture != null)
            mtrProps.SetTexture("_MainTex", m_Flare.m_FlareTexture);
        mtrProps.SetVector("_PosRotateScale", new(pos.Length, direction.X, direction.Y, fade));
        mtrProps.SetVector(
            "_ScaleByScreen",
            new(shorterSide / camera.PixelWidth, shorterSide / camera.PixelHeight, 0, 0)
        );
        mtrProps.SetVector("_WeatherParam", new(m_Fog ? 1 : 0, m_MainLight ? 1 : 0, 0, 0));
        mtrProps.SetColor("_Color", m_Color.WithAlpha(m_Color.A * fade));
        mtrProps.SetFloat("_LightDepth", m_Directional ? camera.FarClip : MathF.Min(depth, camera.FarClip));
        return mesh;
    }

    /// <summary>
    /// Returns whether the light is on the screen and, with <paramref name="checkPhysics"/>, not hidden.
    /// </summary>
    /// <param name="pos">The light's position in clip space, from -1 to 1.</param>
    public bool CheckPhysicsAndGetSunPos(Camera camera, bool checkPhysics, out Vector2 pos)
    {
        Vector3 point = FlarePoint(camera);
        Vector3 onScreen = camera.WorldToViewportPoint(point);
        pos = new(onScreen.X * 2f - 1f, onScreen.Y * 2f - 1f);
        if (MathF.Abs(pos.X) > 1f || MathF.Abs(pos.Y) > 1f || onScreen.Z <= 0f)
            return false;
        return !checkPhysics || !Physics.Linecast(camera.Node.Position, point, ~m_IgnoreLayers, TriggerQuery.Ignore);
    }

    private Vector3 FlarePoint(Camera camera) =>
        m_Directional ? camera.Node.Position + Node.Rotation * new Vector3(0, 0, -SunDistance) : Node.Position;
}
