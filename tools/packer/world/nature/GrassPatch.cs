using Stage;

namespace Packer;

/// <summary>Where a tuft stands.</summary>
/// <param name="Reach">The distance from the camera at which it has sunk into the ground.</param>
internal readonly record struct Tuft(TerrainData Terrain, Vector2 Place, float Reach, Color Foot)
{
    public Vector3 Normal => Terrain.GetInterpolatedNormal(Place.X / Terrain.Size.X, Place.Y / Terrain.Size.Z);

    public static Vector3 GroundAt(TerrainData terrain, Vector2 place) =>
        new(place.X, terrain.GetInterpolatedHeight(place.X / terrain.Size.X, place.Y / terrain.Size.Z), place.Y);
}

/// <summary>
/// Merges tufts into one mesh for the shader "Stage/Grass", which describes the vertices. Their normal is the ground's,
/// so that a blade's foot is lit like the ground around it.
/// </summary>
internal sealed class GrassPatch
{
    private const float BladeWidth = 0.075f;
    private const float StemWidth = 0.025f;
    private const float FlowerRadius = 0.055f;
    private const int Petals = 5;

    private readonly List<Corner> corners = [];
    private readonly List<Vector4> spreads = [];
    private readonly List<int> triangles = [];

    /// <summary>The greatest reach of its tufts.</summary>
    public float Reach { get; private set; }

    /// <param name="root">From the tuft's centre to the blade's root.</param>
    /// <param name="tip">From the root to the tip.</param>
    public void AddBlade(Tuft tuft, Vector3 root, Vector3 tip, Color color, float width = BladeWidth)
    {
        Vector3 ground = Tuft.GroundAt(tuft.Terrain, tuft.Place + new Vector2(root.X, root.Z));
        triangles.AddRange(
            Add(tuft, ground, tip, new(-width / 2f, 0, 0, 0), tuft.Foot),
            Add(tuft, ground, tip, new(0, 0, 1, 0), color),
            Add(tuft, ground, tip, new(width / 2f, 0, 0, 0), tuft.Foot)
        );
    }

    public void AddFlower(Tuft tuft, Vector3 head, Color stem, Color color)
    {
        AddBlade(tuft, Vector3.Zero, head, stem, StemWidth);
        Vector3 ground = Tuft.GroundAt(tuft.Terrain, tuft.Place);
        int first = corners.Count;
        for (int i = 0; i < Petals; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.Tau * i / Petals);
            int corner = Add(tuft, ground, head, new(sin * FlowerRadius, cos * FlowerRadius * 0.8f, 1, 0), color);
            if (i >= 2)
                triangles.AddRange(first, corner - 1, corner);
        }
    }

    public Mesh Build() =>
        new()
        {
            Vertices = [.. corners.Select(corner => corner.Position)],
            Normals = [.. corners.Select(corner => corner.Normal)],
            Uv = [.. corners.Select(corner => corner.Uv)],
            Uv2 = [.. spreads],
            Colors = [.. corners.Select(corner => corner.Color)],
            Triangles = [.. triangles],
        };

    private int Add(Tuft tuft, Vector3 root, Vector3 tip, Vector4 spread, Color color)
    {
        Reach = MathF.Max(Reach, tuft.Reach);
        corners.Add(new(root + tip * spread.Z, tuft.Normal, new(tip.X, tip.Y, tip.Z, tuft.Reach), color));
        spreads.Add(spread);
        return corners.Count - 1;
    }
}
