/// <summary>Buttons that start and stop a character's link beams: the single one, and one for each pair.</summary>
public class LinkEffectControllerDemo : ScriptComponent
{
    public CharacterEffectController? m_Controller;
    public int m_LinkEffectLayer;
    public Vector4 m_ScrollSpeed = new(0f, -0.8f, 0f, 0.4f);
    public Vector4 m_Tilling = new(1f, 0.1f, 1f, 0.1f);
    public float m_LinkEffectWidth = 1f;
    public SceneNode? m_From;
    public SceneNode? m_To;
    public Camera? m_CurMainCamera;
    public SceneMaterial? m_LinkEffectMat;
    public List<SceneNode?> fromTransList = [];

    /// <summary>Must be at least as long as <see cref="fromTransList"/>.</summary>
    public List<SceneNode?> toTransList = [];

    /// <summary>The keys of the pairs' running beams.</summary>
    public List<int> keyList { get; } = [];

    protected override void EachGuiPass()
    {
        if (Button(40f, "Start LinkEffect"))
            StartSingle();
        if (Button(100f, "Stop LinkEffect"))
            m_Controller!.StopLinkEffect();
        // Each press starts one more beam per pair and appends its key, so two presses with three
        // pairs leave six keys. If the second list is shorter, its indexer throws at the first
        // missing entry: with three starts and two ends, two beams run and have their keys before
        // the exception.
        if (Button(160f, "Start LinkEffectes"))
            for (int i = 0; i < fromTransList.Count; i++)
                keyList.Add(StartPair(fromTransList[i], toTransList[i]));
        if (Button(220f, "Stop LinkEffectes"))
            StopPairs();
    }

    /// <summary>
    /// Half the button's width is taken from the middle of the screen, which centres it: on a
    /// screen 1920 wide it spans 760 to 1160.
    /// </summary>
    private static bool Button(float y, string text) => Gui.Button(new(Screen.Width * 0.5f - 200f, y, 400f, 60f), text);

    /// <summary>
    /// Keeps no key, since the single beam is stopped without one. Width and layer come from the
    /// fields here, whereas the pairs use the fixed values 1 and 0.
    /// </summary>
    private void StartSingle() =>
        m_Controller!.StartLinkEffect(
            m_From,
            m_To,
            m_CurMainCamera,
            new(m_LinkEffectMat!),
            m_ScrollSpeed,
            m_Tilling,
            m_LinkEffectWidth,
            m_LinkEffectLayer
        );

    /// <summary>
    /// Returns the key that the controller gives for this beam; StopPairs needs it to end the beam.
    /// </summary>
    private int StartPair(SceneNode? from, SceneNode? to) =>
        m_Controller!.StartLinkEffectX(
            from,
            to,
            m_CurMainCamera,
            new(m_LinkEffectMat!),
            m_ScrollSpeed,
            m_Tilling,
            1f,
            0
        );

    private void StopPairs()
    {
        for (int i = keyList.Count - 1; i >= 0; i--)
            m_Controller!.StopLinkEffectX(keyList[i]);
        // The keys are dropped once their beams are stopped, so the next stop passes only keys of
        // beams started since.
        keyList.Clear();
    }
}
