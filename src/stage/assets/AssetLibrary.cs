using Stage.Content;

namespace Stage.Assets;

/// <summary>
/// The assets of one pack, each made once and kept while the pack is open. Reading and decoding run on any thread, the
/// rest on the main one; an asset that cannot be read is a line in the log and counts as missing.
/// </summary>
internal sealed class AssetLibrary : IReferences, IDisposable
{
    /// <summary>What scenes are called in the index: they are no assets, since each load makes them anew.</summary>
    public const string SceneType = "Scene";

    private sealed class Slot(PackEntry entry)
    {
        public PackEntry Entry => entry;
        public Type? Type => entry.Type == SceneType ? null : field ??= ContentTypes.Find(entry.Type);
        public Decoded? Ready;
        public StageObject? Held;

        /// <summary>Stands in for <see cref="Held"/> while unused assets are looked for.</summary>
        public WeakReference<StageObject>? Loose;

        public StageObject? Live
        {
            get
            {
                if (Held == null && Loose is not null && Loose.TryGetTarget(out StageObject? found))
                    Held = found;
                return Held;
            }
        }
    }

    /// <summary>What the first half of a load gives.</summary>
    private sealed record Decoded(ContentRecord Fields, StageObject? Made, List<ObjectContent>? Objects);

    private readonly PackFile pack;
    private readonly Func<string, string> nameOf;
    private readonly Func<string, Type, StageObject?> elsewhere;

    /// <summary>In authored order.</summary>
    private readonly Slot[] slots;
    private readonly ILookup<string, Slot> byName;

    /// <param name="nameOf">The name under which an entry is found.</param>
    /// <param name="elsewhere">Asked for references that lead out of this pack.</param>
    public AssetLibrary(PackFile pack, Func<string, string> nameOf, Func<string, Type, StageObject?> elsewhere)
    {
        this.pack = pack;
        this.nameOf = nameOf;
        this.elsewhere = elsewhere;
        slots = [.. pack.Entries.Select(entry => new Slot(entry))];
        byName = slots.ToLookup(slot => nameOf(slot.Entry.Path));
    }

    public IEnumerable<PackEntry> Entries => pack.Entries;

    public bool Contains(string name) => Named(name).Any();

    /// <summary>The asset of that name and type; for a component type, that component of a template.</summary>
    public StageObject? Load(string name, Type type) => Find(name, type) is { } slot ? As(Load(slot), type) : null;

    /// <summary>By the whole path, as references name it.</summary>
    public StageObject? LoadExactly(string path, Type type) =>
        Named(path).FirstOrDefault(slot => slot.Entry.Path == path && Fits(slot, type)) is { } slot
            ? As(Load(slot), type)
            : null;

    public PendingLoad<StageObject?> LoadAsync(string name, Type type)
    {
        if (Find(name, type) is not { } slot || slot.Live != null)
            return LoadQueue.Done(Load(name, type));
        return Start([slot], () => As(Load(slot), type));
    }

    /// <summary>What has that name and what lies below a folder of that path; everything for "".</summary>
    public StageObject[] LoadAll(string name, Type type) =>
        [.. Below(name, type).Select(slot => As(Load(slot), type)).Where(asset => asset != null)!];

    public PendingLoad<StageObject[]> LoadAllAsync(string name, Type type) =>
        Start(Below(name, type), () => LoadAll(name, type));

    /// <summary>The roots of a scene, made anew; none when there is no such scene.</summary>
    public PendingLoad<SceneObject[]>? OpenScene(string name)
    {
        if (Named(name).FirstOrDefault(slot => slot.Entry.Type == SceneType) is not { } slot)
            return null;
        return Start(
            [slot],
            () =>
            {
                ObjectBuilder builder = new(this);
                SceneObject[] roots = builder.Build((slot.Ready ?? Decode(slot)).Objects!);
                builder.Fill();
                return roots;
            }
        );
    }

    /// <summary>Reads and decodes what these assets need on another thread, then finishes on the main one.</summary>
    private PendingLoad<T> Start<T>(IEnumerable<Slot> wanted, Func<T> finish)
    {
        HashSet<Slot> all = WithNeeds(wanted);
        return StageHost.Current.Loads.Start(
            () =>
            {
                foreach (Slot slot in all)
                    Prepare(slot);
                return all;
            },
            ready =>
            {
                try
                {
                    return finish();
                }
                finally
                {
                    foreach (Slot slot in ready)
                        slot.Ready = null;
                }
            }
        );
    }

    private IEnumerable<Slot> Named(string name) => byName[nameOf(name)];

    private Slot? Find(string name, Type type) => Named(name).FirstOrDefault(slot => Fits(slot, type));

    private IEnumerable<Slot> Below(string name, Type type)
    {
        string[] paths = [.. Named(name).Select(slot => slot.Entry.Path).Append(name.TrimEnd('/'))];
        return slots.Where(slot =>
            Fits(slot, type)
            && (
                name == ""
                || paths.Any(path => (slot.Entry.Path + "/").StartsWith(path + "/", StringComparison.Ordinal))
            )
        );
    }

