/// <summary>
/// Bends the grass in front of the local player, in a number of gusts that are spread over its duration.
/// </summary>
public sealed class ProcessGrassFlow : ProcessBase
{
    private int gusts;

    /// <summary>The seconds since the first gust.</summary>
    private float timePass;

    public override void Update()
    {
        if (!enable || !IsLocalPlayer || ESystemDriver.Instance == null)
            return;
        int count = Math.Max(commandInfo.m_HitShakeCameraCount, 1);
        if (gusts > 0)
            timePass += Time.Delta;
        // Each gust is timed from the first, so that frames which do not divide the interval lose none.
        if (gusts == count || timePass < ToSeconds(commandInfo.m_DurationTime) / count * gusts)
            return;
        gusts++;
        // The grass area turns the offset with its target.
        Vector3 ahead = Vector3.Forward * commandInfo.m_GrassFlowOffset.m_X;
        Vector2 radius = new(commandInfo.m_GrassFlowOffset.m_Y, commandInfo.m_GrassFlowOffset.m_Z);
        ESystemDriver.Instance.AddGrassAnimArea(
            transform,
            ahead,
            radius,
            commandInfo.m_GrassFlowAmplitude,
            commandInfo.m_GrassFlowMaxAngle
        );
    }

    public override void Reset()
    {
        gusts = 0;
        timePass = 0f;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processGrassFlowPool.Recycle(this);
}
