using Tweening;
using VQ.AB;
using VQ.Manager;
using VQ.Skill;

/// <summary>
/// Bounces an effect from target to target. The chain runs on its own timing, also past the action's end.
/// </summary>
public sealed class ProcessRebound : ProcessBase
{
    public override void Start()
    {
        if (targetList is { Length: > 1 })
            new Chain(actionProcess, skillId, new(targetList), commandInfo).Continue();
    }

    public override void StoreProcess() => Pools.processReboundPool.Recycle(this);

    private sealed class Chain(ActionProcess player, int skillId, Queue<int> targets, ActionCommandInfoWraperV1 command)
    {
        private SceneObject? effect;

        /// <summary>Starts the next hop. However the chain ends, its effect goes with it.</summary>
        public void Continue()
        {
            bool hops = false;
            try
            {
                hops = StartHop();
            }
            finally
            {
                if (!hops)
                    VQ_SceneObject_AB.DestroyLua(effect);
            }
        }

        /// <summary>
        /// Skips the targets that the scripts no longer know. A target without the hook ends the chain.
        /// </summary>
        private bool StartHop()
        {
            while (player != null && targets.TryDequeue(out int id))
            {
                SceneNode? target = player.GetFixedTargetHook(skillId, id);
                if (target == null)
                    continue;
                SceneNode? hook = EffectHookManager.FindHook(target, command.m_AttackHitDummy);
                if (hook == null)
                    return false;
                if (effect != null)
                {
                    effect.Node.LookAt(hook);
                    effect.Node.TweenPosition(hook.Position, command.m_ReboundIntervalTime).OnComplete(Continue);
                    return true;
                }
                effect = VQ_SceneObject_AB.CreateInstantiateLua(command.m_ReboundEffect);
                if (effect == null)
                    return false;
                effect.Node.Position = hook.Position;
            }
            return false;
        }
    }
}
