/// <summary>
/// Gives its object a square mesh, one unit across, that lies on the colliders of the layer "Ground". Where there is no
/// ground nearby, the mesh stays in the object's own plane.
/// </summary>
public class GroundSheet : ScriptComponent
{
    private const float CellSize = 0.6f;
    private const int MostCells = 20;

    /// <summary>
    /// How far above and below the object the ground is looked for, at least. A large sheet looks further.
    /// </summary>
    private const float LeastReach = 2f;

    private Mesh? mesh;
    private Vector3[] vertices = [];
    private Matrix4x4 laidAt;

    /// <summary>The rays are only cast again when the object has moved.</summary>
    protected override void EachLateFrame()
    {
        if (Node.LocalToWorld == laidAt)
            return;
        laidAt = Node.LocalToWorld;
        float size = MathF.Max(MathF.Abs(Node.WorldScale.X), MathF.Abs(Node.WorldScale.Z));
        int cells = Maths.Clamp((int)MathF.Ceiling(size / CellSize), 1, MostCells);
        int side = cells + 1;
        bool isResized = vertices.Length != side * side;
        if (isResized)
            vertices = new Vector3[side * side];
        Matrix4x4 toLocal = laidAt.Inverse;
        float reach = MathF.Max(LeastReach, size / 2f);
        for (int i = 0; i < vertices.Length; i++)
        {
            Vector3 flat = new((float)(i % side) / cells - 0.5f, 0f, (float)(i / side) / cells - 0.5f);
            Ray down = new(laidAt.MultiplyPoint3x4(flat) + Vector3.Up * reach, -Vector3.Up);
            bool found = Physics.Raycast(down, out RaycastHit hit, 2f * reach, TransformUtil.LAYER_TERRAIN);
            vertices[i] = found ? flat with { Y = toLocal.MultiplyPoint3x4(hit.Point).Y } : flat;
        }
        if (mesh == null)
            ((MeshFilter)Owner.GetOrAddComponent(typeof(MeshFilter))).SharedMesh = mesh = new();
        if (isResized)
            mesh.Clear();
        mesh.Vertices = vertices;
        if (isResized)
            mesh.Triangles = GridTriangles(cells);
    }

    protected override void WhenDisabled() => laidAt = default; // The ground may differ at the next use.

    protected override void WhenDestroyed() => Destroy(mesh);

    private static int[] GridTriangles(int cells)
    {
        List<int> corners = new(6 * cells * cells);
        for (int cell = 0; cell < cells * cells; cell++)
        {
            int near = cell + cell / cells;
            int far = near + cells + 1;
            corners.AddRange(near, far, far + 1, near, far + 1, near + 1);
        }
        return [.. corners];
    }
}
