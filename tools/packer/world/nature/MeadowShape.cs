using Stage;
using Stage.Content;

namespace Packer;

/// <summary>The authored form of a meadow: tufts of grass and flowers, scattered over one layer of a terrain.</summary>
[Serializable]
internal sealed class MeadowShape
{
    private const int MaxTufts = 100_000;
    private const int BladesPerTuft = 5;

    /// <summary>The side of the squares that are merged into one mesh and culled as one, in metres.</summary>
    private const float PatchSize = 8f;

    /// <summary>
    /// The share of the tufts that show up to <see cref="Reach"/>. The others end at about half of it.
    /// </summary>
    private const float FarShare = 0.3f;

    /// <summary>Circles as (x, z, radius), from the terrain's corner. Without any, the whole terrain is used.</summary>
    public Vector3[] Areas { get; set; } = [];

    /// <summary>The terrain layer on which the grass grows, counted from 0.</summary>
    public int Layer { get; set; }

    /// <summary>Nothing grows on ground lower than this.</summary>
    public float Above { get; set; } = float.MinValue;

    /// <summary>Tufts to a square metre.</summary>
    public float Density { get; set; } = 6f;
    public float Height { get; set; } = 0.55f;

    /// <summary>The distance from the camera at which the last tufts have sunk into the ground.</summary>
    public float Reach { get; set; } = 50f;

    /// <summary>The colours of the tips, which change from one to the next in drifts.</summary>
    public Color[] Colors { get; set; } = [new(0.45f, 0.68f, 0.28f), new(0.72f, 0.79f, 0.36f)];

    /// <summary>The colour at the roots, or null for that of the terrain layer.</summary>
    public Color? Foot { get; set; }
    public Color[] Flowers { get; set; } = [];

    /// <summary>The share of the tufts that have a flower.</summary>
    public float Bloom { get; set; } = 0.15f;

    /// <summary>Returns the same patches in every run.</summary>
    public IEnumerable<GrassPatch> Grow(TerrainData terrain)
    {
        if (!(Density > 0f && Height > 0f && Reach > 0f) || Colors is not [_, ..] || Areas is null || Flowers is null)
            throw new ContentException(
                "A meadow needs \"Colors\", and a positive \"Density\", \"Height\" and \"Reach\".",
                1
            );
        if ((uint)Layer >= Math.Max(terrain.Layers.Length, 1))
            throw new ContentException("\"Layer\" counts the terrain's \"Layers\" from 0.", 1);
        Color foot = Foot ?? terrain.Layers.ElementAtOrDefault(Layer)?.Color ?? Color.White;
        System.Random random = new(Layer + (int)(Height * 1000f));
        Dictionary<(int X, int Z, bool IsFar), GrassPatch> patches = [];
        int tufts = 0;
        foreach (Vector2 place in Places(terrain, random))
        {
            float vigour = Vigour(terrain, place);
            if (random.NextSingle() >= vigour)
                continue;
            if (++tufts > MaxTufts)
                throw new ContentException($"A meadow has at most {MaxTufts} tufts. Give it smaller \"Areas\".", 1);
            bool isFar = random.NextSingle() < FarShare;
            var key = ((int)(place.X / PatchSize), (int)(place.Y / PatchSize), isFar);
            if (!patches.TryGetValue(key, out GrassPatch? patch))
                patches[key] = patch = new();
            float reach = Reach * (isFar ? random.Between(0.65f, 1f) : random.Between(0.35f, 0.6f));
            Plant(patch, new(terrain, place, reach, foot), vigour, random);
        }
        return tufts > 0 ? patches.Values : throw new ContentException("No grass grows with these settings.", 1);
    }

