/*
 * Gives some of a system's particles a light by moving copies of one source light to them. Each
 * call of Place first settles which undecided particles are lit, then walks the buffer in order
 * and hands the next copy to each lit particle. A copy therefore belongs to a slot, not to a
 * particle, and may serve another one after a death.
 */
using Stage.Content;

namespace Stage.Particles;

/// <summary>Lets copies of a light fly with the particles of one system.</summary>
internal sealed class LightSwarm(ParticleSystem system)
{
    private readonly List<Light> lights = [];

    /// <summary>The light of which those are copies.</summary>
    private Light? original;

    public void Place()
    {
        int used = 0;
        ParticleLights settings = system.Lights;
        if (settings.Enabled && settings.Light is var source && source != null)
        {
            // Take copies the source's fields only when it creates a light, so copies of another
            // source cannot be reused.
            if (source != original)
                Clear();
            original = source;
            EmitterFrame frame = new(system);
            Choose(settings);
            for (int i = 0; i < system.ParticleCount; i++)
                if (system.Buffer.Lit.Get(i) == true)
                    Place(Take(used++, source), source, system.Buffer.Live[i], frame);
        }
        // Surplus copies are kept for later, only switched off. With the module disabled or no
        // source, used is 0 and this covers them all.
        for (int i = used; i < lights.Count; i++)
            if (lights[i] != null)
                lights[i].Enabled = false;
    }

    public void Clear()
    {
        foreach (Light light in lights)
            if (light != null)
            {
                light.Enabled = false; // It may be destroyed only after this frame's picture.
                StageObject.Destroy(light.Owner);
            }
        lights.Clear();
    }

    /// <summary>Decides about the new particles. None gets its light later, because that would flash up.</summary>
    private void Choose(ParticleLights settings)
    {
        ParticleValues<bool?> lit = system.Buffer.Lit;
        // Lights already flying count against the limit: with a maximum of 4 and 3 lit, one new
        // particle can still get one. If the limit drops below the lit count, free is negative and
        // nobody loses a light.
        int free = settings.MaxLights;
        for (int i = 0; i < system.ParticleCount; i++)
            free -= lit.Get(i) == true ? 1 : 0;
        for (int i = 0; i < system.ParticleCount; i++)
            if (lit.Get(i) is null)
            {
                uint seed = system.Buffer.Live[i].RandomSeed;
                bool gets = free > 0 && ParticleRandom.Of(seed, RandomChannel.Light) < settings.Chance;
                free -= gets ? 1 : 0;
                // A refusal is stored as false, not null, so it is final even when a light becomes
                // free.
                lit.Edit(i)[0] = gets;
            }
    }

    /// <summary>Returns one of the copies. Loading another scene may have destroyed those that there were.</summary>
    private Light Take(int index, Light source)
    {
        // Place raises the index by one per call, so it never exceeds the list's length and Add
        // lands exactly on it.
        if (index < lights.Count && lights[index] != null)
            return lights[index];
        SceneObject holder = new("Particle light") { HideFlags = HideFlags.HideAndDontSave };
        Light light = holder.AddComponent<Light>();
        FieldCopier.Copy(source, light, new());
        if (index < lights.Count)
            lights[index] = light;
        else
            lights.Add(light);
        return light;
    }

    private void Place(Light light, Light source, in Particle particle, in EmitterFrame frame)
    {
        Color color = system.ColorOf(particle);
        light.Enabled = true;
        light.Node.SetPositionAndRotation(
            frame.SimulationToWorld.MultiplyPoint3x4(particle.Position),
            source.Node.Rotation
        );
        light.Intensity = source.Intensity * color.A;
        // Alpha has already dimmed the intensity, so it is set to 1 here.
        light.Color = system.Lights.UsesColor ? source.Color * (color with { A = 1f }) : source.Color;
        light.Range = source.Range * (system.Lights.UsesSize ? particle.StartSize.X * frame.SizeScale.X : 1f);
    }
}
