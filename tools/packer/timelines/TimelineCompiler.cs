using Stage;
using Stage.Content;
using Stage.Timelines;

namespace Packer;

/// <summary>
/// Compiles a timeline. An object field of a clip that is written as "@name" is left for the director to fill in.
/// </summary>
internal static class TimelineCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        foreach (ContentValue track in Items(fields, nameof(Timeline.Tracks)))
        {
            ContentRecord trackFields = ObjectSource.Record(track, "A track");
            // A missing or empty Target passes; a text must begin with "@".
            if (
                trackFields.Find(nameof(TimelineTrack.Target)) is { Data: string { Length: > 0 } name } target
                && name[0] != '@'
            )
                throw new ContentException(
                    $"A track's \"Target\" names one of the director's bindings, as in \"@{name}\".",
                    target.Line
                );
            // The track class itself says which clips it takes, so an instance is made just to ask
            // it.
            Type taken = Empty<TimelineTrack>(track).ClipClass;
            foreach (ContentValue clip in Items(trackFields, nameof(TimelineTrack.Clips)))
                CompileClip(clip, taken);
        }
        return [AssetCompiler.Pack(source, typeof(Timeline), fields, [])];
    }

    private static void CompileClip(ContentValue clip, Type taken)
    {
        ContentRecord fields = ObjectSource.Record(clip, "A clip");
        Type type = Empty<TimelineClip>(clip).GetType();
        if (!type.IsAssignableTo(taken))
            throw new ContentException(
                $"This track takes clips of the class {taken.Name}, not {type.Name}.",
                clip.Line
            );
        // Zero is allowed, and a time that is not written is skipped.
        foreach (string time in new[] { nameof(TimelineClip.Start), nameof(TimelineClip.Duration) })
            if (fields.Find(time) is { } seconds && AssetCompiler.Read<double>(seconds) < 0)
                throw new ContentException($"A clip's \"{time}\" cannot be negative.", seconds.Line);

        // TakeBoundFields is lazy and removes fields while it is enumerated, so it is run to its
        // end here, before BoundFields is added to the same record.
        ContentValue[] bound = [.. TakeBoundFields(fields, type, "")];
        fields.Add((nameof(TimelineClip.BoundFields), new(bound)));
    }

    /// <summary>
    /// Removes the object fields written as "@name", also from behaviour templates, and lists them by path.
    /// </summary>
    private static IEnumerable<ContentValue> TakeBoundFields(ContentRecord fields, Type owner, string prefix)
    {
        // Loops over a snapshot, since matching fields are removed from the record on the way.
        foreach (var (name, value) in fields.ToArray())
        {
            // A name the class does not have is left in the record untouched.
            if (AuthoredType.Of(owner).Find(name)?.Type is not { } type)
                continue;
            // The prefix grows with each level, so a field "Door" inside "Template" is listed as
            // "Template.Door".
            if (value.Data is ContentRecord template && type.IsAssignableTo(typeof(ClipBehaviour)))
                foreach (ContentValue bound in TakeBoundFields(template, type, $"{prefix}{name}."))
                    yield return bound;
            else if (value.Data is string text && text.StartsWith('@') && IsSceneReference(type))
            {
                fields.RemoveAll(field => field.Name == name);
                yield return new(new ContentRecord { ("Field", new(prefix + name)), ("Binding", value) });
            }
        }
    }

    /// <summary>
    /// Limits bindings to objects and components, so a plain text field may begin with "@" and keep
    /// its value.
    /// </summary>
    private static bool IsSceneReference(Type type) =>
        type == typeof(SceneObject) || type.IsAssignableTo(typeof(Component));

    /// <summary>An instance of the class that a record names, without the record's fields.</summary>
    private static T Empty<T>(ContentValue record)
    {
        ContentRecord onlyClass =
        [
            .. ((ContentRecord)record.Data!).Where(field => field.Name == ValueReader.ClassField),
        ];
        return AssetCompiler.Read<T>(new(onlyClass, record.Line));
    }

    /// <summary>
    /// An absent list counts as empty; a value that is not a list is an error.
    /// </summary>
    private static ContentValue[] Items(ContentRecord fields, string name) =>
        fields.Find(name) is { } list ? ObjectSource.List(list, $"\"{name}\"") : [];
}
