using static SkillEditor.ActionEnum;

/// <summary>Makes the character or one of the action's effects vanish for the command's duration.</summary>
public sealed class ProcessFlash : ProcessBase
{
    private readonly List<Renderer> hiddenRenderers = [];
    private SceneObject? hiddenOwner;
    private EffectInstance? hiddenEffect;

    public override void Start()
    {
        var id = (ControlObjectIdE)commandInfo.m_TranslateControlId;
        if (id != ControlObjectIdE.ACTOR)
            hiddenEffect = GetControlEffectAction!(id)?.Effect;
        else if (transform != null && actionProcess.Node.IsChildOf(transform))
            // Switching this object off would stop the player, and with it the clock that ends this command.
            hiddenRenderers.AddRange(transform.GetComponentsInChildren<Renderer>());
        else if (transform != null)
            hiddenOwner = transform.Owner;
        Show(false);
    }

    public override void End()
    {
        Show(true);
        hiddenRenderers.Clear();
        hiddenOwner = null;
        hiddenEffect = null;
    }

    public override void Reset()
    {
        DebugLog.Guard(End); // A broken action has skipped it, and it sends no notice.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processFlashPool.Recycle(this);

    private void Show(bool shown)
    {
        foreach (Renderer renderer in hiddenRenderers)
            if (renderer != null)
                renderer.IsSuppressed = !shown;
        SceneObject? controlObject = hiddenEffect is not null ? hiddenEffect.Object : hiddenOwner;
        if (controlObject != null)
            controlObject.SetActive(shown);
    }
}
