using VQ.Manager;

/// <summary>
/// Plays a sound when its object's particle effect begins a cycle and fades it out when the effect stops. It also ends
/// a looping effect after one duration.
/// </summary>
public class UIParticlesSoundCtrl : ScriptComponent
{
    public string? SoundName;

    private ParticleSystem? m_Particle;
    private float ParticleUpdateTime;

    /// <summary>How many seconds the effect has been playing.</summary>
    private float m_Duration;

    /// <summary>The effect's time in its cycle, one frame ago.</summary>
    private float lastTime;

    protected override void WhenCreated()
    {
        m_Particle = GetComponent<ParticleSystem>();
        ParticleUpdateTime = Time.MaximumParticleDelta;
    }

    protected override void EachFrame()
    {
        if (m_Particle == null)
        {
            DebugLog.Exception(new InvalidOperationException($"ParticleSystem 不存在,请检查! Name : {Name}"), this);
            Enabled = false;
            return;
        }
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        if (m_Particle.IsPlaying)
        {
            m_Duration += Time.Delta;
            if (PassesStartOfCycle())
            {
                sounds.StopVoice(SoundName, false);
                sounds.PlayVoice(SoundName);
            }
        }
        // Only once, because another effect may be playing the same sound by now.
        if (m_Particle.IsStopped && m_Duration > 0f)
        {
            sounds.StopVoice(SoundName, false);
            Rewind();
        }
        if (m_Duration >= m_Particle.Main.Duration)
            m_Particle.Stop();
    }

    /// <summary>A loop would go on when its view closes. Other sounds play to their end.</summary>
    protected override void WhenDisabled()
    {
        Rewind();
        if (!VQ_SoundManager.HasInstance)
            return;
        VQ_SoundManager sounds = VQ_SoundManager.GetInstance();
        string path = sounds.CheckSoundName(SoundName);
        if (StageAudio.AudioRuntime.Current.GetEventDescription(path) is { IsOneShot: false })
            sounds.StopVoice(SoundName, false);
    }

    /// <summary>True in one frame of each cycle, however long the frames are.</summary>
    private bool PassesStartOfCycle()
    {
        float before = lastTime;
        lastTime = m_Particle!.PlaybackTime;
        bool isNewCycle = lastTime < before;
        return lastTime > ParticleUpdateTime && (isNewCycle || before <= ParticleUpdateTime);
    }

    private void Rewind()
    {
        m_Duration = 0f;
        lastTime = 0f;
    }
}
