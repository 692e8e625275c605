using QualityX;

/// <summary>
/// Measures the frame rate and calls a script when it has stayed below a limit for long enough. There are two watches,
/// the tier watch and the isotype watch; each fires once and then waits to be armed again.
/// </summary>
public partial class FPSListener : ScriptComponent
{
    /// <summary>The budgets whose limits replace the start values.</summary>
    [PerHost]
    public static QualitySettingUIData? qsData;

    [PerHost]
    private static Watch tierWatch;

    [PerHost]
    private static Watch isotypeWatch;

    public int m_LimitFrameRate = 25;
    public float m_LimitTimer = 10f;

    /// <summary>The real seconds over which frames are counted.</summary>
    public float m_UpdateInterval = 0.5f;
    public int m_IsotypeLimitFrameRate = 24;
    public float m_IsotypeLimitTimer = 10f;

    private double _lastInterval;
    private int _frameCounter;
    private float _limitTimer;
    private float _limitTimer2;
    private bool hasBudgets;

    public int CurFPS { get; private set; }

    /// <summary>Arms or disarms the tier watch. Without a callback the earlier one stays.</summary>
    public static void EnableFPSListener(bool enable, Action? callback = null) =>
        tierWatch = new(enable, callback ?? tierWatch.Callback);

    public static void EnableIsotypFPSListener(bool isotypeEnable, Action? callback = null) =>
        isotypeWatch = new(isotypeEnable, callback ?? isotypeWatch.Callback);

    public static void DropQualityLevel() =>
        QualitySettingX.Instance.SetGlobalQuality(QualitySettingX.Instance.QualityNumber + 1);

    protected override void WhenStarted()
    {
        m_LimitFrameRate = 18;
        m_LimitTimer = 10f;
        m_IsotypeLimitFrameRate = 24;
        m_IsotypeLimitTimer = 20f;
        _lastInterval = Time.SinceStart;
        _frameCounter = 0;
    }

    protected override void EachFrame()
    {
        if (!tierWatch.IsArmed && !isotypeWatch.IsArmed)
            return;
        Measure();
        TakeBudgets();
        if (StageHost.Current.Graphics.IsPreparingDraws)
        {
            (_limitTimer, _limitTimer2) = (0f, 0f); // the rate will be better once the driver is done
            return;
        }
        Check(ref tierWatch, ref _limitTimer, m_LimitFrameRate, m_LimitTimer);
        Check(ref isotypeWatch, ref _limitTimer2, m_IsotypeLimitFrameRate, m_IsotypeLimitTimer);
    }

    protected override void WhenDestroyed()
    {
        tierWatch = default;
        isotypeWatch = default;
        qsData = null;
    }

    private void Measure()
    {
        _frameCounter++;
        double now = Time.SinceStart;
        if (_lastInterval + m_UpdateInterval >= now)
            return;
        CurFPS = (int)(_frameCounter / (now - _lastInterval));
        _frameCounter = 0;
        _lastInterval = now;
    }

    private void TakeBudgets()
    {
        if (hasBudgets || qsData == null || qsData.relatedItems is not { } budgets)
            return;
        m_LimitFrameRate = budgets.QualityLimitFrameRate;
        m_LimitTimer = budgets.QualityLimitTimer;
        m_IsotypeLimitFrameRate = budgets.IsotypeLimitFrameRate;
        m_IsotypeLimitTimer = budgets.IsotypeLimitTimer;
        hasBudgets = true;
        DebugLog.Info("QualitySettingUIData init----------------------------");
    }

    /// <param name="timer">The game time for which the rate has been below the limit.</param>
    private void Check(ref Watch watch, ref float timer, int limit, float duration)
    {
        if (!watch.IsArmed)
            return;
        bool isLow = CurFPS < limit;
        bool isDue = isLow && timer >= duration;
        timer = isLow && !isDue ? timer + Time.Delta : 0f;
        if (!isDue || watch.Callback is not { } callback)
            return;
        watch = new(false, callback);
        callback();
    }

    private readonly record struct Watch(bool IsArmed, Action? Callback);
}
