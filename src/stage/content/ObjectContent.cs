/*
 * Holds a tree of scene objects as plain data and converts it to and from a binary stream. Write
 * first numbers the whole tree, then stores each object followed by its children. Read meets the
 * objects in the same order and counts them again, so the numbers agree without being stored. The
 * private Write and ReadList mirror each other step by step, so a change to one needs the same
 * change in the other.
 */
namespace Stage.Content;

/// <summary>The stored form of a scene object and its descendants.</summary>
public sealed class ObjectContent
{
    /// <summary>
    /// The class name of a removed component. It stays in the list, because references use component indices.
    /// </summary>
    public const string Removed = "";

    public string Name = "";
    public string Tag = "Untagged";
    public bool Active = true;
    public int Layer;
    public bool IsRect;
    public ContentRecord Placement = [];
    public List<(string Type, ContentRecord Fields)> Components = [];
    public List<ObjectContent> Children = [];

    /// <summary>The object's depth-first index in its file, by which references find it.</summary>
    public int Number;

    public static void Write(BinaryWriter to, List<ObjectContent> roots)
    {
        int count = 0;
        // Numbering is a separate pass, so an object further down the tree also has its final
        // number before the first record is written.
        foreach (ObjectContent root in roots)
            root.CountFrom(ref count);
        to.Write7BitEncodedInt(roots.Count);
        foreach (ObjectContent root in roots)
            root.Write(to);
    }

    public static List<ObjectContent> Read(BinaryReader from)
    {
        int count = 0;
        return ReadList(from, ref count, 0);
    }

    private void CountFrom(ref int count)
    {
        // The parent counts before its children: A with children B and D, where B has a child C,
        // gives A 0, B 1, C 2, D 3.
        Number = count++;
        foreach (ObjectContent child in Children)
            child.CountFrom(ref count);
    }

    private void Write(BinaryWriter to)
    {
        to.Write(Name);
        to.Write(Tag);
        // The layer takes the low five bits and so must lie in 0 to 31. An active rect object on
        // layer 5 is stored as 5 + 32 + 64 = 101.
        to.Write((byte)(Layer | (Active ? 32 : 0) | (IsRect ? 64 : 0)));
        Placement.Write(to);
        to.Write7BitEncodedInt(Components.Count);
        foreach (var (type, fields) in Components)
        {
            to.Write(type);
            fields.Write(to);
        }
        to.Write7BitEncodedInt(Children.Count);
        foreach (ObjectContent child in Children)
            child.Write(to);
    }

    private static List<ObjectContent> ReadList(BinaryReader from, ref int count, int depth)
    {
        List<ObjectContent> list = [];
        for (int left = from.ReadCount(); left > 0; left--)
        {
            // Initializers run in written order, so the name is read before the tag, and the
            // number is taken before any child's.
            ObjectContent o = new()
            {
                Number = count++,
                Name = from.ReadString(),
                Tag = from.ReadString(),
            };
            byte flags = from.ReadByte();
            o.Layer = flags & 31;
            o.Active = (flags & 32) != 0;
            o.IsRect = (flags & 64) != 0;
            o.Placement = ContentRecord.Read(from);
            for (int components = from.ReadCount(); components > 0; components--)
                o.Components.Add((from.ReadString(), ContentRecord.Read(from)));
            o.Children = ReadList(from, ref count, ContentReading.Deeper(depth));
            list.Add(o);
        }
        return list;
    }
}
