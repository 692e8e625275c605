using VQ.Skill;
using static SkillEditor.ActionEnum;

// Flying the action's effects. A flight outlives its command, so it keeps no reference to this pooled process.
public sealed partial class ProcessTranslate
{
    private const int HitHook = (int)BoneHookE.H_Hit;
    private const int ArcSegments = 20;

    private TranslateWrapModeE WrapMode => (TranslateWrapModeE)commandInfo.m_TranslateWrapMode;

    /// <summary>
    /// The Effect command whose object is to fly. Null if the scripts have ended either command meanwhile.
    /// </summary>
    private ProcessEffect? Launcher =>
        active && !MovesOwner && transform != null && GetControlEffectObject!(ControlId) != null
            ? GetControlEffectAction!(ControlId)
            : null;

    /// <summary>Flies straight to where the target's hit point is now.</summary>
    private void FlyToHit(Vector3 goalWithoutTarget)
    {
        SceneNode? target = targetObjId != -1 ? actionProcess.GetFixedTargetHook(skillId, targetObjId) : null;
        if (Launcher is not { Effect: { } effect } launcher)
            return;
        Vector3 goal =
            target != null ? EffectHookManager.FindHookOr(target, HitHook, target).Position : goalWithoutTarget;
        Translate flight = FlightOf(effect);
        flight.Init(Speed, goal, WrapMode, RemoveOnArrival(effect, launcher));
        flight.Owner.SetActive(true);
        flight.Run();
    }

    private void Chase(SceneNode target)
    {
        SceneNode? hook = EffectHookManager.FindHook(target, HitHook);
        if (hook != null && Launcher is { Effect: { } effect } launcher)
            FlightOf(effect).Init(Speed, hook, WrapMode, RemoveOnArrival(effect, launcher));
    }

    /// <summary>Flies one object through each mid point. The offset's y is the delay between them.</summary>
    private void FlyArcs()
    {
        SceneNode? target = actionProcess.GetFixedTargetHook(skillId, targetObjId);
        if (target != null)
            target = EffectHookManager.FindHookOr(target, HitHook, target);
        for (int i = 0; i < commandInfo.m_TranslateMidPoints.Count && Launcher is { } launcher; i++)
        {
            float delay = commandInfo.m_TranslateOffset.m_Y * i;
            EffectInstance? effect = i == 0 ? launcher.Effect : launcher.CreateEffectInstance(delay);
            if (effect is not null && effect.Object != null && transform != null)
                FlyArc(effect, launcher, target, ConvertV3(commandInfo.m_TranslateMidPoints[i]), delay);
        }
    }

    private void FlyArc(EffectInstance effect, ProcessEffect launcher, SceneNode? target, Vector3 midPoint, float delay)
    {
        SceneNode node = effect.Object!.Node;
        Vector3 start = node.Position;
        Vector3 end = target != null ? target.Position : start + transform!.Forward * Distance;
        // The mid points are authored for a flight of this distance, and grow with the real one.
        float stretch = target != null && Distance != 0f ? Vector3.Distance(start, end) / Distance : 1f;
        Vector3 mid = start + node.TransformDirection(midPoint) * stretch;
        float duration = commandInfo.m_DurationTime * timeScale;
        if (target == null || !commandInfo.m_TranslateFollow)
        {
            ActionProcess.MoveByBezier(node, mid, end, duration, ArcSegments, delay);
            return;
        }
        if (Speed > 0f)
            duration = Vector3.Distance(end, transform!.Position) / Speed;
        FlightOf(effect).Init(target, start, mid, duration, delay, RemoveOnArrival(effect, launcher));
    }

    private static Translate FlightOf(EffectInstance effect) =>
        (Translate)effect.Object!.GetOrAddComponent(typeof(Translate));

    private static Action<SceneObject, float> RemoveOnArrival(EffectInstance effect, ProcessEffect launcher)
    {
        float lingering = MathF.Max(launcher.GetCommandInfo().m_EffectBulletDestroyDelay, 0f);
        return (_, delay) => effect.Remove(delay > 0f ? lingering + delay : lingering);
    }
}
