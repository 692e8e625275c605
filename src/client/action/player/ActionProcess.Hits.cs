using Tweening;

// How a character reacts to a hit.
public partial class ActionProcess
{
    /// <summary>The hit reactions of an Attack command. Its fields are described in "actions.proto".</summary>
    public struct PlayAttackBehaviourParameter(ActionCommandInfoWraperV1 command)
    {
        public bool AttackShake = command.m_AttackShake;
        public float HitShakeCameraDurationTime = command.m_HitShakeCameraDurationTime;
        public int HitShakeCameraCount = command.m_HitShakeCameraCount;
        public float HitShakeCameraXRange = command.m_HitShakeCameraXRange;
        public float HitShakeCameraYRange = command.m_HitShakeCameraYRange;
        public bool AttackFlash = command.m_AttackFlash;
        public bool AttackBehaviourBack = command.m_AttackBehaviourBack;
        public float AttackBehaviourBackDistance = command.m_AttackBehaviourBackDistance;
        public float AttackBehaviourBackSpeed = command.m_AttackBehaviourBackSpeed;
        public bool AttackBehaviourAir = command.m_AttackBehaviourAir;
        public float AttackBehaviourAirSpeed = command.m_AttackBehaviourAirSpeed;
        public float AttackBehaviourAirHeight = command.m_AttackBehaviourAirHeight;
        public float AttackBehaviourAirDurationTime = command.m_AttackBehaviourAirDurationTime;
        public bool IsHitGround = command.m_IsHitGround;

        /// <summary>With 2 the knock-back goes along -x instead of +x.</summary>
        public int BackDir = -1;
    }

    /// <summary>
    /// Shakes the camera, and flashes, knocks back and lifts the target, as far as the parameter asks.
    /// </summary>
    /// <param name="attackerTransform">Not used.</param>
    /// <param name="levitateCall">
    /// Does the lifting. It gets the target, height, rise time, air time and skill ID.
    /// </param>
    /// <param name="limitX">If it returns true for the target, the knock-back has no length.</param>
    public static void PlayAttackBehaviour(
        SceneNode? targetTransform,
        SceneNode? attackerTransform,
        int skillID,
        PlayAttackBehaviourParameter par,
        TweenCallback? backOver = null,
        Action<SceneNode, float, float, float, int>? levitateCall = null,
        Predicate<SceneNode>? limitX = null
    )
    {
        if (par.AttackShake)
            CameraShake(
                par.HitShakeCameraDurationTime,
                par.HitShakeCameraCount,
                par.HitShakeCameraXRange,
                par.HitShakeCameraYRange
            );
        if (targetTransform == null)
            return;
        if (par.AttackFlash)
            PlayHurtEffect(targetTransform);
        if (par.AttackBehaviourBack)
            KnockBack(targetTransform, par, backOver, limitX);
        if (!par.AttackBehaviourAir || par.AttackBehaviourAirSpeed == 0f)
            return;
        float height = par.AttackBehaviourAirHeight;
        float riseTime = height / par.AttackBehaviourAirSpeed * 0.5f;
        levitateCall?.Invoke(targetTransform, height, riseTime, par.AttackBehaviourAirDurationTime, skillID);
    }

    private static void KnockBack(
        SceneNode target,
        PlayAttackBehaviourParameter par,
        TweenCallback? backOver,
        Predicate<SceneNode>? limitX
    )
    {
        string id = $"{target.InstanceId}BACK";
        Tweens.Kill(id);
        float distance = limitX?.Invoke(target) == true ? 0f : par.AttackBehaviourBackDistance;
        float duration = distance == 0f ? 0f : MathF.Abs(distance) / par.AttackBehaviourBackSpeed;
        if (target == null || !float.IsFinite(duration))
            return;
        Vector3 way = Vector3.Right * (par.BackDir == 2 ? -distance : distance);
        target.TweenBlendableLocalPosition(way, duration).SetId(id).OnComplete(backOver);
    }
}
