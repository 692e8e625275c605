namespace Stage;

// The meshes of ready-made objects.
public sealed partial class Mesh
{
    private const int Sides = 24;

    /// <param name="Out">The part of the normal that points away from the axis.</param>
    private readonly record struct Ring(float Radius, float Y, float Out, float Up);

    internal static Mesh Of(SceneShape shape)
    {
        Mesh mesh = shape switch
        {
            SceneShape.Cube => Cube(),
            SceneShape.Sphere => Revolved(Arc(-0.5f, 0.5f, 0f)),
            SceneShape.Capsule => Revolved([.. Arc(-0.5f, 0f, -0.5f), .. Arc(0f, 0.5f, 0.5f)]),
            SceneShape.Cylinder => Revolved([
                new(0f, -1f, 0f, -1f),
                new(0.5f, -1f, 0f, -1f),
                new(0.5f, -1f, 1f, 0f),
                new(0.5f, 1f, 1f, 0f),
                new(0.5f, 1f, 0f, 1f),
                new(0f, 1f, 0f, 1f),
            ]),
            SceneShape.Plane => Grid(10),
            SceneShape.Quad => Quad(),
            _ => throw new ArgumentException($"There is no shape {shape}."),
        };
        if (mesh.Tangents.Length == 0)
            mesh.RecalculateTangents();
        mesh.Name = shape.ToString();
        return mesh;
    }

    private static Mesh Cube()
    {
        Mesh side = Quad();
        Mesh cube = new();
        Vector3[] turns = [new(0, 0, 0), new(0, 90, 0), new(0, 180, 0), new(0, 270, 0), new(90, 0, 0), new(-90, 0, 0)];
        cube.CombineMeshes([
            .. turns
                .Select(Quaternion.Euler)
                .Select(turn => new MeshCombine
                {
                    Mesh = side,
                    Transform = Matrix4x4.Trs(turn * new Vector3(0, 0, -0.5f), turn, Vector3.One),
                }),
        ]);
        return cube;
    }

    /// <summary>A level square of as many units and cells a side, so that lamps can light its middle.</summary>
    private static Mesh Grid(int cells)
    {
        int row = cells + 1;
        (int X, int Z)[] points = [.. Enumerable.Range(0, row * row).Select(i => (i % row, i / row))];
        return new()
        {
            Vertices = [.. points.Select(p => new Vector3(p.X - cells * 0.5f, 0, p.Z - cells * 0.5f))],
            Normals = [.. points.Select(_ => Vector3.Up)],
            Uv = [.. points.Select(p => new Vector4((float)p.X / cells, (float)p.Z / cells, 0, 0))],
            Triangles =
            [
                .. points
                    .Where(p => p.X < cells && p.Z < cells)
                    .Select(p => p.Z * row + p.X)
                    .SelectMany(i => new[] { i, i + row, i + row + 1, i, i + row + 1, i + 1 }),
            ],
        };
    }

    /// <summary>Returns rings on a sphere of radius 0.5, between two heights that count from its centre.</summary>
    private static Ring[] Arc(float from, float to, float center)
    {
        const int rings = 12;
        float first = MathF.Asin(from * 2f);
        float last = MathF.Asin(to * 2f);
        int steps = (int)MathF.Round(rings * (last - first) / MathF.PI);
        return
        [
            .. Enumerable
                .Range(0, steps + 1)
                .Select(i => MathF.SinCos(first + (last - first) * i / steps))
                .Select(at => new Ring(MathF.Max(0f, at.Cos * 0.5f), center + at.Sin * 0.5f, at.Cos, at.Sin)),
        ];
    }

    /// <summary>Turns an outline around the y axis. Its rings go from the bottom to the top.</summary>
    private static Mesh Revolved(Ring[] rings)
    {
        const int row = Sides + 1;
        var points = rings
            .SelectMany(
                (ring, i) =>
                    Enumerable
                        .Range(0, row)
                        .Select(side =>
                        {
                            var (sin, cos) = MathF.SinCos((float)side / Sides * MathF.Tau);
                            return (
                                Ring: ring,
                                Out: new Vector3(sin, 0, -cos),
                                U: (float)side / Sides,
                                V: (float)i / (rings.Length - 1)
                            );
                        })
            )
            .ToArray();
        List<int> triangles = [];
        for (int i = 0; i + 1 < rings.Length; i++)
        for (int first = i * row; first < i * row + Sides; first++)
        {
            if (rings[i].Radius == rings[i + 1].Radius && rings[i].Y == rings[i + 1].Y)
                continue; // a sharp edge
            if (rings[i + 1].Radius > 1e-6f)
                triangles.AddRange([first, first + row, first + row + 1]);
            if (rings[i].Radius > 1e-6f)
                triangles.AddRange([first, first + row + 1, first + 1]);
        }
        return new()
        {
            Vertices = [.. points.Select(p => p.Out * p.Ring.Radius + Vector3.Up * p.Ring.Y)],
            Normals = [.. points.Select(p => p.Out * p.Ring.Out + Vector3.Up * p.Ring.Up)],
            Uv = [.. points.Select(p => new Vector4(p.U, p.V, 0, 0))],
            Triangles = [.. triangles],
        };
    }
}
