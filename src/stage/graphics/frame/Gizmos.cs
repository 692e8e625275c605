using Stage.Graphics;

namespace Stage;

/// <summary>
/// Debug lines. They last one frame, ignore the depth buffer, and are drawn only while <see cref="Enabled"/> is true.
/// </summary>
public static class Gizmos
{
    private static GizmoLines Lines => StageHost.Current.Graphics.Gizmos;

    /// <summary>Turns all debug drawing on or off. It is the device's <see cref="DeviceFacts.ShowsGizmos"/>.</summary>
    public static bool Enabled
    {
        get => StageHost.Current.Device.ShowsGizmos;
        set => StageHost.Current.Device.ShowsGizmos = value;
    }
    public static Color Color
    {
        get => Lines.Color;
        set => Lines.Color = value;
    }

    public static void DrawLine(Vector3 from, Vector3 to) => Lines.Add(from, to, Color);

    public static void DrawRay(Vector3 from, Vector3 direction) => DrawLine(from, from + direction);

    /// <summary>Draws the edges of a box that is aligned with the world's axes.</summary>
    public static void DrawBox(Vector3 center, Vector3 size)
    {
        // The bits of a corner's number choose its side on each axis. An edge joins corners that differ in one bit.
        Vector3 At(int i) => center + Vector3.Scale(size, new Vector3(i & 1, i >> 1 & 1, i >> 2) - Vector3.One * 0.5f);
        for (int corner = 0; corner < 8; corner++)
        for (int bit = 1; bit < 8; bit <<= 1)
            if ((corner & bit) == 0)
                DrawLine(At(corner), At(corner | bit));
    }

    /// <summary>Draws a wire sphere as three circles.</summary>
    public static void DrawSphere(Vector3 center, float radius)
    {
        const int steps = 32;
        foreach (
            var (a, b) in ((Vector3, Vector3)[])
                [(Vector3.Right, Vector3.Up), (Vector3.Up, Vector3.Forward), (Vector3.Forward, Vector3.Right)]
        )
        {
            Vector3 At(int i) =>
                center + (a * MathF.Cos(i * 2f * MathF.PI / steps) + b * MathF.Sin(i * 2f * MathF.PI / steps)) * radius;
            for (int i = 0; i < steps; i++)
                DrawLine(At(i), At(i + 1));
        }
    }
}

/// <summary>The debug lines of one frame.</summary>
internal sealed class GizmoLines
{
    private const float Pixels = 2f;
    private readonly List<(Vector3 From, Vector3 To, Color Color)> lines = [];

    private SceneMaterial? material;

    public Color Color { get; set; } = Color.White;

    public void Add(Vector3 from, Vector3 to, Color color)
    {
        if (Gizmos.Enabled)
            lines.Add((from, to, color));
    }

    public void Clear() => lines.Clear();

    /// <summary>Runs the components' gizmo hooks, before any camera draws.</summary>
    public void Collect(StageHost host)
    {
        if (!Gizmos.Enabled)
            return;
        Color = Color.White;
        host.Frame.RunGizmoPass();
    }

    public void Draw(GraphicsWorld world, CameraView view)
    {
        if (lines.Count == 0)
            return;
        Camera camera = view.Camera;
        float seen =
            (camera.Orthographic ? camera.OrthographicSize : MathF.Tan(camera.FieldOfView * 0.5f * Maths.DegToRad))
            * 2f
            * Pixels
            / camera.PixelHeight;
        DynamicGeometry geometry = world.ScratchGeometry;
        geometry.Clear();
        foreach (var (from, to, color) in lines)
        {
            Ribbon ribbon = new(geometry);
            foreach (Vector3 point in (ReadOnlySpan<Vector3>)[from, to])
            {
                float distance = camera.Orthographic ? 1f : MathF.Max(0f, -view.View.MultiplyPoint3x4(point).Z);
                ribbon.Add(point, Ribbon.Across(point, to - from, camera) * (seen * distance), color, 0f);
            }
        }
        if (material == null)
            material = new(world.Shaders.Need("Hidden/Lines"));

        world.Device.Draw(
            new()
            {
                Geometry = geometry,
                Matrix = Matrix4x4.Identity,
                Material = material,
            }
        );
    }
}
