using Stage.Content;

namespace Stage.Assets;

/// <summary>The assets of one pack, each made once and kept while the pack is open. Reading and decoding run on any thread, the rest on
/// the main one; an asset that cannot be read is a line in the log and counts as missing.</summary>
/// <param name="nameOf">The name under which an entry is found.</param>
/// <param name="elsewhere">Asked for references that lead out of this pack.</param>
internal sealed class AssetLibrary : IReferences, IDisposable
{
    /// <summary>What scenes are called in the index: they are no assets, since each load makes them anew.</summary>
    public const string SceneType = "Scene";

    private sealed class Slot(PackEntry entry)
    {
        public PackEntry Entry => entry;
        public Type? Type => field ??= ContentTypes.Find(entry.Type);
        public Decoded? Ready;
        /// <summary>Held weakly while unused assets are looked for.</summary>
        public StageObject? Held;
        public WeakReference<StageObject>? Loose;

        public StageObject? Live
        {
            get
            {
                if (Held == null && Loose is not null && Loose.TryGetTarget(out StageObject? found)) Held = found;
                return Held;
            }
        }
    }

    /// <summary>What the first half of a load gives.</summary>
    private sealed record Decoded(ContentRecord Fields, StageObject? Made, List<ObjectContent>? Objects);

    private readonly PackFile pack;
    private readonly Func<string, string> nameOf;
    private readonly Func<string, Type, StageObject?> elsewhere;
    private readonly Dictionary<string, List<Slot>> slots = [];

    public AssetLibrary(PackFile pack, Func<string, string> nameOf, Func<string, Type, StageObject?> elsewhere)
    {
        (this.pack, this.nameOf, this.elsewhere) = (pack, nameOf, elsewhere);
        foreach (PackEntry entry in pack.Entries)
        {
            string name = nameOf(entry.Path);
            if (!slots.TryGetValue(name, out var same)) slots.Add(name, same = []);
            same.Add(new Slot(entry));
        }
    }

    public IEnumerable<PackEntry> Entries => pack.Entries;

    /// <summary>The asset of that name and type; for a component type, that component of a template.</summary>
    public StageObject? Load(string name, Type type) => Find(name, type) is { } slot ? As(Load(slot), type) : null;

    /// <summary>By the whole path, as references name it.</summary>
    public StageObject? LoadExactly(string path, Type type) =>
        slots.GetValueOrDefault(nameOf(path))?.Find(slot => slot.Entry.Path == path && slot.Entry.Type != SceneType && Fits(slot, type)) is { } slot ? As(Load(slot), type) : null;

    public PendingLoad<StageObject?> LoadAsync(string name, Type type)
    {
        if (Find(name, type) is not { } slot || slot.Live != null) return LoadQueue.Done(Load(name, type));
        return Start([slot], () => As(Load(slot), type));
    }

    public PendingLoad<StageObject[]> LoadAllAsync() => Start(slots.Values.SelectMany(s => s).Where(slot => slot.Entry.Type != SceneType), () => LoadAll(null, typeof(StageObject)));

    /// <summary>Reads and decodes what these assets need on another thread, then finishes on the main one.</summary>
    private PendingLoad<T> Start<T>(IEnumerable<Slot> wanted, Func<T> finish)
    {
        List<Slot> all = [];
        foreach (Slot slot in wanted) Collect(slot, all);
        return StageHost.Current.Loads.Start(() => { foreach (Slot slot in all) Prepare(slot); return all; }, ready =>
        {
            T result = finish();
            foreach (Slot slot in ready) slot.Ready = null;
            return result;
        });
    }

    public StageObject[] LoadAll(string? name, Type type) => [.. (name is null ? slots.Values.SelectMany(s => s) : slots.GetValueOrDefault(nameOf(name)) ?? [])
        .Where(slot => slot.Entry.Type != SceneType && Fits(slot, type)).Select(Load).Where(asset => asset != null)!];

    public bool Contains(string name) => slots.ContainsKey(nameOf(name));

    /// <summary>The roots of a scene, made anew; none when there is no such scene.</summary>
    public PendingLoad<SceneObject[]>? OpenScene(string name)
    {
        if (slots.GetValueOrDefault(nameOf(name))?.Find(s => s.Entry.Type == SceneType) is not { } slot) return null;
        return Start([slot], () =>
        {
            ObjectBuilder builder = new(this);
            SceneObject[] roots = builder.Build((slot.Ready ?? Decode(slot)).Objects!);
            builder.Fill();
            return roots;
        });
    }

    private Slot? Find(string name, Type type) => slots.GetValueOrDefault(nameOf(name))?.Find(slot => slot.Entry.Type != SceneType && Fits(slot, type));

