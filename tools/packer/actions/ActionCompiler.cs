/*
 * Collects the action sources outside "files/", turns each into a message object by reflection and
 * serializes it into one zip in memory. Gather drives this: Read supplies a missing name and lets
 * ResolveNames rewrite enumeration names in place, then ValueReader builds the message and
 * AddEntry writes it. The finished archive reaches the compiler through ReplaceFile, so the
 * returned list is always empty. A ContentException in one action is added to the compiler's
 * errors and the remaining actions are still tried.
 */
using System.ComponentModel.DataAnnotations;
using System.IO.Compression;
using System.Reflection;
using ProtoBuf;
using Stage.Content;

namespace Packer;

/// <summary>Encodes every "Name.action.json" as one entry of the packaged file "ActionData/ActionData.zip".</summary>
internal static class ActionCompiler
{
    public const string Ending = ".action.json";
    private const string Archive = "ActionData/ActionData.zip";
    private const string MessageClass = "GenPB.ActionSkillInfoV1";

    /// <summary>Entries get a fixed date, so that the same actions always give the same archive.</summary>
    private static readonly DateTime EntryDate = new(2000, 1, 1);

    public static IEnumerable<PackedAsset> Gather(AssetCompiler compiler)
    {
        string[] paths = [.. compiler.Paths.Where(IsActionSource)];
        if (paths.Length == 0)
            return [];
        if (HasOwnArchive(compiler))
            throw new FileError(
                new(paths[0], 0, $"files/{Archive} is taken as it is, so this action would be left out. Remove one.")
            );
        // The message type is found by its name at run time, so packing actions fails here when no
        // content assembly defines it.
        Type message =
            ContentTypes.Assemblies.Select(assembly => assembly.GetType(MessageClass)).OfType<Type>().FirstOrDefault()
            ?? throw new ContentException("Actions can only be packed together with the client.");

        using MemoryStream bytes = new();
        // The zip's directory is written when the archive is disposed, so this block must end
        // before the bytes are taken. ToArray still works on the memory stream that the archive
        // closes with itself.
        using (ZipArchive archive = new(bytes, ZipArchiveMode.Create))
        {
            Dictionary<string, string> pathByName = [];
            foreach (string path in paths)
                try
                {
                    string name = new SourceFile(path, path[..^Ending.Length]).BareName;
                    // The name is claimed before the action is read. The first path keeps it even
                    // if its content turns out faulty, and each later path with that name is
                    // reported.
                    if (!pathByName.TryAdd(name, path))
                        throw new ContentException($"{pathByName[name]} gives the action \"{name}\" too.");
                    AddEntry(archive, name, Read(compiler.ReadJson(path), name, message));
                }
                catch (ContentException error)
                {
                    compiler.Errors.Add(new(path, error.Line, error.Message));
                }
        }
        compiler.ReplaceFile(Archive, bytes.ToArray());
        return [];
    }

    /// <summary>
    /// The ending may differ in case, which does not change its length, so Gather can cut it off by
    /// length.
    /// </summary>
    private static bool IsActionSource(string path) =>
        path.EndsWith(Ending, StringComparison.OrdinalIgnoreCase)
        && !path.StartsWith("files/", StringComparison.Ordinal);

    /// <summary>The boot content has an empty archive, for games without actions. That one does not count.</summary>
    private static bool HasOwnArchive(AssetCompiler compiler)
    {
        // A zip without entries is only its end record of 22 bytes, so anything longer counts as
        // an archive with content.
        const int EmptyArchiveSize = 22;
        return compiler.Exists("files/" + Archive) && compiler.ReadBytes("files/" + Archive).Length > EmptyArchiveSize;
    }

    private static object Read(ContentValue source, string name, Type message)
    {
        ContentRecord fields = ObjectSource.Record(source, "An action");
        // A written "Name" wins inside the message, but the zip entry is named after the file
        // either way.
        if (fields.Find("Name") is null)
            fields.Add(("Name", new(name)));
        // This changes the source in place and must run before ValueReader, which then finds
        // numbers where enumeration names stood.
        ResolveNames(source, message, null);
        return ValueReader.Read(source, message, new FieldChecker())!;
    }

    /// <summary>
    /// Replaces the names of enumeration values by their numbers, which is how the messages store them.
    /// </summary>
    /// <param name="type">The type of the value, or of its elements if it is a list.</param>
    /// <param name="enumeration">An enumeration or a class of constants. Null for a plain value.</param>
    private static void ResolveNames(ContentValue value, Type type, Type? enumeration)
    {
        switch (value.Data)
        {
            case null:
                throw new ContentException("An action has no null values. Leave the field out.", value.Line);
            case ContentValue[] items:
                // The elements share the type and enumeration of their list, so a list of names is
                // resolved one by one.
                foreach (ContentValue item in items)
                    ResolveNames(item, type, enumeration);
                break;
            case ContentRecord fields:
                // A field that matches no property is left untouched here. For a property of type
                // List<int> the elements are treated as int, and the enumeration comes from the
                // attribute on the property.
                foreach (var (name, field) in fields)
                    if (type.GetProperty(name) is { PropertyType: var declared } property)
                        ResolveNames(
                            field,
                            declared.GenericTypeArguments.FirstOrDefault() ?? declared,
                            property.GetCustomAttribute<EnumDataTypeAttribute>()?.EnumType
                        );
                break;
            case string name when enumeration is not null:
                value.Data = NumberOf(name, enumeration, value.Line);
                break;
        }
    }

    /// <summary>
    /// Enumeration members and class constants are both public static fields, so one search serves
    /// both. The match is case-sensitive, and the unboxing needs constants whose underlying type is
    /// int.
    /// </summary>
    private static long NumberOf(string name, Type enumeration, int line)
    {
        FieldInfo[] values = enumeration.GetFields(BindingFlags.Public | BindingFlags.Static);
        if (Array.Find(values, value => value.Name == name) is { } found)
            return (int)found.GetRawConstantValue()!;
        string choices = string.Join(", ", values.Select(value => value.Name));
        throw new ContentException($"\"{name}\" stands where one of {choices} belongs.", line);
    }

    private static void AddEntry(ZipArchive archive, string name, object message)
    {
        ZipArchiveEntry entry = archive.CreateEntry(name + ".bytes");
        // The date has to be set before the entry is opened, because an archive in Create mode
        // refuses the change once writing has begun.
        entry.LastWriteTime = EntryDate;
        using Stream content = entry.Open();
        Serializer.NonGeneric.Serialize(content, message);
    }
}
