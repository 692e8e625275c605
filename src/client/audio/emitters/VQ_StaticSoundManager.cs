using Stage.Scenes;

namespace VQ.Manager;

public enum DayLihghtType
{
    None,
    Morning,
    DayTime,
    Evening,
    Night,
}

/// <summary>The pooled record of one registered emitter.</summary>
public class StaticEventSound : IResetable
{
    public VQ_StaticEventEmitter? SoundEventEmitter;

    /// <summary>
    /// True from when the manager starts the emitter until it stops it, even if the start was refused.
    /// </summary>
    public bool IsOpend;

    public void New() => Reset();

    public void Reset()
    {
        SoundEventEmitter = null;
        IsOpend = false;
    }
}

/// <summary>
/// Plays each ambient emitter of the current scene while the hero is within its reach on the ground plane.
/// </summary>
public class VQ_StaticSoundManager : VQ_SingletonSceneObject<VQ_StaticSoundManager>
{
    private readonly Dictionary<string, StaticEventSound> m_EmitterDic = [];
    private readonly VQ_ObjectPool<StaticEventSound> _StaticEventSoundPool = new();
    private string? curSceneName = "";
    private SceneNode? m_Hero;
    private DayLihghtType m_LihghtType;

    /// <summary>The parameter that the scripts set to the time of day, or null if they have not yet.</summary>
    private string? dayLightParameter;

    private float DayLightValue => (int)m_LihghtType - 1;
    private IEnumerable<VQ_StaticEventEmitter> Emitters =>
        m_EmitterDic.Values.Select(record => record.SoundEventEmitter!).Where(emitter => emitter != null);

    protected override void WhenCreated()
    {
        SceneManager.SceneLoaded += OnSceneLoaded;
        SceneManager.SceneUnloaded += OnSceneUnloaded;
    }

    protected override void WhenDestroyed()
    {
        SceneManager.SceneLoaded -= OnSceneLoaded;
        SceneManager.SceneUnloaded -= OnSceneUnloaded;
        m_Hero = null;
    }

    protected override void WhenQuitting()
    {
        if (HasInstance)
            Destory();
    }

    /// <summary>
    /// Emitters are registered by their object's name. Of several with one name, only the first is managed.
    /// </summary>
    public void RegisterStaticSoundController(SceneObject obj)
    {
        VQ_StaticEventEmitter? emitter = obj.GetComponent<VQ_StaticEventEmitter>();
        if (emitter == null || m_EmitterDic.ContainsKey(obj.Name))
            return;
        StaticEventSound record = _StaticEventSoundPool.New();
        record.SoundEventEmitter = emitter;
        m_EmitterDic[obj.Name] = record;
        if (dayLightParameter is not null)
            emitter.SetParameter(dayLightParameter, DayLightValue);
    }

    /// <summary>
    /// Removes this object's registration, without stopping the emitter. An unmanaged emitter of the same name has none.
    /// </summary>
    public void RemoveStaticSoundController(SceneObject obj)
    {
        if (!m_EmitterDic.TryGetValue(obj.Name, out StaticEventSound? record))
            return;
        VQ_StaticEventEmitter? emitter = record.SoundEventEmitter;
        if (emitter != null && emitter.Owner != obj)
            return;
        m_EmitterDic.Remove(obj.Name);
        _StaticEventSoundPool.Recycle(record);
    }

    public void SetHero(SceneObject? hero) => m_Hero = hero != null ? hero.Node : null;

    /// <param name="hero">Not used.</param>
    public void ResetHero(SceneObject? hero) => m_Hero = null;

    /// <summary>
    /// When the time of day changes, sets the parameter on all emitters, and on those of later scenes: 0 is morning and
    /// 3 is night.
    /// </summary>
    public void SetDayLight(string paraName, DayLihghtType light)
    {
        if (light == m_LihghtType)
            return;
        m_LihghtType = light;
        dayLightParameter = paraName;
        SetAllEventParameter(paraName, DayLightValue);
    }

    public void SetAllEventParameter(string paramaterName, float parameteValue)
    {
        foreach (VQ_StaticEventEmitter emitter in Emitters)
            emitter.SetParameter(paramaterName, parameteValue);
    }

    /// <summary>Names the scene whose unloading clears all registrations.</summary>
    public void SetCurScene(string? sceneName) => curSceneName = sceneName;

    /// <summary>Silences all emitters without stopping them.</summary>
    public void StopAllSound() => SetAllVolumes(0f);

    /// <summary>Restores the effects volume of all emitters without starting them.</summary>
    public void PlayAllSound() => SetAllVolumes(VQ_SoundManager.GetInstance().SFXVolume);

    public void ClearStaticSoundController()
    {
        foreach (StaticEventSound record in m_EmitterDic.Values)
        {
            if (record.IsOpend && record.SoundEventEmitter != null)
                record.SoundEventEmitter.Stop();
            _StaticEventSoundPool.Recycle(record);
        }
        m_EmitterDic.Clear();
    }

    public bool CheckInEmitter(Vector3 palyerPos, Vector3 emitterPos, float maxRange)
    {
        double x = (double)emitterPos.X - palyerPos.X;
        double z = (double)emitterPos.Z - palyerPos.Z;
        return x * x + z * z <= (double)maxRange * maxRange;
    }

    protected override void EachLateFrame()
    {
        if (m_Hero == null)
            return;
        Vector3 hero = m_Hero.Position;
        foreach (StaticEventSound record in m_EmitterDic.Values)
        {
            VQ_StaticEventEmitter? emitter = record.SoundEventEmitter;
            if (
                emitter == null
                || record.IsOpend == CheckInEmitter(hero, emitter.Node.Position, emitter.OverrideMaxDistance)
            )
                continue;
            record.IsOpend = !record.IsOpend;
            if (record.IsOpend)
                emitter.Play();
            else
                emitter.Stop();
        }
    }

    private void SetAllVolumes(float volume)
    {
        foreach (VQ_StaticEventEmitter emitter in Emitters)
            emitter.SetVolumn(volume);
    }

    private void OnSceneLoaded(Scene scene, SceneLoadMode mode)
    {
        if (mode == SceneLoadMode.Single)
            curSceneName = scene.Name;
    }

    private void OnSceneUnloaded(Scene scene)
    {
        if (scene.Name != curSceneName)
            return;
        ClearStaticSoundController();
        m_Hero = null;
    }
}
