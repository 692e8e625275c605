using Stage.Content;

namespace Packer;

/// <summary>
/// Expands the "Shapes" of a mesh or picture. An entry with "Include" stands for the shapes of another file, and a
/// shape's "Style" for the fields of that name in "Styles". The including file's styles override the included ones.
/// </summary>
internal static class ShapeList
{
    private const int MaxDepth = 16;
    private const int MaxShapes = 10_000;

    /// <summary>The style that applies to every shape, below the shape's own.</summary>
    private const string DefaultStyle = "default";

    /// <summary>Removes "Shapes" and "Styles" from the fields, and returns the list of plain shapes.</summary>
    /// <param name="ending">The ending of the files that may be included.</param>
    public static ContentValue Take(AssetCompiler compiler, ContentRecord fields, string ending)
    {
        ContentValue shapes = fields.Find("Shapes")!;
        ContentValue[] expanded = [.. Expand(compiler, fields, ending, [], 0).Take(MaxShapes + 1)];
        if (expanded.Length > MaxShapes)
            throw new ContentException($"With the included files these are over {MaxShapes} shapes.", shapes.Line);
        fields.RemoveAll(field => field.Name is "Shapes" or "Styles");
        return new(expanded, shapes.Line);
    }

    private static IEnumerable<ContentValue> Expand(
        AssetCompiler compiler,
        ContentRecord fields,
        string ending,
        ContentRecord outerStyles,
        int depth
    )
    {
        ContentRecord own = fields.Find("Styles") is { } written ? ObjectSource.Record(written, "\"Styles\"") : [];
        ContentRecord styles = [.. own, .. outerStyles];
        foreach (ContentValue value in ObjectSource.List(fields.Find("Shapes") ?? new(null, 1), "\"Shapes\""))
        {
            ContentRecord shape = ObjectSource.Record(value, "A shape");
            if (shape.Find("Include") is not { } name)
            {
                yield return new(Styled(shape, styles), value.Line);
                continue;
            }
            ObjectSource.AllowOnly(shape, "An include", "Include");
            string path = ObjectSource.Text(name) + ending;
            if (!compiler.Exists(path))
                throw new ContentException($"There is no file \"{path}\" to include.", name.Line);
            if (depth == MaxDepth)
                throw new ContentException("The file includes itself.", name.Line);
            ContentRecord included = ObjectSource.Record(compiler.ReadJson(path), "An included file");
            foreach (ContentValue inner in Expand(compiler, included, ending, styles, depth + 1))
                yield return inner;
        }
    }

    private static ContentRecord Styled(ContentRecord shape, ContentRecord styles)
    {
        ContentValue? style = shape.Find("Style");
        string name = style is null ? DefaultStyle : ObjectSource.Text(style);
        if (style is not null && styles.Find(name) is null)
            throw new ContentException($"There is no style \"{name}\".", style.Line);
        var fields = FieldsOf(DefaultStyle).Concat(FieldsOf(name)).Concat(shape.Where(field => field.Name != "Style"));
        return [.. fields.GroupBy(field => field.Name, (_, values) => values.Last())];

        IEnumerable<(string Name, ContentValue Value)> FieldsOf(string wanted) =>
            styles
                .Where(entry => entry.Name == wanted)
                .SelectMany(entry => ObjectSource.Record(entry.Value, "A style"));
    }
}
