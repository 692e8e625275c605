/// <summary>
/// Walks a <see cref="CharacterController"/> with W, A, S and D, and jumps. It sets the animator's integer "run": 1 for
/// walking, plus 2 in the frame of a jump.
/// </summary>
public class CharacterControl : ScriptComponent
{
    /// <summary>Each key's yaw from the camera's. Of keys that go down together, the first counts.</summary>
    private static readonly (KeyCode Key, float Yaw)[] Directions =
    [
        (KeyCode.W, 0f),
        (KeyCode.S, 180f),
        (KeyCode.A, -90f),
        (KeyCode.D, 90f),
    ];

    public float speed = 1f;
    public float jumpSpeed = 5f;
    public float gravity = 10f;

    /// <summary>The velocity besides walking. The ground does not reset it, so the fall speed keeps growing.</summary>
    public Vector3 moveDirection;
    public SceneNode? cameraTarget;

    private Animator? anim;
    private CharacterController? controller;

    /// <summary>The yaw that the character turns to, in degrees.</summary>
    public float Rot_y { get; private set; }

    protected override void WhenStarted()
    {
        anim = GetComponentInChildren<Animator>();
        controller = GetComponent<CharacterController>();
    }

    protected override void EachFrame() => move();

    private void move()
    {
        bool jumps = Input.GetButtonDown("Jump");
        if (jumps)
            moveDirection.Y = jumpSpeed;
        moveDirection.Y -= gravity * Time.Delta;
        controller!.Move(moveDirection * Time.Delta);

        bool walks = Array.Exists(Directions, static direction => Input.GetKey(direction.Key));
        anim!.SetInteger("run", (walks ? 1 : 0) + (jumps ? 2 : 0));
        if (!walks)
            return;
        int pressed = Array.FindIndex(Directions, static direction => Input.GetKeyDown(direction.Key));
        if (pressed >= 0)
            Rot_y = cameraTarget!.EulerAngles.Y + Directions[pressed].Yaw;
        controller.Move(Node.Forward * (speed * Time.Delta));
        Node.Rotation = Quaternion.Slerp(Node.Rotation, Quaternion.Euler(0f, Rot_y, 0f), Time.Delta * 6f);
    }
}
