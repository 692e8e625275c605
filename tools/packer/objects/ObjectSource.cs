/*
 * Builds the object trees of one scene or template, then checks the fields written in it. Compile
 * works in three steps: Object and Change build the trees and queue the written fields, List
 * records the path of each object, and a FieldChecker goes through the queue and calls Find for
 * references. References wait until the end because they may name objects written further down.
 * Ids, paths, lines and asset uses gather in the instance, so each file gets its own. Copy needs
 * no instance and duplicates a finished tree.
 */
using Stage;
using Stage.Content;

namespace Packer;

/// <summary>
/// Compiles the objects of a scene or template. In an object, lower-case names are its own properties (name, active,
/// layer, tag, id, template, changes, children); all others are component classes. Nested templates are expanded here.
/// </summary>
internal sealed class ObjectSource
{
    /// <summary>Templates that each hold others several times soon come to more than any memory.</summary>
    private const int MaxFromTemplates = 50_000;

    /// <summary>
    /// An object with its full path, such as "/Room/Door". The leading slash lets Only match whole
    /// names.
    /// </summary>
    private sealed record Scope(ObjectContent Object, string Path);

    private readonly Dictionary<ObjectContent, int> lines = [];
    private readonly Func<string, int, (ObjectContent Root, List<AssetUse> Uses)> openTemplate;
    private readonly List<Scope> all = [];
    /// <summary>
    /// Ids written in this file. Those inside a nested template stay with the source that compiled
    /// it, so using a template twice causes no clash.
    /// </summary>
    private readonly Dictionary<string, ObjectContent> ids = [];
    /// <summary>
    /// Fields as they were written, one entry per Merge, and not the merged result. Fields that
    /// came in with a template are therefore not queued again.
    /// </summary>
    private readonly List<(ObjectContent Object, Type Type, ContentRecord Fields)> toCheck = [];
    /// <summary>
    /// A running total for the file, which includes the objects that opened templates took from
    /// templates of their own.
    /// </summary>
    private int fromTemplates;

    /// <param name="openTemplate">Returns a copy of another template's objects, by its path.</param>
    public ObjectSource(Func<string, int, (ObjectContent, List<AssetUse>)> openTemplate) =>
        this.openTemplate = openTemplate;

    public List<AssetUse> Uses { get; } = [];

    /// <summary>
    /// The default name serves objects that have neither a name nor a template; one from a template
    /// keeps the template's name unless "name" replaces it.
    /// </summary>
    public List<ObjectContent> Compile(IEnumerable<ContentValue> objects, string defaultName)
    {
        List<ObjectContent> roots = [.. objects.Select(o => Object(o, defaultName))];
        // Paths are built from final names, so this waits until templates, changes and children
        // are all applied.
        foreach (ObjectContent root in roots)
            List(root, "");
        foreach (var (o, type, fields) in toCheck)
        {
            // The object is captured so that Find can resolve "" to the one that holds the field.
            FieldChecker checker = new((name, wanted, line) => Find(o, name, wanted, line));
            checker.Check(type, fields);
            Uses.AddRange(checker.Uses);
        }
        return roots;
    }

    /// <summary>Returns the line at which an object is written, or 0 if it comes from inside a template.</summary>
    public int LineOf(ObjectContent o) => lines.GetValueOrDefault(o);

    private void List(ObjectContent o, string above)
    {
        string path = above + "/" + o.Name;
        all.Add(new Scope(o, path));
        foreach (ObjectContent child in o.Children)
            List(child, path);
    }

    private ObjectContent Object(ContentValue value, string defaultName)
    {
        ContentRecord fields = Record(value, "An object");
        ObjectContent o;
        if (fields.Find("template") is { } template)
        {
            (o, List<AssetUse> uses) = openTemplate(Text(template), template.Line);
            Uses.AddRange(uses);
            // Counts the whole opened tree, root included. A template of 100 objects may be used
            // 500 times; the 501st use brings the total to 50,100 and fails.
            if ((fromTemplates += Count(o)) > MaxFromTemplates)
                throw new ContentException(
                    $"With this template the file holds over {MaxFromTemplates} objects.",
                    template.Line
                );
        }
        else
            o = new ObjectContent { Name = defaultName };
        lines[o] = value.Line;
        Change(o, fields, false);
        return o;
    }

