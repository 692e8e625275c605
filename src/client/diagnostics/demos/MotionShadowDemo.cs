/// <summary>Lets a character run straight ahead and leave after-images.</summary>
public class MotionShadowDemo : ScriptComponent
{
    public float m_FadeClearTime = 0.5f;
    public int m_ShadowNum = 1;
    public float m_IntervalTime = 0.02f;
    public float m_LifeTime = 2f;

    /// <summary>Not used: the controller finds the renderers itself.</summary>
    public SkinnedRenderer?[] m_Renders = [];
    public Color m_ShadowColor = Color.White;
    public float m_ShadowRimpower = 5f;
    public Color m_ShadowRimColor = Color.White;
    public float m_ShadowAlpha = 1f;
    public string m_StartStateName = "Run";
    public string m_EndStateName = "IdleSpecial";

    /// <summary>The animator's layer.</summary>
    public int m_Layer;
    public float m_MoveSpeed = 5f;
    public float m_MoveTime = 5f;

    private MotionShadowController? m_Controller;
    private Animator? m_Animator;

    /// <summary>The seconds that the run still lasts.</summary>
    private float _moveTicks;
    private Vector3 _originalPos;

    /// <summary>Starts the run from where the character first stood.</summary>
    public void StartMotionShadow()
    {
        // Needs the controller and the animator that WhenStarted looks up. A call during a run
        // puts the character back and sets the full time again.
        m_Controller!.Node.Position = _originalPos;
        m_Animator!.Play(m_StartStateName, m_Layer, 0f);
        m_Controller.StartMotionShadow(
            m_LifeTime,
            m_FadeClearTime,
            m_IntervalTime,
            m_ShadowNum,
            m_ShadowColor,
            m_ShadowRimColor,
            m_ShadowRimpower,
            m_ShadowAlpha
        );
        // With the default 5 seconds and speed 5, the run covers about 25 units. At zero or less,
        // EachFrame returns at once, so the character stays put and the end state is not played.
        _moveTicks = m_MoveTime;
    }

    /// <summary>
    /// Leaves the remaining time alone: the character runs on until it is used up, and then plays
    /// the end state.
    /// </summary>
    public void BreakMotionShadow() => m_Controller!.BreakMotionShadow();

    protected override void WhenStarted()
    {
        // Read once, so every later run starts here, wherever the character has been moved since.
        _originalPos = Node.Position;
        m_Animator = GetComponent<Animator>();
        m_Controller = GetComponent<MotionShadowController>();
        m_Controller!.InitController();
    }

    protected override void EachFrame()
    {
        // Also makes the end state play only once per run, because the frame that uses up the time
        // is the last to get past this check.
        if (_moveTicks <= 0f)
            return;
        // The last frame still moves a full step. With 0.01 s left and a frame of 0.02 s, the time
        // falls to -0.01, the character moves 0.1 units at speed 5, and the end state plays.
        _moveTicks -= Time.Delta;
        Node.Translate(Vector3.Forward * (Time.Delta * m_MoveSpeed));
        if (_moveTicks <= 0f)
            m_Animator!.Play(m_EndStateName, m_Layer, 0f);
    }
}
