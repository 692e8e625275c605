using static ESystem;

/// <summary>
/// An indoor box. While the camera is inside, the box's own effects, such as rain outside a door, replace the rigs
/// that follow the camera, and the weather sounds at the box's volume.
/// </summary>
public partial class WeatherInnerTrigger : ScriptComponent
{
    [PerHost]
    private static SceneNode? m_Cam;

    /// <summary>In world space. Call <see cref="Init"/> after changing the centre or the size.</summary>
    public Vector3 m_Center;
    public Vector3 m_Size = Vector3.One;
    public float m_RainSoundVolume = 1f;
    public float m_SnowSoundVolume = 1f;
    public float m_DustSoundVolume = 1f;
    public List<SceneNode?> m_RainRoots = [];
    public List<SceneNode?> m_SnowRoots = [];
    public List<SceneNode?> m_DustRoots = [];
    public ESystem? m_Esystem;

    private Vector3 m_MinRangePos;
    private Vector3 m_MaxRangePos;
    private Vector3 m_LastCamPos;
    private bool m_Triggered;
    private EWeatherType m_CurType;

    internal EWeatherType Weather => m_CurType;
    internal float SoundVolume => Indoors.Volume;

    private (List<SceneNode?> Roots, float Volume) Indoors =>
        m_CurType switch
        {
            EWeatherType.Rain => (m_RainRoots, m_RainSoundVolume),
            EWeatherType.Snow => (m_SnowRoots, m_SnowSoundVolume),
            EWeatherType.Dust => (m_DustRoots, m_DustSoundVolume),
            _ => ([], 1f),
        };

    public static void InitWeatherInnerTrigger(SceneNode? cam) => m_Cam = cam;

    public void Init()
    {
        m_MinRangePos = m_Center - m_Size * 0.5f;
        m_MaxRangePos = m_Center + m_Size * 0.5f;
    }

    protected override void WhenCreated() => Init();

    protected override void WhenDisabled()
    {
        var (type, wasInside) = (m_CurType, m_Triggered);
        PrepareFor(EWeatherType.Normal);
        if (wasInside && m_Esystem != null)
            m_Esystem.SetWeatherVolume(type, outdoors: 1f);
    }

    protected override void EachFrame()
    {
        if (m_Cam == null || m_Esystem == null)
            return;
        if (m_CurType != m_Esystem.EWType)
            PrepareFor(m_Esystem.EWType);
        bool hasRigs = m_CurType switch
        {
            EWeatherType.Rain => m_Esystem.rainEff.Count > 0,
            EWeatherType.Snow => m_Esystem.snowEff.Count > 0,
            _ => m_CurType == EWeatherType.Dust,
        };
        Vector3 at = m_Cam.Position;
        if (!hasRigs || at == m_LastCamPos)
            return;
        m_LastCamPos = at;
        bool isInside = at == Vector3.Max(m_MinRangePos, Vector3.Min(m_MaxRangePos, at));
        if (isInside == m_Triggered)
            return;
        SetTriggered(isInside);
        // The camera may have gone from one box into another.
        m_Esystem.PlaceRigs(m_CurType, null, m_Esystem.ShelterFrom(m_CurType) == null);
        m_Esystem.SetWeatherVolume(m_CurType, outdoors: 1f);
    }

    protected override void EachGizmoPass()
    {
        Gizmos.Color = new(1f, 0.71f, 0.76f);
        Gizmos.DrawBox(m_Center, m_Size);
    }

    private void PrepareFor(EWeatherType type)
    {
        SetTriggered(false);
        m_CurType = type;
        m_LastCamPos = Vector3.Zero;
    }

    private void SetTriggered(bool isInside)
    {
        m_Triggered = isInside;
        foreach (SceneNode? root in Indoors.Roots)
            if (root != null)
                root.Owner.SetActive(isInside);
        if (m_Esystem == null)
            return;
        if (isInside)
            m_Esystem.Shelters.Add(this);
        else
            m_Esystem.Shelters.Remove(this);
    }
}
