/*
 * Gives derived benchmarks animated characters that are copies of one template. The first call of
 * NewCharacter runs Load, which writes or copies the sources into Folder, packs them and keeps the
 * template and the controller; later calls only copy the template and attach the shared
 * controller. The sources refer to each other by name, so Figure, Figure_Walk and Moves must stay
 * the same in the JSON and in the load calls.
 */
using Packer;
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Bench;

/// <summary>
/// A benchmark with a character of 24 bones that all turn. If the environment variable MODELS names a folder with
/// "Fox.glb", that model and its walk are used instead.
/// </summary>
public abstract class AnimationBench : HeadlessBench
{
    protected const int BoneCount = 24;

    /// <summary>
    /// Null until the first character is asked for, which is how NewCharacter knows that it has to
    /// load.
    /// </summary>
    private SceneObject? template;
    private AnimatorController? controller;

    protected Animator NewCharacter()
    {
        if (template == null)
            Load();
        Animator animator = StageObject.Instantiate(template!).AddComponent<Animator>();
        animator.Controller = controller;
        return animator;
    }

    private void Load()
    {
        string source = Directory.CreateDirectory(Path.Combine(Folder, "source")).FullName;
        if (Environment.GetEnvironmentVariable("MODELS") is { } models)
        {
            // Copied under the name of the generated figure, so that the controller and the load
            // calls below fit either source.
            File.Copy(Path.Combine(models, "Fox.glb"), source + "/Figure.glb");
            File.WriteAllText(source + "/Figure.glb.json", """{ "Loop": true }""");
        }
        else
            WriteFigure(source);
        File.WriteAllText(
            source + "/Moves.asset.json",
            """{ "class": "AnimatorController", "Layers": [{ "States": [{ "Name": "Walk", "Clip": "Figure_Walk" }] }] }"""
        );
        if (ContentPacker.Pack([source], Folder + "/packed") is [var error, ..])
            throw new InvalidOperationException(error.ToString());
        using ContentStore store = new(Folder + "/packed");
        // Both objects are used long after the store is disposed at the end of this method.
        template = (SceneObject?)store.Load("Figure", typeof(SceneObject));
        controller = (AnimatorController?)store.Load("Moves", typeof(AnimatorController));
    }

    /// <summary>Four chains of six bones.</summary>
    private static void WriteFigure(string source)
    {
        File.WriteAllText(
            source + "/Figure.template.json",
            $$"""{ "children": [{{string.Join(", ", Chain(0), Chain(6), Chain(12), Chain(18))}}] }"""
        );
        // Every bone swings from -30 degrees to 30 at half a second, and the clip loops after one
        // second.
        File.WriteAllText(
            source + "/Figure_Walk.asset.json",
            $$"""
            { "class": "AnimationClip", "Skeleton": "Figure", "Length": 1, "Wrap": "Loop",
              "Poses": [{ "Turn": { {{Turns(-30)}} } }, { "Time": 0.5, "Turn": { {{Turns(30)}} } }] }
            """
        );

        // Nests each bone in the one before and stops at the sixth: Chain(6) yields B6 down to
        // B11, whose remainder by 6 is 5.
        static string Chain(int bone) =>
            $$"""{ "name": "B{{bone}}", "children": [{{(bone % 6 == 5 ? "" : Chain(bone + 1))}}] }""";

        static string Turns(int degrees) =>
            string.Join(", ", Enumerable.Range(0, BoneCount).Select(bone => $"\"B{bone}\": [{degrees}, {bone}, 0]"));
    }
}
