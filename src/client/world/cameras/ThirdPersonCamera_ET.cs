/// <summary>A camera for test scenes that glides behind the object tagged "Player".</summary>
public class ThirdPersonCamera_ET : ScriptComponent
{
    public float distanceAway;
    public float distanceUp;
    public float smooth;

    /// <summary>Scenes may set this, but it has no effect.</summary>
    public SceneObject? hovercraft;

    private SceneNode? follow;

    protected override void WhenStarted()
    {
        SceneObject? player = SceneObject.FindWithTag("Player");
        if (player != null)
            follow = player.Node;
    }

    protected override void EachLateFrame()
    {
        if (follow == null)
            return;
        Vector3 targetPosition = follow.Position + Vector3.Up * distanceUp - follow.Forward * distanceAway;
        Node.Position = Vector3.Lerp(Node.Position, targetPosition, Time.Delta * smooth);
        Node.LookAt(follow);
    }
}