    private static bool Fits(Slot slot, Type type) =>
        slot.Type is { } has && (has.IsAssignableTo(type) || (has == typeof(SceneObject) && type.IsAssignableTo(typeof(Component))));

    private static StageObject? As(StageObject? asset, Type type) =>
        asset == null || type.IsInstanceOfType(asset) ? asset : ((SceneObject)asset).GetComponent(type);

    private void Collect(Slot slot, List<Slot> into)
    {
        if (into.Contains(slot) || slot.Live != null) return;
        into.Add(slot);
        foreach (string need in slot.Entry.Needs)
            foreach (Slot other in slots.GetValueOrDefault(nameOf(need)) ?? []) Collect(other, into);
    }

    private void Prepare(Slot slot)
    {
        // A failure shows again when the asset is asked for, and is told there.
        try { slot.Ready ??= Decode(slot); }
        catch (Exception) { }
    }

    private Decoded Decode(Slot slot)
    {
        byte[] bytes = pack.Read(slot.Entry);
        using BinaryReader from = new(new MemoryStream(bytes));
        ContentRecord fields = ContentRecord.Read(from);
        if (slot.Entry.Type == SceneType || slot.Type == typeof(SceneObject)) return new(fields, null, ObjectContent.Read(from));
        if (slot.Type is null) throw new InvalidDataException($"this program has no class {slot.Entry.Type}");
        return new(fields, AssetForms.Decode(slot.Type, NameOf(slot.Entry), bytes[(int)from.BaseStream.Position..], fields), null);
    }

    private static string NameOf(PackEntry entry) => entry.Path[(entry.Path.LastIndexOf('/') + 1)..];

    private StageObject? Load(Slot slot)
    {
        if (slot.Live != null) return slot.Held;
        try
        {
            Decoded decoded = slot.Ready ?? Decode(slot);
            slot.Ready = null;
            if (decoded.Objects is { } objects)
            {
                ObjectBuilder builder = new(this);
                slot.Held = builder.Build(objects)[0];
                builder.Fill();
            }
            else Make(slot, decoded);
        }
        catch (Exception error) { DebugLog.Exception(new InvalidDataException($"{slot.Entry.Path} cannot be loaded: {error.Message}", error)); }
        return slot.Held;
    }

    private void Make(Slot slot, Decoded decoded)
    {
        StageObject asset = decoded.Made != null ? decoded.Made
            : slot.Type == typeof(SceneMaterial) ? MaterialContent.Make(decoded.Fields, this)
            : slot.Type == typeof(Graphics.VolumeProfile) ? ProfileContent.Make(decoded.Fields, this)
            : (StageObject)Activator.CreateInstance(slot.Type!, true)!;
        if (asset is Shader shader) StageHost.Current.Graphics.Shaders.Add(shader); // it goes by the name in its text
        else asset.Name = NameOf(slot.Entry);
        slot.Held = asset; // before its fields are set: they may lead back to it
        if (asset is SceneMaterial or Graphics.VolumeProfile) return;
        AuthoredType type = AuthoredType.Of(asset.GetType());
        foreach (var (name, value) in decoded.Fields)
            try { type.Set(asset, name, value, this); }
            catch (Exception error) { DebugLog.Exception(error, asset); }
    }

    public StageObject? Resolve(ContentValue value, Type type)
    {
        if (value.Data is not AssetReference reference) throw new ContentException($"{value.Data} is no reference.");
        StageObject? found = LoadExactly(reference.Path, type);
        if (found == null) found = elsewhere(reference.Path, type);
        if (found == null && type == typeof(Shader)) found = Shader.Find(reference.Path);
        if (found == null) DebugLog.Warn($"There is no {type.Name} \"{reference.Path}\".");
        return found;
    }

    /// <summary>Destroys an asset; loading it again makes a new one.</summary>
    public bool Unload(StageObject asset)
    {
        foreach (Slot slot in slots.Values.SelectMany(s => s).Where(s => ReferenceEquals(s.Held, asset)))
        {
            slot.Held = null;
            StageObject.DestroyNow(asset);
            return true;
        }
        return false;
    }

    /// <summary>Between these two, only what something else refers to survives a collection.</summary>
    public void Loosen()
    {
        foreach (Slot slot in slots.Values.SelectMany(s => s))
            if (!ReferenceEquals(slot.Held, null)) { slot.Loose = new(slot.Held); slot.Held = null; }
    }

    public void Tighten()
    {
        foreach (Slot slot in slots.Values.SelectMany(s => s)) { _ = slot.Live; slot.Loose = null; }
    }

    public void DestroyLoaded()
    {
        foreach (Slot slot in slots.Values.SelectMany(s => s)) { StageObject? asset = slot.Live; slot.Held = null; StageObject.DestroyNow(asset); }
    }

    public void Dispose() => pack.Dispose();
}
