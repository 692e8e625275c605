using Stage;
using VQ.Manager;

namespace Client.Tests;

/// <summary>
/// The figure with a braid in the folder "actors", with either animator, and an armour that it can wear.
/// </summary>
internal static class Actors
{
    private static readonly string[] Folders = ["tests/stage/animation/people", "tests/client/character/actors"];
    public static readonly Lazy<string> Content = new(() => PackedContent.Of(Folders));

    public static IEnumerable<(string Path, string Text)> Sources =>
        from folder in Folders
        from file in Directory.EnumerateFiles(Repository.File(folder))
        select ($"{Path.GetFileName(folder)}/{Path.GetFileName(file)}", File.ReadAllText(file));

    public static SceneObject Load(string template) => VQ_ResourceManager.LoadAsset<SceneObject>("actors/" + template)!;

    public static T New<T>(string template)
        where T : class => StageObject.Instantiate(Load(template)).GetComponentInChildren<T>()!;

    public static SceneNode Bone(this Component actor, string name) =>
        actor.GetComponentsInChildren<SceneNode>(true).First(node => node.Name == name);

    /// <summary>The warnings and errors, without the line that the loader writes for each archive.</summary>
    public static string Complaints(List<(LogKind Kind, string Text)> log) =>
        string.Join(
            '\n',
            log.Where(line => line.Kind != LogKind.Log && !line.Text.StartsWith("GetBundlePath")).Distinct()
        );

    public static void AddFloor()
    {
        BoxCollider floor = new SceneObject("Floor").AddComponent<BoxCollider>();
        (floor.Center, floor.Size) = (new(0, -0.5f, 0), new(200, 1, 200));
    }

    /// <summary>Binds a new armour to the actor and destroys the skeleton that it came with.</summary>
    public static SkinnedRenderer WearArmor(this Component actor, Action<CharacterPartInfo>? change = null)
    {
        CharacterPartInfo part = New<CharacterPartInfo>("ArmorPart");
        SceneObject source = part.Node.Root.Owner;
        part.InitPartInfo();
        change?.Invoke(part);
        CombineMesh.CombineObject(actor.Owner, [part.smr], 0);
        StageObject.DestroyNow(source);
        return part.smr!;
    }
}
