namespace VQ.Manager;

/// <summary>Measures a pool's recent misses. The pressure rises with each new clone and decays over time.</summary>
public class VQ_PressureControl
{
    private float _TotalTime;

    public VQ_PressureControl(int norm, int step)
    {
        if (step <= 0)
            throw new ArgumentException("压力递增值 最小为1");
        NormPressure = CurrentPressure = norm;
        StepPressure = (int)MathF.Ceiling(norm * 0.7f);
    }

    public int CurrentPressure { get; set; }
    public int NormPressure { get; set; }
    public int StepPressure { get; set; }

    /// <summary>The fraction of idle instances that age in one step. It is 1 when there is no pressure.</summary>
    public float StepDownRatio =>
        CurrentPressure > 0 ? (float)NormPressure / CurrentPressure : throw new ArgumentException("当前压力 最小为1");

    public void Up()
    {
        _TotalTime = 0f;
        CurrentPressure += StepPressure;
    }

    public void Update()
    {
        if (CurrentPressure == NormPressure)
            return;
        _TotalTime += Time.Delta;
        if (_TotalTime > CurrentPressure)
            Down();
    }

    public void Down()
    {
        CurrentPressure = Math.Max(CurrentPressure - StepPressure, NormPressure);
        _TotalTime = 0f;
    }
}
