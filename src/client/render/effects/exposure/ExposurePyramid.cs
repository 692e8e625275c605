namespace OrxPostProcess;

/// <summary>
/// The layout of the atlas in which auto exposure shrinks a frame to one texel, by four in each direction a level, and
/// the mesh whose sub-meshes draw those levels.
/// </summary>
internal sealed class ExposurePyramid
{
    // The sub-meshes. After the last of them follows one for each upper level alone.
    public const int FirstLevel = 0;
    public const int AllUpperLevels = 1;
    public const int ResultTexel = 2;
    public const int WholeAtlas = 3;

    /// <summary>Entry 0 is the frame itself, and the last entry is a single texel.</summary>
    private readonly List<BufferData> entries = [];

    public ExposurePyramid(int frameWidth, int frameHeight)
    {
        entries.Add(
            new(frameWidth, frameHeight, Math.Max(8, frameWidth / 4 * 4), Math.Max(8, frameHeight / 4 * 4), 0, 0)
        );
        int x = 0;
        int y = 0;
        while (Math.Max(entries[^1].sw, entries[^1].sh) > 4)
        {
            int w = entries[^1].sw / 4;
            int h = entries[^1].sh / 4;
            entries.Add(new(w, h, ToTimesOf4(w), ToTimesOf4(h), x, y));
            // The levels go above and beside each other in turn.
            if (entries.Count % 2 == 0)
                y += entries[^1].sh;
            else
                x += entries[^1].sw;
        }
        entries.Add(new(1, 1, 1, 1, x, y));
        Mesh = CreateMeshs();
    }

    /// <summary>A level's used size, its size padded with empty texels, and its place in the atlas.</summary>
    private readonly record struct BufferData(int w, int h, int sw, int sh, int x, int y)
    {
        public Rect Used => new(x, y, w, h);
        public Rect Padded => new(x, y, sw, sh);
    }

    public (int Width, int Height) FrameSize => (entries[0].w, entries[0].h);
    public int Width => entries[1].sw;
    public int Height => entries[1].sh + entries[2].sh;
    public int UpperLevelCount => entries.Count - 2;
    public Mesh Mesh { get; }

    /// <summary>The size of a texel of the frame, and the centre of the last level.</summary>
    public Vector4 CoordParams1 =>
        new(1f / entries[0].w, 1f / entries[0].h, (entries[^1].x + 0.5f) / Width, (entries[^1].y + 0.5f) / Height);

    /// <summary>The size of a texel of the atlas, and the place of the result.</summary>
    public Vector4 CoordParams2 => new(1f / Width, 1f / Height, 1, 1);

    private static int ToTimesOf4(int size) => Math.Max(4, (size + 3) / 4 * 4);

    private Mesh CreateMeshs()
    {
        List<Vector3> positions = [];
        List<Vector4> coordinates = [];
        int[] Quad(Rect target, Rect source, float sourceWidth, float sourceHeight)
        {
            int first = positions.Count;
            for (int right = 0; right <= 1; right++)
            for (int top = 0; top <= 1; top++)
            {
                float x = (target.X + right * target.Width) / Width;
                float y = (target.Y + top * target.Height) / Height;
                positions.Add(new(x * 2f - 1f, y * 2f - 1f, 0));
                coordinates.Add(
                    new(
                        (source.X + right * source.Width) / sourceWidth,
                        (source.Y + top * source.Height) / sourceHeight,
                        0,
                        0
                    )
                );
            }
            return [first, first + 1, first + 2, first + 2, first + 1, first + 3];
        }

        Rect whole = new(0, 0, Width, Height);
        int[] firstLevel = Quad(entries[1].Used, entries[0].Padded, entries[0].w, entries[0].h);
        int[][] upper =
        [
            .. Enumerable
                .Range(2, UpperLevelCount)
                .Select(k => Quad(entries[k].Used, entries[k - 1].Padded, Width, Height)),
        ];
        int[][] subMeshes =
        [
            firstLevel,
            [.. upper.SelectMany(indices => indices)],
            Quad(new(Width - 1, Height - 1, 1, 1), entries[^2].Padded, Width, Height),
            Quad(whole, whole, Width, Height),
            .. upper,
        ];
        Mesh mesh = new()
        {
            Name = "Orx Auto Exposure",
            Vertices = [.. positions],
            Uv = [.. coordinates],
            SubMeshCount = subMeshes.Length,
        };
        for (int i = 0; i < subMeshes.Length; i++)
            mesh.SetTriangles(subMeshes[i], i);
        mesh.Upload(forget: true);
        return mesh;
    }
}
