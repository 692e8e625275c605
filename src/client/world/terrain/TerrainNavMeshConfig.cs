/// <summary>An authoring aid that reshapes a collision mesh by hand, with one movable handle for each vertex.</summary>
public class TerrainNavMeshConfig : ScriptComponent
{
    private const float HandleSize = 0.01f;

    public SceneNode[] points = [];

    private Mesh? _mesh;
    private MeshCollider? _meshColider;

    public void Init(MeshCollider collider)
    {
        _meshColider = collider;
        _mesh = collider.SharedMesh;
        if (_mesh == null || _mesh.VertexCount == 0)
            return;
        points = Array.ConvertAll(_mesh.Vertices, vertex => CreateHandle(collider.Node.TransformPoint(vertex)));
    }

    /// <summary>
    /// Writes the handles' positions into the mesh. Returns the collider's object, or null if there is none.
    /// </summary>
    public SceneObject? Save()
    {
        if (_mesh == null || _meshColider == null)
            return null;
        SceneNode space = _meshColider.Node;
        _mesh.Vertices = Array.ConvertAll(points, point => space.InverseTransformPoint(point.Position));
        return _meshColider.Owner;
    }

    public void Clear()
    {
        _mesh = null;
        _meshColider = null;
    }

    protected override void EachGizmoPass()
    {
        if (_mesh == null)
            return;
        Gizmos.Color = Color.White;
        for (int subMesh = 0; subMesh < _mesh.SubMeshCount; subMesh++)
            foreach (int[] triangle in _mesh.GetTriangles(subMesh).Chunk(3))
                for (int i = 0; i < 3; i++)
                    Gizmos.DrawLine(points[triangle[i]].Position, points[triangle[(i + 1) % 3]].Position);
    }

    private SceneNode CreateHandle(Vector3 position)
    {
        SceneObject handle = SceneObject.CreateShape(SceneShape.Cube);
        (handle.Name, handle.Layer) = ("point", Layers.NameToLayer("UI"));
        handle.Node.SetParent(Node);
        handle.Node.LocalScale = Vector3.One * HandleSize;
        handle.Node.Position = position;
        return handle.Node;
    }
}
