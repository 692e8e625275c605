/// <summary>Holds a test scene's parameters for the frame-sequence screen effect. It does nothing.</summary>
public class SequenceTestCode : ScriptComponent
{
    public int[] m_SequenceIndexArray = [];
    public float[] m_SequenceIntervalArray = [];
    public float m_SequenceCol = 1f;
    public float m_SequenceRow = 1f;
    public string m_SequenceTexName = "";
    public Color m_SequenceColor = Color.White;
    public float m_SequenceColorIntensity = 1f;
}