    /// <summary>
    /// Returns one random point in each square of a grid, which covers the ground without bald spots.
    /// </summary>
    private IEnumerable<Vector2> Places(TerrainData terrain, System.Random random)
    {
        Vector2 min = Vector2.Zero;
        Vector2 max = new(terrain.Size.X, terrain.Size.Z);
        if (Areas.Length > 0)
        {
            min = Vector2.Max(min, new(Areas.Min(area => area.X - area.Z), Areas.Min(area => area.Y - area.Z)));
            max = Vector2.Min(max, new(Areas.Max(area => area.X + area.Z), Areas.Max(area => area.Y + area.Z)));
        }
        float step = 1f / MathF.Sqrt(Density);
        for (int z = 0; z + 1 <= (max.Y - min.Y) / step; z++)
        for (int x = 0; x + 1 <= (max.X - min.X) / step; x++)
            yield return min + new Vector2(x + random.NextSingle(), z + random.NextSingle()) * step;
    }

    /// <summary>
    /// Returns how well grass grows at a place, from 0 to 1. It gets thinner and lower towards every edge.
    /// </summary>
    private float Vigour(TerrainData terrain, Vector2 place)
    {
        float inside = Areas.Length == 0 ? 1f : 0f;
        foreach (Vector3 area in Areas)
            inside = MathF.Max(inside, 4f * (1f - Vector2.Distance(place, new(area.X, area.Y)) / area.Z));
        if (inside <= 0f)
            return 0f;
        int x = (int)MathF.Round(place.X / terrain.CellSize.X);
        int z = (int)MathF.Round(place.Y / terrain.CellSize.Y);
        float soil = 2.5f * terrain.GetLayerWeights(x, z)[Layer] - 1.25f;
        float dry = (Tuft.GroundAt(terrain, place).Y - Above) * 5f;
        return Maths.Clamp01(inside) * Maths.Clamp01(soil) * Maths.Clamp01(dry);
    }

    private void Plant(GrassPatch patch, Tuft tuft, float vigour, System.Random random)
    {
        float lushness = TerrainShape.Bumps(tuft.Place / 4f);
        float height = Height * (0.5f + 0.5f * vigour) * (0.45f + 1.1f * lushness);
        float drift = Maths.Clamp01(2.2f * TerrainShape.Bumps(tuft.Place / 9f + new Vector2(31f, 17f)) - 0.6f);
        float firstAngle = random.Between(0f, MathF.Tau);
        for (int i = 0; i < BladesPerTuft; i++)
        {
            float angle = firstAngle + MathF.Tau * (i + random.NextSingle()) / BladesPerTuft;
            Vector3 outwards = new(MathF.Cos(angle), 0f, MathF.Sin(angle));
            Vector3 lean = Vector3.Up + outwards * random.Between(0.05f, 0.5f);
            Color tip = Gradient(drift + random.Between(-0.2f, 0.2f));
            patch.AddBlade(
                tuft,
                outwards * random.Between(0.04f, 0.2f),
                lean * (height * random.Between(0.6f, 1.1f)),
                tip
            );
        }
        // Flowers stand in clusters, each mostly of one kind.
        float cluster =
            2f * TerrainStroke.Smooth(4f * TerrainShape.Bumps(tuft.Place / 5f + new Vector2(7f, 53f)) - 1.5f);
        if (Flowers.Length == 0 || random.NextSingle() >= Bloom * cluster)
            return;
        float kind = 3f * TerrainShape.Bumps(tuft.Place / 12f + new Vector2(71f, 3f)) + 0.4f * random.NextSingle();
        Vector3 head = new Vector3(random.Between(-0.2f, 0.2f), 1.1f, random.Between(-0.2f, 0.2f)) * height;
        patch.AddFlower(tuft, head, Gradient(drift), Flowers[(int)(kind * Flowers.Length) % Flowers.Length]);
    }

    private Color Gradient(float share)
    {
        float at = Maths.Clamp01(share) * (Colors.Length - 1);
        return Color.Lerp(Colors[(int)at], Colors[(int)MathF.Ceiling(at)], at % 1f);
    }
}
