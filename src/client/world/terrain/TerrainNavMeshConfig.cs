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
        Mesh cube = CreateCube();
        Shader? shader = Shader.Find("Sprites/Default");
        SceneMaterial? look = shader != null ? new(shader) : null;
        points = Array.ConvertAll(
            _mesh.Vertices,
            vertex => CreateHandle(collider.Node.TransformPoint(vertex), cube, look)
        );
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

    private SceneNode CreateHandle(Vector3 position, Mesh cube, SceneMaterial? look)
    {
        SceneObject handle = new("point") { Layer = Layers.NameToLayer("UI") };
        handle.AddComponent<MeshFilter>().SharedMesh = cube;
        handle.AddComponent<MeshRenderer>().SharedMaterial = look;
        handle.Node.SetParent(Node);
        handle.Node.LocalScale = Vector3.One * HandleSize;
        handle.Node.Position = position;
        return handle.Node;
    }

    /// <summary>The three lowest bits of a vertex's index are its x, y and z.</summary>
    private static Mesh CreateCube()
    {
        int[][] faces =
        [
            [0, 2, 3, 1],
            [4, 5, 7, 6],
            [0, 4, 6, 2],
            [1, 3, 7, 5],
            [0, 1, 5, 4],
            [2, 6, 7, 3],
        ];
        return new()
        {
            Vertices =
            [
                .. Enumerable.Range(0, 8).Select(i => new Vector3(i & 1, i >> 1 & 1, i >> 2) - Vector3.One / 2f),
            ],
            Triangles = [.. faces.SelectMany(face => new[] { face[0], face[1], face[2], face[0], face[2], face[3] })],
        };
    }
}
