/// <summary>Holds a test scene's parameters for the screen-flow effect. It does nothing.</summary>
public class ScreenFlowXTestCode : ScriptComponent
{
    public Texture? m_EdgeTex1;
    public float m_EdgeTex1Speed = 0.2f;
    public Texture? m_EdgeTex2;
    public float m_EdgeTex2Speed = 0.3f;
    public float m_FieldSize = 7f;
    public float m_FieldEdgeBright = 0.6f;
    public Color m_FieldEdgeColor = new(0.1f, 0.5f, 1f, 0.5f);
    public Color m_BottomColor = new(0f, 0.1f, 1f, 1f);
    public Color m_TopColor = new(0.8f, 0.7f, 1f, 1f);
    public Vector3 m_TimeVec = new(1f, 2f, 1f);
    public Camera? m_Cam;
}
