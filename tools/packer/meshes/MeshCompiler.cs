/*
 * Reads a mesh's record, has MeshBuilder assemble its shapes, and packs the result. Compile serves
 * the mesh's own file, and Open serves sources that need the mesh of another; both go through
 * Build. Build reads the shapes once plainly and once more for each blend shape that changes them,
 * then hands the builder each shape with its variants. It also alters the record it is given, so
 * the record must be packed after the build.
 */
using Stage;
using Stage.Assets;
using Stage.Content;

namespace Packer;

/// <summary>Compiles a mesh that is put together from shapes, which may be bound to a skeleton.</summary>
internal static class MeshCompiler
{
    public static IEnumerable<PackedAsset> Compile(AssetCompiler compiler, SourceFile source, ContentRecord fields)
    {
        // Without shapes there is nothing to build, and the record is packed with an empty
        // payload.
        if (fields.Find("Shapes") is null)
            return [AssetCompiler.Pack(source, typeof(Mesh), fields, [])];
        // This must come before the packing, because Build removes the source fields and adds the
        // bone names.
        byte[] bytes = MeshFile.Write(Build(compiler, fields));
        return [AssetCompiler.Pack(source, typeof(Mesh), fields, bytes)];
    }

    /// <summary>Builds the mesh of that name for a source that copies it.</summary>
    public static Mesh Open(AssetCompiler compiler, string name)
    {
        string path = name + AssetCompiler.DataEnding;
        try
        {
            return
                compiler.Exists(path)
                && compiler.ReadJson(path).Data is ContentRecord fields
                && fields.Find("Shapes") is not null
                ? Build(compiler, fields)
                : throw new ContentException("There is no such file with \"Shapes\".", 1);
        }
        catch (ContentException error)
        {
            throw new ContentException($"\"{name}\" is no valid mesh. {error.Message}", 1);
        }
    }

    /// <summary>Builds the mesh, and leaves only the fields of the asset itself in the record.</summary>
    private static Mesh Build(AssetCompiler compiler, ContentRecord fields)
    {
        Skeleton? skeleton = Skeleton.Of(compiler, fields);
        ContentValue written = ShapeList.Take(compiler, fields, ".asset.json");
        MeshShape[] shapes = ReadShapes(written);
        ContentRecord changes = fields.Find("BlendShapes") is { } blends
            ? ObjectSource.Record(blends, "\"BlendShapes\"")
            : [];
        // A blend shape has one of two forms. A list holds strokes for the whole mesh and is read
        // here; a record holds changes to named shapes and is read by Changed.
        MeshBuilder builder = new(
            skeleton,
            ReadSculpt(fields.Find("Sculpt")),
            [
                .. changes.Select(blend =>
                    (blend.Name, ReadSculpt(blend.Value.Data is ContentValue[] ? blend.Value : null))
                ),
            ]
        );
        // The outer index is the blend shape, in the order of the names given to the builder, and
        // the inner one is the shape. Add needs one column of this table.
        MeshShape?[][] variants = [.. changes.Select(blend => Changed(written, shapes, blend.Value))];
        for (int i = 0; i < shapes.Length; i++)
            builder.Add(shapes[i], [.. variants.Select(variant => variant[i])]);
        // The fields can go only now that they have been read.
        fields.RemoveAll(field => field.Name is "Sculpt" or "Skeleton" or "BlendShapes");
        if (skeleton is not null)
            fields.Add((nameof(Mesh.BoneNames), Written.Value(skeleton.Bones.Select(bone => bone.Name))));
        return builder.Build();
    }

    private static SculptStroke[] ReadSculpt(ContentValue? written) =>
        written is null ? [] : AssetCompiler.ReadShapes<SculptStroke>(written);

    private static MeshShape[] ReadShapes(ContentValue written)
    {
        MeshShape[] shapes = AssetCompiler.ReadShapes<MeshShape>(written);
        // The shapes are in the order of the written list, so each gets the line that later errors
        // report.
        foreach (var (shape, value) in shapes.Zip((ContentValue[])written.Data!))
            shape.Line = value.Line;
        return shapes;
    }

    /// <summary>
    /// Returns the shapes with the fields that one blend shape changes, and null for those it leaves alone.
    /// </summary>
    private static MeshShape?[] Changed(ContentValue written, MeshShape[] shapes, ContentValue blend)
    {
        var changed = new MeshShape?[shapes.Length];
        if (blend.Data is ContentValue[])
            return changed;
        foreach (var (name, fields) in ObjectSource.Record(blend, "A blend shape"))
        {
            // Several shapes may share a name, and the change then applies to each of them.
            int[] named = [.. Enumerable.Range(0, shapes.Length).Where(i => shapes[i].Name == name)];
            if (named.Length == 0)
                throw new ContentException($"There is no shape named \"{name}\".", fields.Line);
            foreach (int i in named)
            {
                // The shape is read afresh, so that laying the changed fields over it leaves the
                // base shape untouched. Fields that the blend shape omits keep their base values.
                MeshShape copy = changed[i] = AssetCompiler.Read<MeshShape>(((ContentValue[])written.Data!)[i]);
                ValueReader.Read(fields, typeof(MeshShape), new FieldChecker(), copy);
                copy.Line = fields.Line;
            }
        }
        return changed;
    }
}
