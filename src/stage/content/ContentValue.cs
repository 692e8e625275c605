namespace Stage.Content;

/// <summary>
/// An authored value before its field's type is known: null, a boolean, a number, a string, a list, a record, or a
/// reference to an object of the same file or to another asset.
/// </summary>
public sealed class ContentValue(object? data, int line = 0)
{
    /// <summary>
    /// null, bool, long, double, string, ContentValue[], <see cref="ContentRecord"/>, <see cref="ObjectReference"/> or
    /// <see cref="AssetReference"/>.
    /// </summary>
    public object? Data { get; set; } = data;

    /// <summary>The line in the source file, or 0 for packed content.</summary>
    public int Line => line;

    private enum Tag : byte
    {
        None,
        False,
        True,
        Integer,
        Number,
        Text,
        List,
        Record,
        Object,
        Asset,
    }

    public void Write(BinaryWriter to)
    {
        switch (Data)
        {
            case null:
                to.Write((byte)Tag.None);
                break;
            case bool b:
                to.Write((byte)(b ? Tag.True : Tag.False));
                break;
            case long l:
                to.Write((byte)Tag.Integer);
                to.Write7BitEncodedInt64(l);
                break;
            case double d:
                to.Write((byte)Tag.Number);
                to.Write(d);
                break;
            case string s:
                to.Write((byte)Tag.Text);
                to.Write(s);
                break;
            case ContentValue[] list:
                to.Write((byte)Tag.List);
                to.Write7BitEncodedInt(list.Length);
                foreach (ContentValue item in list)
                    item.Write(to);
                break;
            case ContentRecord record:
                to.Write((byte)Tag.Record);
                record.Write(to);
                break;
            case ObjectReference o:
                to.Write((byte)Tag.Object);
                to.Write7BitEncodedInt(o.Target.Number);
                to.Write7BitEncodedInt(o.Component);
                break;
            case AssetReference asset:
                to.Write((byte)Tag.Asset);
                to.Write(asset.Path);
                break;
            default:
                throw new InvalidOperationException($"{Data.GetType()} is no content.");
        }
    }

    public static ContentValue Read(BinaryReader from, int depth) =>
        new(
            (Tag)from.ReadByte() switch
            {
                Tag.None => null,
                Tag.False => false,
                Tag.True => true,
                Tag.Integer => from.Read7BitEncodedInt64(),
                Tag.Number => from.ReadDouble(),
                Tag.Text => from.ReadString(),
                Tag.List => ReadList(from, ContentReading.Deeper(depth)),
                Tag.Record => ContentRecord.Read(from, ContentReading.Deeper(depth)),
                Tag.Object => new ObjectReference(
                    new ObjectContent { Number = from.Read7BitEncodedInt() },
                    from.Read7BitEncodedInt()
                ),
                Tag.Asset => new AssetReference(from.ReadString()),
                var tag => throw new InvalidDataException($"Unknown content {tag}."),
            }
        );

    private static ContentValue[] ReadList(BinaryReader from, int depth)
    {
        List<ContentValue> list = []; // grows with what is really there
        for (int left = from.ReadCount(); left > 0; left--)
            list.Add(Read(from, depth));
        return [.. list];
    }
}

/// <summary>Named values, in the order in which they were written.</summary>
public sealed class ContentRecord : List<(string Name, ContentValue Value)>
{
    public ContentValue? Find(string name) => Find(field => field.Name == name).Value;

    public void Write(BinaryWriter to)
    {
        to.Write7BitEncodedInt(Count);
        foreach (var (name, value) in this)
        {
            to.Write(name);
            value.Write(to);
        }
    }

    public static ContentRecord Read(BinaryReader from, int depth = 0)
    {
        ContentRecord record = [];
        for (int left = from.ReadCount(); left > 0; left--)
            record.Add((from.ReadString(), ContentValue.Read(from, depth)));
        return record;
    }
}

/// <summary>A reference to an object of the same scene or template, or to one of its components.</summary>
/// <param name="Component">The component's index, or <see cref="Itself"/> or <see cref="Node"/>.</param>
public sealed record ObjectReference(ObjectContent Target, int Component)
{
    public const int Itself = -1;
    public const int Node = -2;
}

/// <summary>Another asset, by its path among the packaged resources.</summary>
public sealed record AssetReference(string Path);

/// <summary>Reports invalid content.</summary>
public sealed class ContentException(string message, int line = 0) : Exception(message)
{
    public int Line => line;
}
