using Stage.Graphics;

namespace OrxPostProcess;

/// <summary>Plays a flip-book over the frame: the cells of one atlas, in a timed order.</summary>
public sealed class Sequence3() : ScreenEffect(Kind.Overlay, "Sequence", "Hidden/Effects/Sequence")
{
    /// <summary>The cell that each step shows, counted row by row from the top left.</summary>
    public readonly IntArrayParameter SequenceIndexArray = new(null);

    /// <summary>The seconds that each step stays.</summary>
    public readonly FloatArrayParameter SequenceIntervalArray = new(null);
    public readonly ClampedIntParameter SequenceCol = new(1, 1, 16);
    public readonly ClampedIntParameter SequenceRow = new(1, 1, 16);
    public readonly TextureParameter TargetTex = new(null);
    public readonly FloatParameter SequenceColorIntensity = new(1f);
    public readonly ColorParameter SequenceColor = new(Color.White);

    /// <summary>If false, the sequence is not drawn at all, not even once.</summary>
    public readonly BoolParameter Loop = new(true);

    private int m_CurSequenceIndex;
    private float m_DelayTicks;

    /// <summary>The frame in which it was last drawn, and how long that took. Several cameras may draw it.</summary>
    private (int Number, float Duration) lastFrame;

    public override bool IsActive() =>
        SequenceIndexArray.Value is { Length: > 0 } cells
        && SequenceIntervalArray.Value?.Length == cells.Length
        && TargetTex.Value != null
        && Loop;

    private protected override void Draw(in RenderParams param, CameraView view, SceneMaterial material)
    {
        int[] cells = SequenceIndexArray.Value!;
        // A shorter sequence may have replaced the one that was playing.
        if (m_CurSequenceIndex >= cells.Length)
            m_CurSequenceIndex = 0;
        if (lastFrame.Number != Time.FrameCount)
            UpdatePost(SequenceIntervalArray.Value!, lastFrame.Duration);
        lastFrame = (Time.FrameCount, Time.Delta);
        material.SetFloat("_SequenceIndex", cells[m_CurSequenceIndex]);
        material.SetTexture("_SequenceTex", TargetTex);
        material.SetColor("_SequenceColor", SequenceColor);
        material.SetFloat("_SequenceColorIntensity", SequenceColorIntensity);
        material.SetFloat("_SequenceCol", SequenceCol.Value);
        material.SetFloat("_SequenceRow", SequenceRow.Value);
        param.cmd.Blit(TargetTex.Value, default, material);
    }

    /// <summary>A step that is over passes the rest of the time on. One without a length stays for a frame.</summary>
    private void UpdatePost(float[] intervals, float time)
    {
        m_DelayTicks += time;
        for (int step = 0; time > 0f && m_DelayTicks >= intervals[m_CurSequenceIndex]; step++)
        {
            float interval = intervals[m_CurSequenceIndex];
            m_CurSequenceIndex = (m_CurSequenceIndex + 1) % intervals.Length;
            m_DelayTicks -= interval;
            if (interval > 0f && step < intervals.Length)
                continue;
            m_DelayTicks = 0f;
            return;
        }
    }
}