    private static int Count(ObjectContent o) => 1 + o.Children.Sum(Count);

    /// <summary>
    /// Applies properties in the order they are written, so a later "changes" sees names and
    /// children set by earlier ones. With isChange the object already exists, and "template" is not
    /// accepted as a property but falls through to Component.
    /// </summary>
    private void Change(ObjectContent o, ContentRecord fields, bool isChange)
    {
        foreach (var (name, value) in fields)
            switch (name)
            {
                case "name":
                    o.Name = Text(value);
                    break;
                case "tag":
                    o.Tag = Text(value);
                    break;
                case "active":
                    o.Active = value.Data is bool active
                        ? active
                        : throw new ContentException("\"active\" is true or false.", value.Line);
                    break;
                case "layer":
                    o.Layer = Layer(value);
                    break;
                case "id":
                    if (!ids.TryAdd(Text(value), o))
                        throw new ContentException($"Two objects have the id \"{value.Data}\".", value.Line);
                    break;
                // Object has opened the template before this loop, so that the other properties
                // apply on top of it.
                case "template" when !isChange:
                    break;
                // Paths start below this object: "Arm/Hand" changes the child Hand of its child
                // Arm.
                case "changes":
                    foreach (var (path, change) in Record(value, "\"changes\""))
                        Change(Below(o, path, change.Line), Record(change, "A change"), true);
                    break;
                // New children go after those that came from the template.
                case "children":
                    foreach (ContentValue child in List(value, "\"children\""))
                        o.Children.Add(Object(child, "New Object"));
                    break;
                default:
                    Component(o, name, value);
                    break;
            }
    }

    /// <summary>
    /// Goes down one name at a time and takes the first child of that name. An empty path does not
    /// mean the object itself: Split gives one empty part, which is looked up as a child's name.
    /// </summary>
    private static ObjectContent Below(ObjectContent o, string path, int line)
    {
        foreach (string part in path.Split('/'))
            o =
                o.Children.Find(child => child.Name == part)
                ?? throw new ContentException($"\"{o.Name}\" has no child \"{part}\".", line);
        return o;
    }

    /// <summary>
    /// The value decides what happens: null removes the components of this class, a record changes
    /// the first one or adds it, and a list does so entry by entry.
    /// </summary>
    private void Component(ObjectContent o, string name, ContentValue value)
    {
        Type type =
            ContentTypes.Find(name) is { } found && found.IsAssignableTo(typeof(Component)) && !found.IsAbstract
                ? found
                : throw new ContentException(
                    name is [>= 'a' and <= 'z', ..]
                        ? $"An object has no \"{name}\"."
                        : $"There is no component \"{name}\".{Spelling.Suggest(name, ContentTypes.ComponentNames)}",
                    value.Line
                );
        // Node fields go to Placement rather than to the component list. Once an object is a rect
        // it stays one, and fields written under a plain node class are then checked against
        // RectNode too.
        if (type.IsAssignableTo(typeof(SceneNode)))
        {
            o.IsRect |= type == typeof(RectNode);
            Merge(o, o.Placement, o.IsRect ? typeof(RectNode) : type, value);
            return;
        }
        // A marker takes the place of the removed component instead of closing the gap. Resolved
        // references hold an index into Components, which would otherwise point at a different
        // component.
        if (value.Data is null)
        {
            o.Components = o.Components.ConvertAll(part =>
                part.Type == type.FullName ? (ObjectContent.Removed, []) : part
            );
            return;
        }
        // Several components of one class stand in a list.
        ContentValue[] parts = value.Data as ContentValue[] ?? [value];
        // The search resumes after the last match, so entry k meets the k-th existing component of
        // exactly this class. With two present and three written, two are changed and the third is
        // added. The start may equal the list's length, which FindIndex accepts and answers with
        // -1.
        int old = 0;
        foreach (ContentValue part in parts)
        {
            old = o.Components.FindIndex(old, c => c.Type == type.FullName);
            if (old < 0)
            {
                // Add may append several components, but the wanted one comes last, so its index
                // is the count minus one.
                Add(o, type);
                old = o.Components.Count - 1;
            }
            Merge(o, o.Components[old++].Fields, type, part);
        }
    }

