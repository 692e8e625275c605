namespace Stage;

/// <summary>
/// Draws a height field with its corner at the object's position. It is split into chunks that are culled one by one,
/// and drawn with fewer triangles where that cannot be seen.
/// </summary>
public sealed class Terrain : Behaviour
{
    private readonly List<TerrainChunk> chunks = [];

    public TerrainData? Data
    {
        get;
        set
        {
            field = value;
            Rebuild();
        }
    }

    /// <summary>The material that draws the terrain, or null for a plain one of the shader "Stage/Terrain".</summary>
    public SceneMaterial? MaterialTemplate
    {
        get;
        set
        {
            field = value;
            Rebuild();
        }
    }

    public bool CastsShadows
    {
        get;
        set
        {
            field = value;
            Rebuild();
        }
    } = true;

    /// <summary>The world height of the ground at a world position, or the object's height without data.</summary>
    public float SampleHeight(Vector3 position)
    {
        Vector3 local = position - Node.Position;
        return Node.Position.Y
            + (Data == null ? 0f : Data.GetInterpolatedHeight(local.X / Data.Size.X, local.Z / Data.Size.Z));
    }

    internal static SceneMaterial CreateMaterial() => new(StageHost.Current.Graphics.Shaders.Need("Stage/Terrain"));

    private protected override void Joined() => Rebuild();

    private protected override void Left() => Rebuild();

    private void Rebuild()
    {
        chunks.ForEach(DestroyNow);
        chunks.Clear();
        if (!IsActiveAndEnabled || Data == null)
            return;
        SceneMaterial material = MaterialTemplate != null ? MaterialTemplate : CreateMaterial();
        for (int z = 0; z < Data.Cells; z += TerrainPatch.MaxCells)
        for (int x = 0; x < Data.Cells; x += TerrainPatch.MaxCells)
        {
            // The chunks share the terrain's object without being among its components, so nothing finds or clones
            // them.
            TerrainChunk chunk = new(new(Data, x, z)) { SharedMaterial = material, CastsShadows = CastsShadows };
            chunk.Owner = Owner;
            chunk.Refresh();
            chunks.Add(chunk);
        }
    }
}
