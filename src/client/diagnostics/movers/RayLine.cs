/// <summary>Keeps its object on the terrain while gizmos are drawn. Its buttons switch slow motion.</summary>
public class RayLine : ScriptComponent
{
    private const float RayHeight = 50f;

    /// <summary>The mask of the layer "Terrain", or of layer 31 if there is none of that name.</summary>
    private int LAYER_TERRAIN;

    /// <summary>Returns 0 if there is no terrain between the heights of 50 and 0.</summary>
    public float GetTerrainY(float x, float z)
    {
        Ray ray = new(new(x, RayHeight, z), -Vector3.Up);
        Vector3 point = Physics.Raycast(ray, out RaycastHit hit, RayHeight, LAYER_TERRAIN) ? hit.Point : Vector3.Zero;
        DebugLog.DrawLine(ray.Origin, point, Color.Blue);
        return point.Y;
    }

    protected override void WhenStarted() => LAYER_TERRAIN = 1 << Layers.NameToLayer("Terrain");

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("AAAAAAAAAAAAAAAAAAAAAA"))
            Time.Scale = 0.1f;
        if (GuiLayout.Button("BBBBBBBBBBBBBBBBBBBBBB"))
            Time.Scale = 1f;
    }

    protected override void EachGizmoPass()
    {
        Vector3 at = Node.Position;
        DebugLog.DrawRay(at with { Y = RayHeight + 2f }, -Vector3.Up, Color.Red);
        DebugLog.DrawRay(at with { Y = RayHeight }, -Vector3.Up, Color.Green);
        Node.Position = at with { Y = GetTerrainY(at.X, at.Z) };
    }
}