    /// <summary>Adds a component after those it requires.</summary>
    private static void Add(ObjectContent o, Type type)
    {
        // Requirements are followed recursively, and one already met by a derived class is not
        // added again. If A requires B, adding A to an empty object gives B, then A. RectNode has
        // no entry in the list, so requiring it just sets the flag.
        foreach (
            RequiresAttribute needed in type.GetCustomAttributes(typeof(RequiresAttribute), true)
                .Cast<RequiresAttribute>()
        )
            if (needed.Component == typeof(RectNode))
                o.IsRect = true;
            else if (Place(o, needed.Component) < 0)
                Add(o, needed.Component);
        o.Components.Add((type.FullName!, []));
    }

    /// <summary>
    /// Finds the first component of this class or one derived from it, or -1. A type name that
    /// ContentTypes does not know gives null, to which IsAssignableFrom answers false.
    /// </summary>
    private static int Place(ObjectContent o, Type type) =>
        o.Components.FindIndex(part => type.IsAssignableFrom(ContentTypes.Find(part.Type)));

    /// <summary>
    /// A written field replaces the whole earlier value of that name; nested records are not
    /// combined. Writing {"B": 3} over {"A": 1, "B": 2} leaves A at 1 and B at 3. If a name is
    /// repeated in one record, the last wins.
    /// </summary>
    private void Merge(ObjectContent o, ContentRecord into, Type type, ContentValue value)
    {
        ContentRecord fields = Record(value, type.Name);
        foreach (var field in fields)
        {
            into.RemoveAll(old => old.Name == field.Name);
            into.Add(field);
        }
        toCheck.Add((o, type, fields));
    }

    /// <summary>
    /// Resolves an object reference. "" is the object itself; anything else is an id, or a unique name or path suffix.
    /// ":Class" selects a component.
    /// </summary>
    private ObjectReference Find(ObjectContent from, string name, Type type, int line)
    {
        // "Door:Light" splits into "Door" and "Light", while ":Light" has an empty first part and
        // so stays on the object itself. An id takes precedence over a name.
        string[] parts = name.Split(':');
        ObjectContent target =
            parts[0].Length == 0 ? from
            : ids.TryGetValue(parts[0], out var known) ? known
            : Only(parts[0], line);
        // The class after the colon replaces the field's own type for the rest of the search.
        if (parts.Length > 1)
            type =
                ContentTypes.Find(parts[1])
                ?? throw new ContentException($"There is no component \"{parts[1]}\".", line);
        if (type.IsAssignableFrom(typeof(SceneObject)))
            return new(target, ObjectReference.Itself);
        // The rect kind is the one node type an object may lack; other node types are accepted
        // below without a look at the target.
        if (type == typeof(RectNode) && !target.IsRect)
            throw new ContentException($"\"{target.Name}\" has no {type.Name}.", line);
        if (type.IsAssignableTo(typeof(SceneNode)))
            return new(target, ObjectReference.Node);
        // The reference stores this position in the target's Components, which is why their order
        // must not change afterwards.
        int place = Place(target, type);
        return place >= 0
            ? new(target, place)
            : throw new ContentException($"\"{target.Name}\" has no {type.Name}.", line);
    }

