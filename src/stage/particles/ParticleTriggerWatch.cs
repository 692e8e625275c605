/*
 * Compares where each particle of a step ends with the collider it was in before, reports what it
 * entered or left, and ends its life if the settings ask for that. Run gathers the triggers near
 * the whole step, then tests end points with FindAround and, for particles outside before and
 * after, the way between with FindBetween. The buffer's Inside values carry the current collider
 * from step to step.
 */
using Stage.Collisions;

namespace Stage.Particles;

/// <summary>Notices when the particles of one system enter and leave triggers, and kills them there if asked to.</summary>
internal sealed class ParticleTriggerWatch(ParticleSystem system)
{
    private readonly List<ColliderProxy> triggers = [];

    public void Run(in ParticleStep step)
    {
        ParticleTriggers settings = system.Triggers;
        ParticleValues<Collider?> inside = system.Buffer.Inside;
        FindTriggers(settings, step.Reach(0f));
        // With no trigger near, there is still work if Inside was ever written, as a particle may
        // have to leave, or if being outside is what kills.
        if (triggers.Count == 0 && !inside.IsUsed && settings.Kills != ParticleTriggerKill.Outside)
            return;
        for (int i = 0; i < step.Particles.Length; i++)
        {
            ref Particle particle = ref step.Particles[i];
            Vector3 from = step.Frame.SimulationToWorld.MultiplyPoint3x4(step.From[i]);
            Vector3 to = step.Frame.SimulationToWorld.MultiplyPoint3x4(particle.Position);
            Collider? before = inside.Get(step.First + i);
            Collider? now = FindAround(to, before);
            if (now != before)
            {
                inside.Edit(step.First + i)[0] = now;
                if (before != null)
                    system.Report(ParticleContactKind.Left, before, particle, to, Vector3.Zero);
                if (now != null)
                    system.Report(ParticleContactKind.Entered, now, particle, to, Vector3.Zero);
            }
            else if (now == null && FindBetween(from, to) is var crossed && crossed != null)
            {
                // The particle began and ended outside, so both events come at once and Inside
                // stays untouched.
                system.Report(ParticleContactKind.Entered, crossed, particle, to, Vector3.Zero);
                system.Report(ParticleContactKind.Left, crossed, particle, to, Vector3.Zero);
                // The crossing counts as being inside only if that kills; otherwise the end point
                // decides.
                now = settings.Kills == ParticleTriggerKill.Inside ? crossed : null;
            }
            // Min keeps a lifetime that is already negative, from which SubEmission.Bury works out
            // when in the step the particle died.
            if (settings.Kills == (now != null ? ParticleTriggerKill.Inside : ParticleTriggerKill.Outside))
                particle.RemainingLifetime = MathF.Min(particle.RemainingLifetime, 0f);
        }
    }

    private void FindTriggers(ParticleTriggers settings, Bounds reach)
    {
        triggers.Clear();
        if (!reach.InRange())
            return;
        CollisionScene scene = StageHost.Current.Physics.Scene;
        // Listed colliders count even if they are not triggers.
        foreach (ColliderProxy proxy in scene.FindCandidates(new(reach), new(settings.Layers, true)))
            if (settings.Colliders.Length == 0 ? proxy.Collider.IsTrigger : settings.Colliders.Contains(proxy.Collider))
                triggers.Add(proxy);
    }

    /// <summary>Returns a trigger that a point is in. Where several overlap, a particle stays in the one it is in.</summary>
    private Collider? FindAround(Vector3 point, Collider? current)
    {
        // The first match holds unless the current collider matches too: where A and B overlap and
        // B is current, found goes from A to B and nothing is reported.
        Collider? found = null;
        foreach (ColliderProxy trigger in triggers)
            if (
                (found == null || ReferenceEquals(trigger.Collider, current))
                && trigger.IsConvex
                && trigger.Bounds.Contains(point)
                && trigger.Shape.Contains(point)
            )
                found = trigger.Collider;
        return found;
    }

    /// <summary>Returns a trigger that a fast particle has crossed within one step.</summary>
    private Collider? FindBetween(Vector3 from, Vector3 to)
    {
        Cast way = Cast.Of(new Ray(from, to - from), Vector3.Distance(from, to));
        if (triggers.Count == 0 || !way.IsValid)
            return null;
        SweptBox volume = way.Volume;
        // Takes the first hit in list order, which need not be the nearest, so a step reports at
        // most one crossing per particle.
        foreach (ColliderProxy trigger in triggers)
            if (
                volume.Touches(trigger.Bounds.Min, trigger.Bounds.Max)
                && StageHost.Current.Physics.Scene.Cast(way, trigger, out _)
            )
                return trigger.Collider;
        return null;
    }
}
