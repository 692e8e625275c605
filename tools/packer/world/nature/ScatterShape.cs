using Stage;
using Stage.Content;

namespace Packer;

/// <summary>The authored form of a scatter: copies of meshes that stand on a terrain, merged into few draws.</summary>
[Serializable]
internal sealed class ScatterShape
{
    public ScatterGroup[] Groups { get; set; } = [];

    /// <summary>The material for each sub-mesh.</summary>
    public string[] Materials { get; set; } = [];

    /// <summary>The side of the squares that are merged into one mesh and culled as one, in metres.</summary>
    public float Patch { get; set; } = 32f;

    /// <summary>The distance from the camera beyond which a patch is not drawn, or 0 for none.</summary>
    public float Reach { get; set; }
    public bool CastsShadows { get; set; } = true;

    /// <summary>Whether the triangles are colliders too.</summary>
    public bool IsSolid { get; set; }

    /// <summary>The name of the objects' layer.</summary>
    public string OnLayer { get; set; } = "Default";

    /// <summary>
    /// Returns the same patches in every run. A change to one group leaves the others where they are.
    /// </summary>
    public IEnumerable<ScatterPatch> Place(PlacedTerrain terrain, Func<string, Mesh> openMesh)
    {
        if (Materials is not [_, ..] || Groups is not [_, ..] || Groups.Contains(null) || !(Patch > 0f))
            throw new ContentException("A scatter needs \"Materials\", \"Groups\" and a positive \"Patch\".", 1);
        Dictionary<(int X, int Z), ScatterPatch> patches = [];
        foreach (var (index, group) in Groups.Index())
        {
            System.Random random = new(group.Seed ?? index);
            List<Matrix4x4> copies = group.Place(terrain, random);
            Mesh[] meshes = [.. group.Meshes.Select(openMesh)];
            if (meshes.Any(mesh => mesh.SubMeshCount > Materials.Length))
                throw new ContentException("A scatter needs one of its \"Materials\" for each sub-mesh.", 1);
            foreach (Matrix4x4 copy in copies)
            {
                Vector3 foot = copy.MultiplyPoint3x4(Vector3.Zero);
                var key = ((int)MathF.Round(foot.X / Patch), (int)MathF.Round(foot.Z / Patch));
                if (!patches.TryGetValue(key, out ScatterPatch? patch))
                    patches[key] = patch = new();
                float brightness = 1f + group.Shade * random.Between(-1f, 1f);
                patch.Add(meshes[random.Next(meshes.Length)], copy, brightness);
                if (group.Trunk > 0f)
                    patch.Trunks.Add((foot, group.Trunk * copy.MultiplyVector(Vector3.Up).Length));
            }
        }
        return patches.Values;
    }
}