    private ObjectContent Only(string name, int line)
    {
        // The added slash stops partial names: "Door" matches "/Room/Door" but not
        // "/Room/BackDoor".
        var found = all.Where(scope => scope.Path.EndsWith("/" + name, StringComparison.Ordinal)).ToList();
        // A root object has no longer path to tell it apart, so an exact match wins: with "/Door"
        // and "/Room/Door", "Door" means the first.
        if (found.Count > 1 && found.Find(scope => scope.Path == "/" + name) is { } exact)
            return exact.Object;
        return found.Count == 1
            ? found[0].Object
            : throw new ContentException(
                found.Count == 0
                    ? $"There is no object \"{name}\" in this file."
                    : $"Several objects end in \"{name}\": give one an id.",
                line
            );
    }

    /// <summary>
    /// Takes a number or a name. An unknown name gives a negative number, so the range check from 0
    /// to 31 refuses it as well.
    /// </summary>
    private static int Layer(ContentValue value)
    {
        long layer = value.Data is long number ? number : Layers.NameToLayer(Text(value));
        return layer is >= 0 and < 32
            ? (int)layer
            : throw new ContentException($"There is no layer {value.Data}.", value.Line);
    }

    /// <summary>
    /// Like Record and List below, turns a value of the wrong kind, null included, into an error at
    /// its own line.
    /// </summary>
    internal static string Text(ContentValue value) =>
        value.Data as string ?? throw new ContentException("A text belongs here.", value.Line);

    internal static ContentRecord Record(ContentValue value, string what) =>
        value.Data as ContentRecord ?? throw new ContentException($"{what} is a record.", value.Line);

    internal static ContentValue[] List(ContentValue value, string what) =>
        value.Data as ContentValue[] ?? throw new ContentException($"{what} is a list.", value.Line);

    /// <summary>
    /// Names are compared with regard to case, and the first one not in the list is reported.
    /// </summary>
    internal static void AllowOnly(ContentRecord fields, string what, params string[] names)
    {
        foreach (var (name, value) in fields)
            if (!names.Contains(name))
                throw new ContentException($"{what} has no \"{name}\".", value.Line);
    }

    /// <summary>Returns a deep copy, with internal references remapped to the copy.</summary>
    public static ObjectContent Copy(ObjectContent root)
    {
        // Compares by identity, so that two objects with the same content keep separate copies.
        Dictionary<ObjectContent, ObjectContent> copies = new(ReferenceEqualityComparer.Instance);
        ObjectContent copy = CopyShape(root, copies);
        // Fields are copied in a second pass, because a reference may point at any object of the
        // tree and its copy must exist by then.
        foreach (var (from, to) in copies)
        {
            to.Placement = CopyFields(from.Placement, copies);
            to.Components = [.. from.Components.Select(part => (part.Type, CopyFields(part.Fields, copies)))];
        }
        return copy;
    }

    private static ObjectContent CopyShape(ObjectContent from, Dictionary<ObjectContent, ObjectContent> copies)
    {
        ObjectContent to = new()
        {
            Name = from.Name,
            Tag = from.Tag,
            Active = from.Active,
            Layer = from.Layer,
            IsRect = from.IsRect,
        };
        copies.Add(from, to);
        to.Children = [.. from.Children.Select(child => CopyShape(child, copies))];
        return to;
    }

    private static ContentRecord CopyFields(ContentRecord fields, Dictionary<ObjectContent, ObjectContent> copies)
    {
        ContentRecord copy = [];
        copy.AddRange(fields.Select(field => (field.Name, CopyValue(field.Value, copies))));
        return copy;
    }

    /// <summary>
    /// Lists and records are rebuilt down to their leaves, while plain data is carried over as it
    /// is. A reference must point inside the copied tree, or the lookup in copies throws.
    /// </summary>
    private static ContentValue CopyValue(ContentValue value, Dictionary<ObjectContent, ObjectContent> copies) =>
        new(
            value.Data switch
            {
                ContentValue[] list => list.Select(item => CopyValue(item, copies)).ToArray(),
                ContentRecord record => CopyFields(record, copies),
                ObjectReference reference => reference with { Target = copies[reference.Target] },
                var data => data,
            },
            value.Line
        );
}
