using Stage;

namespace Packer;

/// <summary>A terrain, and where its corner lies in the coordinates of the sources that stand on it.</summary>
internal sealed record PlacedTerrain(TerrainData Data, Vector3 Corner)
{
    /// <summary>Returns an authored (x, z) as counted from the corner.</summary>
    public Vector2 FromCorner(Vector2 place) => place - new Vector2(Corner.X, Corner.Z);

    /// <summary>Returns the point of the ground at an authored (x, z), in the same coordinates.</summary>
    public Vector3 GroundAt(Vector2 place) => Tuft.GroundAt(Data, FromCorner(place)) + Corner;

    /// <summary>Returns how much of a layer shows at an authored (x, z), from 0 to 1.</summary>
    public float ShareOf(int layer, Vector2 place)
    {
        Vector2 at = FromCorner(place);
        return Data.GetLayerWeights((int)MathF.Round(at.X / Data.CellSize.X), (int)MathF.Round(at.Y / Data.CellSize.Y))[
            layer
        ];
    }
}
