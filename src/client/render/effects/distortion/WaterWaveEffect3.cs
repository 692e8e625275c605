using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Sends a ring of ripples across the frame.</summary>
public sealed class WaterWaveEffect3() : ScreenEffect(Kind.Filter, "Water Wave", "Hidden/Effects/WaterWave")
{
    public readonly Vector2Parameter m_CenterPos = new(new(0.5f, 0.5f));

    /// <summary>The ripples' phase per screen height of distance, in radians.</summary>
    public readonly ClampedFloatParameter m_DistanceFactor = new(25f, 0f, 100f);

    /// <summary>Their phase per second. Negative values move them outwards.</summary>
    public readonly ClampedFloatParameter m_TimeFactor = new(-25f, -50f, 50f);

    /// <summary>How far they shift the frame, in hundredths of its height.</summary>
    public readonly ClampedFloatParameter m_TotalFactor = new(1.2f, 0.1f, 5f);
    public readonly ClampedFloatParameter m_WaveWidth = new(0.5f, 0f, 4f);

    /// <summary>Profiles may set it, but it has no effect.</summary>
    public readonly ClampedFloatParameter m_WaveSpeed = new(0.3f, 0f, 3f);
    public readonly ClampedFloatParameter m_Progress = new(0f, 0f, 1f);

    public override bool IsActive() => m_Progress > 0f;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        material.SetVector("_Params1", new(m_DistanceFactor, m_TimeFactor, m_TotalFactor * 0.01f, m_WaveWidth));
        material.SetVector("_Params2", new(m_CenterPos.Value.X, m_CenterPos.Value.Y, m_Progress * 1.5f, 0));
        param.cmd.Blit(param.src, param.dst, material);
    }
}
