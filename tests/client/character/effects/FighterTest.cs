using Stage;
using Stage.Content;

namespace Client.Tests;

/// <summary>
/// The boot content, and a figure with two skinned meshes and all character effects. A frame takes 0.1 s.
/// </summary>
public abstract class FighterTest(float step = 0.1f, (int Width, int Height)? size = null, string? content = null)
    : HostTest(content ?? Content.Value, step, size)
{
    private static readonly Lazy<string> Content = new(() =>
        Pack("tests/stage/animation/people", "tests/client/character/effects/fighter")
    );

    protected string[] Errors =>
        [.. Log.Where(line => line.Kind is LogKind.Error or LogKind.Exception).Select(line => line.Text)];

    /// <summary>Returns a figure that has had its first frame.</summary>
    protected CharacterEffectController NewFighter(Vector3 position = default, string name = "fighter/Fighter")
    {
        var template = PackagedResources.Load<CharacterEffectController>(name)!;
        CharacterEffectController fighter = StageObject.Instantiate(template, position, Quaternion.Identity);
        Frames(1);
        return fighter;
    }

    protected static SceneNode NewNode(Vector3 position)
    {
        SceneNode node = new SceneObject().Node;
        node.Position = position;
        return node;
    }

    protected static SceneMaterial NewBeamMaterial() =>
        new(PackagedResources.Load<SceneMaterial>("Mat_LinkLightning")!);

    protected static PropertyBlock BlockOf(Renderer? renderer)
    {
        PropertyBlock block = new();
        renderer!.GetPropertyBlock(block);
        return block;
    }

    /// <summary>Packs the boot content, the yard and more folders, each under its own name.</summary>
    protected static string Pack(params string[] folders)
    {
        _ = typeof(Main).Assembly; // content is checked against the classes that are loaded
        return PackedContent.From(
            source =>
            {
                foreach (string folder in folders.Append("tests/client/character/effects/yard"))
                    Directory.CreateSymbolicLink(
                        Path.Combine(source, Path.GetFileName(folder)),
                        Repository.File(folder)
                    );
            },
            Repository.File("content/boot")
        );
    }
}
