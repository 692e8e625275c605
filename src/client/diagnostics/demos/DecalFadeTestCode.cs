/// <summary>Holds a test scene's parameters for the decal-fade screen effect. It does nothing.</summary>
public class DecalFadeTestCode : ScriptComponent
{
    public string m_TextureName = "";
    public Color m_Color = Color.Black;
    public float m_FadeInTime;
    public float m_KeepTime;
    public float m_FadeOutTime;
    public bool m_LinearMode = true;
    public AnimationCurve? m_FadeInCurve;
    public AnimationCurve? m_FadeOutCurve;
    public Camera? m_Cam;
}
