namespace VQ.Character;

/// <summary>
/// Holds back the particles and animations of an effect for some seconds each time it is switched on.
/// </summary>
public class Delay : ScriptComponent
{
    public float delayTime = 1f;

    /// <summary>Lists that are left empty are filled from the active objects below.</summary>
    public List<ParticleSystem?> particleSystemList = [];
    public List<Animator?> animatorList = [];

    public void DelayFunc()
    {
        foreach (ParticleSystem? system in particleSystemList)
            if (system != null && system.Main.PlayOnWake)
                system.Play();
        EnableAnimators(true);
    }

    protected override void WhenEnabled()
    {
        if (particleSystemList.Count == 0)
            particleSystemList.AddRange(GetComponentsInChildren<ParticleSystem>());
        if (animatorList.Count == 0)
            animatorList.AddRange(GetComponentsInChildren<Animator>());
        CancelInvoke();
        foreach (ParticleSystem? system in particleSystemList)
            if (system != null)
                system.Stop();
        EnableAnimators(false);
        Invoke(nameof(DelayFunc), delayTime);
    }

    private void EnableAnimators(bool enabled)
    {
        foreach (Animator? animator in animatorList)
            if (animator != null)
                animator.Enabled = enabled;
    }
}