    private static bool Fits(Slot slot, Type type) =>
        slot.Type is { } has
        && (has.IsAssignableTo(type) || (has == typeof(SceneObject) && type.IsAssignableTo(typeof(Component))));

    private static StageObject? As(StageObject? asset, Type type) =>
        asset == null || type.IsInstanceOfType(asset) ? asset : ((SceneObject)asset).GetComponent(type);

    /// <summary>Those and all that they lead to, as far as they are not loaded yet.</summary>
    private HashSet<Slot> WithNeeds(IEnumerable<Slot> wanted)
    {
        HashSet<Slot> all = [];
        for (Stack<Slot> open = new(wanted); open.TryPop(out Slot? slot); )
            if (slot.Live == null && all.Add(slot))
                foreach (Slot needed in slot.Entry.Needs.SelectMany(Named))
                    open.Push(needed);
        return all;
    }

    private void Prepare(Slot slot)
    {
        // A failure shows again when the asset is asked for, and is told there.
        try
        {
            slot.Ready ??= Decode(slot);
        }
        catch (Exception) { }
    }

    private Decoded Decode(Slot slot)
    {
        byte[] bytes = pack.Read(slot.Entry);
        using BinaryReader from = new(new MemoryStream(bytes));
        ContentRecord fields = ContentRecord.Read(from);
        if (slot.Entry.Type == SceneType || slot.Type == typeof(SceneObject))
            return new(fields, null, ObjectContent.Read(from));
        if (slot.Type is null)
            throw new InvalidDataException($"this program has no class {slot.Entry.Type}");
        return new(
            fields,
            AssetLoaderAttribute.Load(slot.Type, NameOf(slot.Entry), bytes[(int)from.BaseStream.Position..]),
            null
        );
    }

    private static string NameOf(PackEntry entry) => entry.Path[(entry.Path.LastIndexOf('/') + 1)..];

    private StageObject? Load(Slot slot)
    {
        if (slot.Live != null)
            return slot.Held;
        try
        {
            System.Runtime.CompilerServices.RuntimeHelpers.EnsureSufficientExecutionStack(); // each asset may lead to a further one
            Decoded decoded = slot.Ready ?? Decode(slot);
            slot.Ready = null;
            if (decoded.Objects is { } objects)
            {
                ObjectBuilder builder = new(this);
                slot.Held = builder.Build(objects)[0];
                builder.Fill();
            }
            else
                Make(slot, decoded);
        }
        catch (Exception error)
        {
            DebugLog.Exception(new InvalidDataException($"{slot.Entry.Path} cannot be loaded: {error.Message}", error));
        }
        return slot.Held;
    }

    private void Make(Slot slot, Decoded decoded)
    {
        StageObject asset =
            decoded.Made != null ? decoded.Made
            : slot.Type == typeof(SceneMaterial) ? MaterialContent.Make(decoded.Fields, this)
            : slot.Type == typeof(Graphics.VolumeProfile) ? ProfileContent.Make(decoded.Fields, this)
            : (StageObject)Activator.CreateInstance(slot.Type!, true)!;
        if (asset is Shader shader)
            StageHost.Current.Graphics.Shaders.Add(shader); // it goes by the name in its text
        else
            asset.Name = NameOf(slot.Entry);
        slot.Held = asset; // before its fields are set: they may lead back to it
        if (asset is not (SceneMaterial or Graphics.VolumeProfile))
            AuthoredType.SetAll(asset, decoded.Fields, this);
    }

    public StageObject? Resolve(ContentValue value, Type type)
    {
        if (value.Data is not AssetReference reference)
            throw new ContentException($"{value.Data} is no reference.");
        StageObject? found = LoadExactly(reference.Path, type);
        if (found == null)
            found = elsewhere(reference.Path, type);
        if (found == null && type == typeof(Shader))
            found = Shader.Find(reference.Path);
        if (found == null && type == typeof(Sprite))
            found = SpriteAtlas.Request(reference.Path);
        if (found == null)
            DebugLog.Warn($"There is no {type.Name} \"{reference.Path}\".");
        return found;
    }

    /// <summary>Destroys an asset; loading it again makes a new one.</summary>
    public bool Unload(StageObject asset)
    {
        if (Array.Find(slots, slot => ReferenceEquals(slot.Live, asset)) is not { } holder)
            return false;
        holder.Held = null;
        StageObject.DestroyNow(asset);
        return true;
    }

    /// <summary>Between these two, only what something else refers to survives a collection.</summary>
    public void Loosen()
    {
        foreach (Slot slot in slots)
            if (!ReferenceEquals(slot.Held, null))
            {
                slot.Loose = new(slot.Held);
                slot.Held = null;
            }
    }

    public void Tighten()
    {
        foreach (Slot slot in slots)
        {
            _ = slot.Live;
            slot.Loose = null;
        }
    }

    public void DestroyLoaded()
    {
        foreach (Slot slot in slots)
        {
            StageObject? asset = slot.Live;
            slot.Held = null;
            StageObject.DestroyNow(asset);
        }
    }

    public void Dispose() => pack.Dispose();
}
