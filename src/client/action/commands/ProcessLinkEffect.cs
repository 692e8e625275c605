using VQ.AB;
using VQ.Skill;

/// <summary>Draws a beam from a hook of the character to a hook of its target.</summary>
public sealed class ProcessLinkEffect : ProcessBase
{
    /// <summary>The controller that shows this command's beam. Null while there is none.</summary>
    private CharacterEffectController? ceCtrl;
    private int linkId = -1;
    private SceneNode? to;

    public override void Start()
    {
        Camera? mainCamera = actionProcess.Camera;
        if (mainCamera == null)
            return;
        isLoop = commandInfo.m_PostProcessLoop;
        SceneNode? target = AskForTarget();
        if (
            !active
            || target == null
            || transform == null
            || !actionProcess.Owner.TryGetComponent(out CharacterEffectController? controller)
        )
            return;
        SceneMaterial? material = VQ_SceneObject_AB.InstantiateLua(
            VQ_SceneObject_AB.LoadTemplate<SceneMaterial>(commandInfo.m_LinkEffectMaterial)
        );
        if (material == null)
            return;
        Vector2 firstTiling = ConvertV2(commandInfo.m_LinkEffectTill);
        Vector2 secondTiling = ConvertV2(commandInfo.m_LinkEffectOffset);
        ceCtrl = controller;
        to = EffectHookManager.FindHookOr(target, commandInfo.m_LinkEffectBoneTo, target);
        linkId = controller.StartLinkEffectX(
            EffectHookManager.FindHookOr(actionProcess.Node, commandInfo.m_LinkEffectBoneFrom, transform),
            to,
            mainCamera,
            material,
            new(
                commandInfo.m_LinkEffectScrollX,
                commandInfo.m_LinkEffectScrollY,
                commandInfo.m_LinkEffectScrollX2,
                commandInfo.m_LinkEffectScrollY2
            ),
            new(firstTiling.X, firstTiling.Y, secondTiling.X, secondTiling.Y),
            commandInfo.m_LinkEffectWidth,
            Layers.NameToLayer("TransparentFX")
        );
    }

    /// <summary>A beam whose target has died has stopped by itself, and the controller logs this second stop.</summary>
    public override void End() => StopLink(evenIfGone: to == null);

    public override void Reset()
    {
        StopLink(evenIfGone: false); // A broken action skips End.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processLinkEffectPool.Recycle(this);

    private void StopLink(bool evenIfGone)
    {
        if (ceCtrl != null && (evenIfGone || ceCtrl.linkEffectDataDic.ContainsKey(linkId)))
            ceCtrl.StopLinkEffectX(linkId);
        ceCtrl = null;
        to = null;
    }
}
