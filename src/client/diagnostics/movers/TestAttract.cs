/// <summary>
/// Sketches in gizmos how a player's own step and a target's force add up. Releasing Space takes that step, but only
/// while gizmos are drawn.
/// </summary>
public class TestAttract : ScriptComponent
{
    public SceneNode? Player;
    public SceneNode? Target;

    /// <summary>The length of the force. A positive one points away from the target.</summary>
    public float Attract = 3f;
    public float Speed = 2f;
    public bool IsRun;

    protected override void EachFrame() => IsRun |= Input.GetKeyUp(KeyCode.Space);

    protected override void EachGizmoPass()
    {
        if (Player == null || Target == null)
            return;
        var (player, target) = (Player.Position, Target.Position);
        Gizmos.Color = Color.Green;
        Gizmos.DrawSphere(player, 0.5f);
        Gizmos.Color = Color.Red;
        Gizmos.DrawSphere(target, 0.5f);
        DrawCircle(target, 3f);

        Vector3 force = (player - target).Normalized * Attract;
        Vector3 step = Player.Forward * Speed;
        DebugLog.DrawRay(player, step, Color.White);
        DebugLog.DrawRay(player, force, Color.Cyan);
        DebugLog.DrawRay(player, step + force, Color.Yellow);
        if (!IsRun)
            return;
        IsRun = false;
        Player.Position = Vector3.Distance(player, target) <= Attract - Speed ? target : player + step + force;
    }

    private static void DrawCircle(Vector3 center, float radius)
    {
        const float Chord = 0.1f;
        const float FullTurn = 2f * Maths.Pi;
        for (float angle = 0f; angle < FullTurn; angle += Chord)
            Gizmos.DrawLine(At(angle), At(MathF.Min(angle + Chord, FullTurn)));

        Vector3 At(float angle) => center + new Vector3(MathF.Cos(angle), 0f, MathF.Sin(angle)) * radius;
    }
}
