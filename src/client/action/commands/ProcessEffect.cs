using CustomPSCtrl;
using QualityX;
using Tweening;
using VQ.Manager;
using VQ.Skill;
using static SkillEditor.ActionEnum;

/// <summary>
/// Shows an effect object at a hook. The object lives for the command's duration even if the action stops early, unless
/// the command says to destroy it immediately.
/// </summary>
public sealed class ProcessEffect : ProcessBase
{
    /// <summary>The objects that go when the command ends, each after the delay with which it was launched.</summary>
    private readonly List<(EffectInstance Effect, float Delay)> endingWithCommand = [];
    private bool isCounted;

    /// <summary>
    /// Changes on return to the pool, which can happen while another command has this one ask the scripts.
    /// </summary>
    private int generation;

    /// <summary>What <see cref="Start"/> made. Null before that, and after the end.</summary>
    internal EffectInstance? Effect { get; private set; }

    /// <summary>The effects of the main player and of its enemies are always shown.</summary>
    private bool IsLimited => !isEnemyForPlayer && !actionProcess.IsMainPlayer;

    public SceneObject? GetEffectObject() => Effect?.Object;

    /// <summary>The ID by which other commands of the action find this effect.</summary>
    public ControlObjectIdE GetControlID() => (ControlObjectIdE)commandInfo.m_EffectControlObjectId;

    public bool EffectStayInWorld() => !commandInfo.m_EffectStayInLocalSpace;

    public override void Start()
    {
        bool isScriptsBullet =
            (EffectBulletTypeE)commandInfo.m_EffectBulletType
            is EffectBulletTypeE.Trajectory
                or EffectBulletTypeE.Multiple
                or EffectBulletTypeE.VerySlow;
        if (!ActionProcess.PREVIEWMODE && (isScriptsBullet || actionProcess.dontShowEffectGameSetting))
            return;
        Effect = CreateEffectInstance(0f);
        isCounted = Effect is not null && IsLimited;
        if (isCounted)
            ActionProcess.EffectCount++;
    }

    public override void Update()
    {
        SceneObject? effectObject = commandInfo.m_IsEffectNotRotation ? GetEffectObject() : null;
        if (effectObject != null)
            effectObject.Node.Rotation = Quaternion.Identity;
    }

    public override void End()
    {
        if (isCounted)
            ActionProcess.EffectCount = Math.Max(ActionProcess.EffectCount - 1, 0);
        isCounted = false;
        Effect = null;
        foreach (var (effect, delay) in endingWithCommand)
            effect.Remove(delay);
        endingWithCommand.Clear();
    }

    public override void Reset()
    {
        DebugLog.Guard(End); // A broken action has skipped it, and it sends no notice.
        generation++;
        base.Reset();
    }

    public override void StoreProcess() => Pools.processEffectPool.Recycle(this);

    /// <summary>Makes one object of the command's effect, or returns null.</summary>
    /// <param name="delay">The seconds by which the object lives longer.</param>
    internal EffectInstance? CreateEffectInstance(float delay)
    {
        if (IsLimited && ActionProcess.EffectCount >= ActionProcess.MaxEffectCount)
            return null;
        int asked = generation;
        SceneNode? hook = FindHook();
        if (asked != generation || !active)
            return null;
        string name = commandInfo.m_EffectName;
        SceneObject? source = InPreview
            ? VQ_ResourceManager.LoadAsset<SceneObject>(name)
            : EffectInstance.CachedSource(name);
        if (source == null)
            return null;
        EffectInstance? effect = hook != null ? SpawnAtHook(source, hook) : SpawnAtTrigger(source);
        if (effect is null)
            return null;
        Prepare(effect.Object!, source);
        float life = InPreview ? commandInfo.m_DurationTime : ToSeconds(commandInfo.m_DurationTime);
        if (commandInfo.m_EffectDestroyImmediately || life >= Never)
            endingWithCommand.Add((effect, delay));
        else
            effect.Remove(life + delay);
        return effect;
    }

    private SceneNode? FindHook()
    {
        int id = commandInfo.m_EffectBoneHook;
        if (actionProcess.IsPreview && commandInfo.m_IsTargetEffect)
            return EffectHookManager.FindHook(AskForTarget(), id);
        if (id == (int)BoneHookE.H_Camera)
            return actionProcess.Camera != null ? actionProcess.Camera.Node.Find("H_Cam") : null;
        SceneNode? hook = actionProcess.GetFixedHook(id, commandInfo.m_AnimationTarget);
        if (hook == null)
            DebugLog.Error("Action Effect hook is null:" + id);
        return hook;
    }

    private EffectInstance? SpawnAtHook(SceneObject source, SceneNode hook)
    {
        Vector3 offset = ConvertV3(commandInfo.m_EffectPositionOffset);
        Vector3 turn = ConvertV3(commandInfo.m_EffectRotationOffset);
        SceneNode player = actionProcess.Node;
        bool isAttached = commandInfo.m_EffectStayInLocalSpace;
        EffectInstance? effect = isAttached
            ? Spawn(source, hook.TransformPoint(offset), hook.Rotation, hook)
            : Spawn(
                source,
                hook.Position + player.TransformDirection(offset),
                Quaternion.Euler(player.EulerAngles + turn)
            );
        if (effect is null)
        {
            DebugLog.Error(
                $"技能： [{commandInfo.m_SkillActionName}] 的特效 [{commandInfo.m_EffectName}] 不存在 !!!!!!!!!!"
            );
            return null;
        }
        SceneNode node = effect.Object!.Node;
        node.LocalScale = Vector3.Max(source.Node.LocalScale, -source.Node.LocalScale);
        if (isAttached)
            node.LocalEulerAngles = source.Node.LocalEulerAngles + turn;
        if (commandInfo.m_IsUseEffectPos && !position.Near(Vector3.Zero))
            node.Position = position;
        bool isOwn = actionProcess.IsMainPlayer || InPreview;
        QualityXLevel level = isOwn ? QualityXLevel.NONE : QualityNewSetting.Instance.GetEffectQualityAndSelfFight();
        QualitySettingX.Instance.SetEffectQuality(node.Owner, level);
        return effect;
    }

    private EffectInstance? SpawnAtTrigger(SceneObject source)
    {
        if (!commandInfo.m_Trigger)
            return null;
        Vector3 at = actionProcess.triggerPos + ConvertV3(commandInfo.m_EffectPositionOffset);
        EffectInstance? effect = Spawn(source, at, Quaternion.Identity);
        if (effect is not null)
            effect.Object!.Node.LocalScale = source.Node.LocalScale; // A cached object has the scale of its last use.
        return effect;
    }

    private EffectInstance? Spawn(SceneObject source, Vector3 at, Quaternion rotation, SceneNode? parent = null) =>
        InPreview
            ? EffectInstance.Clone(source, at, rotation, parent)
            : EffectInstance.FromCache(commandInfo.m_EffectName, at, rotation, parent);

    private void Prepare(SceneObject instance, SceneObject source)
    {
        instance.Name = source.Name;
        instance.Node.KillTweens(); // An arc of the object's last use may have outlasted that use.
        foreach (ParticleSystem particles in instance.GetComponentsInChildren<ParticleSystem>(true))
            particles.Main.SimulationSpeed = timeScale;
        if (
            isEnemyForPlayer
            && !actionProcess.IsMainPlayer
            && instance.TryGetComponent(out PSEnemyCommonAreaController? area)
        )
            area.ShowEnemyCommonArea();
    }
}
