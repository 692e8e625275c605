using VQScene.Divider;

/// <summary>
/// A player for test scenes that flies with W, A, S, D, Q and E. Scene streaming, particle triggers and environment
/// areas follow it.
/// </summary>
public class PlayerControl : ScriptComponent
{
    /// <summary>In units per second.</summary>
    public float mSpeed = 5f;

    /// <summary>The seconds for which it still moves along <see cref="mMoveDir"/> by itself.</summary>
    public float mMoveTime;
    public Vector3 mMoveDir;

    public void InputUpdate()
    {
        if (Input.GetKey(KeyCode.W))
            KeyWalk(KeyCode.UpArrow);
        if (Input.GetKey(KeyCode.S))
            KeyWalk(KeyCode.DownArrow);
        if (Input.GetKey(KeyCode.A))
            KeyWalk(KeyCode.LeftArrow);
        if (Input.GetKey(KeyCode.D))
            KeyWalk(KeyCode.RightArrow);
        if (Input.GetKey(KeyCode.Q))
            Move(Vector3.Up);
        if (Input.GetKey(KeyCode.E))
            Move(-Vector3.Up);
    }

    /// <summary>Moves for one frame in the direction of an arrow key, as the main camera sees it.</summary>
    public void KeyWalk(KeyCode key)
    {
        SceneNode camera = Camera.Main!.Node;
        Vector3 ahead = (camera.Forward with { Y = 0f }).Normalized;
        Move(
            key switch
            {
                KeyCode.UpArrow => ahead,
                KeyCode.DownArrow => -ahead,
                KeyCode.RightArrow => camera.Right,
                KeyCode.LeftArrow => -camera.Right,
                _ => Vector3.Zero,
            }
        );
    }

    public void MoveUpdate()
    {
        if (mMoveTime <= 0f)
            return;
        mMoveTime -= Time.Delta;
        Move(mMoveDir);
    }

    protected override void WhenStarted()
    {
        SceneDivider.EnableSceneDivider(Node);
        ParticleTrigger.Init(Node);
        ESystemAreaController.SetTarget(Node);
    }

    protected override void EachFrame()
    {
        InputUpdate();
        MoveUpdate();
    }

    private void Move(Vector3 direction) => Node.Position += direction * (mSpeed * Time.Delta);
}
