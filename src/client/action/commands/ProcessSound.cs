using VQ.Manager;
using SoundType = SkillEditor.ActionEnum.SoundType;

/// <summary>Plays a sound on the character, or asks the scripts to play a voice.</summary>
public sealed class ProcessSound : ProcessBase
{
    /// <summary>When the attached sound or voice began. Null if there is none to release.</summary>
    private float? timeStart;

    private static VQ_SoundManager Sounds => VQ_SoundManager.GetInstance();

    public override void Start()
    {
        string name = commandInfo.m_SoundName;
        var type = (SoundType)commandInfo.m_SoundType;
        timeStart = type is SoundType.QUAVER or SoundType.SkillVO ? Time.Now : null;
        switch (type)
        {
            case SoundType.Normal:
                break;
            case SoundType.PlayOneShot:
                Sounds.PlayOneShot(name, actionProcess.Owner);
                break;
            case SoundType.QUAVER:
                Sounds.AttachSound(name, transform);
                if (commandInfo.m_SoundDistanceOverride)
                    Sounds.SetDistances(
                        name,
                        transform,
                        commandInfo.m_SoundDistanceMin,
                        commandInfo.m_SoundDistanceMax
                    );
                break;
            default:
                actionProcess.PlaySkillVOHandle(name, transform);
                break;
        }
    }

    public override void End() => ReleaseSound();

    /// <summary>A sound that ends within its break lock is stopped. After that it plays to its own end.</summary>
    private void ReleaseSound()
    {
        float? elapsed = Time.Now - timeStart;
        timeStart = null;
        if (elapsed is null || !VQ_SoundManager.HasInstance)
            return;
        float breakLock = commandInfo.m_SoundBreakLock;
        if (breakLock >= elapsed || breakLock >= commandInfo.m_DurationTime)
            Sounds.DetachInstace(commandInfo.m_SoundName, transform);
        else
            Sounds.StopBySelf(commandInfo.m_SoundName, transform);
    }

    public override void Reset()
    {
        DebugLog.Guard(ReleaseSound); // A broken action skips End.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processSoundPool.Recycle(this);
}
