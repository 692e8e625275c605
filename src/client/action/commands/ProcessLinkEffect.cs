/*
 * Starts a beam through the character's CharacterEffectController and keeps that controller and
 * the returned ID, which are both needed to stop the beam. Start gives up quietly if the camera,
 * target, controller or material is missing. End and Reset both call StopLink, which may run
 * repeatedly because it clears ceCtrl.
 */
using VQ.AB;
using VQ.Skill;

/// <summary>Draws a beam from a hook of the character to a hook of its target.</summary>
public sealed class ProcessLinkEffect : ProcessBase
{
    /// <summary>The controller that shows this command's beam. Null while there is none.</summary>
    private CharacterEffectController? ceCtrl;
    /// <summary>
    /// Has a meaning only while ceCtrl is set; StopLink leaves the old number here.
    /// </summary>
    private int linkId = -1;

    public override void Start()
    {
        Camera? mainCamera = actionProcess.Camera;
        if (mainCamera == null)
            return;
        isLoop = commandInfo.m_PostProcessLoop;
        SceneNode? target = AskForTarget();
        // The target is asked for before this test, so a command that is no longer active after
        // the request starts no beam.
        if (
            !active
            || target == null
            || transform == null
            || !actionProcess.Owner.TryGetComponent(out CharacterEffectController? controller)
        )
            return;
        // Instantiated only after the checks above have passed, so that an early return leaves no
        // unused material behind.
        SceneMaterial? material = VQ_SceneObject_AB.InstantiateLua(
            VQ_SceneObject_AB.LoadTemplate<SceneMaterial>(commandInfo.m_LinkEffectMaterial)
        );
        if (material == null)
            return;
        // Both pairs are tilings, the second one taken from m_LinkEffectOffset. They are packed
        // into one vector below: (1, 2) and (3, 4) become (1, 2, 3, 4).
        Vector2 firstTiling = ConvertV2(commandInfo.m_LinkEffectTill);
        Vector2 secondTiling = ConvertV2(commandInfo.m_LinkEffectOffset);
        ceCtrl = controller;
        linkId = controller.StartLinkEffectX(
            EffectHookManager.FindHookOr(actionProcess.Node, commandInfo.m_LinkEffectBoneFrom, transform),
            EffectHookManager.FindHookOr(target, commandInfo.m_LinkEffectBoneTo, target),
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

    public override void End() => StopLink();

    public override void Reset()
    {
        StopLink(); // A broken action skips End.
        base.Reset();
    }

    public override void StoreProcess() => Pools.processLinkEffectPool.Recycle(this);

    /// <summary>A beam whose target has been destroyed has ended by itself.</summary>
    private void StopLink()
    {
        if (ceCtrl != null && ceCtrl.linkEffectDataDic.ContainsKey(linkId))
            ceCtrl.StopLinkEffectX(linkId);
        ceCtrl = null;
    }
}
