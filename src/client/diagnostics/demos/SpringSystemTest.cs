namespace Ribbon;

/// <summary>Buttons that move a character, so that its spring bones swing.</summary>
public class SpringSystemTest : ScriptComponent
{
    public float m_MoveSpeed = 100f;

    /// <summary>In the object's own space.</summary>
    public Vector3 m_MoveDir = Vector3.Forward;

    private bool m_MoveFlag;

    protected override void EachGuiPass()
    {
        if (GuiLayout.Button("Start Move"))
            m_MoveFlag = true;
        if (GuiLayout.Button("Stop Move"))
            m_MoveFlag = false;
    }

    protected override void EachFrame()
    {
        if (m_MoveFlag)
            Node.Translate(m_MoveDir * (m_MoveSpeed * Time.Delta));
    }
}
