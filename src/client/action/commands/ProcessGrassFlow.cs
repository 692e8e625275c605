/// <summary>
/// Bends the grass in front of the local player, in a number of gusts that are spread over its duration.
/// </summary>
public sealed class ProcessGrassFlow : ProcessBase
{
    /// <summary>The seconds until the next gust.</summary>
    private float timePass;

    public override void Update()
    {
        if (!enable || !IsLocalPlayer || ESystemDriver.Instance == null)
            return;
        if (timePass > 0f)
        {
            timePass -= Time.Delta;
            return;
        }
        int count = commandInfo.m_HitShakeCameraCount;
        timePass = count != 0 ? commandInfo.m_DurationTime / count : Never;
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
        timePass = 0f;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processGrassFlowPool.Recycle(this);
}
