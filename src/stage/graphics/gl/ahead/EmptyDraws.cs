namespace Stage.Graphics.Gl;

/// <summary>
/// Makes a draw of any kind with a triangle that covers nothing, so that the driver makes the machine code or loads it
/// from its cache.
/// </summary>
internal sealed class EmptyDraws(GlDevice device)
{
    private readonly Dictionary<TextureKind, Texture> textures = [];
    private readonly Dictionary<VertexParts, DrawCall> shapes = [];

    /// <summary>Returns false if the shader has no such pass, or does not compile any more.</summary>
    public bool Draw(DrawKind kind, Shader shader)
    {
        SceneMaterial material = new(shader);
        // By ID, because setting one by a name that the shader has lost gives a hint, which is meant for scripts.
        foreach (var (name, texture) in kind.Textures)
            material.SetTexture(Shader.PropertyToId(name), For(texture));
        DrawCall call = ShapeOf(kind.Vertices);
        call.Material = material;
        call.Pass = kind.Pass;
        call.Clip = kind.IsClipped ? default(Rect) : null;
        RenderTexture screen = device.World.Screen;
        RenderTexture? target = TargetFor(kind.Target);
        device.SetTarget(target == null ? screen : target, TargetFor(kind.Second), TargetFor(kind.Depth));
        device.World.ShadersEncode = kind.Encodes;
        bool isDrawn = device.TryDraw(call, kind.Keywords, kind.State);
        device.World.ShadersEncode = false;
        device.SetTarget(screen);
        return isDrawn;
    }

    private RenderTexture? TargetFor(TextureKind? kind) => kind is null ? null : (RenderTexture)For(kind);

    private Texture For(TextureKind kind)
    {
        if (!textures.TryGetValue(kind, out Texture? texture))
            textures[kind] = texture = kind.Create();
        // The quality may sharpen textures, which the kind's bias already includes.
        texture.MipmapBias += kind.MipmapBias - device.SharpnessOf(texture).MipmapBias;
        return texture;
    }

    private DrawCall ShapeOf(VertexParts parts)
    {
        if (!shapes.TryGetValue(parts, out DrawCall shape))
            shapes[parts] = shape = CreateShape(parts);
        return shape;
    }

    private static DrawCall CreateShape(VertexParts parts)
    {
        if (parts.HasFlag(VertexParts.Canvas))
            return new()
            {
                Canvas = new()
                {
                    Vertices = new UiVertex[3],
                    VertexCount = 3,
                    Indices = new int[3],
                    IndexCount = 3,
                },
                IndexCount = 3,
            };
        if (parts.HasFlag(VertexParts.Quads))
        {
            DynamicGeometry quads = new();
            quads.AddQuads(1).Clear();
            if (parts.HasFlag(VertexParts.CustomData))
                quads.AddCustomData(1, default, default);
            return new() { Geometry = quads };
        }
        T[] If<T>(VertexParts part) => parts.HasFlag(part) ? new T[3] : [];
        return new()
        {
            Mesh = new()
            {
                Vertices = new Vector3[3],
                Normals = If<Vector3>(VertexParts.Normals),
                Tangents = If<Vector4>(VertexParts.Tangents),
                Colors = If<Color32>(VertexParts.Colors),
                Uv = If<Vector4>(VertexParts.Uv),
                Uv2 = If<Vector4>(VertexParts.Uv2),
                Uv3 = If<Vector4>(VertexParts.Uv3),
                Uv4 = If<Vector4>(VertexParts.Uv4),
                BoneWeights = If<BoneWeight>(VertexParts.Bones),
                Triangles = new int[3],
            },
        };
    }
}
