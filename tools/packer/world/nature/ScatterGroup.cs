using Stage;
using Stage.Content;

namespace Packer;

/// <summary>The things of one kind in a scatter, and where they stand: at given places, or strewn over areas.</summary>
[Serializable]
internal sealed class ScatterGroup
{
    private const int MaxCopies = 20_000;

    /// <summary>Each copy is one of these, picked at random.</summary>
    public string[] Meshes { get; set; } = [];

    /// <summary>Single copies, as x and z, then optionally the heading in degrees and the scale.</summary>
    public float[][] At { get; set; } = [];

    /// <summary>Circles as (x, z, radius) over which copies are strewn, thinning out towards the edge.</summary>
    public Vector3[] Areas { get; set; } = [];

    /// <summary>Circles that stay clear.</summary>
    public Vector3[] Except { get; set; } = [];

    /// <summary>The mean distance between strewn copies.</summary>
    public float Spacing { get; set; } = 5f;

    /// <summary>The terrain layers on which copies are strewn. Without any, all are used.</summary>
    public int[] Layers { get; set; } = [];

    /// <summary>Nothing is strewn on ground lower than this.</summary>
    public float Above { get; set; } = float.MinValue;

    /// <summary>The least and the greatest scale.</summary>
    public Vector2 Scale { get; set; } = Vector2.One;

    /// <summary>How much brighter or darker a copy may be, as a share of its colour.</summary>
    public float Shade { get; set; }

    /// <summary>
    /// Another number places the copies anew. Without one it is the group's place in the list, counted from 0.
    /// </summary>
    public int? Seed { get; set; }

    /// <summary>The radius of an upright collider in each copy at scale 1, or 0 for none.</summary>
    public float Trunk { get; set; }

    /// <summary>Returns the placement of each copy.</summary>
    public List<Matrix4x4> Place(PlacedTerrain terrain, System.Random random)
    {
        if (Meshes is not [_, ..] || At is null || Areas is null || Except is null || !(Spacing > 0f))
            throw new ContentException("A group needs \"Meshes\" and a positive \"Spacing\".", 1);
        if (Layers is null || Layers.Any(layer => (uint)layer >= TerrainData.MaxLayers))
            throw new ContentException("\"Layers\" counts the terrain's \"Layers\" from 0.", 1);
        if (At.Any(place => place is not { Length: >= 2 and <= 4 }))
            throw new ContentException("A place is x and z, then optionally a heading and a scale.", 1);
        List<Matrix4x4> copies = [];
        foreach (float[] place in At.Concat(Strew(terrain, random)))
        {
            float heading = place.Length > 2 ? place[2] : random.Between(0f, 360f);
            float scale = place.Length > 3 ? place[3] : random.Between(Scale.X, Scale.Y);
            Vector3 foot = terrain.GroundAt(new(place[0], place[1]));
            copies.Add(Matrix4x4.Trs(foot, Quaternion.Euler(0f, heading, 0f), Vector3.One * scale));
        }
        return copies.Count > 0 ? copies : throw new ContentException($"No \"{Meshes[0]}\" finds a place.", 1);
    }

    /// <summary>Tries one point in each square of a grid, away from its sides so that neighbours keep apart.</summary>
    private IEnumerable<float[]> Strew(PlacedTerrain terrain, System.Random random)
    {
        if (Areas.Length == 0)
            yield break;
        Vector2 min = new(Areas.Min(area => area.X - area.Z), Areas.Min(area => area.Y - area.Z));
        Vector2 max = new(Areas.Max(area => area.X + area.Z), Areas.Max(area => area.Y + area.Z));
        Vector2 squares = (max - min) / Spacing;
        if (!(squares.X * squares.Y <= MaxCopies))
            throw new ContentException(
                $"A group's \"Areas\" span at most {MaxCopies} times its \"Spacing\" squared.",
                1
            );
        for (int z = 0; z < squares.Y; z++)
        for (int x = 0; x < squares.X; x++)
        {
            Vector2 place =
                min + new Vector2(x + random.Between(0.15f, 0.85f), z + random.Between(0.15f, 0.85f)) * Spacing;
            if (random.NextSingle() < 4f * Inside(Areas, place) && Suits(terrain, place))
                yield return [place.X, place.Y];
        }
    }

    private bool Suits(PlacedTerrain terrain, Vector2 place)
    {
        Vector2 at = terrain.FromCorner(place);
        return MathF.Min(at.X, at.Y) >= 0f
            && at.X <= terrain.Data.Size.X
            && at.Y <= terrain.Data.Size.Z
            && Inside(Except, place) <= 0f
            && terrain.GroundAt(place).Y >= Above
            && (Layers.Length == 0 || Layers.Sum(layer => terrain.ShareOf(layer, place)) > 0.95f);
    }

    /// <summary>Returns 1 at the centre of a circle, falling to 0 at its edge and outside all of them.</summary>
    private static float Inside(Vector3[] circles, Vector2 place) =>
        circles.Aggregate(0f, (most, c) => MathF.Max(most, 1f - Vector2.Distance(place, new(c.X, c.Y)) / c.Z));
}
