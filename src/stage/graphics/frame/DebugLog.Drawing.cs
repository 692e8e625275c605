namespace Stage;

public sealed partial class DebugLog
{
    /// <summary>Draws a line in world space for this frame, if debug drawing is on.</summary>
    public static void DrawLine(Vector3 from, Vector3 to, Color color) =>
        StageHost.Current.Graphics.Gizmos.Add(from, to, color);

    public static void DrawRay(Vector3 from, Vector3 direction, Color color) => DrawLine(from, from + direction, color);
}
