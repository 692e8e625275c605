namespace Stage.Graphics;

/// <summary>Builds flat bands along lines, turned towards whoever looks.</summary>
internal sealed class Ribbon
{
    private readonly List<Vector3> vertices = [];
    private readonly List<Vector4> uv = [];
    private readonly List<Color32> colors = [];
    private readonly List<int> triangles = [];

    public void Clear()
    {
        vertices.Clear();
        uv.Clear();
        colors.Clear();
        triangles.Clear();
    }

    /// <summary>Two corners beside a point of the line; those after the first join the ones before.</summary>
    /// <param name="along">Where the line goes here.</param>
    /// <param name="facing">The side that the band shows.</param>
    /// <param name="share">The texture's u.</param>
    public void Add(Vector3 point, Vector3 along, Vector3 facing, float width, Color32 color, float share, bool joins)
    {
        Vector3 side = Vector3.Cross(facing, along).Normalized * (width * 0.5f);
        int at = vertices.Count;
        vertices.Add(point + side);
        vertices.Add(point - side);
        uv.Add(new(share, 1, 0, 0));
        uv.Add(new(share, 0, 0, 0));
        colors.Add(color);
        colors.Add(color);
        if (joins)
            triangles.AddRange([at - 2, at, at - 1, at - 1, at, at + 1]);
    }

    public void Write(Mesh mesh)
    {
        mesh.Clear();
        mesh.Vertices = [.. vertices];
        mesh.Uv = [.. uv];
        mesh.Colors = [.. colors];
        mesh.Triangles = [.. triangles];
    }
}
