namespace Stage.Graphics.Gl;

/// <summary>
/// Adds each kind of draw that the game makes to a list, in the order in which the game needs them. What the list has
/// already stays.
/// </summary>
internal sealed class DrawRecorder : IDisposable
{
    private readonly HashSet<string> known;
    private readonly StreamWriter list;
    private TextureKind? target;
    private TextureKind? second;
    private TextureKind? depth;
    private bool isMixed;

    public DrawRecorder(string file)
    {
        known = File.Exists(file) ? [.. File.ReadLines(file)] : [];
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        list = new(file, append: true) { AutoFlush = true };
    }

    /// <param name="screen">The target that is recorded as the screen.</param>
    public void SetTarget(RenderTexture target, RenderTexture? second, RenderTexture? depth, RenderTexture screen)
    {
        TextureKind? KindOf(RenderTexture? of) => of == null || of == screen ? null : TextureKind.OfTarget(of);
        (this.target, this.second, this.depth) = (KindOf(target), KindOf(second), KindOf(depth));
        // The screen changes for good when it is combined with other targets, and must not do so ahead of time.
        isMixed = (second != null || depth != null) && (target == screen || second == screen || depth == screen);
    }

    public void Add(in DrawCall call, GlProgram program, in RenderState state, bool encodes)
    {
        if (isMixed)
            return;
        DrawKind kind = new(
            program.Text.Name,
            program.Pass,
            program.Keywords,
            PartsOf(call),
            state with
            {
                Cull = CullMode.Off,
                Stencil = state.Stencil is { Compare: not Comparison.Disabled } stencil
                    ? stencil with
                    {
                        Reference = 0,
                    }
                    : null,
            },
            call.Clip is not null,
            encodes,
            target,
            second,
            depth,
            program.TexturesOf(call)
        );
        if (known.Add(kind.ToString()))
            list.WriteLine(kind);
    }

    private static VertexParts PartsOf(in DrawCall call)
    {
        if (call.Canvas is not null)
            return VertexParts.Canvas;
        if (call.Geometry is { } geometry)
            return VertexParts.Quads | (geometry.CustomData.IsEmpty ? 0 : VertexParts.CustomData);
        Mesh mesh = call.Mesh!;
        VertexParts If<T>(VertexParts part, T[] values) => values.Length >= mesh.VertexCount ? part : 0;
        return If(VertexParts.Normals, mesh.Normals)
            | If(VertexParts.Tangents, mesh.Tangents)
            | If(VertexParts.Colors, mesh.Colors)
            | If(VertexParts.Uv, mesh.Uv)
            | If(VertexParts.Uv2, mesh.Uv2)
            | If(VertexParts.Uv3, mesh.Uv3)
            | If(VertexParts.Uv4, mesh.Uv4)
            | If(VertexParts.Bones, mesh.BoneWeights);
    }

    public void Dispose() => list.Dispose();
}
