/*
 * Compares the frame cost of several kinds of character on a single stepped host. Run packs the
 * actors and calls Measure once for each row, handing it a function that creates one character.
 * Measure fills the scene, times plain frames and then frames that also ask for skinning, prints
 * both and destroys the characters, so that no row carries the load of the one before. The row
 * without a creator shows what the host itself costs.
 */
using System.Diagnostics;
using Ribbon;
using Stage;

namespace Bench;

/// <summary>
/// A headless frame of 200 characters with layered animation, a swinging braid and the head's look-at, against the same
/// with a bare state machine. Run it from the project's root.
/// </summary>
internal static class CharacterCrowd
{
    private const int Characters = 200;
    private const int Frames = 200;
    /// <summary>
    /// Each figure is the best of 15 turns of 200 frames, so a row runs 6,000 frames for its two
    /// figures.
    /// </summary>
    private const int Turns = 15;

    public static void Run()
    {
        string folder = Directory.CreateTempSubdirectory("bench-").FullName;
        using (StageHost host = new(new HostOptions(Pack(folder), folder) { Headless = true, Step = 0.02f }))
        {
            Measure(host, "an empty frame", null);
            Measure(host, "bare state machine, running", () => Bare("Run"));
            Measure(host, "attack over the run", () => Attacking(false));
            Measure(host, "attack over the run, braid", () => Attacking(true));
            Measure(host, "bare state machine, standing", () => Bare("Idle"));
            Measure(host, "standing, braid, look-at", Looking);
        }
        Directory.Delete(folder, true);
    }

    private static string Pack(string folder)
    {
        // The paths are relative to the working directory. Only the last part of each is kept in
        // the copy, which is why New finds its templates under "actors/". Files are copied as
        // text, and subfolders are not visited.
        foreach (string from in (string[])["tests/stage/animation/people", "tests/client/character/actors"])
        foreach (string file in Directory.EnumerateFiles(from))
            WholeFile.Write(
                Path.Combine(folder, "source", Path.GetFileName(from), Path.GetFileName(file)),
                File.ReadAllText(file)
            );
        if (Packer.ContentPacker.Pack([folder + "/source"], folder + "/content") is [var error, ..])
            throw new InvalidDataException(error.ToString());
        return folder + "/content";
    }

    /// <summary>
    /// The template must carry a SpringManagerExtend even where the braid stays still, since it is
    /// switched off here rather than left out.
    /// </summary>
    private static SceneObject New(string template, bool swings)
    {
        SceneObject actor = StageObject.Instantiate(PackagedResources.Load<SceneObject>("actors/" + template)!);
        actor.GetComponent<SpringManagerExtend>()!.Enabled = swings;
        return actor;
    }

    private static SceneObject Bare(string state)
    {
        SceneObject actor = New("Figure", false);
        // The state is reached through the speed alone: "Run" sets 1 and any other name sets 0.
        actor.GetComponent<Animator>()!.SetFloat("RunSpeed", state == "Run" ? 1 : 0);
        return actor;
    }

    private static SceneObject Attacking(bool swings)
    {
        // Uses the same template with and without the braid, so that the two attack rows differ
        // only in the springs.
        PlayableLayerAnimator actor = New("Layered", swings).GetComponent<PlayableLayerAnimator>()!;
        actor.Init();
        actor.SetFloat("RunSpeed", 1);
        actor.PlayByTime("Cheer", (int)EActiveLayerIndex.MixUpAndDown, -1);
        return actor.Owner;
    }

    /// <summary>The head turns only while no loose clip plays. Here it never stops adjusting.</summary>
    private static SceneObject Looking()
    {
        SceneObject actor = New("Layered", true);
        SceneNode target = new SceneObject("Target").Node;
        // As a child of the actor, the target is placed relative to it, to one side and in front
        // along the local axes.
        target.SetParent(actor.Node);
        target.LocalPosition = new(2, 1.5f, 3);
        CharacterEffectController effects = actor.AddComponent<CharacterEffectController>();
        effects.m_Animator = actor.GetComponent<Animator>();
        // Relies on the animator assigned just above, and on the template having a bone of this
        // name.
        effects.m_HeadBone = effects.m_Animator!.GetBone("Bip01 Head");
        effects.m_FadeTime = float.MaxValue;
        effects.SetLookAtTarget(target);
        effects.EnableHeadLookAtPosition(true);
        return actor;
    }

    /// <summary>
    /// Times the frame alone, and with the skinning matrices that drawing the characters would ask for.
    /// </summary>
    private static void Measure(StageHost host, string what, Func<SceneObject>? create)
    {
        // Without a creator both arrays are empty, and the skinned figure then times the same
        // empty frame again.
        SceneObject[] actors = create is null ? [] : [.. Enumerable.Range(0, Characters).Select(_ => create())];
        // Collected once before the timing, so that searching the hierarchy does not count.
        SkinnedRenderer[] skins = [.. actors.SelectMany(actor => actor.GetComponentsInChildren<SkinnedRenderer>())];
        var posed = Best(host.Step);
        var skinned = Best(() =>
        {
            host.Step();
            // The value is thrown away; reading it is what makes the renderer work out its
            // matrices. The difference between the two figures is the price of that.
            foreach (SkinnedRenderer skin in skins)
                _ = skin.Bounds;
        });
        Console.WriteLine(
            $"{what}: {posed.Microseconds:F0} µs, skinned {skinned.Microseconds:F0} µs, {skinned.Bytes} B"
        );
        // Destroyed at once, before the next row creates its own characters.
        Array.ForEach(actors, StageObject.DestroyNow);
    }

    /// <summary>
    /// Tuples compare by their first item, so Min picks the fastest turn and the bytes are those of
    /// that turn, not the lowest seen. The bytes are whole numbers for each frame on this thread:
    /// 199 bytes over 200 frames show as 0.
    /// </summary>
    private static (double Microseconds, long Bytes) Best(Action frame) =>
        Enumerable
            .Range(0, Turns)
            .Select(_ =>
            {
                var (start, bytes) = (Stopwatch.GetTimestamp(), GC.GetAllocatedBytesForCurrentThread());
                for (int i = 0; i < Frames; i++)
                    frame();
                double time = Stopwatch.GetElapsedTime(start).TotalMicroseconds;
                return (time / Frames, (GC.GetAllocatedBytesForCurrentThread() - bytes) / Frames);
            })
            .Min();
}
